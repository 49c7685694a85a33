#pragma once

#include "vehicle/DrivingGuide.h"
#include "vehicle/XCarInput.h"

// Steers by tilting the device: drives a left and a right input.
class XCarTiltInput : public XCarInput {
public:
    Ref<XCarInput> leftInput, rightInput;
    float deltaPerSecond = 2; // value for each g of tilt
    bool simulate = true;
    bool leftDown = false, rightDown = false;

    static void describe(Describe& d);
    void frame() override;
    // Steers when the tilt to that side exceeds `minTilt` (g).
    bool checkRightTilt(float minTilt);
    bool checkLeftTilt(float minTilt);
    void setTiltNull();
};
