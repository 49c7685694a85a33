in vec2 uv;
in vec4 tint;
in vec3 place;
in float clear;
out vec4 result;
#ifdef LIT
in vec3 normal;
#ifdef MIRRORS
uniform samplerCube surroundings;
#else
in vec3 ambient;
#ifdef SHADOWS
in vec3 sunlight;
#endif
#endif
#ifdef SHADOWS
uniform sampler2DShadow shadowMap;
float sunShare() {
    vec3 p = (sunView * vec4(place + normal * 0.03, 1.0)).xyz;
    if (p.x < 0.0 || p.y < 0.0 || p.x > 1.0 || p.y > 1.0 || p.z > 1.0) return 1.0;
    float t = settings.z;
    return 0.25 * (texture(shadowMap, p + vec3(-t, -0.4 * t, 0.0)) + texture(shadowMap, p + vec3(0.4 * t, -t, 0.0)) +
                   texture(shadowMap, p + vec3(t, 0.4 * t, 0.0)) + texture(shadowMap, p + vec3(-0.4 * t, t, 0.0)));
}
#else
#define sunShare() 1.0
#endif
// Always there: a variant without them would have to be made anew when the first lamp comes near.
uniform vec4 lampPlaces[4];     // position, 1 / range^2
uniform vec4 lampColors[4];     // colour, cosine where a spot ends
uniform vec4 lampDirections[4]; // direction, 1 / (cosine where it is full - where it ends)
uniform int lampCount;
#endif

struct Surface {
    vec2 uv;
    vec3 position, normal, toEye; // in the world
    vec3 color;                   // starts with the vertex colour; as seen on screen
    float alpha;
    float metallic, smoothness, coat, glass;
    vec3 emission;
};

SURFACE

#ifdef BEAM
in vec3 inBeam;
// Headlights bring daylight back: most on the road ahead, little above the lamps.
vec3 daylightHere() {
    vec2 off = inBeam.xy / (4.0 + 0.45 * max(inBeam.z, 0.0));
    float share = clamp(1.6 - 1.6 * off.x * off.x, 0.0, 1.0) * clamp(1.0 - 3.0 * off.y, 0.0, 1.0);
    return mix(daylight.rgb, beamColor.rgb, share * clamp(1.0 - inBeam.z * inBeam.z * beamPlace.w, 0.0, 1.0) * clamp(inBeam.z * 0.3, 0.0, 1.0));
}
#else
#define daylightHere() daylight.rgb
#endif

// Light to screen colour: soft shoulder, gamma included.
vec3 develop(vec3 light) {
    vec3 x = light * settings.x;
    return clamp((x * (6.2 * x + 0.5)) / (x * (6.2 * x + 1.7) + 0.06), 0.0, 1.0);
}

void main() {
    Surface s;
    s.uv = uv;
    s.position = place;
    s.toEye = normalize(eyeTime.xyz - place);
#ifdef LIT
    s.normal = normalize(normal);
    if (dot(s.normal, s.toEye) < -0.2) s.normal = -s.normal;
#else
    s.normal = vec3(0.0, 1.0, 0.0);
#endif
    s.color = tint.rgb;
    s.alpha = 1.0;
    s.metallic = s.coat = s.glass = 0.0;
    s.smoothness = 0.3;
    s.emission = vec3(0.0);
    surface(s);
    s.alpha *= tint.a;

#ifdef LIT
    vec3 albedo = s.color * s.color;
#ifdef MIRRORS
    vec3 n = s.normal;
    vec3 light = ambientLight(n);
    vec3 sun = sunColor.rgb * sunShare();
    light += sun * max(dot(n, sunDirection.xyz), 0.0);
#else
    vec3 light = ambient;
#ifdef SHADOWS
    light += sunlight * sunShare();
#endif
#endif
    vec3 shine = vec3(0.0);
    for (int i = 0; i < lampCount; ++i) {
        vec3 to = lampPlaces[i].xyz - place;
        float d2 = dot(to, to);
        vec3 l = to * inversesqrt(d2 + 1e-4);
        float reach = clamp(1.0 - d2 * lampPlaces[i].w, 0.0, 1.0);
        float cone = clamp((dot(-l, lampDirections[i].xyz) - lampColors[i].w) * lampDirections[i].w, 0.0, 1.0);
        vec3 lamp = lampColors[i].rgb * (reach * reach * cone / (1.0 + 0.05 * d2));
        // A lamp's colour shows in the lacquer, hardly in the paint below: a blue one would turn yellow green.
        light += mix(lamp, vec3(dot(lamp, vec3(0.3, 0.4, 0.1))), 0.9 * s.coat) * max(dot(s.normal, l), 0.0);
#ifdef MIRRORS
        shine += lamp * pow(max(dot(s.normal, normalize(l + s.toEye)), 0.0), exp2(2.0 + 8.0 * s.smoothness)) * s.smoothness * 2.0;
#endif
    }
#ifdef MIRRORS
    float facing = max(dot(n, s.toEye), 0.0);
    float edge = 1.0 - facing;
    edge = edge * edge * edge;
    vec3 r = reflect(-s.toEye, n);
    float blur = (1.0 - s.smoothness) * 5.0;
    vec3 mirrored = textureLod(surroundings, r, blur).rgb;
    mirrored = mix(mirrored, vec3(dot(mirrored, vec3(0.3, 0.59, 0.11))), 0.5 * s.coat); // or a red car turns orange at dusk
    mirrored *= mirrored * settings.w;
    vec3 base = mix(vec3(0.04), albedo, s.metallic);
    vec3 fresnel = base + (max(vec3(s.smoothness), base) - base) * (edge * 0.75);
    fresnel += s.coat * (0.07 + 0.15 * s.glass);
    float glint = max(dot(r, sunDirection.xyz), 0.0);
    shine += mirrored * fresnel + sun * (base + 0.04 * s.coat) * pow(glint, exp2(3.0 + 7.0 * s.smoothness)) * (s.smoothness * 8.0);
    vec3 color = albedo * light * (1.0 - s.metallic) + shine;
    s.alpha = clamp(s.alpha + s.glass * (edge * 0.6 + dot(shine, vec3(0.3))), 0.0, 1.0);
#else
    vec3 color = albedo * light;
#endif
    color = develop(color + s.emission);
#elif defined(ADDITIVE)
    vec3 color = s.color;
#else
    vec3 color = s.color * daylightHere() + s.emission;
#endif
#ifdef ADDITIVE
    result = vec4(color * clear, s.alpha);
#else
    result = vec4(mix(haze.rgb, color, clear), s.alpha);
#endif
}
