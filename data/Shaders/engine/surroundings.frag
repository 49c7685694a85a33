// One side of the cube that smooth things mirror.
in vec2 at; // -1..1
out vec4 result;
uniform vec3 sideForward, sideRight, sideUp;
uniform float studio;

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
    c = mix(c, skyGround.rgb * 0.55, smoothstep(height + 0.03, height - 0.02, d.y) * smoothstep(-0.12, 0.02, d.y) * 0.85);
    if (studio > 0.0) {
        vec3 room = mix(vec3(0.035, 0.04, 0.05), vec3(0.10, 0.11, 0.13), smoothstep(-0.3, 0.6, d.y));
        room = mix(room, vec3(0.02), smoothstep(0.0, -0.25, d.y));
        room += vec3(1.0, 0.98, 0.94) * lamp(d, vec3(0.15, 1.0, 0.1), vec2(0.28, 1.1), 0.06);
        room += vec3(0.75, 0.85, 1.0) * lamp(d, vec3(1.0, 0.35, 0.25), vec2(0.9, 0.13), 0.07) * 0.8;
        room += vec3(1.0, 0.78, 0.6) * lamp(d, vec3(-1.0, 0.3, 0.35), vec2(0.8, 0.1), 0.07) * 0.75;
        room += vec3(0.8, 0.9, 1.0) * lamp(d, vec3(0.1, 0.3, -1.0), vec2(0.9, 0.08), 0.06) * 0.6;
        room += vec3(0.9, 0.95, 1.0) * lamp(d, vec3(0.0, 0.35, 1.0), vec2(0.7, 0.07), 0.06) * 0.6;
        c = mix(c, room, studio);
    }
    result = vec4(clamp(c, 0.0, 1.0), 1.0);
}
