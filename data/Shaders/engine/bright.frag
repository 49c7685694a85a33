// What glows, made small.
in vec2 at;
out vec4 result;
uniform sampler2D image;
uniform vec4 step_; // between the samples, threshold
void main() {
    vec2 uv = at * 0.5 + 0.5;
    vec3 c = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        vec3 p = texture(image, uv + vec2(float(i % 2) - 0.5, float(i / 2) - 0.5) * step_.xy * 2.0).rgb;
        float most = max(p.r, max(p.g, p.b));
        c += p * smoothstep(step_.z, 1.05, most);
    }
    result = vec4(c * 0.25, 1.0);
}
