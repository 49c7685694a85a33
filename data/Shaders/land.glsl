// Things whose light lies in their vertex colours.
// unlit
void surface(inout Surface s) {}
