#pragma once
// Bends a finished car into a silhouette of its own. Wheels, their arches and the outer measures stay as they are.
// Along the car, places are counted by its axles: 2 nose, 1 front axle, -1 rear axle, -2 tail.

#include <set>

#include "MeshShapes.h"

struct CarPlan;
class Description;

class CarReshape {
public:
    static CarReshape read(const Description& car, const CarPlan& plan);
    Vec3 at(Vec3 p) const;
    // Points in `fixed` are followed to their new places in `moved`.
    void apply(shapes::Surface& surface, const std::set<shapes::PlaceKey>& fixed, std::set<shapes::PlaceKey>& moved) const;

private:
    // Metres by which things rise: the line below the windows, the roof beyond that line, and the underside of the tail.
    shapes::Graph belt_, roof_;
    float tuck_ = 0.18f;
    shapes::Graph narrow_;   // share of its width by which the roof draws in towards the middle
    shapes::Graph slide_;    // metres by which all above the arches moves forwards
    Vec2 nose_{0}, tail_{0}; // metres by which the ends draw back at the bottom and at the top
    shapes::Graph bonnet_;   // height of the body along its middle
    float frontAxle_ = 1, rearAxle_ = -1, front_ = 2, rear_ = -2, radius_ = 0.3f, opening_ = 0.3f, height_ = 1;
    float place(float z) const;
};
