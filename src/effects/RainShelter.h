#pragma once
#include "engine/Component.h"
#include "engine/Maths.h"

// Keeps the rain out of tunnels: while the camera is in one, no new drops fall. Each child stands in the middle of a dry box.
class RainShelter : public Component {
public:
    static void describe(Describe& d);
    Vec3 size{30, 10, 30}; // of the boxes, metres

    void lateFrame() override;
};
