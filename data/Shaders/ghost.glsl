// A see-through car with a glowing outline. Solid where _Opacity is 1; clearer close to the eye, so that it hides no road,
// and gone where _Near is 1: another car is inside it.
// blend alpha
// property _Color 1 1 1 1
// property _Color0 1 1 1 1
// property _TintColor 0.45 0.8 1 1
// property _Opacity 0.2
// property _Near 0
// property _EmissionColor 0 0 0 1
// texture _MainTex
void surface(inout Surface s) {
    float rim = 1.0 - abs(dot(s.normal, s.toEye));
    float clear = 1.0 - _Opacity.x;
    s.color *= _Color.rgb * _Color0.rgb * sample_MainTex(s.uv).rgb;
    s.emission = _EmissionColor.rgb + _TintColor.rgb * (clear * (0.04 + 0.9 * rim * rim));
    s.alpha = _Opacity.x + clear * 0.55 * rim * rim;
    float away = distance(s.position, eyeTime.xyz); // metres; far ones must still be found
    s.alpha *= (1.0 - _Near.x) * mix(1.0, clamp((away - 2.0) * 0.2, 0.15, 1.0) + clamp((away - 12.0) * 0.03, 0.0, 1.2), clear);
}
