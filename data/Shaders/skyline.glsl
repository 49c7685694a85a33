// A city at night, far behind a window. uv: metres along and up.
// unlit
// property _Color 1 1 1 1
// property _Top 0.02 0.03 0.08
// property _Horizon 0.30 0.16 0.20
float scatter(vec2 cell) {
    vec3 q = fract(vec3(cell.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
void surface(inout Surface s) {
    vec2 p = s.uv;
    vec3 c = mix(_Horizon.rgb, _Top.rgb, clamp(p.y * 0.16, 0.0, 1.0));
    for (int i = 0; i < 3; ++i) { // the farthest row of houses first
        float n = float(i), width = 0.8 + 0.5 * n;
        float house = floor(p.x / width + n * 0.37);
        float roof = (0.35 + 0.65 * scatter(vec2(house, n + 3.0))) * (3.6 - 0.85 * n);
        if (p.y > roof) continue;
        c = mix(vec3(0.10, 0.075, 0.13), vec3(0.018, 0.022, 0.04), n * 0.5);
        vec2 grid = p * vec2(7.0, 8.5) / (0.7 + 0.3 * n), cell = floor(grid), at = fract(grid);
        float light = scatter(cell + n * 17.0);
        float pane = step(0.2, at.x) * step(at.x, 0.8) * step(0.3, at.y) * step(at.y, 0.8);
        vec3 lamp = mix(vec3(1.0, 0.72, 0.38), vec3(0.55, 0.8, 1.0), step(0.93, light));
        c += lamp * pane * step(0.62, light) * (0.2 + 0.7 * scatter(cell.yx + 5.0)) * (0.55 + 0.25 * n);
    }
    s.color *= c * _Color.rgb;
}
