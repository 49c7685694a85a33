#pragma once
// Pictures of a car made by the builder itself: the one that menus show, and the soft shadow below it.

#include <cstdint>

#include "CarBody.h"

struct CarPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba; // top row first
};

namespace carPictures {

struct View {
    Vec3 eye, forward, right, up;
    float zoom; // of the lens, as a share of the picture's width
    View(Vec3 from, Vec3 target, float lens);
    Vec2 onPicture(Vec3 place, int width, int height) const;
    Vec3 way(Vec2 pixel, int width, int height) const; // where the pixel looks
};
CarPicture from(const View& view, const shapes::Surface& car, const CarPlan& plan, int width, int height); // in studio light

// Three quarters from the front, in studio light, on nothing.
CarPicture portrait(const shapes::Surface& car, const CarPlan& plan, int width, int height);
// One part, bright on the quiet car that it belongs to. `place`: what fills the picture; `from`: the way to the camera.
struct Box {
    Vec3 low, high;
};
CarPicture part(const shapes::Surface& car, const shapes::Surface& part, Box place, Vec3 from, int width, int height);
// From above; the front of the car is the picture's upper edge. Covers the car and `margin` metres around it.
CarPicture shadow(const shapes::Surface& car, const CarPlan& plan, float margin);

} // namespace carPictures
