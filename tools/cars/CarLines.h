#pragma once
// What the paint of a race car shows without a single triangle: seams, handles, a crease round the body, and how the colour
// runs from the light above to the road below. Multiplied with the paint; `kCarLinesPlain` leaves it as it is.

#include "CarPicture.h"

constexpr float kCarLinesPlain = 0.8f;
CarPicture carLines(const CarPlan& plan);
