#pragma once
// The sound of a running car engine as a seamless loop, made for being played at 1 to 3 times its speed: it holds a whole
// number of engine cycles, and nothing so high that it would turn false at three times the pitch.

#include <string>
#include <vector>

#include "Description.h"

struct CarEngineSound {
    std::string banks = "LLLL";            // one letter per cylinder in firing order: which exhaust pipe it blows into
    float rpm = 2000;                      // at pitch 1
    float rough = 0.15f;                   // 0..1, how unlike the cylinders are
    float punch = 0.3f;                    // 0..1, length of a blow as part of the time between two
    float hiss = 0.2f;                     // 0..1, noise of gas in each blow
    Vec2 pipes{0.0040f, 0.0047f};          // s that a pressure wave runs through the left and the right pipe and back
    float ring = 0.55f;                    // 0..1, how long the pipes ring
    std::vector<std::vector<float>> body;  // resonances: Hz, gain
    std::vector<std::vector<float>> whine; // gears, camshaft, turbine: periods per engine turn, gain
    float drive = 1;

    static CarEngineSound read(const Description& from);
    std::vector<float> render(float seconds, std::uint32_t seed) const;
};
