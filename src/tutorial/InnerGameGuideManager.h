#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"

// Runs the tutorial of the first race.
class InnerGameGuideManager : public Component {
public:
    static inline Ref<InnerGameGuideManager> instance;                // null where nothing is to be learnt
    static inline bool autoDriftRight = false, autoDriftLeft = false; // the tutorial drives a drift
    static void describe(Describe& d);
    void created() override { instance = this; }
    Ref<SceneObject> ctrlTouch, ctrlTilt, ctrlAutoDrive; // the buttons of each control mode
    bool crashingAIOvertaked = false;
    float guideDirInputFixValue = 1; // steering value during its steering steps

    // NOT BUILT YET
    void playHideGuideSound(GuideTypes::GuideType) {}
    void showGuide(GuideTypes::GuideType, float) {}
    void hideGuide(bool) {}
};
