#pragma once
// Posters/NAME.json: a car on a road at dusk, as a picture "Posters/NAME". "car", "size" (pixels), "eye" and "target" (metres
// from the middle of the car: x its right, y up, z ahead), "zoom" (longer lens: more).

#include "Baker.h"

BakeKind posterKind();
