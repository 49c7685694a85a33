#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"

// Hints in the races of the first chapter.
class LevelGuideManager : public Component {
public:
    static inline Ref<LevelGuideManager> instance;
    static inline int levelDriftCount = 0, levelNitroCount = 0;
    void StopGuide(GuideTypes::GuideType) {} // NOT BUILT YET
};
