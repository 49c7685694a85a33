// Land and barriers: as "land", with a grain. Colour and slope choose it: grass on green, rock on what is steep, else earth, or
// slabs on the grey of a town. _Grain: 1 in a town; metres after which it repeats on what is steep.
// Drawn late: what is hidden by then costs nothing.
// queue 2
// unlit
// property _Grain 0 60
// texture _MainTex
void surface(inout Surface s) {
#ifdef HAS_MainTex
    vec3 face = abs(cross(dFdx(s.position), dFdy(s.position)));
    bool steep = face.y < 0.83 * (face.x + face.z);
    vec2 at = steep ? vec2(face.x > 1.13 * face.z ? s.position.z : s.position.x, s.position.y) / _Grain.y : s.position.xz / 24.0;
    vec4 grain = texture(_MainTex, at, steep ? 0.0 : -1.5); // at a flat angle it would be blurred away
    float green = clamp((s.color.g - max(s.color.r * 0.97, s.color.b)) * 22.0 - 0.3, 0.0, 1.0);
    float bare = steep ? grain.a : _Grain.x > 0.5 && s.color.b > 0.75 * s.color.r ? grain.b : grain.r;
    float tone = (mix(bare, grain.g, green) * 2.0 - 1.0) * (1.0 - tint.a);
    s.color *= 1.0 + tone * vec3(1.0 + 0.4 * green, 1.0, 0.9); // bright grass is dry
#endif
    s.emission = s.color * (1.0 - daylight.rgb) * tint.a;
}
