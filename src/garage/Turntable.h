#pragma once

#include "engine/Component.h"

// Turns its object slowly about its upright axis.
class Turntable : public Component {
public:
    static void describe(Describe& d);
    float speed = 8; // degrees a second
    void frame() override;
};
