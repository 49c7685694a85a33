/*
 * Computes a grey picture by going backwards: a sample's position in the picture is turned into a
 * place on the car, and that place gets a tone. The middle half of the picture's height holds the
 * car from above, the outer quarters hold its wall, unrolled along the outline from front to rear.
 * `linesOf` first gathers seams and handles as flat shapes, one view each; `carLines` shades the
 * wall and lets those shapes replace the tone. A mesh wearing the picture needs texture
 * coordinates of the same layout.
 */
#include "CarLines.h"

#include <algorithm>

using namespace shapes;
using View = CarPlan::View;

namespace {

constexpr int kWidth = 1024, kHeight = 512;
constexpr float kSeam = 0.013f, kSeamTone = 0.34f; // metres wide; how much light is left in it

struct Line {
    View view;
    Polygon shape;
    float tone;
    // Starts inside out, so that the first point sets both corners; a line without points covers
    // nothing.
    Vec2 low{1e9f}, high{-1e9f};
    Line(View v, Polygon s, float t) : view(v), shape(std::move(s)), tone(t) {
        for (Vec2 p : shape) low = glm::min(low, p), high = glm::max(high, p);
    }
    // The box is tested first because this runs for every line at each of about 4.7 million
    // samples (1024 * 512 * 9).
    bool covers(Vec2 p) const { return p.x > low.x && p.y > low.y && p.x < high.x && p.y < high.y && contains(shape, p); }
};

std::vector<Line> linesOf(const CarPlan& plan) {
    std::vector<Line> lines;
    for (const CarPlan::Shape& shape : plan.shapes)
        if (shape.material == carMaterials::Gap && !shape.onCabin) lines.emplace_back(shape.view, shape.outline, kSeamTone);
    for (const CarPlan::Part& part : plan.parts) { // around what can be exchanged
        Polygon edge = part.outline;
        if (edge.empty()) continue;
        // Closes the loop, so that the edge from the last point back to the first gets its seam
        // too.
        edge.push_back(edge.front());
        for (std::size_t i = 1; i < edge.size(); ++i)
            if (glm::distance(edge[i - 1], edge[i]) > 0.01f)
                lines.emplace_back(part.view, band({edge[i - 1], edge[i]}, kSeam), kSeamTone);
    }
    for (const Description& extra : plan.extras)
        if (extra.text("kind") == "handle") {
            // The grip comes after its darker hollow because the last line covering a place wins.
            const Vec2 at = plan.fit(View::Side, extra.vec2("at"));
            lines.emplace_back(View::Side, ellipse(at - Vec2(0, 0.012f), {0.085f, 0.032f}, 14), 0.5f);
            lines.emplace_back(View::Side, rectangle(at - Vec2(0.095f, 0.009f), at + Vec2(0.095f, 0.013f)), 1.24f);
        }
    return lines;
}

// Share of the way from `from` to `to`, held within 0 and 1. The two must differ, as their
// distance is the divisor.
float between(float from, float to, float x) { return maths::clamp01((x - from) / (to - from)); }

} // namespace

CarPicture carLines(const CarPlan& plan) {
    const std::vector<Line> lines = linesOf(plan);
    const std::vector<Vec2> outline = resample(smoothCurve(plan.body.outline), 200, 0.25f);
    // Length along the outline up to each point, so that u advances evenly in metres however the
    // points are spaced.
    std::vector<float> around{0};
    for (std::size_t i = 1; i < outline.size(); ++i) around.push_back(around.back() + glm::distance(outline[i], outline[i - 1]));
    const auto& top = plan.body.rails.back().heights;
    const float wallTop = *std::max_element(top.begin(), top.end());
    const float front = plan.body.outline.front().y, rear = plan.body.outline.back().y;

    // How the wall takes the light: bright on the shoulder, dark below the crease, lighter again where the doors bulge.
    auto wall = [&](Vec2 place, float y) {
        // The crease sinks towards the front: 0.615 of the wall's height at the middle (y = 0),
        // 0.57 at the front end.
        const float crease = wallTop * (0.615f - 0.045f * place.y / front);
        const float shoulder = glm::mix(1.2f, 1.0f, between(crease, wallTop, y));
        const float door = glm::mix(0.97f, 0.76f, between(0.30f, crease, y));
        // Switches within 12 mm. With a crease at 0.6 m the tone leaps from about 0.76 just below
        // to about 1.2 just above, which reads as a sharp edge.
        float tone = glm::mix(door, shoulder, between(crease - 0.006f, crease + 0.006f, y));
        tone *= glm::mix(0.5f, 1.0f, between(0.17f, 0.33f, y));
        for (float axle : {plan.frontAxle, plan.rearAxle}) {
            // Distance beyond the edge of the wheel arch. The shadow fades over 7 cm, and only on
            // the flanks: the width test keeps it off the middle of front and rear.
            const float past = glm::distance(Vec2(place.y, y), Vec2(axle, plan.wheelRadius)) - plan.wheelRadius - plan.archGap;
            if (place.x > plan.width * 0.35f) tone *= glm::mix(0.72f, 1.0f, between(0, 0.07f, past));
        }
        return tone;
    };
    auto toneAt = [&](float u, float v) {
        v = std::max(v, 1 - v);                  // both halves alike
        if (u < 0.01f && v > 0.98f) return 1.0f; // the corner from which wings and mirrors take their paint
        const bool cap = v < 0.75f;
        Vec2 place, normal(0);
        float y = 0, tone = 1;
        // v from 0.5 to 0.75 runs from the centre line to half the width; the wall goes on from
        // there, its top at 0.75 and the ground at 1.
        if (cap)
            place = {(v - 0.5f) * 4 * plan.width / 2, front - u * (front - rear)};
        else {
            // Searching between the second and the last point keeps i at 1 or more and within the
            // outline, so that i - 1 exists.
            const auto next = std::lower_bound(around.begin() + 1, around.end() - 1, u * around.back());
            const auto i = static_cast<std::size_t>(next - around.begin());
            place = glm::mix(outline[i - 1], outline[i], between(around[i - 1], around[i], u * around.back()));
            const Vec2 along = glm::normalize(outline[i] - outline[i - 1]);
            // Points outwards as long as the outline runs from front to rear on the side of
            // positive x. Front and rear lines rely on it to find the wall that faces their way.
            normal = {-along.y, along.x};
            y = (1 - v) * 4 * wallTop;
            tone = wall(place, y);
        }
        for (const Line& line : lines) {
            const bool seen = line.view == View::Top     ? cap
                              : line.view == View::Side  ? !cap
                              : line.view == View::Front ? !cap && normal.y > 0.5f
                                                         : !cap && normal.y < -0.5f;
            const Vec2 p = line.view == View::Top ? place : Vec2(line.view == View::Side ? place.y : place.x, y);
            if (seen && line.covers(p)) tone = line.tone;
        }
        return tone;
    };

    CarPicture picture{kWidth, kHeight, {}};
    constexpr int kSamples = 3;
    for (int row = 0; row < kHeight; ++row) {
        for (int x = 0; x < kWidth; ++x) {
            float sum = 0;
            for (int k = 0; k < kSamples * kSamples; ++k) {
                const Vec2 in((static_cast<float>(k % kSamples) + 0.5f) / kSamples,
                              (static_cast<float>(k / kSamples) + 0.5f) / kSamples);
                sum += toneAt((static_cast<float>(x) + in.x) / kWidth, 1 - (static_cast<float>(row) + in.y) / kHeight);
            }
            // Scaling by the plain tone leaves room above it: 1 becomes 204 of 255, and tones up
            // to 1.25 can still brighten the paint.
            const float tone = kCarLinesPlain * sum / (kSamples * kSamples);
            const auto grey = static_cast<std::uint8_t>(maths::clamp01(tone) * 255 + 0.5f);
            picture.rgba.insert(picture.rgba.end(), {grey, grey, grey, 255});
        }
    }
    return picture;
}
