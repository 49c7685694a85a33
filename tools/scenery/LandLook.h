#pragma once
// Colours of a theme's ground and water, by region.

#include <map>

#include "Description.h"

struct LandLook {
    struct Ground {
        Color open{1}, roadside{1}, slope{1}, patch{1}; // open ground, beside the road, steep places, patches
        static Ground read(const Description& from, const Ground& fallback);
    };
    Ground ground; // where a track names no region
    std::map<std::string, Ground> regions;
    Color shore{1}, quay{1}; // where land and water meet
    Color deep{0.1f, 0.25f, 0.35f, 1}, shallow{0.2f, 0.45f, 0.5f, 1};

    static LandLook read(const Description& theme);
};
