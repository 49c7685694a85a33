// Walls with windows. uv counts windows and floors; vertex colours are the wall in its light, alpha the kind and the house:
// (kind * 16 + house) / 255.
// Drawn late: what is hidden by then costs nothing.
// queue 1
// unlit
// property _Lit 0.1
// property _Warm 1 0.8 0.5
// property _Cool 0.7 0.85 1
// property _Glass 0.3 0.35 0.42
float scatter(vec2 cell) {
    vec3 q = fract(vec3(cell.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
void surface(inout Surface s) {
    float code = floor(tint.a * 255.0 + 0.5), kind = floor(code / 16.0);
    s.alpha = 1.0;
    vec2 blur = max(fwidth(s.uv), vec2(0.004)), sharp = 1.0 / blur;
    // Courses of stone, each block in a tone of its own, and a ledge below each floor.
    float course = floor(s.uv.y * 6.0), block = scatter(vec2(floor(s.uv.x * 3.0 + 0.5 * course), course));
    float ledge = clamp((0.035 - abs(fract(s.uv.y + 0.5) - 0.5)) * sharp.y + 0.5, 0.0, 1.0) * min(1.0, 0.07 * sharp.y);
    s.color *= 1.0 + (block - 0.5) * clamp(0.22 - blur.x * 0.45 - blur.y, 0.0, 0.17) - 0.2 * ledge;
    if (kind == 5.0) return; // no windows
    // Half the width and height of a window: plain, ribbon, glass, tall, balcony, (blank), sash.
    vec2 size = kind < 1.0 ? vec2(0.27, 0.3) : kind < 2.0 ? vec2(0.5, 0.27) : kind < 3.0 ? vec2(0.46, 0.44) : kind < 4.0 ? vec2(0.2, 0.38) : kind < 5.0 ? vec2(0.36, 0.34) : vec2(0.24, 0.34);
    vec2 cell = floor(s.uv), at = abs(s.uv - cell - 0.5);
    vec2 inside = clamp((size - at) * sharp + 0.5, 0.0, 1.0), pane = clamp((size - 0.035 - at) * sharp + 0.5, 0.0, 1.0);
    pane *= 1.0 - 0.7 * clamp((0.014 - at) * sharp + 0.5, 0.0, 1.0) * min(vec2(1.0), 0.028 * sharp) * vec2(kind != 2.0, kind > 2.5); // bars
    vec2 many = clamp(blur * 2.0 - 0.7, 0.0, 1.0); // windows smaller than a pixel or two: their mean
    inside = mix(inside, 2.0 * size, many);
    pane = mix(pane, 2.0 * size - 0.07, many);
    float chance = scatter(cell + (code - kind * 16.0) * 17.0), each = 1.0 - max(many.x, many.y);
    float dark = 1.0 - daylight.g, many_ = _Lit.x + (0.45 - min(_Lit.x, 0.45)) * dark; // at night more are at home
    float lit = many_ * (0.3 + 1.4 * scatter(vec2(cell.y, code))); // whole floors are dark
    float shine = 0.55 + 0.45 * fract(chance * 61.0), light = dot(s.color, vec3(0.6));
    vec3 lamp = (chance < lit * 0.7 ? _Warm.rgb : _Cool.rgb) * shine;
    vec3 glass = mix(_Glass.rgb * (0.35 + 0.65 * light), haze.rgb, 0.12 + 0.2 * chance * light);
    vec3 seen = mix(glass, lamp, mix(many_, float(chance < lit), each));
    s.color = mix(s.color * (1.0 + 0.22 * inside.x * inside.y), seen, pane.x * pane.y);
    s.emission = lamp * (1.0 - daylight.rgb) * (mix(many_, float(chance < lit), each) * pane.x * pane.y);
}
