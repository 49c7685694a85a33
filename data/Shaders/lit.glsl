// Solid things: plastic, rubber, metal, concrete.
// property _Color 1 1 1 1
// property _Metallic 0
// property _Glossiness 0.3
// property _EmissionColor 0 0 0 1
// texture _MainTex
void surface(inout Surface s) {
    vec4 base = _Color * sample_MainTex(s.uv);
    s.color *= base.rgb;
    s.alpha = base.a;
    s.metallic = _Metallic.x;
    s.smoothness = _Glossiness.x;
    s.emission = _EmissionColor.rgb;
}
