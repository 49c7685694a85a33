// A waving chequered flag over the screen; _Size: pixels of a square.
// interface
// unlit
// blend alpha
// property _Color 1 1 1 1
// property _Size 32
void surface(inout Surface s) {
    vec2 p = s.position.xy / _Size.x;
    float at = p.x * 0.32 - time * 7.0;
    vec2 square = floor(p + vec2(0.0, sin(at) * 0.16));
    float light = mod(square.x + square.y, 2.0);
    s.color = _Color.rgb * mix(0.04, 0.95, light) * (0.84 + 0.16 * cos(at));
    s.alpha = _Color.a;
}
