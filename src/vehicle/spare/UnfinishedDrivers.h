#pragma once

#include "vehicle/XPlayerCar.h"

// Placeholders of drivers that were never finished.
class XPlayerAutoDriveCar : public XPlayerCar {
public:
    void started() override {}
    void frame() override {}
};
class XGhostAICar : public Component {
public:
    float curTime = 0, lastTime = 0;
};
