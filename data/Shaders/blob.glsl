// A round patch with a soft edge: shadows that are thrown on the ground. The vertex colour's alpha fades it.
// unlit
// blend alpha
// twosided
// property _Color 0 0 0 0.6
void surface(inout Surface s) {
    s.color = _Color.rgb;
    s.alpha = _Color.a * (1.0 - smoothstep(0.3, 1.0, length(s.uv * 2.0 - 1.0)));
}
