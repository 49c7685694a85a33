// Water under the open sky; uv.x: metres to the shore.
// Drawn late: what is hidden by then costs nothing.
// queue 3
// unlit
// property _Deep 0.1 0.25 0.35
// property _Shallow 0.2 0.45 0.5
// property _Top 0.2 0.4 0.7
// property _Horizon 0.7 0.85 0.95
void surface(inout Surface s) {
    vec2 p = s.position.xz;
    float calm = clamp(s.toEye.y * 9.0, 0.12, 1.0); // waves far away are smaller than a pixel
    vec2 wave = vec2(sin(p.x * 0.31 + time * 1.1 + 1.7 * sin(p.y * 0.13)), sin(p.y * 0.37 - time * 0.9 + 1.9 * sin(p.x * 0.11)));
    wave += vec2(sin(p.x * 1.3 + p.y * 0.8 + time * 2.1), sin(p.y * 1.1 - p.x * 0.7 + time * 1.7)) * 0.8;
    vec3 n = normalize(vec3(wave.x * 0.045 * calm, 1.0, wave.y * 0.045 * calm));
    vec3 r = reflect(-s.toEye, n);
    float edge = 1.0 - max(dot(n, s.toEye), 0.0);
    edge *= edge;
    vec3 sky = mix(_Horizon.rgb, _Top.rgb, 1.0 - exp(-3.2 * max(r.y, 0.0)));
    vec3 own = mix(_Shallow.rgb, _Deep.rgb, clamp(s.uv.x * 0.022, 0.0, 1.0));
    s.color = mix(own, sky, 0.05 + 0.8 * edge * edge);
    float glint = max(dot(r, sunDirection.xyz), 0.0);
    for (int i = 0; i < 6; ++i) glint *= glint;
    s.color += sunColor.rgb * glint * 0.5;
    float foam = clamp(1.6 - abs(s.uv.x - 2.6 - 1.3 * sin(time * 0.7 + p.x * 0.05 + p.y * 0.07) - 0.5 * wave.x), 0.0, 1.0);
    s.color = mix(s.color, vec3(0.95, 0.97, 0.96), 0.75 * foam * clamp(1.0 - fwidth(s.uv.x) * 0.5, 0.0, 1.0));
}
