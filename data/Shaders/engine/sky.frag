in vec2 uv;
out vec4 result;
uniform sampler2D backdrop;
void main() {
    vec3 c = texture(backdrop, uv).rgb;
    float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))); // hides the steps of dark skies
    result = vec4(c + (grain - 0.5) / 255.0, 1.0);
}
