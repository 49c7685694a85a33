// A rising cloud on a flat card. uv: shares across and up.
// unlit
// blend alpha
// twosided
// property _Color 1 1 1 1
float scatter(vec2 cell) {
    vec3 q = fract(vec3(cell.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
float puff(vec2 p) {
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(scatter(i), scatter(i + vec2(1, 0)), f.x), mix(scatter(i + vec2(0, 1)), scatter(i + vec2(1, 1)), f.x), f.y);
}
void surface(inout Surface s) {
    vec2 p = s.uv * vec2(3.0, 3.5) + s.position.z * 0.02 - vec2(0.0, time * 0.45);
    float cloud = 0.65 * puff(p) + 0.35 * puff(p * 2.3 + 5.0);
    s.color *= _Color.rgb;
    float wide = 0.3 + 0.7 * s.uv.y, inside = clamp(1.0 - abs(s.uv.x * 2.0 - 1.0) / wide, 0.0, 1.0);
    s.alpha = clamp(cloud * 1.7 - 0.35, 0.0, 1.0) * inside * clamp(s.uv.y * 8.0, 0.0, 1.0) * (1.0 - s.uv.y) * 1.5;
}
