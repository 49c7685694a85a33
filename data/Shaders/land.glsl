// Things whose light lies in their vertex colours.
// unlit
// property _Color 1 1 1 1
void surface(inout Surface s) { s.color *= _Color.rgb; }
