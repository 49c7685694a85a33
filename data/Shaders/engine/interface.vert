// One rectangle of the interface from one record.
layout(location = 0) in vec4 rect;     // middle, half size; pixels
layout(location = 1) in vec4 radii;
layout(location = 2) in vec4 shape;    // slant, border, softness, fill
layout(location = 3) in vec4 uvRect;   // lower left, size
layout(location = 4) in vec4 axes;     // x axis, y axis on screen
layout(location = 5) in vec4 rest;     // offset on screen, how to fill, grayscale
layout(location = 6) in vec4 bottom;
layout(location = 7) in vec4 top;
layout(location = 8) in vec4 borderColor;
uniform vec2 screen;
uniform vec2 part; // x: a strip of ten corners, so wide within the edge; y: what such a strip leaves
out vec2 uv;
out vec2 local; // pixels from the middle, as if not slanted
out vec4 tint;
#ifndef PLAIN
flat out vec4 corners, form, edge;
flat out vec4 extent; // half size, how to fill, grayscale
flat out float scale;
#endif
void main() {
    int which = part.x > 0.0 ? gl_VertexID / 2 % 4 : gl_VertexID;
    if (part.x > 0.0) which ^= which >> 1; // round about
    vec2 corner = vec2(which & 1, which >> 1) * 2.0 - 1.0;
#ifdef PLAIN
    local = corner * (rect.zw - part.y);
#else
    scale = max(length(axes.xy), 1e-4);
    local = corner * (part.x > 0.0 && gl_VertexID % 2 == 1 ? rect.zw - part.x : rect.zw + shape.z + 1.0 / scale);
    corners = radii;
    form = shape;
    edge = borderColor;
    extent = vec4(rect.zw, rest.zw);
#endif
    vec2 share = local / max(rect.zw, vec2(1e-4)) * 0.5 + 0.5;
    uv = uvRect.xy + uvRect.zw * share;
    tint = mix(bottom, top, clamp(share.y, 0.0, 1.0));
    vec2 p = rect.xy + local + vec2(shape.x * (share.y - 0.5), 0.0);
    p = axes.xy * p.x + axes.zw * p.y + rest.xy;
    gl_Position = vec4(p / screen * 2.0 - 1.0, 0.0, 1.0);
}
