#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"

// Plays the cut-scenes of the first race's tutorial.
class InnerTimelineGuideManager : public Component {
public:
    static inline Ref<InnerTimelineGuideManager> instance;
    void PlayTimelineGuide(GuideTypes::GuideType) {} // NOT BUILT YET
};
