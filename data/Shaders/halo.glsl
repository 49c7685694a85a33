// The glow around a straight lamp. uv: metres from the lamp's middle line, and along it, the lamp from 1 on.
// blend additive
// unlit
// property _Color 1 0.5 0.2 1
// property _Length 6
// property _Width 0.8
void surface(inout Surface s) {
    float beyond = max(max(1.0 - s.uv.y, s.uv.y - 1.0 - _Length.x), 0.0);
    float way = length(vec2(s.uv.x, beyond)) / _Width.x;
    float glow = max(1.0 - way, 0.0);
    s.color *= _Color.rgb * (glow * glow * glow);
}
