// A moving picture over the paint: it drifts, wavers and may turn.
// blend alpha
// property _Color 1 1 1 1
// property _U_Speed 0
// property _V_Speed 0
// property _Distortion_Power 0
// property _Rotation_Auto 0
// property _Glossiness 0.9
// texture _Texture
// texture _Distortion_Tex
void surface(inout Surface s) {
    vec2 uv = s.uv;
    float turn = _Rotation_Auto.x * time * 0.5;
    uv = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * (uv - 0.5) + 0.5;
    uv += vec2(_U_Speed.x, _V_Speed.x) * time;
#ifdef HAS_Distortion_Tex
    uv += (sample_Distortion_Tex(s.uv + time * 0.05).rg - 0.5) * _Distortion_Power.x;
#endif
    vec4 picture = _Color * sample_Texture(uv);
    s.color *= picture.rgb;
    s.alpha = picture.a;
    s.smoothness = _Glossiness.x;
    s.coat = 1.0;
}
