// A picture from a disturbed line: rows jump sideways, the image rolls, colours part. Without a picture: the disturbance alone.
// interface
// unlit
// blend alpha
// property _Color 1 1 1 1
// property _ScanLineJitter 0 1
// property _VerticalJump 0 0
// property _HorizontalShake 0
// property _ColorDrift 0 0
// texture _MainTex
float chance(vec2 p) { return fract(sin(dot(p, vec2(12.9898, 78.233))) * 43758.5453); }
void surface(inout Surface s) {
    float now = mod(time, 60.0);
    float row = floor(s.uv.y * 160.0);
    float jitter = chance(vec2(row, now)) * 2.0 - 1.0;
    jitter *= step(_ScanLineJitter.y, abs(jitter)) * _ScanLineJitter.x;
    float y = mix(s.uv.y, fract(s.uv.y + _VerticalJump.y), _VerticalJump.x);
    float x = s.uv.x + jitter + (chance(vec2(now, 2.0)) - 0.5) * _HorizontalShake.x;
#ifdef HAS_MainTex
    float drift = sin(y + _ColorDrift.y) * _ColorDrift.x;
    vec4 picture = sample_MainTex(vec2(fract(x), y));
    picture.g = sample_MainTex(vec2(fract(x + drift), y)).g;
#else
    float grain = chance(vec2(floor(x * 240.0), row) + now);
    vec4 picture = vec4(vec3(grain), step(0.001, abs(jitter)) * 0.8 + grain * 4.0 * _ScanLineJitter.x);
#endif
    s.color *= picture.rgb * _Color.rgb;
    s.alpha = picture.a * _Color.a;
}
