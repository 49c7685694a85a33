// Asphalt with its lines, verges and kerbs, painted from the place on the road: uv.x metres from the middle (drivable edge at 12),
// uv.y metres along. Vertex colours hold half the light; alpha: (2 * kind of surface + 1 where a kerb lines it) / 16.
// unlit
// property _Asphalt 0.3 0.3 0.3
// property _Worn 0.38 0.38 0.38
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
    vec3 paint = mix(_Asphalt.rgb, _Worn.rgb, 0.25 + 0.35 * abs(fract(s.uv.x / 3.0 + 0.5) * 2.0 - 1.0));
#ifdef HAS_Grain
    vec4 grain = texture(_Grain, s.uv / vec2(32.0, 128.0) + 0.5, -1.0) * 2.0; // asphalt, paint, verge, puddles; around 1
#else
    vec4 grain = vec4(1.0);
#endif
    float code = tint.a * 16.0, kind = floor(code * 0.5 + 0.05);
    if (kind == 2.0) { // cobbles
        vec2 stone = s.uv * vec2(4.0, 6.0);
        stone.x += 0.5 * mod(floor(stone.y), 2.0);
        vec2 joint = abs(fract(stone) - 0.5), far_ = clamp(blur * vec2(5.0, 7.0), 0.0, 1.0);
        paint *= mix(max(joint.x, joint.y) > 0.42 ? 0.66 : 0.9 + 0.3 * scatter(floor(stone)), 0.98, max(far_.x, far_.y));
    } else if (kind == 3.0) { // slabs of concrete
        vec2 seam = abs(fract(s.uv / vec2(6.0, 7.5) + vec2(0.0, 0.5)) - 0.5) * vec2(6.0, 7.5);
        paint = paint * 1.25 + 0.07 - 0.16 * max(clamp((0.05 - seam.x) * sharp.x + 0.5, 0.0, 1.0) * min(1.0, 0.1 * sharp.x), clamp((0.05 - seam.y) * sharp.y + 0.5, 0.0, 1.0) * min(1.0, 0.1 * sharp.y));
    }
    paint *= kind < 2.0 ? grain.r : 0.7 + 0.3 * grain.b;
    // Stones that show from close by.
    paint *= 1.0 + (scatter(floor(s.uv * vec2(45.0, 30.0))) - 0.5) * 0.2 * clamp(1.0 - blur.y * 18.0, 0.0, 1.0);
    // One line is near: the edge's, the lane's dashes or the middle's. The kerb has stripes where the road has dashes.
    bool kerb = x > 11.6, edge = x > 8.6, middle = x < 3.0;
    vec2 stripe = kerb ? vec2(5.0, 1.25) : vec2(12.0, 2.0);
    float along = clamp((stripe.y - abs(fract(y / stripe.x) - 0.5) * stripe.x) * sharp.y + 0.5, 0.0, 1.0) * min(1.0, 2.0 * stripe.y * sharp.y);
    vec2 line = edge ? vec2(11.2, 0.13) : middle ? vec2(0.22, 0.1) : vec2(6.0, 0.11);
    float across = clamp((line.y - abs(x - line.x)) * sharp.x + 0.5, 0.0, 1.0) * min(1.0, 2.0 * line.y * sharp.x);
    paint = mix(paint, middle ? _MiddleLine.rgb : _EdgeLine.rgb, min(0.85 * grain.g, 0.95) * across * (edge || middle ? 1.0 : along));
    vec3 verge = code - 2.0 * kind > 0.5 ? mix(_KerbB.rgb, _KerbA.rgb, along) * (0.6 + 0.4 * grain.b) : _Verge.rgb * grain.b;
    s.color *= mix(paint, verge, clamp((x - 12.0 + (code - 2.0 * kind > 0.5 ? 0.0 : grain.b - 1.0)) * sharp.x + 0.5, 0.0, 1.0)) * 1.37;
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
        vec3 seen = sample_MainTex(vec2((s.uv.y + way.y * until) * _Mirror.x, 0.5 * clamp(high, 0.03, 0.96) + (way.x > 0.0 ? 0.5 : 0.0))).rgb;
        mirrored = mix(seen, haze.rgb, clamp(max(until / 160.0 - 0.25, high * 2.0 - 1.2), 0.0, 1.0)) * 2.0;
        flat_ = 0.15 + 0.85 * flat_;
    }
#endif
    // Headlights brighten the asphalt, not what it mirrors.
    s.color *= 1.0 - 0.35 * wet;
    s.emission = daylight.rgb * (mirrored * (flat_ * flat_ * (0.1 * grain.r + 0.5 * wet * grain.a)) + sunColor.rgb * (glint * glint * (0.06 + 0.2 * wet * grain.a)));
    s.alpha = 1.0;
}
