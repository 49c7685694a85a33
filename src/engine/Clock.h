#pragma once
// The one source of time. The engine advances it once per frame; tests drive the engine by hand.

#include <cstdint>

struct Clock {
    static constexpr float kStep = 0.02f;         // length of a physics step, scaled seconds
    static constexpr float kLongestFrame = 0.33f; // cap of the scaled frame time, against step avalanches

    static float delta();         // scaled seconds of this frame; inside a physics step still the frame's value
    static float unscaledDelta(); // true seconds of this frame, never capped
    static double realTime();     // real seconds since start
    static double time();         // scaled seconds since start; inside a physics step the time of that step
    static float levelTime();     // scaled seconds since the scene loaded, single precision
    static std::int64_t frame();  // frames since start

    static float scale();
    static void setScale(float scale); // 0 stands still; takes effect at once, also for the rest of this frame's physics steps

    // Spare: nothing in the game calls these.
    static bool inPhysicsStep();
};
