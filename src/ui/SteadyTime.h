#pragma once

#include <utility>

#include "engine/Clock.h"

// Real seconds of this frame for what a player reads or watches. A single hitch counts nothing; where all frames are slow,
// each counts a tenth of a second, so that nothing waits for ever.
class SteadyTime {
public:
    float step() {
        const float real = Clock::unscaledDelta();
        const bool slow = real >= 0.1f, again = std::exchange(slow_, slow);
        return !slow ? real : again ? 0.1f : 0;
    }

private:
    bool slow_ = false;
};
