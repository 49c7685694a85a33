/*
 * Builds a wheel and its brake mostly from profiles turned around the x axis, given as radius and
 * place along the axle, with the outer face towards positive x. CarWheel::build works from the
 * tyre inwards: lip, barrel, back wall, spokes, hub and bolts. Neighbouring pieces share or
 * overlap their edge radii, so a change to one edge usually needs the same change in the next
 * piece. The level of detail decides how many pieces and corners there are.
 */
#include "CarWheel.h"

#include <algorithm>

using namespace shapes;
using namespace carMaterials;
using Detail = CarPlan::Detail;

CarWheel CarWheel::read(const Description& d) {
    CarWheel wheel;
    // A key that is missing keeps the value the fresh wheel already has.
    wheel.spokes = d.integer("spokes", wheel.spokes);
    if (wheel.spokes < 3 || wheel.spokes > 24) d.fail("spokes", "must lie between 3 and 24");
    wheel.twins = d.numberIn("twins", 0, 60, wheel.twins);
    wheel.widthHub = d.numberIn("widthHub", 0.01f, 0.5f, wheel.widthHub);
    wheel.widthRim = d.numberIn("widthRim", 0.01f, 0.5f, wheel.widthRim);
    wheel.sweep = d.numberIn("sweep", -60, 60, wheel.sweep);
    wheel.dish = d.numberIn("dish", -0.2f, 0.6f, wheel.dish);
    wheel.tyre = d.numberIn("tyre", 0.1f, 0.5f, wheel.tyre);
    wheel.hub = d.numberIn("hub", 0.1f, 0.6f, wheel.hub);
    wheel.cover = d.flag("cover");
    wheel.material = carMaterials::tagOf(d, "material", wheel.material);
    // Must follow the material, which the lip takes over unless it has its own.
    wheel.lip = carMaterials::tagOf(d, "lip", wheel.material);
    return wheel;
}

Surface CarWheel::build(float radius, float width, Detail detail) const {
    bool show = detail == Detail::Show;
    int segments = show ? 32 : detail == Detail::Race ? 15 : 10;
    // `tyre` is the rubber's share of the radius: 0.3 of 0.33 leaves a rim of 0.231.
    float half = width / 2, rim = radius * (1 - tyre), edge = half - 0.012f;
    Surface wheel;

    std::vector<Vec2> tread;
    if (show) {
        // On a thin tyre the shoulder shrinks with the sidewall: at 0.033 high it is 0.0132
        // instead of 0.03.
        float side = radius - rim, shoulder = std::min(0.03f, side * 0.4f);
        tread = {{rim, -edge},
                 {radius - shoulder, -half + 0.004f},
                 {radius, -half + 0.03f},
                 {radius, half - 0.03f},
                 {radius - shoulder, half - 0.006f},
                 {rim + side * 0.5f, half},
                 {rim, edge}};
    } else {
        tread = {
            {rim, -edge}, {radius, -half + 0.015f}, {radius, half - 0.02f}, {rim + (radius - rim) * 0.6f, half}, {rim, edge}};
    }
    wheel.append(turned(tread, segments, Tyre, 50));
    // The lip runs from the tyre's bead inwards into the barrel.
    if (show)
        wheel.append(turned({{rim, edge}, {rim - 0.006f, edge + 0.005f}, {rim - 0.016f, edge - 0.012f}}, segments, lip, 40));
    // Starts exactly where the lip ends, or at the tyre's bead when there is no lip, so that no
    // gap opens between them.
    if (detail != Detail::Far)
        wheel.append(turned({{rim - (show ? 0.016f : 0), edge - (show ? 0.012f : 0)}, {rim - 0.03f, -half * 0.6f}}, segments,
                            RimDark, 60));
    // A dark wall behind the spokes hides the wheel housing.
    wheel.append(
        turned({{rim - 0.03f, detail == Detail::Far ? edge : -half * 0.6f}, {0, detail == Detail::Far ? edge : -half * 0.6f}},
               std::max(8, segments / 2), detail == Detail::Far ? material : Under, 60));
    if (detail == Detail::Far) return wheel;

    // Face of the spokes along the radius: the hub lies deeper than the rim.
    float hubRadius = radius * hub, faceRim = edge - 0.012f, faceHub = edge - width * dish;
    auto face = [&](float r) {
        float t = maths::clamp01((r - hubRadius) / (rim - hubRadius));
        // Rises slowly at first: halfway out the face has covered only 31% of the way from hub to
        // rim. Inside the hub it stays level.
        return glm::mix(faceHub, faceRim, t * t * 0.75f + t * 0.25f);
    };
    int stations = show ? 4 : 2;
    auto spoke = [&](float angle, float endOffset, float startWidth, float endWidth) {
        std::vector<std::vector<Surface::Vertex>> rows;
        // Begins under the hub cap and ends close to the barrel, so that neither end shows.
        float from = hubRadius * 0.7f, to = rim - 0.014f;
        for (int i = 0; i < stations; ++i) {
            float t = static_cast<float>(i) / static_cast<float>(stations - 1), r = glm::mix(from, to, t);
            // The offset of a twin grows evenly and the sweep with the square, so a pair starts at
            // one angle, spreads towards the rim and bends more the further out it gets.
            float a = (angle + endOffset * t + sweep * t * t) * kDegToRad;
            // The widths are shares of the wheel's radius. With the root, half of the change is
            // done after a quarter of the length.
            float w = glm::mix(startWidth, endWidth, std::sqrt(t)) * radius / 2, x = face(r);
            Vec3 out(0, std::sin(a), std::cos(a)), aside(0, std::cos(a), -std::sin(a));
            float thick = show ? 0.035f : 0.02f, slope = w * 0.32f;
            std::vector<Surface::Vertex> row;
            auto add = [&](float s, float depth) { row.push_back({out * r + aside * s + Vec3(x - depth, 0, 0), {}, {}, {}}); };
            // One row across the spoke, from one flank over the face to the other. Rows must have
            // equal numbers of points to form a net: 6 in show detail, 4 otherwise.
            add(-w, thick);
            if (show) add(-w, 0.008f);
            add(-w + slope, 0);
            add(w - slope, 0);
            if (show) add(w, 0.008f);
            add(w, thick);
            rows.push_back(row);
        }
        Surface s;
        s.addNet(rows, material);
        s.smoothByAngle(25);
        return s;
    };
    for (int i = 0; i < spokes; ++i) {
        float angle = 360.0f * static_cast<float>(i) / static_cast<float>(spokes);
        // With twins, `spokes` counts pairs: 5 of them make 10 bars.
        if (twins > 0) {
            wheel.append(spoke(angle, -twins / 2, widthHub, widthRim));
            wheel.append(spoke(angle, twins / 2, widthHub, widthRim));
        } else {
            wheel.append(spoke(angle, 0, widthHub, widthRim));
        }
    }
    // 4 mm in front of the hub's face, so that the cap covers the roots of the spokes.
    float x = faceHub + 0.004f;
    if (cover) wheel.append(turned({{rim * 0.78f, faceRim - 0.02f}, {hubRadius, x}}, segments, material, 40));
    // In show detail the cap leaves a hole of 0.45 hub radii, which the black centre fills from
    // the same radius; otherwise it closes in the middle.
    std::vector<Vec2> cap{{hubRadius, x - 0.03f}, {hubRadius * 0.95f, x}, {show ? hubRadius * 0.45f : 0, x + 0.003f}};
    wheel.append(turned(cap, show ? 16 : 8, material, 40));
    if (show)
        wheel.append(turned({{hubRadius * 0.45f, x + 0.003f}, {hubRadius * 0.4f, x + 0.012f}, {0, x + 0.014f}}, 12, Black, 50));
    if (show) {
        for (int i = 0; i < 5; ++i) {
            float a = (72.0f * static_cast<float>(i) + 36) * kDegToRad;
            Surface bolt = turned({{0.011f, 0}, {0.009f, 0.008f}, {0, 0.008f}}, 6, RimDark, 40);
            // At 0.7 hub radii the bolts sit on the ring between the black centre and the cap's
            // edge.
            wheel.append(bolt, glm::translate(Mat4(1), Vec3(x, std::sin(a) * hubRadius * 0.7f, std::cos(a) * hubRadius * 0.7f)));
        }
    }
    return wheel;
}

// Gives an empty surface below show detail, which can be appended like any other.
Surface CarWheel::brake(float radius, Detail detail) {
    Surface brake;
    if (detail != Detail::Show) return brake;
    float r = radius * 0.62f;
    brake.append(turned({{r, -0.014f}, {r, 0.0f}, {r * 0.55f, 0.0f}, {r * 0.5f, 0.02f}}, 20, Disc, 40));
    // The last point repeats the first, which closes the profile; it is turned through only a part
    // of the circle.
    Surface caliper = turned({{r * 0.66f, -0.03f},
                              {r * 1.06f, -0.03f},
                              {r * 1.06f, 0.018f},
                              {r * 0.98f, 0.026f},
                              {r * 0.66f, 0.026f},
                              {r * 0.66f, -0.03f}},
                             6, Caliper, 35, -28, 28);
    // The mirroring acts first, then the half turn: together x and y stay and z changes sign. The
    // half turn alone would also swap the caliper's inner and outer side.
    brake.append(caliper, glm::mat4_cast(glm::angleAxis(kPi, kUp)) * glm::scale(Mat4(1), Vec3(-1, 1, 1)));
    return brake;
}
