#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"

// A trigger on the track that starts a step of the first race's tutorial.
class GuideItem : public Component, public GuideTypes {
public:
    static inline bool forceGuiding = false; // the tutorial guides the player
    static inline GuideType curGuideType = GuideType::None, lastGuideType = GuideType::None;
};
