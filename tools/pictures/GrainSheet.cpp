/*
 * Adds up tones on a grid of pixels that wraps round at its edges, so that the picture repeats
 * without a seam. Shapes given in metres all end in `within`, which finds the pixels and adds what
 * a function returns for their middles. Noise stays seamless by wrapping its own lattice. Call
 * centre after the last pattern and before reading bytes.
 */
#include "GrainSheet.h"

#include <algorithm>
#include <numeric>

// The factor 1000 keeps the noise seeds of neighbouring sheets apart, as each() raises seed_ by
// one per call.
GrainSheet::GrainSheet(int pixels, Vec2 metres, std::uint32_t seed)
    : random(seed), pixels_(pixels), metres_(metres), pixel_(metres / static_cast<float>(pixels)), seed_(seed * 1000),
      tones_(static_cast<std::size_t>(pixels * pixels)) {}

// In C++ the remainder of a negative number is negative or 0: for -1 of 8 it is -1, and adding 8
// makes it 7.
static int wrapped(int i, int count) { return (i % count + count) % count; }

void GrainSheet::within(Vec2 low, Vec2 high, const std::function<float(Vec2)>& tone) {
    const glm::ivec2 first(glm::floor(low / pixel_)), end(glm::ceil(high / pixel_));
    // Just the index is wrapped; `tone` gets the unwrapped place, so a shape across the edge keeps
    // its form on the far side.
    for (int y = first.y; y < end.y; ++y)
        for (int x = first.x; x < end.x; ++x)
            tones_[static_cast<std::size_t>(wrapped(y, pixels_) * pixels_ + wrapped(x, pixels_))] +=
                tone((Vec2(x, y) + 0.5f) * pixel_);
}

float GrainSheet::noise(Vec2 place, Vec2 size, int octaves) const {
    // A whole number of cells has to fit, or the noise would break at the edge. So `size` is
    // approximate: 5 m on a 32 m sheet gives 6 cells of 5.33 m.
    const glm::ivec2 cells(glm::max(glm::round(metres_ / size), Vec2(1)));
    const Vec2 at = place / metres_ * Vec2(cells), share = glm::smoothstep(Vec2(0), Vec2(1), glm::fract(at));
    const glm::ivec2 cell(glm::floor(at));
    auto corner = [&](int x, int y) {
        auto h = static_cast<std::uint32_t>(wrapped(cell.x + x, cells.x) + wrapped(cell.y + y, cells.y) * 4099 + cells.x * 131);
        h = (h + seed_ * 0x632BE5ABu) * 0x9E3779B1u;
        h = (h ^ h >> 15) * 0x85EBCA6Bu;
        // 24 bits remain after the shift, which the division brings to 0 to 2 and the subtraction
        // to -1 to 1.
        return static_cast<float>((h ^ h >> 13) >> 8) / (1 << 23) - 1;
    };
    const float own =
        glm::mix(glm::mix(corner(0, 0), corner(1, 0), share.x), glm::mix(corner(0, 1), corner(1, 1), share.x), share.y);
    return octaves > 1 ? 0.7f * own + 0.6f * noise(place, size * 0.43f, octaves - 1) : own;
}

void GrainSheet::each(const std::function<float(Vec2)>& tone) {
    // Half a pixel less keeps rounding errors from adding a further row or column, which would
    // wrap onto the first.
    within(Vec2(0), metres_ - pixel_ * 0.5f, tone);
    ++seed_;
}

void GrainSheet::clouds(Vec2 size, float tone, int octaves) {
    each([&](Vec2 p) { return tone * noise(p, size, octaves); });
}

void GrainSheet::islands(Vec2 size, float share, float tone) {
    // Noise above the shore becomes island: a share of 0.5 puts it at 0, a share of 0.3 at 0.22.
    const float shore = 0.55f - 1.1f * share;
    each([&](Vec2 p) { return tone * glm::smoothstep(shore - 0.05f, shore + 0.05f, noise(p, size, 4)); });
}

void GrainSheet::spot(Vec2 middle, Vec2 radius, float tone) {
    within(middle - radius, middle + radius,
           [&](Vec2 p) { return tone * maths::clamp01(3 * (1 - glm::length((p - middle) / radius))); });
}

void GrainSheet::box(Vec2 low, Vec2 high, float tone) {
    within(low, high, [&](Vec2 p) {
        // The part of the pixel that the box covers, so a box half a pixel wide still adds half
        // its tone.
        const Vec2 covered = (glm::min(high, p + pixel_ * 0.5f) - glm::max(low, p - pixel_ * 0.5f)) / pixel_;
        return tone * covered.x * covered.y;
    });
}

void GrainSheet::stroke(Vec2 from, Vec2 to, float width, float tone) {
    const Vec2 half = glm::max(Vec2(width), pixel_) * 0.5f;
    // About one dab per width. The last stops short of `to`, where the next stroke of a crack
    // begins.
    const int dabs = 1 + static_cast<int>(glm::length((to - from) / half) / 2);
    for (int i = 0; i < dabs; ++i) {
        const Vec2 at = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(dabs));
        box(at - half, at + half, tone);
    }
}

void GrainSheet::crack(Vec2 from, Vec2 way, int steps, float width, float tone) {
    for (; steps > 0; --steps) {
        const Vec2 aside = Vec2(-way.y, way.x) * random.range(-0.6f, 0.6f), to = from + way + aside;
        stroke(from, to, width, tone);
        // A fork gets a third of the steps left, so 24 shrink to 8, 2 and 0 and the recursion
        // ends.
        if (random.value() < 0.1f) crack(to, way * 0.5f + aside * 1.5f, steps / 3, width * 0.7f, tone * 0.8f);
        from = to;
    }
}

void GrainSheet::centre() {
    const auto mean = static_cast<float>(std::accumulate(tones_.begin(), tones_.end(), 0.0) / static_cast<double>(tones_.size()));
    for (float& tone : tones_) tone -= mean;
}

std::uint8_t GrainSheet::byte(std::size_t pixel) const {
    // Tone 0 becomes 128; the floor of 0.1 is reached at -0.8.
    return static_cast<std::uint8_t>(std::clamp(0.5f + 0.5f * tones_[pixel], 0.1f, 1.0f) * 255 + 0.5f);
}
