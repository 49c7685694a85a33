// Asphalt with its lines, verges and kerbs, painted from the place on the road: uv.x metres from the middle (drivable edge at 12),
// uv.y metres along. Vertex colours hold half the light; alpha: (2 * kind of surface + 1 where a kerb lines it) / 16.
// unlit
// property _Asphalt 0.3 0.3 0.3
// property _Verge 0.6 0.5 0.4
// property _EdgeLine 0.95 0.95 0.9
// property _MiddleLine 0.95 0.7 0.15
// property _KerbA 0.8 0.2 0.15
// property _KerbB 0.95 0.95 0.9
// property _Glossiness 0.3
// property _Mirror 0 36 0
// texture _MainTex
// texture _Grain
float scatter(vec2 cell) {
    vec2 p = fract(cell * vec2(0.1031, 0.1137));
    p += dot(p, p.yx + 19.19);
    return fract((p.x + p.y) * p.x);
}
void surface(inout Surface s) {
    float x = abs(s.uv.x), y = s.uv.y;
    vec2 blur = max(fwidth(s.uv), vec2(0.01)), sharp = 1.0 / blur;
#ifdef HAS_Grain
    vec4 grain = texture(_Grain, s.uv / vec2(32.0, 128.0) + 0.5, -1.0) * 2.0; // asphalt, paint, verge, puddles; around 1
#else
    vec4 grain = vec4(1.0);
#endif
    float code = tint.a * 16.0, kind = floor(code * 0.5 + 0.05);
    bool cobbles = kind == 2.0, slabs = kind == 3.0, kerb = code - 2.0 * kind > 0.5;
    // All surfaces are made of cells, each in a tone of its own: the grit of asphalt, cobbles, slabs of concrete. A software
    // rasteriser runs through every branch for every pixel, so they share one reckoning.
    vec2 many = cobbles ? vec2(4.0, 6.0) : slabs ? vec2(0.1667, 0.1333) : vec2(45.0, 30.0), cell = s.uv * many;
    cell.x += cobbles ? 0.5 * floor(cell.y) : 0.0;
    vec2 pixel = blur * many, joints = clamp((abs(fract(cell) - 0.5) - (cobbles ? 0.42 : 0.492)) / pixel + 0.5, 0.0, 1.0);
    float joint = kind < 2.0 ? 0.0 : max(joints.x, joints.y), seen = clamp(1.1 - pixel.y * (slabs ? 9.0 : 0.7), 0.0, 1.0);
    float tone = kind < 2.0 ? grain.r : (slabs ? 1.15 : 0.65) + 0.3 * grain.b;
    tone *= 1.0 + ((scatter(floor(cell)) - 0.5) * (cobbles ? 0.3 : 0.18) - 0.34 * joint) * seen;
    // One line is near: the middle's, the lane's dashes, the edge's, or verge and kerb, which has stripes in place of dashes.
    bool beside = x > 11.6, edge = x > 8.6, middle = x < 3.0;
    vec2 stripe = beside ? vec2(5.0, 1.25) : vec2(12.0, 2.0);
    float along = clamp((stripe.y - abs(fract(y / stripe.x) - 0.5) * stripe.x) * sharp.y + 0.5, 0.0, 1.0) * min(1.0, 2.0 * stripe.y * sharp.y);
    vec2 line = beside ? vec2(32.0, kerb ? 20.0 : 19.0 + grain.b) : edge ? vec2(11.2, 0.13) : middle ? vec2(0.22, 0.1) : vec2(6.0, 0.11);
    float across = clamp((line.y - abs(x - line.x)) * sharp.x + 0.5, 0.0, 1.0) * min(1.0, 2.0 * line.y * sharp.x);
    vec3 over = beside ? (kerb ? mix(_KerbB.rgb, _KerbA.rgb, along) : _Verge.rgb) : middle ? _MiddleLine.rgb : _EdgeLine.rgb;
    float cover = across * (beside ? 1.0 : min(0.85 * grain.g, 0.95)) * (edge || middle ? 1.0 : along);
    s.color *= 1.37 * mix(_Asphalt.rgb * tone, over * (beside ? 0.3 + 0.7 * grain.b : 1.0), cover);
    // The low sun and the sky lie on the road; more so when it is wet.
    float wet = kind == 1.0 ? 1.0 : clamp((_Glossiness.x - 0.3) * 2.0, 0.0, 1.0), flat_ = 1.0 - s.toEye.y;
    float glint = max(dot(vec3(-s.toEye.x, s.toEye.y, -s.toEye.z), sunDirection.xyz), 0.0);
    glint *= glint;
    glint *= glint;
    flat_ *= flat_;
    vec3 mirrored = haze.rgb;
#ifdef HAS_MainTex
    // The ray back from the road meets the houses beside it: how far along and how high? Directions on the road from how places and
    // coordinates change between neighbouring pixels.
    vec2 ax = dFdx(s.position.xz), ay = dFdy(s.position.xz), ux = dFdx(s.uv), uy = dFdy(s.uv), to = -s.toEye.xz;
    float area = ax.x * ay.y - ax.y * ay.x;
    vec2 way = (ux * (to.x * ay.y - to.y * ay.x) + uy * (ax.x * to.y - ax.y * to.x)) / (abs(area) < 1e-9 ? 1e-9 : area);
    float until = (19.0 - s.uv.x * sign(way.x)) / max(abs(way.x), 0.02), high = until * s.toEye.y / _Mirror.y;
    if (kind == 1.0) {
        vec3 houses = sample_MainTex(vec2((s.uv.y + way.y * until) * _Mirror.x, 0.5 * clamp(high, 0.03, 0.96) + (way.x > 0.0 ? 0.5 : 0.0))).rgb;
        mirrored = mix(houses, haze.rgb, clamp(max(until / 160.0 - 0.25, high * 2.0 - 1.2), 0.0, 1.0)) * 2.0;
        flat_ = 0.15 + 0.85 * flat_;
    }
#endif
    // Headlights brighten the asphalt, not what it mirrors.
    s.color *= 1.0 - 0.35 * wet;
    s.emission = daylight.rgb * (mirrored * (flat_ * flat_ * (0.1 * grain.r + 0.5 * wet * grain.a)) + sunColor.rgb * (glint * glint * (0.06 + 0.2 * wet * grain.a)));
    s.alpha = 1.0;
}
