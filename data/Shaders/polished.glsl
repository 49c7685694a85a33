// Polished floor: shows the picture of a camera that looks up from below it (FloorMirror), more at flat angles.
// unlit
// property _Color 0.1 0.11 0.14 1
// property _Mirror 0
// texture _MainTex
void surface(inout Surface s) {
    float far = length(s.position.xz), flat_ = 1.0 - s.toEye.y;
    vec2 slab = abs(fract(s.position.xz / 4.0) - 0.5) * 4.0; // joints every 4 m
    float joint = smoothstep(0.0, 0.02 + fwidth(slab.x), 2.0 - slab.x) * smoothstep(0.0, 0.02 + fwidth(slab.y), 2.0 - slab.y);
    float cloud = 0.9 + 0.1 * sin(s.position.x * 1.7 + sin(s.position.z * 1.3) * 1.5) * sin(s.position.z * 0.9 + 1.0);
    vec3 c = _Color.rgb * cloud * (0.35 + 1.15 * exp(-far * far * 0.045)) * (0.6 + 0.4 * joint);

    vec4 p = viewProjection * vec4(s.position, 1.0);
    vec2 at = p.xy / p.w * 0.5 + 0.5;
    at.y = 1.0 - at.y;
    vec3 seen = sample_MainTex(at).rgb * 0.4 + sample_MainTex(at + vec2(0.0, 0.006)).rgb * 0.3 + sample_MainTex(at - vec2(0.0, 0.006)).rgb * 0.3;
    s.color *= c + seen * _Mirror.x * (0.16 + 0.6 * flat_ * flat_ * flat_) * (0.7 + 0.3 * joint) * cloud;
}
