// Shows its colour as it is: signs, screens, distant skylines.
// unlit
// property _Color 1 1 1 1
// texture _MainTex
void surface(inout Surface s) {
    vec4 base = _Color * sample_MainTex(s.uv);
    s.color *= base.rgb;
    s.alpha = base.a;
}
