in vec2 uv;
in vec2 local;
in vec4 tint;
#ifndef PLAIN
flat in vec4 corners, form, edge;
flat in vec4 extent;
flat in float scale;
#endif
uniform sampler2D picture;
out vec4 result;

SURFACE

void main() {
    vec4 c = tint;
#ifdef OWN
    Surface s;
    s.uv = uv;
    s.position = vec3(local, 0.0);
    s.normal = s.toEye = vec3(0.0, 0.0, 1.0);
    s.color = tint.rgb;
    s.alpha = 1.0;
    s.metallic = s.smoothness = s.coat = s.glass = 0.0;
    s.emission = vec3(0.0);
    surface(s);
    c = vec4(s.color + s.emission, s.alpha * tint.a);
#elif defined(PICTURE)
    c *= uv.x < -8.0 ? vec4(1.0) : texture(picture, uv);
#endif
#ifndef PLAIN
    c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11))), extent.w);
    float r = local.x > 0.0 ? (local.y > 0.0 ? corners.z : corners.y) : (local.y > 0.0 ? corners.w : corners.x);
    vec2 e = abs(local) - extent.xy;
    e.x *= inversesqrt(1.0 + form.x * form.x / max(4.0 * extent.y * extent.y, 1.0));
    e += r;
    float d = min(max(e.x, e.y), 0.0) + length(max(e, 0.0)) - r;
    float inside = clamp(0.5 - d * scale, 0.0, 1.0);
    if (form.y > 0.0) {
        float rim = clamp((d + form.y) * scale + 0.5, 0.0, 1.0);
        float a = mix(c.a, edge.a, rim);
        c = vec4(mix(c.rgb * c.a, edge.rgb * edge.a, rim) / max(a, 1e-4), a);
    }
    if (form.z > 0.0) {
        inside = clamp(1.0 - d / form.z, 0.0, 1.0);
        inside *= inside;
    }
    if (form.w < 1.0) {
        vec2 share = local / max(extent.xy, vec2(1e-4)) * 0.5 + 0.5;
        vec2 pixel = 0.5 / max(extent.xy * scale, vec2(1e-4));
        int way = int(extent.z + 0.5);
        float left;
        if (way == 0) left = (form.w - share.x) / pixel.x;
        else if (way == 1) left = (share.x - 1.0 + form.w) / pixel.x;
        else if (way == 2) left = (form.w - share.y) / pixel.y;
        else if (way == 3) left = (share.y - 1.0 + form.w) / pixel.y;
        else {
            float turn = fract(atan(way == 4 ? local.x : -local.x, local.y) / 6.2831853);
            left = (form.w - turn) * length(local) * 6.2831853 * scale;
        }
        inside *= form.w <= 0.0 ? 0.0 : clamp(left + 0.5, 0.0, 1.0);
    }
    c.a *= inside;
#endif
    result = c;
}
