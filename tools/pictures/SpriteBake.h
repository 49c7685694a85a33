#pragma once
#include "Baker.h"

// data/Sprites: files of vector pictures, drawn into one PNG each.
//
//   {"folder": "Flags", "size": [96, 64], "sprites": {
//     "IT": [{"rect": [0, 0, 32, 64], "fill": "#008c45"}, ...]}}
//
// The folder lies below Sprites/, or below the root when it begins with "/".
// Coordinates are pixels from the upper left. Shapes, one per entry, later ones over earlier ones:
//   "circle": [x, y, radius]     "rect": [x, y, width, height], "radius": of its corners
//   "polygon": [[x, y], ...]     "line": [[x, y], ...], "width"
//   "star": [x, y, outer, inner, points]     "arc": [x, y, radius, from, to], "width" (degrees, clockwise from the top)
// Each may have "fill" and "fillTo" (colours of the upper and the lower edge), "stroke" and "strokeWidth" (outside the shape),
// "round" (softer corners), "rotate" (degrees, clockwise, about "about" or the middle), "soft" (pixels over which it fades) and
// "inside": true: only where the shape before it is. "use": a sprite of the same file drawn below; "frame": rounded corners for
// the whole picture.
BakeKind spriteKind();
