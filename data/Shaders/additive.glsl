// Light itself: flames, sparks, glows, beams.
// unlit
// blend additive
// twosided
// property _Color 1 1 1 1
// property _TintColor 1 1 1 1
// texture _MainTex
void surface(inout Surface s) {
    vec4 base = _Color * _TintColor * sample_MainTex(s.uv);
    s.color *= base.rgb;
    s.alpha = base.a;
}
