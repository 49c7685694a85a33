#pragma once
// Solids that are added to a car: mirrors, handles, wings, pipes, splitters. Each is one object in a description with
// a "kind"; places are drawn in the car's views and fitted to its proportions.

#include "CarPlan.h"

namespace carDetails {

// `body`: right half, on which things are set. The result has both sides.
shapes::Surface make(const Description& detail, const CarPlan& plan, const shapes::Surface& body, CarPlan::Detail level);
shapes::Surface interior(const CarPlan& plan); // seats, dashboard, wheel

} // namespace carDetails
