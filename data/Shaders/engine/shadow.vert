layout(location = 0) in vec3 inPosition;
uniform mat4 world, sunProjection;
void main() { gl_Position = sunProjection * (world * vec4(inPosition, 1.0)); }
