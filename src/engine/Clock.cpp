#include "engine/Clock.h"

#include <algorithm>

#include "engine/Lifecycle.h"

namespace {
struct Times {
    float delta = 0, unscaledDelta = 0, scale = 1;
    double real = 0, scaled = 0; // at this frame
    double stepped = 0;          // time of the last physics step
    double sceneStart = 0;
    std::int64_t frame = 0;
    bool inStep = false;
};
Times times;
} // namespace

float Clock::delta() { return times.delta; }
float Clock::unscaledDelta() { return times.unscaledDelta; }
double Clock::realTime() { return times.real; }
double Clock::time() { return times.inStep ? times.stepped : times.scaled; }
float Clock::levelTime() { return static_cast<float>(time() - times.sceneStart); }
std::int64_t Clock::frame() { return times.frame; }
float Clock::scale() { return times.scale; }
void Clock::setScale(float scale) { times.scale = std::max(0.0f, scale); }

void ClockControl::beginFrame(double realSeconds) {
    ++times.frame;
    times.real += realSeconds;
    times.unscaledDelta = static_cast<float>(realSeconds);
    times.delta = std::min(times.unscaledDelta, Clock::kLongestFrame) * times.scale;
    times.scaled += times.delta;
}

bool ClockControl::takeStep() {
    // The small slack keeps frames of exactly one step from now and then taking none and then two.
    if (times.scale == 0 || times.stepped + Clock::kStep > times.scaled + 1e-6) return false;
    times.stepped += Clock::kStep;
    times.inStep = true;
    return true;
}

void ClockControl::endSteps() {
    times.inStep = false;
    // Steps dropped by a pause in mid-frame are not made up for later.
    if (times.scaled - times.stepped >= Clock::kStep) times.stepped = times.scaled - Clock::kStep * 0.5;
}

void ClockControl::sceneLoaded() { times.sceneStart = times.scaled; }

float ClockControl::stepFraction() {
    return std::clamp(static_cast<float>((times.scaled - times.stepped) / Clock::kStep), 0.0f, 1.0f);
}

// Spare: nothing in the game calls these.

bool Clock::inPhysicsStep() { return times.inStep; }
