#pragma once

#include "engine/Component.h"
#include "tutorial/GuideTypes.h"

// Plays the cut-scenes of the first race's tutorial.
class InnerTimelineGuideManager : public Component {
public:
    static inline Ref<InnerTimelineGuideManager> instance;
    void PlayTimelineGuide(GuideTypes::GuideType) {} // NOT BUILT YET
};
