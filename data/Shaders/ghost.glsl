// A car made of light, brighter at its outline.
// blend alpha
// unlit
// property _Color 1 1 1 1
// property _TintColor 0.5 0.8 1 0.2
// texture _MainTex
void surface(inout Surface s) {
    float rim = 1.0 - abs(dot(s.normal, s.toEye));
    s.color = _Color.rgb * _TintColor.rgb;
    s.alpha = _TintColor.a * _Color.a * (0.6 + 1.8 * rim * rim);
}
