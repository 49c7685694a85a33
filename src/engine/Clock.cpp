#include "engine/Clock.h"

#include <algorithm>

#include "engine/Lifecycle.h"

namespace {
struct State {
    float delta = 0, unscaledDelta = 0, scale = 1;
    double real = 0, scaled = 0; // at this frame
    double stepped = 0;          // time of the last physics step
    double sceneStart = 0;
    std::int64_t frame = 0;
    bool inStep = false;
};
State state;
} // namespace

float Clock::delta() { return state.delta; }
float Clock::unscaledDelta() { return state.unscaledDelta; }
double Clock::realTime() { return state.real; }
double Clock::time() { return state.inStep ? state.stepped : state.scaled; }
float Clock::levelTime() { return static_cast<float>(time() - state.sceneStart); }
std::int64_t Clock::frame() { return state.frame; }
bool Clock::inPhysicsStep() { return state.inStep; }
float Clock::scale() { return state.scale; }
void Clock::setScale(float scale) { state.scale = std::max(0.0f, scale); }

void ClockControl::beginFrame(double realSeconds) {
    ++state.frame;
    state.real += realSeconds;
    state.unscaledDelta = static_cast<float>(realSeconds);
    state.delta = std::min(state.unscaledDelta, Clock::kLongestFrame) * state.scale;
    state.scaled += state.delta;
}

bool ClockControl::takeStep() {
    // The small slack keeps frames of exactly one step from now and then taking none and then two.
    if (state.scale == 0 || state.stepped + Clock::kStep > state.scaled + 1e-6) return false;
    state.stepped += Clock::kStep;
    state.inStep = true;
    return true;
}

void ClockControl::endSteps() {
    state.inStep = false;
    // Steps dropped by a pause in mid-frame are not made up for later.
    if (state.scaled - state.stepped >= Clock::kStep) state.stepped = state.scaled - Clock::kStep * 0.5;
}

void ClockControl::sceneLoaded() { state.sceneStart = state.scaled; }

float ClockControl::stepFraction() {
    return std::clamp(static_cast<float>((state.scaled - state.stepped) / Clock::kStep), 0.0f, 1.0f);
}
