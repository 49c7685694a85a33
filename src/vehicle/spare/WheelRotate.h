#pragma once

#include "engine/SceneObject.h"

// Turns a show car's wheels.
class WheelRotate : public Component {
public:
    float rotateSpeed = 200; // degrees per second
    Ref<SceneObject> wheelFL, wheelFR, wheelBL, wheelBR;
    static void describe(Describe& d);
    void frame() override;
};
