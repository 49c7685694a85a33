// One side of the box behind everything, as far away as can be.
out vec2 uv;
uniform vec3 sideForward, sideRight, sideUp;
uniform vec4 field; // of the picture: its middle, half its size
uniform mat3 eye;
void main() {
    vec2 at = vec2(gl_VertexID % 2, gl_VertexID / 2) * 2.0 - 1.0;
    uv = field.xy + at * field.zw;
    gl_Position = (eye * (sideForward + at.x * sideRight + at.y * sideUp)).xyzz;
}
