#pragma once

#include "engine/Names.h"

// Used as CarView::CarArgumentState: how the garage shows the stats of the current car.
struct CarViewTypes {
    NESTED_ENUM(CarArgumentState, Normal, Upward, FadeOut)
};
