// Tinted glass: clearer when looked through straight, a mirror at flat angles.
// blend alpha
// property _Color 0.05 0.07 0.09 0.7
// property _Glossiness 0.95
// property _EmissionColor 0 0 0 1
// texture _MainTex
void surface(inout Surface s) {
    vec4 base = _Color * sample_MainTex(s.uv);
    s.color *= base.rgb;
    s.alpha = base.a;
    s.smoothness = _Glossiness.x;
    s.emission = _EmissionColor.rgb;
    s.coat = 1.0;
    s.glass = 1.0;
}
