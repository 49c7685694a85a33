/*
 * Builds the finished world of a track: land, water, roads, houses, props and horizon, with light
 * and shadows in their colours. TrackWorld::build first makes the ground, then a Placement decides
 * where things stand, testing them against that ground and against what is already taken. The
 * meshes are lit by jobs on several threads, and Shadows adds shapes for the smaller things
 * afterwards. At the end distribute cuts the large meshes into squares of land, houses and
 * details. The order matters: light must be baked before meshes are cut up or joined with others
 * that are already lit.
 */
#include "TrackWorld.h"

#include <algorithm>
#include <atomic>
#include <functional>
#include <future>
#include <map>
#include <optional>
#include <thread>
#include <utility>

#include <glm/gtc/matrix_transform.hpp>

#include "HouseRows.h"
#include "TrackMirror.h"
#include "TrackWorks.h"

using namespace track_rules;

namespace {

// Sides of the squares into which land and water, details, and houses are cut.
constexpr float kLandSize = 440, kDetailSize = 130, kHousesSize = 320; // metres
constexpr float kLargeProp = 9;                                        // radius from which a prop counts as land

// One thing in the world. It points to its prop, so the SceneryProps must live on while placed
// things are in use.
struct Placed {
    const SceneryProp* prop;
    Vec3 position;
    float yaw, size;
    bool small;
    Color tint{1};
    Mat4 matrix() const {
        return glm::translate(Mat4(1), position) * glm::mat4_cast(maths::euler(0, yaw, 0)) * glm::scale(Mat4(1), Vec3(size));
    }
};

// Drawn with the ground: it is seen from afar, has its grain and throws its shadows.
bool isLand(const Placed& thing) {
    // A radius of 6 at size 1.5 gives 9 and counts as land. Signs and sheets have meshes of their
    // own in the details, so among the things that carry them only landmarks are land.
    const SceneryProp& prop = *thing.prop;
    return prop.landmark || (prop.radius * thing.size >= kLargeProp && prop.signs.empty() && prop.sheets.empty());
}

// Chooses places for stands, scattered things and the horizon. Its calls share one random
// sequence, seeded from the plan, so a further draw or another order of calls changes what comes
// after. Call keepFree and stands before scatter, as scatter is the one that looks at the taken
// places.
class Placement {
public:
    Placement(const TrackPlan& plan, const Theme& theme, const SceneryProps& props, const TrackTerrain& terrain,
              const SceneryMesh& ground)
        : plan_(plan), theme_(theme), props_(props), terrain_(terrain), ground_(theme.light, {&ground}),
          random_(plan.seed * 7 + 3) {}

    std::vector<Placed> placed;
    SceneryMesh wires;

    void stands() {
        for (const TrackPlan::Stand& stand : plan_.stands) {
            const TrackLine& line = plan_.variants[stand.variant].line;
            Mat4 before(1);
            bool chained = false;
            // With `to` below `from` the loop still runs once, and the step is at least 1 m, so it
            // comes to an end. An `every` of 0 or less leaves after the first thing, at the end of
            // the body.
            for (float d = stand.from; d <= std::max(stand.from, stand.to); d += std::max(stand.every, 1.0f)) {
                // Stands away from the road have one fixed place on the land and don't repeat.
                if (stand.away) {
                    add({find(stand.written, "prop", stand.prop, static_cast<std::size_t>(std::max(stand.make, 0))),
                         Vec3(stand.place.x, terrain_.height(stand.place) - stand.sink, stand.place.y), stand.turn, stand.size,
                         false});
                    break;
                }
                const SceneryProp* prop = find(stand.written, "prop", stand.prop,
                                               stand.make >= 0 ? static_cast<std::size_t>(stand.make) : random_.pick(64));
                TrackLine::Sample s = line.at(d);
                // The sign of side picks the edge from which it is measured: on a road 12 m wide,
                // 3 means 9 m from the middle and -3 means -9.
                Vec3 p = s.position + s.right * (stand.over       ? 0
                                                 : stand.side > 0 ? s.width / 2 + stand.side
                                                                  : -s.width / 2 + stand.side);
                // Small things beside a deck stand on it.
                const bool onDeck = std::abs(stand.side) < kVerge + 0.8f && plan_.ground(stand.variant, s) < s.position.y - 0.5f;
                p.y = (stand.over || onDeck ? s.position.y : terrain_.height({p.x, p.z})) - stand.sink;
                // Another variant's road may pass here.
                bool free =
                    stand.over || plan_.gap({p.x, p.z}) > std::min(std::abs(stand.side) * 0.7f, prop->radius * stand.size + 1.5f);
                // Things beside the road would stand in the tunnel's wall or hill. Those over the
                // road may stay.
                if (!stand.over && plan_.character(stand.variant, d).tunnel) free = false;
                if (free) {
                    // What spans the road grows with its width; at kNarrowest it keeps its own
                    // size.
                    add({prop, p, std::atan2(s.forward.x, s.forward.z) * kRadToDeg + stand.turn,
                         stand.size * (stand.over ? s.width / kNarrowest : 1), false});
                    Mat4 here = placed.back().matrix();
                    // Wires run from the thing before to this one, at the prop's wire point and at
                    // its mirror image in x.
                    if (chained && prop->wire != Vec3(0))
                        for (float sign : {-1.0f, 1.0f}) {
                            Vec4 wire(prop->wire * Vec3(sign, 1, 1), 1);
                            hang(Vec3(before * wire), Vec3(here * wire));
                        }
                    before = here;
                }
                // A place left out breaks the chain, so that no wire spans the hole.
                chained = free;
                if (stand.every <= 0) break;
            }
        }
    }

    // Each entry is x, z and radius, as in taken_.
    void keepFree(const std::vector<Vec3>& places) { taken_.insert(taken_.end(), places.begin(), places.end()); }

    void scatter() {
        for (const Theme::Scatter& kind : theme_.scatter) {
            std::vector<const SceneryProp*> makes;
            for (const std::string& name : kind.props)
                for (std::size_t i = 0; i < 5; ++i) makes.push_back(find(kind.written, "props", name, i));
            // One try per square of the grid, at a random point in it, which avoids both rows and
            // large holes.
            for (float y = terrain_.low().y; y < terrain_.high().y; y += kind.spacing)
                for (float x = terrain_.low().x; x < terrain_.high().x; x += kind.spacing) {
                    Vec2 p(x + random_.range(0, kind.spacing), y + random_.range(0, kind.spacing));
                    const SceneryProp* prop = makes[random_.pick(makes.size())];
                    // Drawn before the tests, so that a try uses up these numbers whether it is
                    // refused or not.
                    float size = random_.range(kind.size.x, kind.size.y), yaw = random_.range(0, 360), keep = random_.value();
                    // Counts from the thing's rim: 10 m from the road, with a radius of 3 at size
                    // 1.2, the gap is 6.4.
                    float gap = plan_.gap(p) - prop->radius * size;
                    if (gap < kind.nearest || gap > kind.furthest) continue;
                    // Noise over some 70 m makes groves and clearings. With clumps at 1 a noise of
                    // 0 sets the bar at 0.6, one of 0.4 at 0.08, so far more things stay there.
                    // With clumps at 0 none is dropped here.
                    if (keep < kind.clumps * (0.6f - 1.3f * sceneryNoise(p / 70.0f, 91))) continue;
                    if (!grows(kind, p)) continue;
                    // Kinds marked near are small and may stand among others, so they skip this
                    // test; add gives them no radius either. The rays of footing come last, after
                    // the cheaper tests.
                    if (!kind.near && !room(p, prop->radius * size)) continue;
                    const std::optional<float> foot = footing(*prop, p, size);
                    if (!foot) continue;
                    add({prop,
                         {p.x, *foot - kind.sink * size, p.y},
                         yaw,
                         size,
                         kind.near,
                         Color(Vec3(random_.range(0.88f, 1.1f)), 1)});
                }
        }
    }

    // Returns four sectors around the middle of the land, and adds the open sea to the given
    // water. That water must therefore be cut into squares after this call.
    std::vector<SceneryMesh> horizon(SceneryMesh& water) {
        std::vector<SceneryMesh> sectors(4);
        auto sector = [&](Vec2 p) -> SceneryMesh& {
            Vec2 d = p - terrain_.middle();
            // The angle becomes 0 to 1. The factor just below 4 keeps a full 1 at index 3 instead
            // of 4.
            return sectors[static_cast<std::size_t>((std::atan2(d.x, d.y) / (2 * kPi) + 0.5f) * 3.999f)];
        };
        for (const Theme::Horizon& kind : theme_.horizon)
            for (int i = 0; i < kind.count; ++i) {
                const SceneryProp* prop = find(kind.written, "prop", kind.prop, random_.pick(64));
                // Even angles, moved by up to 0.35 of a step, so that neighbours stay at least 0.3
                // apart: with 12 things that is 9 of 30 degrees.
                float angle = 2 * kPi * (static_cast<float>(i) + random_.range(-0.35f, 0.35f)) / static_cast<float>(kind.count);
                float distance = random_.range(kind.distance.x, kind.distance.y);
                Vec2 p = terrain_.middle() + Vec2(std::sin(angle), std::cos(angle)) * distance;
                sector(p).append(
                    prop->far,
                    Placed{prop, {p.x, -12, p.y}, random_.range(0, 360), random_.range(kind.size.x, kind.size.y), false}
                        .matrix());
            }
        // Land between the last ground and the horizon.
        Vec2 low = terrain_.low(), high = terrain_.high(), middle = terrain_.middle();
        constexpr int kSides = 48;
        for (int i = 0; i < kSides; ++i) {
            auto ray = [&](int k) {
                float a = 2 * kPi * static_cast<float>(k) / kSides;
                return Vec2(std::sin(a), std::cos(a));
            };
            auto inner = [&](Vec2 d) { // just inside the land's edge
                Vec2 half = (high - low) * 0.5f;
                // How far a ray goes to the nearer side of the land's rectangle, less 7 % so that
                // the ring overlaps the land. For halves of 1000 and 600 and the direction (0.6,
                // 0.8) that is 750 * 0.93 = 697.5. The tiny minimum avoids a division by zero
                // along the axes.
                float reach = std::min(half.x / std::max(std::abs(d.x), 1e-6f), half.y / std::max(std::abs(d.y), 1e-6f)) * 0.93f;
                return Vec3(middle.x + d.x * reach, -9, middle.y + d.y * reach);
            };
            auto outer = [&](Vec2 d) { return Vec3(middle.x + d.x * 5000, -20, middle.y + d.y * 5000); };
            Vec2 a = ray(i), b = ray(i + 1);
            Vec3 near = (inner(a) + inner(b)) * 0.5f;
            float level = 0;
            // Despite its name, level is the number that grows uses as the distance to the shore;
            // below 0 the place is in the water. The height comes from sea->level.
            if (const auto* sea = plan_.landscape.waterAt({near.x, near.z}, &level); sea && level < 0) {
                auto wet = [&](Vec3 p) { return Vec3(p.x, sea->level, p.z); };
                water.quad(wet(inner(a)), wet(outer(a)), wet(outer(b)), wet(inner(b)), Color(1));
                // uv.x holds the metres to the shore; the four new corners all count as far out.
                for (std::size_t k = 1; k <= 4; ++k) water.vertices[water.vertices.size() - k].uv = {200, 0};
            } else {
                sector(terrain_.middle() + a + b).quad(inner(a), outer(a), outer(b), inner(b), theme_.land.ground.open);
            }
        }
        return sectors;
    }

private:
    // Callers use the result without a test, so they rely on fail not to return.
    const SceneryProp* find(const Description& by, const char* key, const std::string& name, std::size_t make) const {
        const SceneryProp* prop = props_.find(name, make);
        if (!prop) by.fail(key, "there is no \"" + name + "\" in data/" + theme_.props + ".json");
        return prop;
    }
    void add(const Placed& p) {
        placed.push_back(p);
        // A radius of 0 marks small things, which room ignores.
        taken_.push_back({p.position.x, p.position.z, p.small ? 0 : p.prop->radius * p.size});
    }
    // Looks straight down from 600 m. The ground's height is 600 minus the result, and 1200 or
    // more means that nothing was hit, since the mesh has no ground under roads.
    float depthOfGround(Vec2 p) const { return ground_.hit({p.x, kAbove, p.y}, {0, -1, 0}, 2 * kAbove); }
    // The lowest ground below the foot of a thing, so that none of it hangs in the air. None on cliffs and their edges.
    std::optional<float> footing(const SceneryProp& prop, Vec2 p, float size) {
        const float middle = depthOfGround(p);
        if (middle >= 2 * kAbove) return terrain_.height(p); // below a road or water
        const float wide = footOf(prop) * size;
        float lowest = middle;
        // Four rays at the rim of the foot; those that miss don't count. If the middle is at a
        // depth of 580, the foot 1 m wide and the deepest ray at 581, the thing stands at a height
        // of 19. At 581.5 the fall exceeds 1.2 m and the place is refused.
        for (Vec2 way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)})
            if (const float depth = depthOfGround(p + way * wide); depth < 2 * kAbove) lowest = std::max(lowest, depth);
        if (lowest - middle > std::max(1.2f * wide, 0.3f)) return std::nullopt;
        return kAbove - lowest;
    }
    // Half the width of what touches the ground: a trunk's, not the crown's.
    float footOf(const SceneryProp& prop) {
        // Worked out once per prop, at size 1; the caller scales it. The vertices in the lowest
        // fifth count: in a tree 10 m high those below 2 m. If the furthest is 0.5 m from the
        // axis, the result is 0.4.
        auto [entry, fresh] = feet_.try_emplace(&prop, 0.0f);
        if (!fresh) return entry->second;
        float top = 0;
        for (const auto& v : prop.solid.vertices) top = std::max(top, v.position.y);
        for (const auto& v : prop.solid.vertices)
            if (v.position.y < 0.2f * top) entry->second = std::max(entry->second, glm::length(Vec2(v.position.x, v.position.z)));
        return entry->second *= 0.8f;
    }
    bool grows(const Theme::Scatter& kind, Vec2 p) const {
        const TrackLandscape& land = plan_.landscape;
        float shore = 0;
        if (land.waterAt(p, &shore) && shore < 4) return false;
        // A "*" at the front means everywhere, and so does a landscape without regions. An empty
        // list stands for the land that belongs to no region.
        if (land.regions.empty() || (!kind.in.empty() && kind.in[0] == "*")) return true;
        const std::string& region = land.regionAt(p, 0.5f + 0.45f * sceneryNoise(p / 9.0f, 4));
        return kind.in.empty() ? region.empty() : std::find(kind.in.begin(), kind.in.end(), region) != kind.in.end();
    }
    bool room(Vec2 p, float radius) const {
        return std::none_of(taken_.begin(), taken_.end(),
                            [&](Vec3 t) { return t.z > 0 && glm::length(p - Vec2(t.x, t.y)) < radius + t.z; });
    }
    void hang(Vec3 a, Vec3 b) {
        constexpr int kParts = 4;
        Vec3 last = a;
        for (int i = 1; i <= kParts; ++i) {
            float t = static_cast<float>(i) / kParts;
            // A parabola: 0.9 m of sag halfway and 0.675 m at the quarters. The ribbon has one
            // face, so build calls bothSides on the wires later.
            Vec3 p = glm::mix(a, b, t) - Vec3(0, 4 * t * (1 - t) * 0.9f, 0), thick(0, 0.05f, 0);
            wires.quad(last - thick, last + thick, p + thick, p - thick, Color(0.16f, 0.13f, 0.12f, 0));
            last = p;
        }
    }

    const TrackPlan& plan_;
    const Theme& theme_;
    const SceneryProps& props_;
    static constexpr float kAbove = 600; // metres, higher than all land
    const TrackTerrain& terrain_;
    SceneryLight ground_;
    SceneryRandom random_;
    std::vector<Vec3> taken_; // x, z, radius
    std::map<const SceneryProp*, float> feet_;
};

// The outline around points, counter-clockwise with x to the right and y upwards.
std::vector<Vec2> outline(std::vector<Vec2> points) {
    std::sort(points.begin(), points.end(), [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    std::vector<Vec2> hull;
    auto cross = [](Vec2 o, Vec2 a, Vec2 b) { return (a.x - o.x) * (b.y - o.y) - (a.y - o.y) * (b.x - o.x); };
    // The first pass goes along the lower edge from left to right, the second back along the upper
    // one. `start` keeps the second from removing corners of the first. Corners that hardly bend,
    // with a cross product up to 0.004, are dropped too.
    for (int pass = 0; pass < 2; ++pass) {
        std::size_t start = hull.size();
        for (Vec2 p : points) {
            while (hull.size() >= start + 2 && cross(hull[hull.size() - 2], hull.back(), p) <= 0.004f) hull.pop_back();
            hull.push_back(p);
        }
        // The last point of a pass is the first of the next, so it would be there twice.
        hull.pop_back();
        std::reverse(points.begin(), points.end());
    }
    return hull;
}

// The part of a polygon with dot(p, normal) >= limit.
std::vector<Vec2> cut(const std::vector<Vec2>& polygon, Vec2 normal, float limit) {
    std::vector<Vec2> kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
        float da = glm::dot(a, normal) - limit, db = glm::dot(b, normal) - limit;
        if (da >= 0) kept.push_back(a);
        // An edge that crosses the limit adds the crossing point: with 3 on one side and -1 on the
        // other it lies at 3 / 4 of the edge. The signs differ, so the divisor is never 0.
        if ((da >= 0) != (db >= 0)) kept.push_back(glm::mix(a, b, da / (da - db)));
    }
    return kept;
}

// Half the sum of cross products; the absolute value makes the direction of the corners
// irrelevant.
float areaOf(const std::vector<Vec2>& polygon) {
    float twice = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
        twice += a.x * b.y - b.x * a.y;
    }
    return std::abs(twice) / 2;
}

// What an outline leaves of a polygon, in parts without a hollow.
std::vector<std::vector<Vec2>> outside(const std::vector<Vec2>& polygon, const std::vector<Vec2>& outline) {
    constexpr float kSliver = 0.02f; // square metres that nobody sees
    std::vector<std::vector<Vec2>> parts;
    std::vector<Vec2> rest = polygon;
    // Each edge cuts off what lies beyond it, and the rest goes on to the next edge, so the parts
    // never overlap. A square of 4 by 4 around one of 2 by 2 leaves 4, 3, 3 and 2, together 12.
    // `out` points outwards only if the outline runs counter-clockwise, and the outline must have
    // no hollow.
    for (std::size_t i = 0; i < outline.size() && rest.size() >= 3; ++i) {
        const Vec2 a = outline[i], along = outline[(i + 1) % outline.size()] - a, out(along.y, -along.x);
        const float limit = glm::dot(a, out);
        if (auto part = cut(rest, out, limit); part.size() >= 3 && areaOf(part) > kSliver) parts.push_back(std::move(part));
        rest = cut(rest, -out, -limit);
    }
    // The rest is now what both have in common. If that is next to nothing, the polygon comes back
    // whole instead of in needless parts.
    if (rest.size() < 3 || areaOf(rest) < kSliver) return {polygon}; // they don't meet
    return parts;
}

// Long shadows of things near the road: too fine for the corners of the ground, so they are shapes of their own.
class Shadows {
public:
    Shadows(const TrackPlan& plan, const Theme& theme, const TrackTerrain& terrain, const SceneryMesh& ground)
        : plan_(plan), theme_(theme), terrain_(terrain), ground_(theme.light, {&ground}), onRoads_(plan.variants.size()) {}

    // Throws each body of a thing along the sun's rays and lays the outline on land and roads. The
    // sun must be above the horizon and not straight overhead, as the code divides by its height
    // and normalizes its direction over the ground.
    void cast(const Placed& thing, SceneryMesh& onLand, std::vector<TrackRoad>& roads) {
        Vec3 toSun = theme_.light.toSun;
        Mat4 matrix = thing.matrix();
        Vec2 away = -glm::normalize(Vec2(toSun.x, toSun.z));
        for (const auto& body : thing.prop->bodies) {
            std::vector<Vec2> points;
            for (Vec3 corner : body) {
                Vec3 p(matrix * Vec4(corner, 1));
                // Height above the thing's foot, never negative. With the sun at (0.8, 0.6, 0) a
                // corner 6 m up falls 8 m away from it.
                float up = std::max(0.0f, p.y - thing.position.y);
                points.push_back(Vec2(p.x, p.z) - Vec2(toSun.x, toSun.z) * (up / toSun.y));
            }
            std::vector<Vec2> shape = outline(points);
            if (shape.size() < 3) continue;
            float from = 1e9f, to = -1e9f;
            for (Vec2 p : shape) from = std::min(from, glm::dot(p, away)), to = std::max(to, glm::dot(p, away));
            // About one slice for 7 m, at most 8, so that a long shadow follows the land: 30 m
            // make 4.
            int slices = std::clamp(static_cast<int>((to - from) / 7), 1, 8);
            for (int i = 0; i < slices; ++i) {
                auto slice = cut(cut(shape, away, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(slices))), -away,
                                 -glm::mix(from, to, static_cast<float>(i + 1) / static_cast<float>(slices)));
                if (slice.size() >= 3) layOnLand(slice, onLand);
            }
            for (std::size_t v = 0; v < roads.size(); ++v) layOnRoad(shape, v, roads[v]);
        }
    }

private:
    void layOnLand(const std::vector<Vec2>& shape, SceneryMesh& mesh) const {
        Vec2 middle(0);
        for (Vec2 p : shape) middle += p / static_cast<float>(shape.size());
        // Shadows on the road itself come from layOnRoad.
        if (plan_.gap(middle) < 1) return;
        constexpr float kFar = 600;
        std::vector<Vec3> laid;
        for (Vec2 p : shape) {
            float depth = kFar;
            for (int step = 0; step < 4 && depth >= kFar; ++step) { // a corner without ground below it moves inwards
                // Moves the local copy only. A corner 10 m from the middle is tried again at 6,
                // 3.6 and 2.16 m, then left out.
                if (step) p = glm::mix(p, middle, 0.4f);
                depth = ground_.hit({p.x, 300, p.y}, {0, -1, 0}, kFar);
            }
            if (depth < kFar) laid.emplace_back(p.x, 300.06f - depth, p.y);
        }
        for (std::size_t i = 1; i + 1 < laid.size(); ++i) {
            const Vec3 normal = maths::normalized(glm::cross(laid[i] - laid[0], laid[i + 1] - laid[0]));
            constexpr float kSlope = 0.8f; // steeper, cliffs have light and shade of their own
            if (std::abs(normal.y) < kSlope) continue;
            const Vec3 up = normal.y < 0 ? -normal : normal, toSun = theme_.light.toSun;
            const Vec3 center = (laid[0] + laid[i] + laid[i + 1]) / 3.0f;
            constexpr float kGrazing = 0.05f; // the sun hardly reaches this slope, or a hill keeps it off
            if (glm::dot(up, toSun) < kGrazing || ground_.blocked(center + up * 0.5f, toSun, 900)) continue;
            // The final colour of ground in the shade, not a dark layer over it. Nothing may light
            // these triangles again.
            const Vec3 shade = linearColor(terrain_.color(middle, TrackTerrain::steepness(normal))) * ground_.shade(kUp);
            // The outline runs counter-clockwise, so two corners are swapped to make the triangle
            // face upwards.
            mesh.triangle(laid[0], laid[i + 1], laid[i], Color(Vec3(screenColor(shade)), 0));
        }
    }

    void layOnRoad(const std::vector<Vec2>& shape, std::size_t variant, TrackRoad& road) {
        const TrackLine& line = plan_.variants[variant].line;
        Vec2 middle(0);
        for (Vec2 p : shape) middle += p / static_cast<float>(shape.size());
        TrackLine::Place place = line.nearest(middle);
        if (std::abs(place.side) > 45 || plan_.character(variant, place.distance).tunnel) return;
        TrackLine::Sample s = line.at(place.distance);
        Vec2 right(s.right.x, s.right.z), origin(s.position.x, s.position.z);
        // The road is taken as straight here, and the shape is cut to its width with both verges.
        float half = s.width / 2 + track_rules::kVerge, at = glm::dot(origin, right);
        auto kept = cut(cut(shape, right, at - half), -right, -at - half);
        if (kept.size() < 3) return;
        auto lay = [&](Vec2 p) {
            Vec3 flat = s.position + Vec3(p.x - origin.x, 0, p.y - origin.y);
            // Raises the point along the road's slope, and by 0.03 m to lie above the surface: 10
            // m ahead with a forward.y of 0.05 that is about 0.53 m.
            return flat + Vec3(0, s.forward.y * glm::dot(flat - s.position, s.forward) + 0.03f, 0);
        };
        // The modulo brings a place at the very end of the line back to piece 0.
        auto piece = static_cast<std::size_t>(place.distance / line.length() * static_cast<float>(road.pieces.size())) %
                     road.pieces.size();
        // Where two shadows meet it is no darker than in one.
        std::vector<std::vector<Vec2>> parts{kept};
        for (const Laid& other : onRoads_[variant]) {
            if (glm::length(other.middle - middle) > 120) continue;
            std::vector<std::vector<Vec2>> left;
            for (const auto& part : parts)
                for (auto& more : outside(part, other.shape)) left.push_back(std::move(more));
            parts = std::move(left);
        }
        // Stored whole, not as the parts that were left, because outside needs an outline without
        // a hollow.
        onRoads_[variant].push_back({middle, kept});
        for (const auto& part : parts)
            for (std::size_t i = 1; i + 1 < part.size(); ++i)
                road.pieces[piece].shade.triangle(lay(part[0]), lay(part[i + 1]), lay(part[i]), Color(1));
    }

    const TrackPlan& plan_;
    const Theme& theme_;
    const TrackTerrain& terrain_;
    SceneryLight ground_;
    struct Laid {
        Vec2 middle{0};
        std::vector<Vec2> shape;
    };
    std::vector<std::vector<Laid>> onRoads_; // by variant
};

// The light of a lamp on the road, for the night hours of a track whose colours hold the day.
void layPool(const SceneryLamp& lamp, const TrackLine& line, TrackRoad& road) {
    constexpr int kSteps = 6;
    const TrackLine::Place place = line.nearest({lamp.at.x, lamp.at.z});
    const float edge = line.at(place.distance).width / 2 + track_rules::kVerge;
    if (std::abs(place.side) > edge + 4) return;
    // The pool ends at the verges, even if the lamp reaches further.
    const float left = std::max(-edge, place.side - lamp.reach), right = std::min(edge, place.side + lamp.reach);
    const Color color(Vec3(screenColor(lamp.light)), 1);
    SceneryMesh& mesh =
        road.pieces[static_cast<std::size_t>(place.distance / line.length() * static_cast<float>(road.pieces.size())) %
                    road.pieces.size()]
            .pools;
    // uv runs from -1 to 1 over the lamp's reach with 0 below the lamp, so its length is the share
    // of the reach. At a reach of 12 the seven rows lie 4 m apart, from -12 to 12.
    auto corner = [&](int step, float side) {
        const float along = (2.0f * static_cast<float>(step) / kSteps - 1) * lamp.reach;
        const TrackLine::Sample s = line.at(place.distance + along);
        return SceneryMesh::Vertex{s.position + s.right * side + Vec3(0, 0.05f, 0), kUp, color,
                                   Vec2(side - place.side, along) / lamp.reach};
    };
    for (int i = 0; i < kSteps; ++i) {
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        for (const auto& v : {corner(i, left), corner(i + 1, left), corner(i + 1, right), corner(i, right)})
            mesh.vertices.push_back(v);
        mesh.indices.insert(mesh.indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
}

// Squares of a size over the land.
class Squares {
public:
    Squares(Vec2 low, Vec2 high, float size)
        : low_(low), size_(size), across_(static_cast<int>((high.x - low.x) / size) + 1),
          along_(static_cast<int>((high.y - low.y) / size) + 1) {}
    std::size_t count() const { return static_cast<std::size_t>(across_ * along_); }
    std::size_t of(Vec3 p) const {
        // Places outside the land fall into the squares at its edge, so the index always stays
        // below count().
        int x = std::clamp(static_cast<int>((p.x - low_.x) / size_), 0, across_ - 1),
            y = std::clamp(static_cast<int>((p.z - low_.y) / size_), 0, along_ - 1);
        return static_cast<std::size_t>(y * across_ + x);
    }

private:
    Vec2 low_;
    float size_;
    int across_, along_;
};

// Gives each triangle whole to the square that holds its centre and adds it to what the target
// has. The target must return the same address for a square throughout, as owner compares
// addresses.
void distribute(const SceneryMesh& mesh, const Squares& squares, const std::function<SceneryMesh&(std::size_t)>& target) {
    std::vector<std::uint32_t> copy(mesh.vertices.size(), 0);
    std::vector<SceneryMesh*> owner(mesh.vertices.size(), nullptr);
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        Vec3 sum(0);
        for (std::size_t k = 0; k < 3; ++k) sum += mesh.vertices[mesh.indices[i + k]].position;
        SceneryMesh& to = target(squares.of(sum / 3.0f));
        for (std::size_t k = 0; k < 3; ++k) {
            std::uint32_t v = mesh.indices[i + k];
            // Copies a vertex when its triangle goes to another square than the last one that used
            // it. Neighbours in a square thus share vertices, while those at a border exist on
            // both sides.
            if (owner[v] != &to) {
                owner[v] = &to;
                copy[v] = static_cast<std::uint32_t>(to.vertices.size());
                to.vertices.push_back(mesh.vertices[v]);
            }
            to.indices.push_back(copy[v]);
        }
    }
}

// Threads take the next job from a shared counter until none is left, so jobs run in no fixed
// order and must not write to the same data. get waits for each thread and passes on an exception
// from its jobs.
void inParallel(const std::vector<std::function<void()>>& work) {
    std::atomic<std::size_t> next = 0;
    std::vector<std::future<void>> hands;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        hands.push_back(std::async(std::launch::async, [&] {
            for (std::size_t job; (job = next++) < work.size();) work[job]();
        }));
    for (auto& hand : hands) hand.get();
}

} // namespace

TrackWorld TrackWorld::build(const TrackPlan& plan, const Theme& theme, const SceneryProps& props) {
    TrackWorld world;
    world.signSheet = props.signs().picture;
    TrackTerrain terrain(plan, theme);
    SceneryMesh water, ground = terrain.build(water);
    Placement placement(plan, theme, props, terrain, ground);
    HouseRows rows = HouseRows::build(plan, theme, props, terrain);
    placement.keepFree(rows.taken);
    placement.stands();
    placement.scatter();
    // Before the wires are lit, so that both faces get light.
    placement.wires.bothSides();
    world.horizon = placement.horizon(water);
    for (std::size_t i = 0; i < plan.variants.size(); ++i) world.roads.push_back(sweepRoad(plan, i, theme, props.signs()));

    Squares land(terrain.low(), terrain.high(), kLandSize), details(terrain.low(), terrain.high(), kDetailSize);
    world.land.resize(land.count());
    world.details.resize(details.count());
    world.water.resize(land.count());
    distribute(water, land, [&](std::size_t i) -> SceneryMesh& { return world.water[i]; });
    SceneryMesh large, largeFar, casters = ground; // the small things' shadows on the ground are shapes of their own
    // Points into placement.placed, which must not grow from here on.
    std::vector<std::vector<const Placed*>> standing(details.count());
    for (const Placed& p : placement.placed) {
        // Land goes into both large meshes here, but it stays in `standing` as well, for its signs
        // and sheets.
        if (isLand(p)) large.append(p.prop->solid, p.matrix(), p.tint), largeFar.append(p.prop->far, p.matrix(), p.tint);
        standing[details.of(p.position)].push_back(&p);
    }
    for (SceneryMesh* mesh : {&large, &largeFar}) {
        mesh->append(suspension(plan, theme));
        mesh->append(tunnelShells(plan, theme));
    }
    casters.append(large);
    casters.append(rows.meshes.walls);
    // The first light knows ground, large things and houses, the second large things alone.
    // Smaller props are in neither.
    SceneryLight groundLight(theme.light, {&casters}), largeLight(theme.light, {&large});
    groundLight.addLamps(rows.meshes.lamps);
    groundLight.addLamps(tunnelLamps(plan));
    std::vector<SceneryLamp> lamps;
    for (const Placed& p : placement.placed)
        for (const SceneryLamp& lamp : p.prop->lamps)
            lamps.push_back({Vec3(p.matrix() * Vec4(lamp.at, 1)), lamp.light, lamp.reach});
    // At night lamps go into the baked light. By day they become pools on the roads, which are
    // meshes of their own.
    if (theme.night)
        groundLight.addLamps(lamps);
    else
        for (std::size_t i = 0; i < plan.variants.size(); ++i)
            for (const SceneryLamp& lamp : lamps) layPool(lamp, plan.variants[i].line, world.roads[i]);
    Shadows shadows(plan, theme, terrain, ground);

    std::vector<std::function<void()>> work;
    auto start = [&work](auto job) { work.push_back(job); };
    std::vector<float> windows; // a wall's alpha says which it has, not how it shines
    // Set to 0 for the baking and put back after the jobs, before mirrors and houses use the
    // walls.
    for (auto& v : rows.meshes.walls.vertices) windows.push_back(std::exchange(v.color.a, 0.0f));
    // Sixteen jobs share the big meshes, each with its own part of them.
    constexpr std::size_t kParts = 16;
    for (std::size_t part = 0; part < kParts; ++part)
        start([&, part] {
            groundLight.bake(ground, 32, part, kParts);
            for (SceneryMesh* mesh : {&large, &largeFar, &rows.meshes.walls}) groundLight.bake(*mesh, 12, part, kParts);
            for (SceneryMesh* mesh : {&rows.meshes.trim, &rows.meshes.far, &rows.meshes.signs})
                groundLight.bake(*mesh, 6, part, kParts);
        });
    for (TrackRoad& road : world.roads)
        for (TrackRoadPiece& piece : road.pieces)
            start([&] {
                for (SceneryMesh* mesh : {&piece.surface, &piece.surfaceFar}) lightRoad(*mesh, groundLight);
                for (SceneryMesh* mesh : {&piece.sides, &piece.sidesFar, &piece.banners}) groundLight.bake(*mesh, 8);
            });
    // i is copied, as the job runs after the loop has moved on. Each job writes to its own square
    // only.
    for (std::size_t i = 0; i < standing.size(); ++i)
        start([&, i] {
            TrackWorld::Detail& to = world.details[i];
            SceneryMesh own; // things shade themselves and their neighbours
            for (const Placed* p : standing[i]) {
                if (!isLand(*p)) {
                    (p->small ? to.small : to.props).append(p->prop->solid, p->matrix(), p->tint);
                    if (p->small) continue;
                    to.propsFar.append(p->prop->far, p->matrix(), p->tint);
                    // The simpler far meshes are enough to cast shade. Only things of the same
                    // square are in it.
                    own.append(p->prop->far, p->matrix());
                }
                to.signs.append(p->prop->signs, p->matrix());
                for (const auto& [material, sheet] : p->prop->sheets) to.sheets[material].append(sheet, p->matrix());
            }
            // With rows of houses the walls must shade the props too, so the full light stands
            // behind this one.
            SceneryLight light(theme.light, {&own}, plan.rows.empty() ? &largeLight : &groundLight);
            for (SceneryMesh* mesh : {&to.props, &to.propsFar, &to.signs}) light.bake(*mesh, 16);
            groundLight.bake(to.small, 0);
            for (auto& [material, sheet] : to.sheets) {
                // The alpha of 0 is for the baking only; the loop after it sets 1.
                for (auto& v : sheet.vertices) v.normal = kUp, v.color.a = 0; // lit alike from both sides
                groundLight.bake(sheet, 0);
                for (auto& v : sheet.vertices) v.color.a = 1;
            }
        });
    inParallel(work);
    for (std::size_t i = 0; i < windows.size(); ++i) rows.meshes.walls.vertices[i].color.a = windows[i];

    // After the jobs and on one thread: shadow shapes already have their colour and must not be
    // baked, and a shadow may fall on several roads, where it is cut by those laid before.
    for (std::size_t i = 0; i < standing.size(); ++i)
        for (const Placed* p : standing[i])
            if (!p->small && !isLand(*p) && plan.gap({p->position.x, p->position.z}) < 130)
                shadows.cast(*p, world.details[i].props, world.roads);
    if (std::ranges::any_of(plan.stretches, [](const TrackStretch& s) { return s.surface == TrackStretch::Wet; })) {
        world.mirrors.resize(plan.variants.size());
        std::vector<std::function<void()>> pictures;
        for (std::size_t i = 0; i < plan.variants.size(); ++i)
            pictures.push_back([&, i] {
                world.mirrors[i] = TrackMirror::draw(plan, i, theme, rows.meshes.walls, rows.meshes.signs, world.signSheet);
            });
        inParallel(pictures);
    }
    Squares blocks(terrain.low(), terrain.high(), kHousesSize);
    // Without houses there are no squares, and distribute then never asks for one.
    world.houses.resize(rows.meshes.walls.empty() ? 0 : blocks.count());
    distribute(rows.meshes.walls, blocks, [&](std::size_t i) -> SceneryMesh& { return world.houses[i]; });
    // Trim, far houses and signs were lit above, so they join the details only now, after the jobs
    // have baked those.
    distribute(rows.meshes.trim, details, [&](std::size_t i) -> SceneryMesh& { return world.details[i].props; });
    distribute(rows.meshes.far, details, [&](std::size_t i) -> SceneryMesh& { return world.details[i].propsFar; });
    distribute(rows.meshes.signs, details, [&](std::size_t i) -> SceneryMesh& { return world.details[i].signs; });
    groundLight.bake(placement.wires, 0);
    distribute(placement.wires, details, [&](std::size_t i) -> SceneryMesh& { return world.details[i].props; });
    // Near and far land share the same ground and differ in the large things on it.
    for (const SceneryMesh* mesh : {&ground, &large})
        distribute(*mesh, land, [&](std::size_t i) -> SceneryMesh& { return world.land[i].near; });
    for (const SceneryMesh* mesh : {&ground, &largeFar})
        distribute(*mesh, land, [&](std::size_t i) -> SceneryMesh& { return world.land[i].far; });

    // The horizon is lit without anything that could shade it.
    SceneryLight open(theme.light, {});
    for (SceneryMesh& sector : world.horizon) open.bake(sector, 0);
    return world;
}
