/*
 * Turns a ring of points into a closed curve that can be read by distance. The cubic in curve runs
 * unevenly between points, so measure tabulates the way along it and local looks a parameter up in
 * that table; position, direction and both searches go through local. The tables are filled at
 * first use and hold until fieldsSet clears them, so a change to the points must be followed by
 * it.
 */
#include "engine/motion/Spline.h"

#include <algorithm>

#include "engine/Describe.h"

REGISTER_COMPONENT(Spline);

static constexpr int kSamples = 16; // per point, for the way along the curve

void Spline::describe(Describe& d) { d.field("points", &Spline::points); }
void Spline::fieldsSet() {
    lengths_.clear();
    marks_.clear();
}

// `u` counts points: 2.5 is half-way from the third to the fourth.
static Vec3 curve(const std::vector<Vec3>& points, float u, Vec3* tangent) {
    // The wrapped indices close the ring: with 4 points, u = 4 gives point 0 again. The cubic
    // passes through b at t = 0 and c at t = 1; a and d shape the slopes. u must not be negative.
    std::size_t count = points.size(), i = static_cast<std::size_t>(u) % count;
    float t = u - std::floor(u);
    Vec3 a = points[(i + count - 1) % count], b = points[i], c = points[(i + 1) % count], d = points[(i + 2) % count];
    Vec3 c1 = (c - a) * 0.5f, c2 = a - b * 2.5f + c * 2.0f - d * 0.5f, c3 = (d - a) * 0.5f + (b - c) * 1.5f;
    if (tangent) *tangent = c1 + (c2 * 2.0f + c3 * (3 * t)) * t;
    return b + (c1 + (c2 + c3 * t) * t) * t;
}

void Spline::measure() const {
    if (!lengths_.empty() || points.empty()) return;
    // One entry more than there are steps: the last sample is back at the first point, and its
    // entry is the whole length.
    std::size_t count = points.size() * kSamples;
    lengths_.reserve(count + 1);
    lengths_.push_back(0);
    Vec3 last = points[0];
    for (std::size_t i = 1; i <= count; ++i) {
        Vec3 next = curve(points, static_cast<float>(i) / kSamples, nullptr);
        lengths_.push_back(lengths_.back() + glm::length(next - last));
        last = next;
    }
}

float Spline::length() const {
    measure();
    return lengths_.empty() ? 0 : lengths_.back();
}

Vec3 Spline::local(float t, Vec3* tangent) const {
    if (points.empty()) return Vec3(0);
    // length() also fills the table searched below. With 4 points there are 64 steps; a way
    // half-way between entries 40 and 41 gives u = 40.5 / 16 = 2.53.
    float way = maths::repeat(t, 1) * length();
    std::size_t i = static_cast<std::size_t>(std::upper_bound(lengths_.begin(), lengths_.end(), way) - lengths_.begin());
    i = std::clamp<std::size_t>(i, 1, lengths_.size() - 1);
    float part = maths::clamp01(maths::inverseLerp(lengths_[i - 1], lengths_[i], way));
    return curve(points, (static_cast<float>(i - 1) + part) / kSamples, tangent);
}

Vec3 Spline::position(float t) const { return object()->toWorld(local(t, nullptr)); }

Vec3 Spline::direction(float t) const {
    // Kept when there are no points, as local then returns without writing a tangent.
    Vec3 tangent = kForward;
    local(t, &tangent);
    return maths::normalized(object()->toWorldDirection(tangent));
}

Quat Spline::rotation(float t) const { return maths::lookRotation(direction(t)); }

float Spline::nearest(Vec3 point, int iterations) const {
    if (points.empty()) return 0;
    point = object()->toLocal(point);
    // Four marks per point. With 10 points the step is 0.025, and three refinements try spacings
    // of 0.0025, 0.00025 and 0.000025. Distances stay squared, since they are just compared.
    float best = 0, bestDistance = 1e30f, step = 1.0f / static_cast<float>(points.size() * 4);
    auto look = [&](float t, Vec3 place) {
        float distance = glm::dot(place - point, place - point);
        if (distance < bestDistance) bestDistance = distance, best = t;
    };
    while (marks_.size() < points.size() * 4) marks_.push_back(local(static_cast<float>(marks_.size()) * step, nullptr));
    for (std::size_t i = 0; i < marks_.size(); ++i) look(static_cast<float>(i) * step, marks_[i]);
    for (int i = 0; i < iterations; ++i) { // each time over both neighbours, ten times finer
        // Held fixed, because look moves best while the neighbours are tried. Values outside 0 to
        // 1 are fine: local wraps them.
        float middle = best;
        for (int k = -10; k <= 10; ++k) {
            const float t = middle + static_cast<float>(k) * 0.1f * step;
            look(t, local(t, nullptr));
        }
        step *= 0.1f;
    }
    return maths::repeat(best, 1);
}

float Spline::nearestFrom(float t, Vec3 point) const {
    if (length() <= 0) return 0;
    point = object()->toLocal(point);
    for (int i = 0; i < 12; ++i) {
        Vec3 tangent;
        const Vec3 away = point - local(t, &tangent);
        const float ahead = glm::dot(away, maths::normalized(tangent));
        // The offset along the tangent becomes a share of the length: 5 ahead on a curve of 200
        // adds 0.025. This follows the slope from t, so a distant start may settle on another near
        // stretch.
        t += ahead / length();
        if (std::abs(ahead) < 0.1f) break;
    }
    return maths::repeat(t, 1);
}

// Spare: nothing in the game calls these.

void Spline::setPoints(std::vector<Vec3> newPoints) {
    points = std::move(newPoints);
    fieldsSet();
}
