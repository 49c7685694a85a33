// One side of the sky's cube: as it is drawn behind everything, or as smooth things mirror it.
in vec2 at; // -1..1
out vec4 result;
uniform vec3 sideForward, sideRight, sideUp;
uniform float studio, houses; // 0..1; both 0 behind everything

float lamp(vec3 d, vec3 middle, vec2 size, float soft) { // a flat soft box that hangs in direction `middle`
    vec3 z = normalize(middle);
    vec3 x = normalize(cross(vec3(0.0, 1.0, 0.001), z)), y = cross(z, x);
    float front = dot(d, z);
    vec2 p = abs(vec2(dot(d, x), dot(d, y)) / max(front, 0.001)) - size;
    return front > 0.0 ? smoothstep(soft, 0.0, max(p.x, p.y)) : 0.0;
}

void main() {
    vec3 d = normalize(sideForward + at.x * sideRight + at.y * sideUp);
    vec3 c = skyColor(d);
    // A row of houses and trees around: paint needs a dark band to look like paint.
    float angle = atan(d.x, d.z) * 5.0;
    float height = 0.05 + 0.16 * hash(vec2(floor(angle), 3.0)) + 0.05 * noise(vec2(angle * 6.0, 1.0));
    c = mix(c, skyGround.rgb * 0.55, smoothstep(height + 0.03, height - 0.02, d.y) * smoothstep(-0.12, 0.02, d.y) * 0.85 * houses);
    if (studio > 0.0) {
        float around = atan(d.x, d.z);
        vec3 room = mix(vec3(0.05, 0.055, 0.07), vec3(0.13, 0.14, 0.17), smoothstep(-0.1, 0.7, d.y));
        room = mix(room, vec3(0.10, 0.105, 0.12), smoothstep(0.02, -0.3, d.y)); // the floor, lit near the car
        room += vec3(0.30, 0.36, 0.46) * smoothstep(0.10, 0.0, abs(d.y - 0.08)) * (0.6 + 0.4 * cos(around * 2.0)); // glow along the wall
        room += vec3(1.0, 0.98, 0.94) * lamp(d, vec3(0.15, 1.0, 0.1), vec2(0.26, 1.3), 0.05);
        room += vec3(0.8, 0.88, 1.0) * lamp(d, vec3(1.0, 0.42, 0.1), vec2(1.3, 0.10), 0.03);
        room += vec3(1.0, 0.82, 0.66) * lamp(d, vec3(-1.0, 0.40, 0.1), vec2(1.3, 0.09), 0.03);
        room += vec3(0.8, 0.9, 1.0) * lamp(d, vec3(0.1, 0.45, -1.0), vec2(0.9, 0.08), 0.03) * 0.8;
        room += vec3(0.9, 0.95, 1.0) * lamp(d, vec3(0.0, 0.45, 1.0), vec2(0.7, 0.08), 0.03) * 0.8;
        c = mix(c, room, studio);
    }
    result = vec4(clamp(c, 0.0, 1.0), 1.0);
}
