#pragma once
// Wheels from a few numbers. The outer face looks towards +x; the centre is the origin.

#include "CarPlan.h"

struct CarWheel {
    int spokes = 5;
    float twins = 0; // 0: single spokes; else angle in degrees between the two halves of a pair at the rim
    float widthHub = 0.1f, widthRim = 0.06f; // of a spoke, as a share of the wheel's radius
    float sweep = 0;                         // degrees that a spoke leans round
    float dish = 0.1f;                       // how deep the hub lies behind the rim's edge, as a share of the wheel's width
    float tyre = 0.2f;                       // height of the tyre's side, as a share of the wheel's radius
    float hub = 0.2f;                        // radius of the middle, as a share of the wheel's radius
    int material = carMaterials::Rim, lip = carMaterials::Rim;
    bool cover = false; // a closed disc with holes between the spokes' ends, as on lorries and plain cars

    static CarWheel read(const Description& description);
    shapes::Surface build(float radius, float width, CarPlan::Detail detail) const;
    static shapes::Surface brake(float radius, CarPlan::Detail detail); // disc and caliper, which do not turn
};
