/*
 * Shapes the land around a track's roads and answers what lies at a place. Stretches beside a road
 * are measured along its TrackLine and weighted by Beside::share, which cliffs, roadside colours
 * and regions all use. Hills and water stand at fixed places on the map. The stretches keep
 * pointers to their lines, so those lines must stay where they are as long as the landscape is in
 * use.
 */
#include "TrackLandscape.h"

#include <algorithm>
#include <limits>

#include "SceneryMesh.h"

namespace {

// Smooth from 0 to 1 with level ends: 0.25 gives 0.16 and 0.5 gives 0.5. Values outside are
// clamped, so callers need not do so.
float ease(float t) { return t = maths::clamp01(t), t * t * (3 - 2 * t); }

// Rounds a closed outline: each corner is cut twice.
std::vector<Vec2> rounded(std::vector<Vec2> outline) {
    // Each pass puts two points on a side, at a quarter and at three quarters, and drops the
    // corners: 4 points become 8, then 16.
    for (int pass = 0; pass < 2; ++pass) {
        std::vector<Vec2> finer;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
            finer.push_back(glm::mix(a, b, 0.25f));
            finer.push_back(glm::mix(a, b, 0.75f));
        }
        outline = std::move(finer);
    }
    return outline;
}

} // namespace

float TrackLandscape::Beside::share(Vec2 place) const {
    const TrackLine::Place at = line->nearest(place);
    // `side` of 0 takes both sides; otherwise opposite signs mean the wrong side of the road.
    if (side != 0 && at.side * side < 0) return 0;
    const TrackLine::Sample s = line->at(at.distance);
    const float gap = glm::length(place - Vec2(s.position.x, s.position.z)) - s.width / 2;
    if (gap > end + ease) return 0;
    // A stretch may run over the finish.
    const float length = line->length(), middle = (from + to) / 2, half = (to - from) / 2;
    // Shortest way round the lap to the middle of the stretch. On a lap of 1000 m, a stretch from
    // 950 to 1050 has its middle at 1000; a place at 20 is then 20 m off, not 980.
    const float off = std::abs(maths::repeat(at.distance - middle + length / 2, length) - length / 2);
    // A stretch over the whole lap has no ends to fade. Others are at one half exactly at `from`
    // and `to`, with the fade lying half inside and half outside.
    const float along = half * 2 > length - 1 ? 1 : ::ease((half - off) / ease + 0.5f);
    // Full up to `end` and gone `ease` metres further out, while the inner edge at `begin` is
    // sharp. The colons reach the function, which the field of the same name hides.
    return along * ::ease((end - gap) / ease + 1) * (gap < begin ? 0.0f : 1.0f);
}

float TrackLandscape::Water::away(Vec2 place) const {
    float nearest = std::numeric_limits<float>::max();
    bool inside = false;
    for (std::size_t i = 0; i < shore.size(); ++i) {
        const Vec2 a = shore[i], b = shore[(i + 1) % shore.size()], side = b - a, to = place - a;
        // Nearest point of this side of the shore; the lower limit avoids a division by zero where
        // two points coincide.
        const Vec2 off = to - side * maths::clamp01(glm::dot(to, side) / std::max(glm::dot(side, side), 1e-6f));
        nearest = std::min(nearest, glm::dot(off, off));
        // Counts the sides crossed by a ray towards +x: an odd number means inside. The first test
        // rules out level sides, so side.y is not zero in the division.
        if ((a.y > place.y) != (b.y > place.y) && place.x < a.x + side.x * (place.y - a.y) / side.y) inside = !inside;
    }
    return std::sqrt(nearest) * (inside ? -1.0f : 1.0f);
}

TrackLandscape::Beside TrackLandscape::readBeside(const Description& d, const TrackLine& line, float begin, float end) {
    Beside b;
    b.line = &line;
    b.from = d.numberIn("from", 0, line.length(), 0);
    b.to = d.numberIn("to", 0, line.length(), line.length());
    // From 950 to 50 on a lap of 1000 m becomes 950 to 1050, so `to` may exceed the lap's length.
    if (b.to < b.from) b.to += line.length(); // over the finish
    b.side = d.has("side") ? (d.choice("side", {"left", "right"}) ? 1.0f : -1.0f) : 0.0f;
    b.begin = d.numberIn("begin", 0, 2000, begin);
    // The default gives way when `begin` lies beyond it, so the stretch never has a negative
    // breadth.
    b.end = d.numberIn("end", b.begin, 5000, std::max(end, b.begin));
    b.ease = d.numberIn("ease", 5, 1000, 60);
    return b;
}

void TrackLandscape::readPlaces(const Description& from) {
    for (const Description& d : from.list("hills")) {
        Hill hill;
        hill.at = d.vec2("at");
        hill.radius = d.numberIn("radius", 20, 3000);
        hill.height = d.numberIn("height", -100, 500);
        hill.steep = d.numberIn("steep", 0.3f, 8, 1);
        hills.push_back(hill);
    }
    for (const Description& d : from.list("water")) {
        Water water;
        water.level = d.number("level", 0);
        water.depth = d.numberIn("depth", 0.5f, 60, 3);
        water.beach = d.numberIn("beach", 0, 500, 25);
        water.shore = d.points("shore", 3);
        // Only a beach gets a soft outline; a quay keeps its corners.
        if (water.beach > 0) water.shore = rounded(water.shore);
        water.low = water.high = water.shore[0];
        // The box around the shore lets height and waterAt skip distant water without walking its
        // outline.
        for (Vec2 p : water.shore) water.low = glm::min(water.low, p), water.high = glm::max(water.high, p);
        waters.push_back(water);
    }
}

float TrackLandscape::height(Vec2 place, float gap, float land) const {
    // Hills add up. They leave the first 12 m beyond the road's edge alone and reach full height
    // 72 m out. A `steep` of 2 makes the top flat over the inner half of the radius.
    for (const Hill& hill : hills)
        if (const float t = 1 - glm::length(place - hill.at) / hill.radius; t > 0)
            land += hill.height * ease(std::min(1.0f, t * hill.steep)) * ease((gap - 12) / 60);
    for (const Cliff& cliff : cliffs) {
        // `gap` belongs to the nearest road, while share measures from the cliff's own; the cheap
        // test comes first.
        const float share = gap > cliff.land.begin ? cliff.land.share(place) : 0;
        if (share <= 0) continue;
        const float ragged = 1 + 0.3f * sceneryNoise(place / 37.0f, 12), rise = ease((gap - cliff.land.begin) / cliff.run);
        land += cliff.height * share * rise * ragged;
    }
    // Water comes last, so that it cuts into whatever hills and cliffs have raised.
    for (const Water& water : waters) {
        const Vec2 beyond = glm::max(glm::max(water.low - place, place - water.high), Vec2(0));
        if (glm::length(beyond) > water.beach + 1) continue;
        // 1 up to 2 m beyond the road's edge, 0 from 10 m on.
        const float away = water.away(place), dry = ease((10 - gap) / 8); // the road stays dry
        float wanted = land;
        // Beside a beach the bed falls 12 cm per metre, so a depth of 3 m is reached 25 m from the
        // shore; at a quay it drops at once.
        if (away <= 0)
            wanted = water.level - (water.beach > 0 ? std::min(water.depth, -away * 0.12f) : water.depth);
        else if (away < water.beach)
            wanted = glm::mix(water.level + away * 0.03f, land, ease(away / water.beach));
        // Water only ever lowers the land: ground already below the wanted height stays. Behind a
        // quay's edge the land is left as it was.
        land = glm::mix(std::min(land, wanted), land, away > 0 && water.beach <= 0 ? 1.0f : dry);
    }
    return land;
}

const TrackLandscape::Water* TrackLandscape::waterAt(Vec2 place, float* away) const {
    const Water* found = nullptr;
    // Shores further than this don't count, and `away` reports 300 when none is found. Inside
    // water the distance is negative, so it wins over a shore nearby.
    float nearest = 300;
    for (const Water& water : waters) {
        const Vec2 beyond = glm::max(glm::max(water.low - place, place - water.high), Vec2(0));
        if (glm::length(beyond) > nearest) continue;
        if (const float own = water.away(place); own < nearest) nearest = own, found = &water;
    }
    if (away) *away = nearest;
    return found;
}

bool TrackLandscape::isWet(Vec2 place) const {
    float away = 0;
    return waterAt(place, &away) && away < 0;
}

Color TrackLandscape::roadside(const LandLook& look, Vec2 place) const {
    // Regions are blended in their order, so a later one covers an earlier one by its share.
    Vec3 color(look.ground.roadside);
    for (const Region& region : regions)
        if (const float share = region.land.share(place); share > 0)
            color = glm::mix(color, Vec3(look.regions.at(region.name).roadside), share);
    return Color(color, 0);
}

const std::string& TrackLandscape::regionAt(Vec2 place, float dice) const {
    static const std::string none;
    // Backwards, since later regions lie on top. A share of 0.3 wins for a `dice` below 0.3, so
    // evenly spread dice mix the two looks where regions meet.
    for (auto region = regions.rbegin(); region != regions.rend(); ++region)
        if (region->land.share(place) > dice) return region->name;
    return none;
}
