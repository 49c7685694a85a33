// Car paint: a colour under clear lacquer, with a picture over it where _kaiguan is 1.
// property _Color 1 1 1 1
// property _Color0 1 1 1 1
// property _kaiguan 0
// property _Date_Color 1 1 1 0
// property _Metallic 0.25
// property _Glossiness 0.9
// property _EmissionColor 0 0 0 1
// texture _MainTex
// texture _TextureSample2
void surface(inout Surface s) {
    if (s.uv.x > 4.0) { // far away one mesh has it all: here is something else, smooth by uv.x - 8, glowing by uv.y
        s.smoothness = s.uv.x - 8.0;
        s.emission = s.color * s.color * 1.6 * s.uv.y;
        s.color *= 1.0 - s.uv.y;
        return;
    }
    vec3 base = _Color0.rgb;
#ifdef HAS_TextureSample2
    vec4 decal = sample_TextureSample2(s.uv);
    base = mix(base, mix(decal.rgb, _Date_Color.rgb, _Date_Color.a), decal.a * _kaiguan.x);
#endif
    base *= _Color.rgb * sample_MainTex(s.uv).rgb; // lines and shade of the body, over decals too
    // The seams are dark in the vertices and have no lacquer. Thinner than a pixel they fade, or they would break into dashes.
    float seam = 1.0 - clamp(s.color.g * 5.0 - 1.0, 0.0, 1.0), faded = clamp(length(fwidth(s.position)) * 90.0 - 0.9, 0.0, 1.0);
    s.color += seam * faded * 0.86;
    s.coat = 1.0 - seam * (1.0 - faded);
    s.color *= base;
    s.metallic = _Metallic.x;
    s.smoothness = _Glossiness.x;
    s.emission = _EmissionColor.rgb;
}
