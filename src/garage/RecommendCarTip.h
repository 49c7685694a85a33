#pragma once

#include "core/Action.h"
#include "core/XGameConfigs.h"

// What the tip "RecommendCarTip" tells of a car that is too weak or not admitted. NOT BUILT YET: the tip itself.
struct RecommendCarTip {
    NESTED_ENUM(RecommendCarType, None, PerformanceLow, CarNotSuitable)
    struct RecommendCarTipData {
        RecommendCarType type = RecommendCarType::None;
        int recomendCar = -1;  // -1: none
        Action continueAction; // empty: the race is closed to this car
        const XGameConfigs::Match* match = nullptr;
    };
};
