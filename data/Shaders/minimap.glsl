// A round map: what the map camera left black becomes a dark see-through ground.
// interface
// unlit
// blend alpha
// property _Color 1 1 1 1
// texture _MainTex
void surface(inout Surface s) {
    vec3 map = vec3(0.0);
#ifdef HAS_MainTex
    map = sample_MainTex(s.uv).rgb;
#endif
    float there = clamp(max(max(map.r, map.g), map.b) * 3.0, 0.0, 1.0);
    s.color = mix(vec3(0.03, 0.045, 0.08), map, there);
    s.alpha = mix(0.55, 0.95, there);
}
