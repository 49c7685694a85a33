#pragma once

#include <utility>

#include "engine/Clock.h"

// Real seconds of this frame for what a player reads or watches. A single hitch counts nothing; where slow frames come again
// and again, each counts a tenth of a second, so that nothing waits for ever.
class SteadyTime {
public:
    float step() {
        const float real = Clock::unscaledDelta();
        if (real < 0.1f) {
            sinceSlow_ += real;
            return real;
        }
        return std::exchange(sinceSlow_, 0.0f) < 1 ? 0.1f : 0;
    }

private:
    float sinceSlow_ = 1; // seconds
};
