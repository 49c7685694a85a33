// A ring around the middle of the blur, as a strip of 34 corners; with an outer radius below 0 one triangle over the whole window.
out vec2 uv;
uniform vec4 ring; // middle, inner and outer radius; shares of the window
void main() {
    float angle = float(gl_VertexID / 2 % 16) * 0.39269908;
    uv = ring.xy + vec2(cos(angle), sin(angle)) * (gl_VertexID % 2 == 0 ? ring.z : ring.w);
    if (ring.w < 0.0) uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
}
