/*
 * Builds decks, tunnels and suspension bridges as meshes, the marks on roads, and the lamps of
 * tunnels. sweepDeck and sweepTunnel shape one step of a road and tell from the distances at its
 * two ends whether a pillar or a rib falls into it, so they keep nothing from step to step. The
 * other functions walk the plan's stretches or corners themselves. tunnelLamps numbers the ribs as
 * sweepTunnel does; both must change together, or the coloured light no longer fits the ribs. A
 * TunnelShell adds what a tunnel shows to the outside.
 */
#include "TrackWorks.h"

#include <array>

#include "TrackSweep.h"

using namespace track_rules;

namespace {

constexpr float kDeckDepth = 1.7f, kPillars = 40; // metres

Color shaded(Color c, float share) { return Color(Vec3(c) * share, c.a); }

// True if a multiple of `every` lies after `from` and up to `to`: with 40, the step from 38 to 42
// gives 0 and 1 and passes, the one from 42 to 46 gives 1 and 1 and doesn't. Steps that share
// their ends therefore never both count the same multiple.
bool passes(float from, float to, float every) { return std::floor(from / every) != std::floor(to / every); }

} // namespace

void sweepDeck(const RoadStep& step, const TrackStretch& deck, const Theme& theme, SceneryMesh& mesh) {
    const TrackLine::Sample &s = step.from, &e = step.to;
    const float above = std::min(s.position.y, e.position.y) - deck.land;
    const bool open = above > kOpenDeck;
    const float edge = kVerge + 0.7f;
    for (float side : {-1.0f, 1.0f}) {
        sweepStrip(s, e, side, {kVerge, 0}, {edge, 0}, theme.wall, theme.wall, mesh);
        // The outer face looks away from the road.
        const float down = open ? -kDeckDepth : -above - 1.2f;
        // An open deck shows a side 1.7 m deep. A low one gets a wall that ends 1.2 m below the
        // land instead: 2 m above it, down is -3.2.
        sweepStrip(s, e, side, {edge, 0.02f}, {edge, down}, shaded(theme.wall, 0.92f), shaded(theme.wall, 0.7f), mesh);
    }
    // The side walls of a low deck reach into the ground, so nobody sees below it.
    if (!open) return;
    auto under = [&](const TrackLine::Sample& t, float side) { return besideRoad(t, side, {edge, -kDeckDepth}); };
    mesh.quad(under(s, 1), under(e, 1), under(e, -1), under(s, -1), shaded(theme.wall, 0.6f));
    if (!passes(s.distance, e.distance, kPillars)) return;
    // A beam on two pillars.
    const float yaw = std::atan2(s.forward.x, s.forward.z) * kRadToDeg;
    // The box is made around the origin with x across the road, then turned to the road's heading
    // and moved to the start of the step. The move leaves out the road's height, so low and high
    // are heights in the world.
    auto box = [&](float across, float low, float high, float width) {
        SceneryMesh one;
        one.box({across, (low + high) / 2, 0}, {width, high - low, 2.4f}, shaded(theme.wall, 0.8f), 1, true);
        mesh.append(one, glm::translate(Mat4(1), Vec3(s.position.x, 0, s.position.z)) * glm::mat4_cast(maths::euler(0, yaw, 0)));
    };
    // With the land at 3 and the road at 20 the underside is at 18.3, the beam fills 17 to 18.3
    // and the pillars 2 to 17. They begin 1 m below the land so that no gap shows at their feet.
    const float low = deck.land - 1, top = s.position.y - kDeckDepth;
    box(0, top - 1.3f, top, s.width - 2);
    for (float side : {-1.0f, 1.0f}) box(side * s.width * 0.3f, low, top - 1.3f, 2.6f);
}

void sweepTunnel(const RoadStep& step, const TrackStretch& tunnel, const Theme& theme, SceneryMesh& near, SceneryMesh& far) {
    const TrackLine::Sample &s = step.from, &e = step.to;
    const float high = tunnel.tunnelHeight;
    // Points of the cross-section: gap from the road's edge, then height. A smaller gap is closer
    // to the road, and the crown's -1000 stands for the middle, where the two sides meet.
    const TrackProfile foot{kVerge, 0}, dado{kVerge + 0.1f, 1.1f}, tiles{kVerge + 0.1f, high * 0.6f},
        shoulder{kVerge - 2.2f, high - 0.5f}, crown{-1000, high};
    const Color tile(Vec3(theme.wall) * (step.index % 2 ? 0.74f : 0.8f), 0);
    for (float side : {-1.0f, 1.0f})
        for (SceneryMesh* mesh : {&near, &far}) {
            sweepStrip(s, e, side, foot, dado, shaded(theme.wall, 0.45f), shaded(theme.wall, 0.45f), *mesh);
            sweepStrip(s, e, side, dado, {kVerge + 0.1f, high * 0.35f}, tile, tile, *mesh);
            sweepStrip(s, e, side, {kVerge + 0.1f, high * 0.35f}, tiles, tile, tile, *mesh);
            sweepStrip(s, e, side, tiles, shoulder, shaded(theme.wall, 0.55f), shaded(theme.wall, 0.4f), *mesh);
            sweepStrip(s, e, side, shoulder, crown, shaded(theme.wall, 0.4f), shaded(theme.wall, 0.35f), *mesh);
            // A band of light along the shoulder.
            sweepStrip(s, e, side, {kVerge - 1.0f, high * 0.78f}, {kVerge - 1.25f, high * 0.82f}, Color(1, 0.86f, 0.66f, 1),
                       Color(1, 0.86f, 0.66f, 1), *mesh);
        }
    // Leaving without ribs also keeps the modulo below from dividing by zero.
    if (tunnel.ribs.empty() || !passes(s.distance, e.distance, tunnel.ribsEvery)) return;
    // The rib lies at or before the step's end, so the end gives its number: with a rib every 30 m
    // the step from 58 to 61 holds rib 2. The colours repeat, and of three colours rib 5 takes the
    // last.
    const auto number = static_cast<std::size_t>(std::floor(e.distance / tunnel.ribsEvery));
    const Color color = tunnel.ribs[number % tunnel.ribs.size()];
    // Only the position moves on, straight ahead; direction and width stay those of the start.
    TrackLine::Sample end = s; // the rib is 0.7 m long
    end.position += s.forward * 0.7f;
    const float in = 0.12f;
    for (float side : {-1.0f, 1.0f})
        for (SceneryMesh* mesh : {&near, &far}) {
            sweepStrip(s, end, side, {kVerge - in, 0}, {kVerge - in, tiles.up}, color, color, *mesh);
            sweepStrip(s, end, side, {kVerge - in, tiles.up}, {shoulder.gap - in, shoulder.up - in}, color, color, *mesh);
            sweepStrip(s, end, side, {shoulder.gap - in, shoulder.up - in}, {-1000, high - in}, color, color, *mesh);
            // Its face towards the oncoming cars.
            const float thick = 0.45f;
            const Vec3 a = besideRoad(s, side, {kVerge, 0}), b = besideRoad(s, side, {kVerge, tiles.up}),
                       c = besideRoad(s, side, {kVerge - thick, tiles.up}), d = besideRoad(s, side, {kVerge - thick, 0});
            // The two sides mirror each other, so one of them needs the opposite order of corners
            // for both faces to look the same way.
            if (side > 0)
                mesh->quad(d, c, b, a, color);
            else
                mesh->quad(a, b, c, d, color);
        }
}

void paintRoadMarks(const TrackPlan& plan, std::size_t variant, const std::function<SceneryMesh&(float)>& paint,
                    const std::function<SceneryMesh&(float)>& traces) {
    const TrackLine& line = plan.variants[variant].line;
    const Color white(0.86f, 0.86f, 0.84f, 0);
    auto flat = [&](SceneryMesh& mesh, float along, float side, float length, float width, Color color) {
        mesh.quad(line.point(along, side - width / 2, 0.035f), line.point(along + length, side - width / 2, 0.035f),
                  line.point(along + length, side + width / 2, 0.035f), line.point(along, side + width / 2, 0.035f), color);
    };
    for (const TrackStretch& s : plan.stretches) {
        if (s.variant != variant) continue;
        // Stripes 0.6 m wide, 1.1 m from middle to middle. A road 10 m wide has eight, from -4 to
        // 3.7; the next would be at 4.8, past the limit of 4.5. The whole crossing goes to the
        // piece at its start.
        if (s.crossing)
            for (float half = line.at(s.from).width / 2, side = 1 - half; side < half - 0.5f; side += 1.1f)
                flat(paint(s.from), s.from, side, s.to - s.from, 0.6f, white);
        if (!s.arrows) continue;
        for (float d = s.from + 20; d < s.to; d += 70)
            for (float share : {0.133f, 0.36f}) {
                const float lane = share * line.at(d).width;
                flat(paint(d), d, lane, 3.4f, 0.2f, white);
                paint(d).triangle(line.point(d + 3.4f, lane - 0.55f, 0.035f), line.point(d + 5.2f, lane, 0.035f),
                                  line.point(d + 3.4f, lane + 0.55f, 0.035f), white);
            }
    }
    // Rubber of all who braked late.
    for (std::size_t i = 0; i < plan.variants[variant].corners.size(); ++i) {
        const float turn = std::abs(TrackLine::turnDegrees(plan.variants[variant].corners, i)),
                    radius = plan.variants[variant].corners[i].radius;
        if (turn < 60 || radius > 200) continue;
        // Goes back from the corner's distance by half the arc and 30 m more. For 90 degrees and a
        // radius of 40 m half the arc is 31.4 m, so begin is 61.4 m before the corner.
        const float begin = line.cornerDistance(i) - turn * kDegToRad * radius / 2 - 30;
        // Seeded by the corner's number, so that the traces are the same in each build.
        SceneryRandom random(static_cast<std::uint64_t>(i) + 5);
        for (float lane : {-6.5f, -2.2f, 2.0f, 5.8f}) {
            const float from = begin + random.range(-35, 5), to = from + random.range(30, 55);
            // Two wheels 1.6 m apart. Parts of up to 10 m let the trace follow the bend and fall
            // into the right piece; 34 m become 10, 10, 10 and 4.
            for (float wheel : {-0.8f, 0.8f})
                for (float d = from; d < to; d += 10) flat(traces(d), d, lane + wheel, std::min(10.0f, to - d), 0.26f, Color(1));
        }
    }
}

std::vector<SceneryLamp> tunnelLamps(const TrackPlan& plan) {
    std::vector<SceneryLamp> lamps;
    for (const TrackStretch& t : plan.stretches) {
        if (!t.tunnel) continue;
        const TrackLine& line = plan.variants[t.variant].line;
        for (float d = t.from + 6; d < t.to; d += 12)
            for (float side : {-8.0f, 8.0f}) lamps.push_back({line.point(d, side, 5.5f), Vec3(0.16f, 0.13f, 0.1f), 16});
        if (t.ribs.empty()) continue;
        // The first multiple of ribsEvery in the tunnel, where sweepTunnel sets its first rib: for
        // 30 m and a start at 100 that is 120.
        for (float d = std::ceil(t.from / t.ribsEvery) * t.ribsEvery; d < t.to; d += t.ribsEvery) {
            // Adding a half rounds to the nearest number. The division may end just below a whole
            // one, and the lamp would get the colour of the rib before.
            const Vec3 color = linearColor(t.ribs[static_cast<std::size_t>(std::floor(d / t.ribsEvery + 0.5f)) % t.ribs.size()]);
            for (float side : {-10.0f, 0.0f, 10.0f})
                lamps.push_back({line.point(d, side, side == 0 ? 6.0f : 3.0f), color * 1.1f, 15});
        }
    }
    return lamps;
}

namespace {

// What a tunnel shows to the outside, as bands between outlines along the road.
class TunnelShell {
public:
    TunnelShell(const TrackLine& line, const TrackStretch& tunnel, const Theme& theme, SceneryMesh& mesh)
        : line_(line), tunnel_(tunnel), theme_(theme), mesh_(mesh) {}

    void build() {
        const float high = tunnel_.tunnelHeight;
        // A little narrower than the tunnel: faces in one place would flicker.
        const float in = kVerge - 0.1f;
        const Outline bore{{{{in, -3}, {in, high * 0.3f}, {in, high * 0.58f}, {in - 2.2f, high - 0.7f}, {-1000, high - 0.25f}}}};
        // Without a hill the portal is a wall, as wide as the houses that it carries.
        const float out = tunnel_.mound ? kVerge + 2 : kOverTunnel + 0.3f, top = high + 2;
        const Outline frame{{{{out, -3},
                              {out, high * 0.3f},
                              {out, tunnel_.mound ? high * 0.8f : top},
                              {kVerge - 1, tunnel_.mound ? top - 0.5f : top},
                              {-1000, top}}}};
        const Outline hill{{{{46, -8}, {27, high}, {14, high + 9}, {0, high + 14}, {-1000, high + 17}}}, true};

        // The portals reach out beyond the last step of the tunnel's walls, and the hill rises behind them.
        const float first = tunnel_.from + 6, last = tunnel_.to - 6;
        // Four bands close a ring at each portal: outer skin, front, lining of the bore and rear.
        // A tunnel from 100 to 400 has its mouths at 94 and 406 and the inner ends at 106 and 394.
        for (auto [mouth, inside] : {std::pair{tunnel_.from - 6, first}, {tunnel_.to + 6, last}}) {
            const bool forwards = mouth < inside;
            band(forwards, frame, mouth, tunnel_.mound ? hill : frame, inside);
            band(forwards, bore, mouth, frame, mouth);
            band(forwards, bore, inside, bore, mouth);
            band(forwards, frame, inside, bore, inside);
        }
        if (!tunnel_.mound) return;
        // Steps of 16 m or more, and a single one if the tunnel is short: the 288 m from 106 to
        // 394 give 18.
        const float steps = std::max(1.0f, std::floor((last - first) / 16));
        for (float k = 0; k < steps; ++k)
            band(true, hill, glm::mix(first, last, k / steps), hill, glm::mix(first, last, (k + 1) / steps));
    }

private:
    struct Outline {
        std::array<TrackProfile, 5> points; // from the foot to the middle of the road
        bool natural = false;
    };

    // The foot keeps its height, the points above it move with noise. The noise depends on the
    // place alone, so bands that meet get the same corners and leave no gap.
    Vec3 corner(const Outline& outline, std::size_t i, float along, float side) const {
        Vec3 p = besideRoad(line_.at(along), side, outline.points[i]);
        if (outline.natural && i > 0) p.y += 5 * sceneryNoise(Vec2(p.x, p.z) / 19.0f, 5);
        return p;
    }
    Color color(const Outline& outline, Vec3 at) const {
        if (!outline.natural) return shaded(theme_.wall, 0.62f);
        // Height is added to x so that the tint also varies up a steep slope.
        return shaded(*tunnel_.mound, 1 + 0.2f * sceneryNoise(Vec2(at.x + at.y, at.z) / 7.0f, 9));
    }
    void band(bool forwards, const Outline& near, float from, const Outline& far, float to) {
        for (float side : {-1.0f, 1.0f})
            for (std::size_t i = 0; i + 1 < near.points.size(); ++i) {
                const Vec3 a = corner(near, i, from, side), c = corner(far, i + 1, to, side);
                Vec3 b = corner(far, i, to, side), d = corner(near, i + 1, from, side);
                // Changing the side of the road reverses the corners' order, and so does running
                // against the road; both together cancel out.
                if ((side < 0) != forwards) std::swap(b, d);
                mesh_.triangle(a, b, c, color(far, b));
                mesh_.triangle(a, c, d, color(far, d));
            }
    }

    const TrackLine& line_;
    const TrackStretch& tunnel_;
    const Theme& theme_;
    SceneryMesh& mesh_;
};

} // namespace

SceneryMesh tunnelShells(const TrackPlan& plan, const Theme& theme) {
    SceneryMesh mesh;
    for (const TrackStretch& t : plan.stretches)
        if (t.tunnel) TunnelShell(plan.variants[t.variant].line, t, theme, mesh).build();
    return mesh;
}

SceneryMesh suspension(const TrackPlan& plan, const Theme& theme) {
    SceneryMesh mesh;
    for (const TrackStretch& b : plan.stretches) {
        if (b.bridge.empty()) continue;
        const TrackLine& line = plan.variants[b.variant].line;
        // A bridge of 400 m has its towers at 88 and 312 m and a rise of 30 m.
        const float length = b.to - b.from, first = b.from + length * 0.22f, second = b.to - length * 0.22f,
                    rise = length * 0.075f;
        float beside = 0;
        for (float d = b.from; d < b.to; d += 10) beside = std::max(beside, line.at(d).width / 2 + kVerge + 1.6f);
        // Height of the cables above the road.
        auto sag = [&](float d) {
            auto bow = [](float t) { return t * t; };
            if (d < first) return 1.5f + rise * bow((d - b.from) / (first - b.from));
            if (d > second) return 1.5f + rise * bow((b.to - d) / (b.to - second));
            const float t = (d - first) / (second - first) * 2 - 1;
            // The middle span must meet the outer ones at the towers: with a rise of 30, 3.5 + 28
            // and 1.5 + 30 are both 31.5. Halfway it comes down to 3.5 m.
            return 3.5f + (rise - 2) * bow(t);
        };
        const Color cable = Color(Vec3(theme.railPost) * 0.7f, 0), stone = Color(Vec3(theme.wall) * Vec3(0.82f, 0.72f, 0.64f), 0);
        for (float side : {-1.0f, 1.0f}) {
            for (float d = b.from; d < b.to - 1; d += 12) {
                const Vec3 a = line.point(d, side * beside, sag(d)),
                           e = line.point(std::min(d + 12, b.to), side * beside, sag(std::min(d + 12, b.to)));
                mesh.tube(a, e, 0.3f, 0.3f, 4, cable, false);
                const Vec3 foot = line.point(d, side * beside, 0);
                const Vec3 thin = line.at(d).forward * 0.06f, flat = line.at(d).right * 0.06f;
                // Two crossed strips, each drawn from both sides, make a hanger that shows from
                // all around.
                for (Vec3 half : {thin, flat}) {
                    mesh.quad(foot - half, a - half, a + half, foot + half, cable);
                    mesh.quad(foot + half, a + half, a - half, foot - half, cable);
                }
            }
        }
        for (float d : {first, second}) { // towers of stone with two gates
            const TrackLine::Sample s = line.at(d);
            // Unlike a deck's pillars, a tower is placed at the road's height, so its measures
            // count from the road; its foot goes 4 m below the land.
            const Mat4 place = glm::translate(Mat4(1), s.position) *
                               glm::mat4_cast(maths::euler(0, std::atan2(s.forward.x, s.forward.z) * kRadToDeg, 0));
            SceneryMesh tower;
            const float top = sag(d) + 2.5f, foot = b.land - s.position.y - 4, wide = beside + 2.2f;
            auto block = [&](float x, float low, float high, float width, float depth, float taper = 1) {
                tower.box({x, (low + high) / 2, 0}, {width, high - low, depth}, stone, taper, true);
            };
            for (float side : {-1.0f, 1.0f}) block(side * (beside + 0.4f), foot, top, 4.4f, 6, 0.9f);
            block(0, top - 9, top, 2 * wide - 3, 5, 1);
            block(0, top, top + 1.2f, 2 * wide + 1.5f, 7, 1);
            // Pointed arches: the stone comes down towards the piers.
            for (float side : {-1.0f, 1.0f})
                for (int i = 0; i < 3; ++i)
                    block(side * (beside - 2.2f - static_cast<float>(i) * 2.6f), top - 9 - 4.5f + static_cast<float>(i) * 1.6f,
                          top - 8.9f, 2.7f, 4.8f);
            mesh.append(tower, place);
        }
    }
    return mesh;
}
