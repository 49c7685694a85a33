#pragma once

#include "engine/Component.h"

// Keeps what a camera shows from side to side on screens narrower than 16:9: a car stays whole there, with more room above and
// below. On the camera's object.
class WideView : public Component {
public:
    static void describe(Describe& d);
    float fieldOfView = 60; // degrees, vertical, at 16:9

    void lateFrame() override;
};
