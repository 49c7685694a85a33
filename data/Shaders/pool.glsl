// Lamplight on the ground. uv: -1..1 from the lamp to the end of its light.
// unlit
// blend additive
// property _Color 1 1 1 1
void surface(inout Surface s) {
    float left = max(1.0 - dot(s.uv, s.uv), 0.0);
    s.color *= _Color.rgb * (left * left);
}
