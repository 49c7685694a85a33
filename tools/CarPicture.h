#pragma once
// Pictures of a car made by the builder itself: the one that menus show, and the soft shadow below it.

#include <cstdint>

#include "CarBody.h"

struct CarPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba; // top row first
};

namespace carPictures {

// Three quarters from the front, in studio light, on nothing.
CarPicture portrait(const shapes::Surface& car, const CarPlan& plan, int width, int height);
// From above; the front of the car is the picture's upper edge. Covers the car and `margin` metres around it.
CarPicture shadow(const shapes::Surface& car, const CarPlan& plan, float margin);

} // namespace carPictures
