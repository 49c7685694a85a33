#pragma once

#include "engine/physics/Physics.h"

// A stretch of road to be taken slowly.
class XRoadBrakeRegion : public Component {
public:
    float maxSpeedKPH = 80;
    Ref<Collider> co;
    static void describe(Describe& d);
    void started() override;
};
