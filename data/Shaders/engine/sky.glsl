// The sky in one direction, as seen on screen.
uniform vec4 skyTop, skyHorizon, skyGround, skyTint;
uniform vec4 sunPlace;  // towards the sun
uniform vec4 sunGlow;   // colour, size
uniform vec4 skyExtras; // stars, clouds, city glow, northern lights
uniform int one;        // keeps loops from being written out: the sky is painted once, but compiled at a new player's start

float noise(vec2 p) {
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(hash(i), hash(i + vec2(1, 0)), f.x), mix(hash(i + vec2(0, 1)), hash(i + vec2(1, 1)), f.x), f.y);
}

vec3 skyColor(vec3 d) {
    float h = max(d.y, 0.0);
    vec3 c = mix(skyHorizon.rgb, skyTop.rgb, 1.0 - exp(-3.2 * h));
    float s = max(dot(d, sunPlace.xyz), 0.0);
    vec3 glow = sunGlow.rgb * sunGlow.w;
    if (skyExtras.x > 0.0 && h > 0.02) {
        vec2 grid = vec2(atan(d.x, d.z) * 90.0, d.y * 110.0);
        vec2 cell = floor(grid);
        vec2 at = fract(grid) - 0.5 - 0.6 * (vec2(hash(cell + 7.0), hash(cell + 19.0)) - 0.5);
        float star = step(0.93, hash(cell)) * smoothstep(0.16, 0.02, length(at)) * (0.3 + 0.7 * hash(cell + 3.0));
        c += vec3(0.9, 0.95, 1.0) * star * skyExtras.x * smoothstep(0.02, 0.3, h);
    }
    c += glow * (pow(s, 5.0) * 0.12 + pow(s, 50.0) * 0.16 + pow(s, 700.0) * 0.45);
    if (skyExtras.y > 0.0 && d.y > 0.0) {
        vec2 p = d.xz / (d.y + 0.12) * 1.3 + 5.0;
        float n = 0.0;
        for (int i = 0; i < 4 * one; ++i)
            n += noise(p * vec4(1.0, 2.1, 4.3, 8.9)[i] + vec4(0.0, 3.1, 1.7, 0.0)[i]) * vec4(0.5, 0.25, 0.14, 0.08)[i];
        float cover = smoothstep(0.75 - 0.5 * skyExtras.y, 1.0 - 0.45 * skyExtras.y, n + 0.12) * smoothstep(0.0, 0.18, d.y);
        vec3 cloud = mix(skyHorizon.rgb, vec3(1.0), 0.35) * (0.72 + 0.5 * n) + glow * pow(s, 6.0) * 0.2;
        c = mix(c, cloud, cover * 0.8);
    }
    c += sunGlow.rgb * smoothstep(0.9988, 0.9994, s) * min(sunGlow.w, 1.0);
    if (skyExtras.w > 0.0 && h > 0.02) {
        vec2 way = normalize(d.xz);
        float a = atan(way.x, way.y);
        for (int i = 0; i < 3 * one; ++i) { // curtains with rays
            float k = float(i), up = h - (0.13 + 0.13 * k + 0.07 * sin(a * (2.0 + k) + k * 2.1) + 0.03 * sin(a * 5.0 + k));
            float ray = 0.45 + 0.55 * noise(way * (17.0 + 8.0 * k) + k * 9.0), there = smoothstep(0.25, 0.6, noise(way * 1.7 + k * 4.0 + 2.0));
            float light = smoothstep(-0.03, 0.02, up) * exp(-max(up, 0.0) * (8.0 - k)) * ray * there;
            c += mix(vec3(0.1, 0.95, 0.5), vec3(0.55, 0.2, 0.85), clamp(up * 3.5, 0.0, 1.0)) * light * skyExtras.w * 0.7;
        }
    }
    c += vec3(1.0, 0.6, 0.3) * skyExtras.z * 0.35 * exp(-9.0 * h);
    c = mix(c, mix(skyHorizon.rgb, skyGround.rgb, 0.85), smoothstep(0.0, -0.08, d.y));
    return c * skyTint.rgb;
}
