// Blurs an image where it lies beyond the focus.
// property _Offset 0 0
// property _EdgeSpread 1
// property _Blur 1
// property _Lens 1 1 0.3 1000
// property _SharpUntil 12
// texture _MainTex
// texture _BlurTex
// texture _zBlurred
// texture _CameraDepthTexture
vec4 image(vec2 uv) {
#if PASS == 0 // along a line
    vec2 way = _Offset.xy;
    return sample_MainTex(uv) * 0.375 + (sample_MainTex(uv + way * 1.4) + sample_MainTex(uv - way * 1.4)) * 0.25 +
           (sample_MainTex(uv + way * 3.3) + sample_MainTex(uv - way * 3.3)) * 0.0625;
#elif PASS == 1
    return mix(sample_MainTex(uv), sample_BlurTex(uv), sample_zBlurred(uv).r);
#else // how far out of focus
    float depth = sample_CameraDepthTexture(uv).r * 2.0 - 1.0;
    float metres = 2.0 * _Lens.z * _Lens.w / (_Lens.w + _Lens.z - depth * (_Lens.w - _Lens.z));
    return vec4(smoothstep(_SharpUntil.x, _SharpUntil.x * 2.0, metres));
#endif
}
