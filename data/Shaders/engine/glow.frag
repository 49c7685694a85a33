// What glows, made small. It widens from frame to frame, so that one pass is enough. Alpha: dirt on the lens.
in vec2 at;
out vec4 result;
uniform sampler2D image;
uniform sampler2D before;
uniform vec3 pixel; // width, height, threshold
void main() {
    vec2 uv = at * 0.5 + 0.5;
    vec3 c = vec3(0.0), wide = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        vec2 way = vec2(float(i % 2) - 0.5, float(i / 2) - 0.5) * pixel.xy;
        vec3 p = texture(image, uv + way * 0.5).rgb;
        c += p * smoothstep(pixel.z, 1.05, max(p.r, max(p.g, p.b)));
        wide += texture(before, uv + way * 5.0).rgb;
    }
    vec2 cell = uv * vec2(24.0, 14.0); // spots on the lens
    float spots = smoothstep(0.55, 0.9, hash(floor(cell))) * smoothstep(0.5, 0.2, length(fract(cell) - 0.5));
    result = vec4(mix(wide, c, 0.25) * 0.25 - 0.002, spots * 0.6);
}
