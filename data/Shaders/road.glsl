// Asphalt with its lines, verges and kerbs, painted from the place on the road: uv.x metres from the middle (drivable edge at 12),
// uv.y metres along. Vertex colours hold half the light; alpha 1 marks kerbs.
// unlit
// property _Asphalt 0.3 0.3 0.3
// property _Worn 0.38 0.38 0.38
// property _Verge 0.6 0.5 0.4
// property _EdgeLine 0.95 0.95 0.9
// property _MiddleLine 0.95 0.7 0.15
// property _KerbA 0.8 0.2 0.15
// property _KerbB 0.95 0.95 0.9
// property _Glossiness 0.3
float band(float v, float half_, float blur) {
    return clamp((half_ - abs(v)) / blur + 0.5, 0.0, 1.0) * min(1.0, 2.0 * half_ / blur);
}
float scatter(vec2 cell) { return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453); }
void surface(inout Surface s) {
    float x = abs(s.uv.x), y = s.uv.y;
    vec2 blur = max(fwidth(s.uv), vec2(0.01));
    vec3 paint = mix(_Asphalt.rgb, _Worn.rgb, 0.25 + 0.35 * abs(sin(s.uv.x * 1.0472)));
    // Mended stretches of a lane, and stones that show from close by.
    vec2 lane = vec2(floor(s.uv.x / 6.0 + 8.0), floor(y / 19.0 + 0.37 * floor(s.uv.x / 6.0 + 8.0)));
    float mended = scatter(lane);
    paint *= mended > 0.8 ? 0.8 : 0.97 + 0.08 * mended;
    paint *= 1.0 + (scatter(floor(s.uv * vec2(45.0, 30.0))) - 0.5) * 0.2 * clamp(1.0 - blur.y * 18.0, 0.0, 1.0);
    float edge = band(x - 11.2, 0.13, blur.x) + band(x - 6.0, 0.11, blur.x) * band(fract(y / 12.0) * 12.0 - 6.0, 2.0, blur.y);
    paint = mix(paint, _EdgeLine.rgb, 0.88 * edge);
    paint = mix(paint, _MiddleLine.rgb, 0.92 * band(x - 0.22, 0.1, blur.x));
    vec3 verge = tint.a > 0.5 ? mix(_KerbB.rgb, _KerbA.rgb, band(fract(y / 5.0) * 5.0 - 2.5, 1.25, blur.y)) : _Verge.rgb;
    s.color *= mix(paint, verge, clamp((x - 12.0) / blur.x + 0.5, 0.0, 1.0)) * 1.37;
    // The low sun and the sky lie on the road; more so when it is wet.
    float wet = clamp((_Glossiness.x - 0.3) * 2.0, 0.0, 1.0), flat_ = 1.0 - s.toEye.y;
    float glint = max(dot(vec3(-s.toEye.x, s.toEye.y, -s.toEye.z), sunDirection.xyz), 0.0);
    glint *= glint;
    glint *= glint;
    s.color = s.color * (1.0 - 0.35 * wet) + haze.rgb * (flat_ * flat_ * flat_ * flat_ * (0.1 + 0.5 * wet)) + sunColor.rgb * (glint * glint * (0.06 + 0.2 * wet));
    s.alpha = 1.0;
}
