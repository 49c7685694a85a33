#pragma once

#include "vehicle/XCarController.h"
#include "vehicle/wheels/XSkidmarks.h"
#include "vehicle/wheels/XWheelSuspension.h"

// Lays the marks of one wheel, in drifts.
class XWheelSkidmarks : public Component {
public:
    Ref<XCarController> vehicle; // none given: the one at the car's root
    float intensityFactor = 1;   // 0..1
    Ref<RigidBody> vehicleRigid;
    Ref<XSkidmarks> skidmarks;
    Ref<XWheelSuspension> wheelSuspension;
    int lastSkidmark = -1; // none: the strip has ended
    XWheelSuspension::WheelHit hit;
    int interval = 0;
    Vec3 skidPoint{0};
    float skidIntensity = 0;
    bool animatorCtrlSkid = false; // a cut-scene lays them

    static void describe(Describe& d);
    void started() override;
    void physicsStep() override;
};
