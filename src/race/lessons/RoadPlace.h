#pragma once

#include "engine/Component.h"
#include "engine/Maths.h"

// Places along the road of the race, in metres after the finish line and metres to the right of its middle.
struct RoadLine {
    static Vec3 at(float along, float side, float height = 0); // above the ground there
    static Quat heading(float along);                          // level, in race direction
    static float along(Vec3 place);                            // of the road's point closest to it
};

// Puts its object there, when the scene starts.
class RoadPlace : public Component {
public:
    static void describe(Describe& d);
    float along = 0, side = 0, height = 0; // metres
    float turn = 0;                        // degrees
    void created() override;
};
