/*
 * Builds the ground around the roads of a plan as one triangle mesh and adds the water surfaces to
 * a second one. The constructor samples the roads and sets the bounds of the land; build()
 * scatters points, triangulates them as seen from above, and gives each vertex its height, normal
 * and colour. Points are dense at roads, cliffs and shores and sparse far out. The sieve favours
 * whoever comes first, so the order in which points are offered decides which details survive.
 * Places are 2D, with the world's z as their y.
 */
#include "TrackTerrain.h"

#include <algorithm>
#include <array>
#include <limits>

using namespace track_rules;

namespace {

constexpr float kMargin = 700;    // metres of land beyond the outermost road
constexpr float kFirstRow = 2.6f; // metres from the drivable edge to the first row of ground points

// Keeps points at a distance from each other.
class PointSieve {
public:
    PointSieve(Vec2 low, Vec2 high) : low_(low), width_(static_cast<int>((high.x - low.x) / kCell) + 2) {
        cells_.resize(static_cast<std::size_t>(width_) * static_cast<std::size_t>((high.y - low.y) / kCell + 2));
    }
    // Takes the point only if it is inside the grid and no stored one is closer than `apart`. The
    // distances that earlier points came with are forgotten, so a small value can still squeeze in
    // beside them.
    bool add(Vec2 p, float apart) {
        Vec2 cell = (p - low_) / kCell;
        int cx = static_cast<int>(cell.x), cy = static_cast<int>(cell.y), reach = static_cast<int>(apart / kCell) + 1;
        int height = static_cast<int>(cells_.size()) / width_;
        if (cx < 0 || cy < 0 || cx >= width_ || cy >= height) return false;
        for (int y = std::max(0, cy - reach); y <= std::min(height - 1, cy + reach); ++y)
            for (int x = std::max(0, cx - reach); x <= std::min(width_ - 1, cx + reach); ++x)
                for (Vec2 other : cells_[static_cast<std::size_t>(y * width_ + x)])
                    if (glm::dot(other - p, other - p) < apart * apart) return false;
        cells_[static_cast<std::size_t>(cy * width_ + cx)].push_back(p);
        return true;
    }

private:
    static constexpr float kCell = 25;
    Vec2 low_;
    int width_;
    std::vector<std::vector<Vec2>> cells_;
};

double side(Vec2 a, Vec2 b, Vec2 p) { // above 0: p lies left of a->b
    return (static_cast<double>(b.x) - a.x) * (static_cast<double>(p.y) - a.y) -
           (static_cast<double>(b.y) - a.y) * (static_cast<double>(p.x) - a.x);
}

bool inCircle(Vec2 a, Vec2 b, Vec2 c, Vec2 p) { // a, b, c counter-clockwise
    double ax = static_cast<double>(a.x) - p.x, ay = static_cast<double>(a.y) - p.y;
    double bx = static_cast<double>(b.x) - p.x, by = static_cast<double>(b.y) - p.y;
    double cx = static_cast<double>(c.x) - p.x, cy = static_cast<double>(c.y) - p.y;
    double a2 = ax * ax + ay * ay, b2 = bx * bx + by * by, c2 = cx * cx + cy * cy;
    return ax * (by * c2 - b2 * cy) - ay * (bx * c2 - b2 * cx) + a2 * (bx * cy - by * cx) > 1e-6;
}

} // namespace

// One point after the other: the triangles whose circle holds it make room for new ones around it.
std::vector<std::uint32_t> triangulate(const std::vector<Vec2>& given) {
    constexpr std::uint32_t kNone = ~0u;
    struct Triangle {
        std::array<std::uint32_t, 3> corner, neighbour; // neighbour k lies across corner k, k + 1
        bool alive = true;
    };
    Vec2 low(1e9f), high(-1e9f);
    for (Vec2 p : given) low = glm::min(low, p), high = glm::max(high, p);
    float size = std::max(high.x - low.x, high.y - low.y) * 20 + 1;
    Vec2 middle = (low + high) * 0.5f;
    std::vector<Vec2> points = given;
    auto first = static_cast<std::uint32_t>(points.size());
    // The helper corners go behind the given points, so indices from `first` on mark them and the
    // others still fit `given`. They run counter-clockwise, as side() and inCircle() need.
    points.insert(points.end(), {middle + Vec2(-size, -size), middle + Vec2(size, -size), middle + Vec2(0, size)});
    std::vector<Triangle> triangles{{{first, first + 1, first + 2}, {kNone, kNone, kNone}, true}};

    // Neighbours in space follow each other, so that the walk to the next place is short.
    std::vector<std::uint32_t> order(given.size());
    for (std::uint32_t i = 0; i < order.size(); ++i) order[i] = i;
    // Bands 80 m deep, with x rising in even ones and falling in odd ones, so that one band ends
    // near where the next begins.
    auto key = [&](std::uint32_t i) {
        Vec2 cell = glm::floor((given[i] - low) / 80.0f);
        return std::pair(cell.y, static_cast<int>(cell.y) % 2 ? -given[i].x : given[i].x);
    };
    std::sort(order.begin(), order.end(), [&](std::uint32_t a, std::uint32_t b) { return key(a) < key(b); });

    std::uint32_t at = 0;
    struct Edge {
        std::uint32_t a, b, outside;
    };
    std::vector<std::uint32_t> hole, pending;
    std::vector<Edge> rim;
    for (std::uint32_t index : order) {
        Vec2 p = points[index];
        // Walks from the last new triangle towards p, crossing an edge that has p on its right.
        // The guard ends the walk should rounding send it round in circles.
        for (std::size_t guard = 0; guard < triangles.size(); ++guard) {
            const Triangle& t = triangles[at];
            std::uint32_t next = kNone;
            for (std::size_t k = 0; k < 3 && next == kNone; ++k)
                if (side(points[t.corner[k]], points[t.corner[(k + 1) % 3]], p) < 0) next = t.neighbour[k];
            if (next == kNone) break;
            at = next;
        }
        hole.clear();
        rim.clear();
        pending.assign(1, at);
        triangles[at].alive = false;
        while (!pending.empty()) {
            std::uint32_t i = pending.back();
            pending.pop_back();
            hole.push_back(i);
            for (std::size_t k = 0; k < 3; ++k) {
                std::uint32_t other = triangles[i].neighbour[k];
                if (other != kNone && !triangles[other].alive) continue;
                if (other != kNone) {
                    const auto& c = triangles[other].corner;
                    if (inCircle(points[c[0]], points[c[1]], points[c[2]], p)) {
                        triangles[other].alive = false;
                        pending.push_back(other);
                        continue;
                    }
                }
                rim.push_back({triangles[i].corner[k], triangles[i].corner[(k + 1) % 3], other});
            }
        }
        // Edges noted before their other side fell into the hole too are inside it by now.
        std::erase_if(rim, [&](const Edge& e) { return e.outside != kNone && !triangles[e.outside].alive; });
        std::vector<std::uint32_t> fresh;
        for (const Edge& e : rim) {
            std::uint32_t own;
            // Slots of dead triangles are used again before the list grows. A hole of one triangle
            // has three rim edges: one slot is reused and two are added.
            if (!hole.empty())
                own = hole.back(), hole.pop_back();
            else
                own = static_cast<std::uint32_t>(triangles.size()), triangles.push_back({});
            fresh.push_back(own);
            // The rim edge keeps its direction, so the new triangle is counter-clockwise too. Its
            // outer neighbour is known; the two sides that meet at the new point are joined below.
            triangles[own] = {{e.a, e.b, index}, {e.outside, kNone, kNone}, true};
            // The triangle outside has the same edge from b to a and still names a slot of the
            // hole as its neighbour, which may now hold another triangle.
            if (e.outside != kNone)
                for (std::size_t k = 0; k < 3; ++k)
                    if (triangles[e.outside].corner[k] == e.b && triangles[e.outside].corner[(k + 1) % 3] == e.a)
                        triangles[e.outside].neighbour[k] = own;
        }
        for (std::uint32_t a : fresh)
            for (std::uint32_t b : fresh)
                if (triangles[a].corner[1] == triangles[b].corner[0])
                    triangles[a].neighbour[1] = b, triangles[b].neighbour[2] = a;
        at = fresh.front();
    }

    std::vector<std::uint32_t> result;
    // Triangles with a helper corner go. Swapping the last two corners turns the others over, so
    // that with y up their normals point to the sky.
    for (const Triangle& t : triangles)
        if (t.alive && t.corner[0] < first && t.corner[1] < first && t.corner[2] < first)
            result.insert(result.end(), {t.corner[0], t.corner[2], t.corner[1]});
    return result;
}

TrackTerrain::TrackTerrain(const TrackPlan& plan, const Theme& theme) : plan_(plan), theme_(theme) {
    // color() looks these names up with at(), so one the theme lacks has to be reported here.
    for (const TrackLandscape::Region& region : plan.landscape.regions)
        if (!theme.land.regions.contains(region.name))
            region.written.fail("region", "the theme " + theme.name + " has none of this name");
    low_ = Vec2(std::numeric_limits<float>::max());
    high_ = -low_;
    for (const auto& variant : plan.variants)
        for (float d = 0; d < variant.line.length(); d += 25) {
            TrackLine::Sample s = variant.line.at(d);
            Vec3 p = s.position;
            p.y = plan.ground(static_cast<std::size_t>(&variant - plan.variants.data()), s);
            roadPoints_.push_back(p);
            low_ = glm::min(low_, Vec2(p.x, p.z));
            high_ = glm::max(high_, Vec2(p.x, p.z));
        }
    low_ -= kMargin;
    high_ += kMargin;
}

float TrackTerrain::height(Vec2 place) const {
    // At the road: its own height. Away from it: a mean of the heights of all roads around, and hills.
    float gap = std::numeric_limits<float>::max(), road = 0;
    for (const auto& variant : plan_.variants) {
        TrackLine::Place at = variant.line.nearest(place);
        TrackLine::Sample s = variant.line.at(at.distance);
        if (float own = glm::length(place - Vec2(s.position.x, s.position.z)) - s.width / 2; own < gap)
            gap = own, road = plan_.ground(static_cast<std::size_t>(&variant - plan_.variants.data()), s);
    }
    float sum = 0, weights = 0;
    for (Vec3 p : roadPoints_) {
        // Falls with the fourth power of the distance: a point 200 m away counts about a sixteenth
        // of one at 100 m. The 1 avoids a division by zero at the point itself.
        float square = (p.x - place.x) * (p.x - place.x) + (p.z - place.y) * (p.z - place.y) + 1, weight = 1 / (square * square);
        sum += p.y * weight;
        weights += weight;
    }
    auto ease = [](float t) { return t = maths::clamp01(t), t * t * (3 - 2 * t); };
    // Up to 8 m from the edge the road's height holds alone, at 33 m both count half, from 58 m on
    // only the mean.
    float land = glm::mix(road, sum / weights, ease((gap - 8) / 50));
    float hills = sceneryNoiseSum(place / theme_.hillSize, 3, 7) + 0.25f;
    land += hills * theme_.hillHeight * ease((gap - 14) / 160) * (0.55f + ease(gap / 500));
    land += sceneryNoise(place / 23.0f, 31) * 0.7f * theme_.rough * ease((gap - 4) / 14);
    // The ditch is deepest at 10 m, 0.62 m for a rough of 1; from 30 m on only the 0.12 m remain.
    land -= 0.12f + 0.5f * theme_.rough * ease((gap - 2) / 8) * (1 - ease((gap - 10) / 20)); // a shallow ditch along the road
    return plan_.landscape.height(place, plan_.groundGap(place), land);
}

Color TrackTerrain::color(Vec2 place, float steep) const {
    float patches = maths::clamp01(sceneryNoiseSum(place / 90.0f, 3, 51) * 1.6f + 0.25f);
    float roadside = maths::clamp01(1 - (plan_.gap(place) - 3) / 14) * 0.85f;
    auto paint = [&](const LandLook::Ground& ground) {
        Vec3 color = glm::mix(glm::mix(Vec3(ground.open), Vec3(ground.patch), patches), Vec3(ground.slope), steep);
        return glm::mix(color, Vec3(ground.roadside), roadside);
    };
    const LandLook& look = theme_.land;
    Vec3 color = paint(look.ground);
    // Regions are laid over each other in their order, so where two overlap the later one covers
    // the earlier.
    for (const TrackLandscape::Region& region : plan_.landscape.regions)
        if (float share = region.land.share(place); share > 0)
            color = glm::mix(color, paint(look.regions.at(region.name)), share);
    float away = 0;
    // With a beach of 16 m the shore colour is pure up to 6 m from the water and gone at 16 m.
    // Without a beach, the quay's colour reaches half a metre inland.
    if (const TrackLandscape::Water* water = plan_.landscape.waterAt(place, &away))
        color = water->beach > 0 ? glm::mix(color, Vec3(look.shore), maths::clamp01(1.6f - 1.6f * away / water->beach))
                : away < 0.5f    ? Vec3(look.quay)
                                 : color;
    return Color(color * (1 + 0.09f * sceneryNoise(place / 11.0f, 77)), 0);
}

// The surface over a piece of ground; false when nothing of the ground shows.
bool TrackTerrain::addWater(const std::array<Vec2, 3>& corners, SceneryMesh& water) const {
    std::array<float, 3> away{};
    const TrackLandscape::Water* lake = nullptr;
    for (std::size_t k = 0; k < 3; ++k)
        if (const auto* own = plan_.landscape.waterAt(corners[k], &away[k]); own && away[k] < 0) lake = own;
    // A lake can also be found for a corner on dry land, so only a negative distance counts as in
    // the water. With no such corner the ground stays and no surface is made.
    if (!lake) return true;
    std::array<Vec3, 3> p;
    for (std::size_t k = 0; k < 3; ++k) p[k] = {corners[k].x, lake->level, corners[k].y};
    water.triangle(p[0], p[1], p[2], Color(1));
    for (std::size_t k = 0; k < 3; ++k) water.vertices[water.vertices.size() - 3 + k].uv = {-away[k], 0};
    // The ground is dropped only when all corners lie at least 0.2 m inside the water; corners at
    // -5, -3 and -0.1 keep it.
    return std::max({away[0], away[1], away[2]}) > -0.2f;
}

SceneryMesh TrackTerrain::build(SceneryMesh& water) const {
    PointSieve sieve(low_, high_);
    std::vector<Vec2> points;
    // All chance comes from this one generator, seeded by the plan; an added draw shifts the
    // points that come after it.
    SceneryRandom random(plan_.seed);
    auto offer = [&](Vec2 p, float apart) {
        if (p.x <= low_.x || p.y <= low_.y || p.x >= high_.x || p.y >= high_.y) return;
        if (sieve.add(p, apart)) points.push_back(p);
    };
    struct Row {
        float gap, step;
        float even = 0.85f; // below 1: how far points stray from the row
    };
    auto line = [&](const TrackPlan::Variant& variant, Row row, float from, float to, float sign) {
        auto count = static_cast<int>((to - from) / row.step);
        for (int i = 0; i < count; ++i) {
            // Rows beyond 5 m are jittered along the road by up to 0.3 of a step and across it by
            // up to 1 - `even`; nearer ones stay exact.
            float d = from + (to - from) * (static_cast<float>(i) + (row.gap > 5 ? random.range(-0.3f, 0.3f) : 0.0f)) /
                                 static_cast<float>(count);
            TrackLine::Sample s = variant.line.at(d);
            Vec3 p = s.position +
                     s.right * (sign * (s.width / 2 + row.gap * (row.gap > 5 ? random.range(row.even, 2 - row.even) : 1.0f)));
            Vec2 place(p.x, p.z);
            // Drops points that come too close to a road, such as another one nearby: the first
            // row needs more than 1.82 m, one at 9 m more than 2.5 m. The sieve gets 0.62 of the
            // step, so regular points pass while those crowded on the inside of a bend thin out.
            if (plan_.gap(place) > std::min(row.gap * 0.7f, kFirstRow - 0.1f)) offer(place, row.step * 0.62f);
        }
    };
    for (Row row : {Row{kFirstRow, 12}, Row{9, 13}, Row{20, 17}, Row{38, 24}, Row{66, 34}, Row{108, 48}}) {
        for (const auto& variant : plan_.variants)
            for (float sign : {-1.0f, 1.0f}) line(variant, row, 0, variant.line.length(), sign);
        // Cliff lines go in right after the first row, before wider rows can take their places. A
        // run of 4 m gives points every 4 m, kept 2.48 m apart, so foot and edge both fit. A side
        // of 0 means both sides.
        if (row.gap != kFirstRow) continue;
        for (const TrackLandscape::Cliff& cliff : plan_.landscape.cliffs) // their feet and edges are sharp
            for (const auto& variant : plan_.variants)
                if (&variant.line == cliff.land.line)
                    for (float sign : {-1.0f, 1.0f})
                        if (sign * cliff.land.side >= 0)
                            for (float gap : {cliff.land.begin, cliff.land.begin + cliff.run})
                                line(variant, {gap, std::min(13.0f, cliff.run), 0.97f}, cliff.land.from - 30, cliff.land.to + 30,
                                     sign);
    }
    for (const TrackLandscape::Water& lake : plan_.landscape.waters)
        for (std::size_t i = 0; i < lake.shore.size(); ++i) {
            Vec2 a = lake.shore[i], b = lake.shore[(i + 1) % lake.shore.size()],
                 across = glm::normalize(Vec2(a.y - b.y, b.x - a.x));
            const float step = lake.beach > 0 ? 18 : 12;
            const int count = std::max(1, static_cast<int>(glm::length(b - a) / step));
            for (int k = 0; k < count; ++k) {
                Vec2 p = glm::mix(a, b, static_cast<float>(k) / static_cast<float>(count));
                if (plan_.gap(p) < 4) continue;
                if (lake.beach > 0) {
                    offer(p, 9);
                    for (float off : {-9.0f, 9.0f}) offer(p + across * off, 7);
                } else {
                    for (float off : {-0.3f, 0.3f}) offer(p + across * off, 0.4f);
                }
            }
        }
    for (float y = low_.y; y < high_.y; y += 50)
        for (float x = low_.x; x < high_.x; x += 50) {
            // One try in each 50 m square. The spacing grows with the distance to the road: 34 m
            // up to about 121 m away, 56 m at 200 m, and 110 m from about 393 m.
            Vec2 p(x + random.range(0, 50), y + random.range(0, 50));
            offer(p, maths::clamp(plan_.gap(p) * 0.28f, 34.0f, 110.0f));
        }
    // The border, 17 points to a side: 0.0625 adds up exactly, so t does reach 1. Corners come up
    // twice and the sieve drops the second.
    for (float t = 0; t <= 1; t += 0.0625f)
        for (Vec2 p : {glm::mix(low_, Vec2(high_.x, low_.y), t), glm::mix(low_, Vec2(low_.x, high_.y), t),
                       glm::mix(high_, Vec2(high_.x, low_.y), t), glm::mix(high_, Vec2(low_.x, high_.y), t)})
            if (sieve.add(p, 5)) points.push_back(p);

    SceneryMesh mesh;
    for (Vec2 p : points) mesh.vertices.push_back({{p.x, height(p), p.y}, Vec3(0), Color(1), {0, 0}});
    auto triangles = triangulate(points);
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        Vec2 a = points[triangles[i]], b = points[triangles[i + 1]], c = points[triangles[i + 2]];
        // Ground under the road is left out.
        if (plan_.groundGap((a + b + c) / 3.0f) < 0.6f &&
            std::min({plan_.groundGap((a + b) / 2.0f), plan_.groundGap((b + c) / 2.0f), plan_.groundGap((a + c) / 2.0f)}) < 0.3f)
            continue;
        if (!addWater({a, b, c}, water)) continue;
        for (std::size_t k = 0; k < 3; ++k) mesh.indices.push_back(triangles[i + k]);
    }
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        auto& a = mesh.vertices[mesh.indices[i]];
        auto& b = mesh.vertices[mesh.indices[i + 1]];
        auto& c = mesh.vertices[mesh.indices[i + 2]];
        // Its length is twice the triangle's area, so large triangles weigh more in the normals of
        // their corners.
        Vec3 normal = glm::cross(b.position - a.position, c.position - a.position);
        a.normal += normal;
        b.normal += normal;
        c.normal += normal;
    }
    for (auto& v : mesh.vertices) {
        // A vertex that no kept triangle uses still has a zero normal, which cannot be normalised.
        // It stays in the list, since removing it would shift the indices.
        v.normal = glm::length(v.normal) > 0 ? glm::normalize(v.normal) : kUp;
        Vec2 place(v.position.x, v.position.z);
        v.color = color(place, steepness(v.normal));
    }
    return mesh;
}
