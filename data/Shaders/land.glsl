// Things whose light lies in their vertex colours; alpha: how much they shine by themselves.
// unlit
// property _Color 1 1 1 1
void surface(inout Surface s) {
    s.color *= _Color.rgb;
    s.emission = s.color * (1.0 - daylight.rgb) * tint.a;
}
