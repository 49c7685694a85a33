#pragma once
// One channel of a picture that repeats both ways, drawn in metres.

#include <functional>
#include <vector>

#include "SceneryMesh.h"

class GrainSheet {
public:
    GrainSheet(int pixels, Vec2 metres, std::uint32_t seed);

    // All of these add `tone`: below 0 darkens.
    void each(const std::function<float(Vec2)>& tone);
    void clouds(Vec2 size, float tone, int octaves = 1);
    void islands(Vec2 size, float share, float tone); // ragged, with clear edges
    void spot(Vec2 middle, Vec2 radius, float tone);
    void box(Vec2 low, Vec2 high, float tone);
    void stroke(Vec2 from, Vec2 to, float width, float tone);
    void crack(Vec2 from, Vec2 way, int steps, float width, float tone); // wanders and forks
    void centre();                                                       // its mean becomes 0: from afar nothing changes

    float noise(Vec2 place, Vec2 size, int octaves = 1) const; // -1..1; another one after each pattern that used it
    Vec2 anywhere() { return metres_ * Vec2{random.value(), random.value()}; }
    std::uint8_t byte(std::size_t pixel) const;

    SceneryRandom random;

private:
    void within(Vec2 low, Vec2 high, const std::function<float(Vec2)>& tone);

    int pixels_;
    Vec2 metres_, pixel_;
    std::uint32_t seed_;
    std::vector<float> tones_;
};
