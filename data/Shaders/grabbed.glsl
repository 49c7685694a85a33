// Shows a picture of the scene, its colours a little apart, as thick glass does.
// unlit
// texture _R
// texture _G
// texture _B
void surface(inout Surface s) {
    vec2 at = vec2(s.uv.y, 1.0 - s.uv.x), apart = vec2(0.006, 0.0); // built boxes carry their pictures lying on the side
    s.color = vec3(sample_R(at - apart).r, sample_G(at).g, sample_B(at + apart).b);
}
