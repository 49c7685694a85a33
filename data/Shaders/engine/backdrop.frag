// One side of the cube behind everything.
in vec2 at;
out vec4 result;
uniform vec3 sideForward, sideRight, sideUp;
void main() {
    result = vec4(clamp(skyColor(normalize(sideForward + at.x * sideRight + at.y * sideUp)), 0.0, 1.0), 1.0);
}
