#pragma once
// Decals/NAME.json becomes a picture that is laid over a car's paint. Shapes are drawn in four views of the car:
//   top   [along, across]: along 0 at the nose to 1 at the tail, across -1 left to 1 right
//   side  [along, height]: both sides alike; height 0 at the ground to 1 at the windows
//   front, rear [across, height]
// License/NAME.json becomes the number plates.

#include "Baker.h"

BakeKind decalKind();
BakeKind plateKind();
