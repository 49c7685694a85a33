// Pictures on signs; alpha of the vertices: how much they shine by themselves.
// unlit
// texture _MainTex
void surface(inout Surface s) {
    s.color *= sample_MainTex(s.uv).rgb;
    s.emission = s.color * (1.0 - daylight.rgb) * clamp(tint.a * 2.0, 0.0, 1.0);
}
