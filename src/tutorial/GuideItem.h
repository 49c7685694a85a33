#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"
#include "vehicle/DrivingGuide.h"

// A trigger on the track that starts a step of the first race's tutorial.
class GuideItem : public Component, public GuideTypes, public GuidedDriving {
public:
    static inline GuideType curGuideType = GuideType::None, lastGuideType = GuideType::None;
};
