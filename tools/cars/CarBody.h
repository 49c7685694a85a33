#pragma once
// Models one car from its plan: body with openings, cabin, exchangeable parts. Details and wheels are modelled elsewhere.

#include "CarPlan.h"

struct CarModel {
    struct Part {
        std::string name;
        std::vector<shapes::Surface> variants; // the first is the stock one
    };
    struct Exhaust {
        shapes::Surface surface;
        std::vector<Vec3> tips;
    };
    shapes::Surface body; // everything that stays on the car
    std::vector<Part> parts;
    std::vector<Exhaust> exhausts;
    shapes::Surface wheel;      // outer face towards +x
    std::array<Vec3, 4> wheels; // centres: front left, front right, rear left, rear right

    std::size_t triangles() const; // of the car as it is sold
    static CarModel build(const CarPlan& plan, const struct CarWheel& rim, CarPlan::Detail detail);
    shapes::Surface assembled(std::size_t variant = 0, const std::string& without = "") const; // for pictures and tests
};
