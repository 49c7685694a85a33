#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"
#include "vehicle/DrivingGuide.h"

// A trigger on the track that starts a step of the first race, or in later races a hint.
class GuideItem : public Component, public GuideTypes, public GuidedDriving {
public:
    static inline GuideType curGuideType = GuideType::None;  // Null after a step was closed
    static inline GuideType lastGuideType = GuideType::None; // closed last
    static void describe(Describe& d);

    GuideType guideType = GuideType::None;
    float autoHideDelayTime = 3; // above 0: the step closes itself
    float levelGuideMinTimeScale = 0.1f, levelGuideToMinTimeScaleTime = 3, levelGuideStayMinTimeScaleTime = 2; // of a hint
    bool hittedCar = false;

    void created() override;
    void triggerEnter(Collider& other) override;
};
