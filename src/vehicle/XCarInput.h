#pragma once

#include "engine/Component.h"
#include "vehicle/Delegate.h"

// One control of a car: steering to a side, brake, nitro or drift. Buttons, tilt and drivers write it, the driving model reads
// it.
class XCarInput : public Component {
public:
    using PressDelegate = Delegate<XCarInput*>;

    float maxValue = 1;   // of a fully pressed control
    float inputValue = 0; // drivers also write negative ones
    bool pressed = false;
    PressDelegate OnPressDown, OnPressUp;

    static void describe(Describe& d);
    void FirePressDown() { OnPressDown(this); }
    void FirePressUp() { OnPressUp(this); }
    void release() { inputValue = 0, pressed = false; }
};

// Written by the computer's drivers.
class XAICarInput : public XCarInput {};
