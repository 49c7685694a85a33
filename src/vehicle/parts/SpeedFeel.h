#pragma once

#include "vehicle/XCarController.h"

// What lets the player feel how fast the car goes: the wind, the tyres on the road, streaks of air, and a jolt when it lands.
class SpeedFeel : public Component {
public:
    Ref<AudioSource> wind, tyres;

    void started() override;
    void frame() override;

private:
    Ref<XCarController> car_;
    Ref<SceneObject> strong_, streaks_; // the car's streaks at full speed, and those below it
    float flown_ = 0;                   // seconds in the air until now
};
