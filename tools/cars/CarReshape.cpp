/*
 * Moves points of a finished car by smooth amounts that depend on where they lie. CarReshape::read
 * gathers the curves and the measures they refer to, `at` bends a single point, and `apply` does
 * so for a whole surface and turns its normals along. CarPlan::read calls `at` for the number
 * plate as well, so both follow the same bend.
 */
#include "CarReshape.h"

#include <algorithm>

#include "CarPlan.h"

using namespace shapes;

namespace {

// `from` may be the larger one; the result then falls as x grows, which the calls below make use
// of.
float soft(float from, float to, float x) {
    x = maths::clamp01((x - from) / (to - from));
    return x * x * (3 - 2 * x);
}

} // namespace

CarReshape CarReshape::read(const Description& car, const CarPlan& plan) {
    CarReshape r;
    r.bonnet_ = Graph::smooth(plan.body.middle);
    r.frontAxle_ = plan.frontAxle;
    r.rearAxle_ = plan.rearAxle;
    // The outline runs from the front middle to the rear middle, and its y is a z of the car.
    r.front_ = plan.body.outline.front().y;
    r.rear_ = plan.body.outline.back().y;
    r.radius_ = plan.wheelRadius;
    r.opening_ = plan.wheelRadius + plan.archGap;
    r.height_ = plan.height;
    if (car.has("reshape")) {
        const Description d = car.part("reshape");
        auto graph = [&](const char* key, Graph& to) {
            // A curve that is not given stays empty and counts as 0. The tuck has a default, so a
            // car without "reshape" is still bent at the tail.
            if (d.has(key)) to = Graph::smooth(d.points(key, 2));
        };
        graph("belt", r.belt_);
        graph("roof", r.roof_);
        graph("narrow", r.narrow_);
        graph("slide", r.slide_);
        r.tuck_ = d.numberIn("tuck", 0, 0.3f, r.tuck_);
        r.nose_ = d.vec2("nose", Vec2(0));
        r.tail_ = d.vec2("tail", Vec2(0));
    }
    return r;
}

float CarReshape::place(float z) const {
    // With the front axle at 1.2 and the nose at 2, z = 1.6 gives 1.5. Axles must lie inside the
    // ends, or the divisors lose their sign or become 0.
    if (z > frontAxle_) return 1 + (z - frontAxle_) / (front_ - frontAxle_);
    if (z < rearAxle_) return -1 - (rearAxle_ - z) / (rearAxle_ - rear_);
    return -1 + 2 * (z - rearAxle_) / (frontAxle_ - rearAxle_);
}

// Each weight is taken from the original p, so no shift influences another.
Vec3 CarReshape::at(Vec3 p) const {
    auto of = [](const Graph& graph, float at) { return graph.points.empty() ? 0.0f : graph.at(at); };
    const float u = place(p.z), away = std::min(std::abs(p.z - frontAxle_), std::abs(p.z - rearAxle_));
    // `arch` is the top of the wheel opening. The line is kept 5 cm above it so that the division
    // for `above` stays sound.
    const float arch = radius_ + opening_ + 0.02f, line = std::max(bonnet_.at(p.z), arch + 0.05f);
    const float held = soft(opening_ + 0.26f, opening_ + 0.02f, away); // beside a wheel nothing below its arch moves
    const float belt = of(belt_, u), above = maths::clamp01((p.y - arch) / (line - arch));

    Vec3 q = p;
    // With the arch at 0.73 and the line at 0.93, a point 0.73 high gets 75% of the rise between
    // the wheels and none beside one.
    q.y += belt * glm::mix(maths::clamp01((p.y - 0.12f) / (line - 0.12f)), above, held);
    // The tail ends above the ground right behind the wheels, or it would hide the tyres from the race camera.
    const float behind = maths::clamp01((rearAxle_ - p.z) / (opening_ * 0.85f));
    q.y += tuck_ * behind * maths::clamp01((0.62f - p.y) / 0.45f);
    const float cabin = maths::clamp01((p.y - line) / std::max(height_ - line, 0.1f));
    q.y += of(roof_, u) * cabin;
    q.x *= 1 - of(narrow_, u) * cabin;
    q.z += of(slide_, u) * above;
    const float up = maths::clamp01(p.y / line);
    // Starts halfway along the overhang and is complete at the nose; the tail does the same in the
    // other direction.
    q.z -= soft(1.5f, 2, u) * glm::mix(nose_.x, nose_.y, up);
    q.z += soft(-1.5f, -2, u) * glm::mix(tail_.x, tail_.y, up);
    return q;
}

void CarReshape::apply(Surface& surface, const std::set<PlaceKey>& fixed, std::set<PlaceKey>& moved) const {
    constexpr float kStep = 0.002f;
    for (Surface::Vertex& v : surface.vertices) {
        const Vec3 p = v.position, q = at(p);
        if (glm::distance(p, q) < 1e-6f) {
            if (fixed.contains(PlaceKey(p))) moved.emplace(p);
            continue;
        }
        // Measures the local bend with steps of 2 mm along each axis. Normals need the inverse
        // transpose of it to stay upright on the bent surface.
        const glm::mat3 turn((at(p + kRight * kStep) - q) / kStep, (at(p + kUp * kStep) - q) / kStep,
                             (at(p + kForward * kStep) - q) / kStep);
        const Vec3 normal = glm::inverse(glm::transpose(turn)) * v.normal;
        // Where the bend squashes the surface flat, the old normal is kept.
        if (glm::length(normal) > 1e-3f && std::isfinite(normal.x + normal.y + normal.z)) v.normal = maths::normalized(normal);
        v.position = q;
        // `fixed` holds places from before the bend, so the lookup uses p while the new place q is
        // noted.
        if (fixed.contains(PlaceKey(p))) moved.emplace(q);
    }
}
