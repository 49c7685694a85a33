// Falling water on a flat card. uv: metres across and up.
// unlit
// blend alpha
// twosided
// property _Size 30 40
float scatter(vec2 cell) {
    vec3 q = fract(vec3(cell.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
float strand(vec2 p) { // smooth noise
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(scatter(i), scatter(i + vec2(1, 0)), f.x), mix(scatter(i + vec2(0, 1)), scatter(i + vec2(1, 1)), f.x), f.y);
}
void surface(inout Surface s) {
    float fall = s.uv.y * 0.16 + time * 1.7;
    float white = 0.6 * strand(vec2(s.uv.x * 1.1, fall)) + 0.4 * strand(vec2(s.uv.x * 3.1, fall * 1.9));
    s.color *= mix(vec3(0.62, 0.75, 0.85), vec3(1.0), white);
    s.alpha = clamp(0.55 + 0.9 * white, 0.0, 1.0);
}
