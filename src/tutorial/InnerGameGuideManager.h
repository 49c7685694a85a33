#pragma once

#include "engine/Component.h"
#include "tutorial/GuideTypes.h"

// Runs the tutorial of the first race.
class InnerGameGuideManager : public Component {
public:
    static inline bool autoDriftRight = false, autoDriftLeft = false; // the tutorial drives a drift
    bool crashingAIOvertaked = false;
    float guideDirInputFixValue = 1;                  // steering value during its steering steps
    void playHideGuideSound(GuideTypes::GuideType) {} // NOT BUILT YET
};
