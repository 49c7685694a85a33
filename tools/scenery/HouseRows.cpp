/*
 * Turns the rows of a plan and the skyline of a theme into houses, all gathered in one set of
 * meshes. For a row, build() cuts the stretch of road into fronts of random width, gets a
 * footprint for each from findSite() or, over a tunnel, from siteOver(), and hands it to
 * buildHouse(). Each of these houses also leaves a circle in taken; those of the skyline do not.
 * Looks and places depend on the plan's seed and on the order of the draws.
 */
#include "HouseRows.h"

#include <algorithm>

namespace {

Vec2 flat(Vec3 p) { return {p.x, p.z}; }

// The footprint of one house, or none where another road passes.
bool findSite(const TrackPlan& plan, const TrackTerrain& terrain, const HouseRow& row, const HouseStyle& style, float from,
              float to, HouseSite& site) {
    const TrackLine& line = plan.variants[row.variant].line;
    const float sign = row.side > 0 ? 1.0f : -1.0f;
    auto at = [&](float along, float beyond) {
        const TrackLine::Sample s = line.at(along);
        return flat(s.position + s.right * (sign * (s.width / 2 + beyond)));
    };
    // Seen from the road, the far end of the stretch lies on the left for houses on its right
    // side, so the ends swap with the side.
    const float front = std::abs(row.side), left = row.side > 0 ? to : from, right = row.side > 0 ? from : to;
    // Where there is no room a shallower house is tried: from 14 m down to 11.2, 8.96, 7.17 and
    // 5.73, and none at or below 5.6.
    for (float depth = style.depth; depth > style.depth * 0.4f; depth *= 0.8f) {
        site.corners = {at(left, front), at(right, front), at(right, front + depth), at(left, front + depth)};
        const Vec2 back = (site.corners[2] + site.corners[3]) * 0.5f;
        // The middle of the front has 1 m more play than the corners, as a straight front on the
        // outside of a bend cuts closer to the road.
        bool free = plan.gap((site.corners[0] + site.corners[1]) * 0.5f) > std::min(front, 12.0f) - 1.5f;
        for (Vec2 p : {site.corners[0], site.corners[1], site.corners[2], site.corners[3], back})
            free = free && plan.gap(p) > std::min(front, 12.0f) - 0.5f;
        if (!free) continue;
        float low = 1e9f, high = -1e9f;
        for (Vec2 p : site.corners) {
            const float height = terrain.height(p);
            low = std::min(low, height);
            if (p == site.corners[0] || p == site.corners[1]) high = std::max(high, height);
        }
        // The foot lies 1 m below the lowest corner, so no gap opens on a slope; the pavement
        // follows the higher corner of the front.
        site.foot = low - 1;
        site.floor = high + 0.05f;
        return true;
    }
    return false;
}

// Across the road, from the roof of the tunnel upwards.
HouseSite siteOver(const TrackPlan& plan, const HouseRow& row, float from, float to) {
    const TrackLine& line = plan.variants[row.variant].line;
    const TrackLine::Sample a = line.at(from), b = line.at(to);
    constexpr float kReach = track_rules::kOverTunnel;
    HouseSite site;
    site.corners = {flat(a.position - a.right * (a.width / 2 + kReach)), flat(a.position + a.right * (a.width / 2 + kReach)),
                    flat(b.position + b.right * (b.width / 2 + kReach)), flat(b.position - b.right * (b.width / 2 + kReach))};
    const TrackStretch* tunnel = plan.character(row.variant, (from + to) / 2).tunnel;
    // fail() must not return, for tunnel is used right below.
    if (!tunnel) row.written.fail("over", "there is no tunnel");
    site.foot = site.floor = std::max(a.position.y, b.position.y) + tunnel->tunnelHeight + 0.8f;
    return site;
}

const HouseStyle& styleOf(const Theme& theme, const std::string& name, const Description& by) {
    const auto found = theme.houses.find(name);
    if (found == theme.houses.end()) by.fail("houses", "the theme has no houses of this kind");
    return found->second;
}

} // namespace

HouseRows HouseRows::build(const TrackPlan& plan, const Theme& theme, const SceneryProps& props, const TrackTerrain& terrain) {
    HouseRows rows;
    for (const HouseRow& row : plan.rows) {
        const HouseStyle& style = styleOf(theme, row.houses, row.written);
        SceneryRandom random(plan.seed * 131 + static_cast<std::uint64_t>(row.from * 7 + row.side * 3) + row.variant * 977);
        const float length = plan.variants[row.variant].line.length();
        // A row may run over the start of the line: 950 to 30 on 1000 m ends at 1030, and
        // line.at() is asked for places beyond the length.
        const float end = row.to < row.from ? row.to + length : row.to;
        for (float from = row.from; from < end - 2;) {
            float to = from + random.range(style.width.x, style.width.y);
            // A rest too short for a house goes to the last one. With a least width of 9 m, less
            // than 5.4 m left over makes this house longer.
            if (to > end - style.width.x * 0.6f) to = end;
            HouseSite site;
            if (row.over) site = siteOver(plan, row, from, to);
            if (row.over || findSite(plan, terrain, row, style, from, to, site)) {
                buildHouse(style, site, props, random, rows.meshes);
                const Vec2 middle = (site.corners[0] + site.corners[1] + site.corners[2] + site.corners[3]) * 0.25f;
                rows.taken.push_back({middle.x, middle.y, glm::length(middle - site.corners[0])});
            }
            from = to + row.spacing;
        }
    }
    SceneryRandom random(plan.seed * 17 + 5);
    for (const Theme::Skyline& skyline : theme.skyline) {
        // A copy, as the theme's own style must keep its shops and signs.
        HouseStyle style = styleOf(theme, skyline.houses, skyline.written);
        style.shops.clear(); // nobody sees their streets
        style.blades.clear();
        style.bladeChance = style.stairs = style.awningChance = 0;
        for (int i = 0; i < skyline.count; ++i) {
            // Spread over the circle, each off its place by up to 0.4 of a step: 20 houses stand
            // 18 degrees apart, give or take 7.2 each, and keep their order.
            const float angle = 2 * kPi * (static_cast<float>(i) + random.range(-0.4f, 0.4f)) / static_cast<float>(skyline.count);
            const Vec2 place =
                terrain.middle() + Vec2(std::sin(angle), std::cos(angle)) * random.range(skyline.distance.x, skyline.distance.y);
            const float width = random.range(style.width.x, style.width.y) / 2, depth = style.depth / 2;
            if (plan.gap(place) < 70 || plan.landscape.isWet(place)) continue;
            const Vec2 inwards = glm::normalize(terrain.middle() - place), along(-inwards.y, inwards.x);
            HouseSite site;
            site.corners = {place + inwards * depth + along * width, place + inwards * depth - along * width,
                            place - inwards * depth - along * width, place - inwards * depth + along * width};
            site.floor = site.foot = terrain.height(place) - 1;
            buildHouse(style, site, props, random, rows.meshes);
        }
    }
    return rows;
}
