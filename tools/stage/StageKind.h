#pragma once

#include "Baker.h"

// data/Garage/NAME.json: rooms put together from simple shapes. Each member of "plain" and "lit" becomes "Garage/MESH.mesh";
// those of "lit" carry in their colours the light of "ambient" (a colour) and "lamps": tubes "from" and "to", "color", "power".
// A mesh is a list of shapes with one of these fields:
//   "box": [width, height, depth], with "bevel"
//   "ring": [inner radius, outer radius, height]; inner 0: a disc
//   "sheet": [width, height], seen from its -z side; its texture coordinates are metres from the middle of its lower edge
// and "at" (middle of the underside, metres), "turn" (degrees), "material", "color", "top" (colour at the upper end),
// "repeat": [count, x, y, z] (metres from one to the next).
BakeKind stageKind();
