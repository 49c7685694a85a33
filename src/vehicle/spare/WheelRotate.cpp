/*
 * Spins up to four wheels at a steady rate, set through the described fields.
 */
#include "vehicle/spare/WheelRotate.h"

#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(WheelRotate);

void WheelRotate::describe(Describe& d) {
    d.field("rotateSpeed", &WheelRotate::rotateSpeed)
        .field("wheelFL", &WheelRotate::wheelFL)
        .field("wheelFR", &WheelRotate::wheelFR)
        .field("wheelBL", &WheelRotate::wheelBL)
        .field("wheelBR", &WheelRotate::wheelBR);
}

void WheelRotate::frame() {
    // Scaled by the frame's time: 200 degrees per second over 0.02 s is 4 degrees.
    for (SceneObject* wheel : {wheelFL.get(), wheelFR.get(), wheelBL.get(), wheelBR.get()})
        if (wheel) wheel->rotate({rotateSpeed * Clock::delta(), 0, 0});
}
