// Blurs along one axis.
in vec2 at;
out vec4 result;
uniform sampler2D image;
uniform vec4 step_;
void main() {
    vec2 uv = at * 0.5 + 0.5;
    vec3 c = texture(image, uv).rgb * 0.2;
    c += (texture(image, uv + step_.xy * 1.4).rgb + texture(image, uv - step_.xy * 1.4).rgb) * 0.22;
    c += (texture(image, uv + step_.xy * 3.3).rgb + texture(image, uv - step_.xy * 3.3).rgb) * 0.12;
    c += (texture(image, uv + step_.xy * 5.2).rgb + texture(image, uv - step_.xy * 5.2).rgb) * 0.06;
    result = vec4(c, 1.0);
}
