/*
 * Turns the description of one track into a checked plan and answers questions about its roads
 * afterwards. The variants are built first, through readVariant, because stands, items, stretches,
 * rows, the landscape and pictures refer to a variant's line and are checked against its length.
 * Bumpers are then added to the items already read. The queries work on the same lines: they look
 * up the nearest place on a variant and compare sides, widths or heights there, which is how a
 * stretch or an item of one variant also counts on another that shares its road.
 */
#include "TrackPlan.h"

#include <algorithm>
#include <limits>

using namespace track_rules;

namespace {

// Rounds to whole metres: 145.6 is told as "146 m", 0.4 as "0 m".
std::string metres(float v) { return std::to_string(static_cast<int>(std::lround(v))) + " m"; }

void checkGrid(const Description& from, const TrackLine& line, const char* where) {
    // 55 + 9 * 6 = 109 m, sampled every 5 m from 0 to 105. Distances count from the start of the
    // line given, so a reversed line checks the road before the finish with the same loop.
    float grid = kLastSlotPastFinish + kGridAlong * kGridSlots;
    for (float d = 0; d < grid; d += 5)
        if (std::abs(line.at(d).curvature) > 1.0f / 500)
            from.fail("corners", "the first " + metres(grid) + " " + where + " the finish hold the grid and must be straight");
}

TrackPlan::Variant readVariant(const Description& from, Vec2 finish) {
    // Checks go from single corners to neighbours to the finished line, since each stage computes
    // with values that the one before has accepted.
    TrackPlan::Variant variant;
    variant.suffix = from.text("suffix", "");
    if (variant.suffix.find('@') != std::string::npos) from.fail("suffix", "must not contain '@'");
    auto corners = from.list("corners");
    if (corners.size() < 3) from.fail("corners", "a closed road needs at least 3 corners");
    for (const Description& d : corners) {
        TrackLine::Corner c;
        c.at = d.vec2("at");
        // Negated on purpose of the comparison: NaN is never <= kFarthest, so it is refused as
        // well.
        if (!(std::abs(c.at.x) <= kFarthest && std::abs(c.at.y) <= kFarthest))
            d.fail("at", "lies farther than " + metres(kFarthest) + " from the middle of the land");
        c.radius = d.numberIn("radius", 0, kFarthest, 0);
        // Zero means a corner without a bend and passes here; the loop over neighbours refuses it
        // where the road turns by more than 3 degrees.
        if (c.radius != 0 && c.radius < kTightestBend)
            d.fail("radius", "bends need a radius of " + metres(kTightestBend) + " or more");
        c.height = d.numberIn("height", -200, 500, 0);
        c.width = d.numberIn("width", 0, 60, kNarrowest);
        if (c.width < kNarrowest) d.fail("width", "the road must be at least " + metres(kNarrowest) + " wide");
        variant.corners.push_back(c);
    }

    int driftBends = 0;
    // Turns and straights depend on the neighbours, so this needs all corners read. The road is
    // closed: the last corner's next one is the first.
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const auto& c = variant.corners[i];
        if (glm::length(c.at - variant.corners[(i + 1) % corners.size()].at) < 1)
            corners[i].fail("at", "is the same place as the next corner");
        float turn = std::abs(TrackLine::turnDegrees(variant.corners, i));
        if (turn > 3 && c.radius == 0) corners[i].fail("radius", "the road turns here and needs one");
        if (turn > 150) corners[i].fail("at", "the road turns back on itself");
        // The message adds a metre because metres() rounds: 0.3 m missing would otherwise be told
        // as "0 m".
        if (float missing = TrackLine::missingStraight(variant.corners, i); missing > 0)
            corners[i].fail("radius", "the bend needs " + metres(missing + 1) + " more room to its neighbours");
        // Adds 1 or 0. The limits are those of TrackBend::asksForDrift and must stay the same as
        // there. A corner of radius 0 cannot slip in, as one that turns this far has failed above.
        driftBends += turn >= kDriftTurn && c.radius <= kDriftBend;
    }
    if (driftBends < kDriftBends)
        from.fail("corners", "at least " + std::to_string(kDriftBends) + " bends must ask for a drift: radius up to " +
                                 metres(kDriftBend) + ", turn from " + std::to_string(static_cast<int>(kDriftTurn)) + " degrees");

    variant.line = TrackLine(variant.corners, finish);
    const TrackLine& line = variant.line;
    // Finds the corner to blame for a fault at a distance, measuring the shorter way round the
    // closed road. On 1000 m with a corner at 990 and a fault at 10: 990 - 10 + 500 wraps to 480,
    // less 500 is -20, so 20 m apart and not 980.
    auto cornerNear = [&](float distance) -> const Description& {
        std::size_t best = 0;
        float nearest = std::numeric_limits<float>::max();
        for (std::size_t i = 0; i < corners.size(); ++i) {
            float d =
                std::abs(maths::repeat(line.cornerDistance(i) - distance + line.length() / 2, line.length()) - line.length() / 2);
            if (d < nearest) nearest = d, best = i;
        }
        return corners[best];
    };
    float where = 0;
    // Allows 3 percent below the limit for single corners, so 145.5 m. The call also writes the
    // place of the tightest spot to `where`, which cornerNear needs.
    if (float radius = line.tightestRadius(&where); radius < kTightestBend * 0.97f)
        cornerNear(where).fail("radius", "neighbouring bends join to one of only " + metres(radius) + " radius");
    if (float radius = line.tightestVerticalRadius(&where); radius < kTightestVertical)
        cornerNear(where).fail("height", "the road rises or falls too suddenly: vertical radius " + metres(radius) +
                                             ", at least " + metres(kTightestVertical) + " needed");
    // 20 m * 20 nodes: at least 400 m of road.
    if (line.length() < kNodeSpacing * kFewestNodes)
        from.fail("corners",
                  "the road is only " + metres(line.length()) + " long, " + metres(kNodeSpacing * kFewestNodes) + " needed");
    if (float away = line.distanceTo(finish); away > 20)
        from.fail("corners", "this variant passes the finish at a distance of " + metres(away));
    // The road must not come so close to itself that barriers cross.
    for (float d = 0; d < line.length(); d += 10) {
        Vec3 here = line.at(d).position;
        // Skips 200 m of road on either side of d, also across the finish, as neighbouring road is
        // close by nature. On 3000 m with d = 100, e runs from 300 to below 2900. Heights are left
        // out of the distance, so a road crossing over itself is refused too. The limit is two
        // half widths plus 8 m, more than the 1.2 m verge and 2.5 m barrier of both sides.
        for (float e = d + 200; e < std::min(line.length(), d + line.length() - 200); e += 10) {
            Vec3 there = line.at(e).position;
            if (glm::length(Vec2(here.x - there.x, here.z - there.z)) < line.at(d).width + 8)
                cornerNear(d).fail("at",
                                   "the road touches itself between " + metres(d) + " and " + metres(e) + " after the finish");
        }
    }
    checkGrid(from, line, "after");
    return variant;
}

TrackPlan::Reversed reverse(const Description& from, const TrackPlan::Variant& variant, std::size_t of) {
    // The line is turned round rather than built anew, so curves and clearances need no second
    // check; only the grid now lies on other road. `of` is the index of the variant it came from.
    TrackPlan::Reversed back{of, {from.text("reversed"), variant.corners, variant.line.reversed()}};
    // Turns and bends are computed from the order of corners, which must follow the direction of
    // driving.
    std::reverse(back.road.corners.begin(), back.road.corners.end());
    checkGrid(from, back.road.line, "before");
    return back;
}

} // namespace

TrackPlan TrackPlan::read(const Description& from) {
    TrackPlan plan;
    plan.name = from.name();
    plan.theme = from.text("theme");
    plan.seed = static_cast<std::uint64_t>(from.integer("seed", 1));
    plan.finish = from.vec2("finish");
    plan.traffic = from.integer("traffic", 16);
    if (plan.traffic < 0 || plan.traffic > 60) from.fail("traffic", "must be between 0 and 60");

    plan.trafficCars = from.texts("trafficCars");
    auto variants = from.list("variants");
    if (variants.empty()) from.fail("variants", "a track needs at least one");
    std::vector<std::string> suffixes;
    for (const Description& d : variants) {
        plan.variants.push_back(readVariant(d, plan.finish));
        // Compares the new variant with those before it, so each pair is looked at once.
        for (std::size_t i = 0; i + 1 < plan.variants.size(); ++i) {
            const Variant &own = plan.variants.back(), &other = plan.variants[i];
            if (other.suffix == own.suffix) d.fail("suffix", "another variant has the same one");
            for (float s = 0; s < own.line.length(); s += 10) {
                Vec3 p = own.line.at(s).position;
                TrackLine::Place place = other.line.nearest({p.x, p.z});
                float step = std::abs(other.line.at(place.distance).position.y - p.y);
                // Where the two roads overlap, seen from above, their heights may differ by 1 m at
                // most. Two roads 24 m wide overlap when the middle of one is less than 24 m
                // beside the other's. Later lookups between variants go by x and z and build on
                // this.
                if (std::abs(place.side) < (own.line.at(s).width + other.line.at(place.distance).width) / 2 && step > 1)
                    d.fail("corners", metres(s) + " after the finish the variants meet at heights that differ by " +
                                          std::to_string(step).substr(0, 4) + " m");
            }
        }
        suffixes.push_back(plan.variants.back().suffix);
        // Must follow the push_back above: both the variant and its index are taken from the end
        // of the list.
        if (d.has("reversed")) plan.reversed.push_back(reverse(d, plan.variants.back(), plan.variants.size() - 1));
    }
    auto variantOf = [&](const Description& d) {
        // Without a "variant" key the first variant is meant. The result is used as an index, so
        // this counts on fail not returning; otherwise it would be one past the last variant.
        auto found = std::find(suffixes.begin(), suffixes.end(), d.text("variant", suffixes[0]));
        if (found == suffixes.end()) d.fail("variant", "no variant has this suffix");
        return static_cast<std::size_t>(found - suffixes.begin());
    };
    auto onTrack = [&](const Description& d, std::string_view key, std::size_t variant) {
        return d.numberIn(key, 0, plan.variants[variant].line.length());
    };

    for (const Description& d : from.list("stands")) {
        Stand s;
        s.variant = variantOf(d);
        s.prop = d.text("prop");
        s.every = d.numberIn("every", 0, 5000, 0);
        s.away = d.has("place");
        // A stand with a place of its own has no distance along a road. The others read "from"
        // when they are a row and "at" when single.
        if (s.away)
            s.place = d.vec2("place");
        else
            s.from = onTrack(d, s.every > 0 ? "from" : "at", s.variant);
        // Starts at s.from, so a row cannot run across the finish.
        if (s.every > 0) s.to = d.numberIn("to", s.from, plan.variants[s.variant].line.length());
        s.side = d.number("side", 0);
        s.over = d.flag("over");
        // Side defaults to 0, so a stand must give a side of 1.2 m or more, span the road or have
        // a place.
        if (!s.over && !s.away && std::abs(s.side) < kVerge)
            d.fail("side", "would stand on the road: at least " + std::to_string(kVerge).substr(0, 3) + " m beyond its edge");
        s.turn = d.number("turn", 0);
        // Added to the stand's own turn, which then counts from facing the road.
        if (d.flag("facesRoad")) s.turn += s.side > 0 ? 90 : -90;
        s.size = d.numberIn("size", 0.05f, 50, 1);
        s.make = d.integer("make", -1);
        s.sink = d.number("sink", 0);
        s.written = d;
        plan.stands.push_back(s);
    }
    for (const Description& d : from.list("items")) {
        static const std::vector<std::string> kinds{"NitroBlue", "NitroYellow", "SpeedUP",   "JumpBoard",
                                                    "Obstacle",  "GuidePost",   "DriftPoint"};
        Item item;
        item.variant = variantOf(d);
        // "Bumper" is not among the kinds; lineBends makes those.
        item.kind = kinds[d.choice("item", kinds)];
        item.at = onTrack(d, "at", item.variant);
        item.side = d.number("side", 0);
        // Keeps a metre to the drivable edge: up to 11 m from the middle of a road 24 m wide.
        if (std::abs(item.side) > plan.variants[item.variant].line.at(item.at).width / 2 - 1)
            d.fail("side", "lies beside the road");
        if (item.kind == "GuidePost") item.sign = d.text("sign");
        plan.items.push_back(item);
    }
    // Fills the fields that stretches and house rows have in common, after their own read has made
    // them.
    auto span = [&](const Description& d, auto& to) {
        to.variant = variantOf(d);
        to.from = onTrack(d, "from", to.variant);
        to.to = onTrack(d, "to", to.variant);
    };
    for (const Description& d : from.list("stretches")) {
        plan.stretches.push_back(TrackStretch::read(d));
        span(d, plan.stretches.back());
    }
    for (const Description& d : from.list("rows")) {
        plan.rows.push_back(HouseRow::read(d));
        span(d, plan.rows.back());
    }
    plan.landscape.read(from, [&](const Description& d) -> const TrackLine& { return plan.variants[variantOf(d)].line; });
    plan.bumperMass = from.numberIn("bumperMass", 50, 1000, 250);
    // Comes after the items, to which it appends. The default of 0 adds none.
    plan.lineBends(from.number("bendObstacles", 0));
    for (std::size_t v = 0; v < variants.size(); ++v) {
        // The first variant takes the track's own picture; later ones get an entry only if they
        // bring one.
        if (v > 0 && !variants[v].has("picture")) continue;
        const Description d = (v > 0 ? variants[v] : from).part("picture");
        plan.pictures.push_back(
            {v, onTrack(d, "at", v), d.numberIn("height", 0.5f, 200, 3), d.number("side", 0), d.number("turn", 0)});
    }
    for (const Description& d : from.list("hours")) plan.hours.push_back(TrackHour::read(d));
    // Has to stay last, when every part has had its chance to read its keys.
    from.checkAllRead();
    return plan;
}

// Whoever leans on a barrier round a bend runs into them; whoever keeps to the road does not.
void TrackPlan::lineBends(float every) {
    // A spacing of 0 would keep the loop below from ever advancing.
    if (every <= 0) return;
    for (std::size_t v = 0; v < variants.size(); ++v)
        for (const TrackBend& bend : variants[v].bends()) {
            if (std::abs(bend.turn) < 20) continue;
            const TrackLine& line = variants[v].line;
            // Starts one spacing into the bend and may end up to one beyond it. For a bend from
            // 100 to 290 and a spacing of 40: 140, 180, 220, 260 and 300.
            for (float along = bend.from + every; along < bend.to + every; along += every) {
                const TrackLine::Sample s = line.at(along);
                // A right turn has its outside on the left, hence -1. On a road 24 m wide the
                // bumper is 12 + 1.2 - 0.7 = 12.5 m from the middle. s.distance is stored, not
                // `along`, which can be negative for a bend around the finish.
                const Item bumper{"Bumper", v, s.distance, (bend.turn > 0 ? -1.0f : 1.0f) * (s.width / 2 + kVerge - 0.7f), ""};
                const auto isThere = [&](const Item& other) { // variants share roads
                    return other.kind == bumper.kind && liesOn(other, v) &&
                           glm::distance(placeOf(other), placeOf(bumper)) < every / 2;
                };
                if (std::ranges::none_of(items, isThere)) items.push_back(bumper);
            }
        }
}

std::vector<TrackBend> TrackPlan::Variant::bends() const {
    std::vector<TrackBend> all;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        if (corners[i].radius <= 0) continue;
        // Half the length of the arc, taken to both sides of the corner: 90 degrees at a radius of
        // 180 m give about 141 m each way. `from` can fall below 0 and `to` beyond the line's
        // length.
        const float turn = TrackLine::turnDegrees(corners, i), half = std::abs(turn) * kDegToRad * corners[i].radius / 2;
        all.push_back({line.cornerDistance(i) - half, line.cornerDistance(i) + half, corners[i].radius, turn});
    }
    return all;
}

Vec3 TrackPlan::placeOf(const Item& item) const { return variants[item.variant].line.point(item.at, item.side); }

bool TrackPlan::liesOn(const Item& item, std::size_t variant) const {
    if (variant == item.variant) return true;
    const Vec3 place = placeOf(item);
    const TrackLine::Place there = variants[variant].line.nearest({place.x, place.z});
    const TrackLine::Sample own = variants[item.variant].line.at(item.at), other = variants[variant].line.at(there.distance);
    // Compares distances from the edge and drops the side's sign. On roads 24 m wide, 8 m and 8.2
    // m beside the middle leave 4 m and 3.8 m, which counts as the same place.
    const float fromEdge = own.width / 2 - std::abs(item.side), fromOtherEdge = other.width / 2 - std::abs(there.side);
    return std::abs(fromEdge - fromOtherEdge) < 0.3f && std::abs(other.position.y - place.y) < 0.3f;
}

RoadCharacter TrackPlan::character(std::size_t variant, float distance) const {
    RoadCharacter result;
    const Vec3 place = variants[variant].line.at(distance).position;
    for (const TrackStretch& s : stretches) {
        float along = distance;
        if (s.variant != variant) { // variants share roads
            const TrackLine::Place there = variants[s.variant].line.nearest({place.x, place.z});
            // Middles more than 3 m apart are taken for different roads, and the stretch does not
            // apply.
            if (std::abs(there.side) > 3) continue;
            along = there.distance;
        }
        if (!s.covers(along)) continue;
        // Later stretches win over earlier ones, field by field; kInherit leaves what was there.
        // Deck and tunnel point into `stretches` and hold only while that list is unchanged.
        if (s.surface != TrackStretch::kInherit) result.surface = s.surface;
        if (s.barrier != TrackStretch::kInherit) result.barrier = s.barrier;
        if (s.deck) result.deck = &s;
        if (s.tunnel) result.tunnel = &s;
    }
    return result;
}

float TrackPlan::ground(std::size_t variant, const TrackLine::Sample& road) const {
    if (stretches.empty()) return road.position.y;
    const TrackStretch* deck = character(variant, road.distance).deck;
    if (!deck || deck->land >= road.position.y) return road.position.y;
    // Handled apart because smoothstep is undefined when both its edges are 0.
    if (deck->banks <= 0) return deck->land;
    // The deck may belong to another variant, so the distance has to be found anew on that one's
    // line.
    const float along = variants[deck->variant].line.nearest({road.position.x, road.position.z}).distance;
    // The ground slopes from the road's height at the deck's ends to the land's. With the road at
    // 10 m, land at 0 and banks of 40 m, it is at 5 m when 20 m from an end.
    return glm::mix(road.position.y, deck->land, glm::smoothstep(0.0f, deck->banks, deck->fromEnds(along)));
}

float TrackPlan::gap(Vec2 position) const { return gapTo(position, true); }
// Without stretches there are no decks, so the costlier look at the ground is skipped.
float TrackPlan::groundGap(Vec2 position) const { return gapTo(position, stretches.empty()); }

float TrackPlan::gapTo(Vec2 position, bool withDecks) const {
    float nearest = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < variants.size(); ++i) {
        TrackLine::Place place = variants[i].line.nearest(position);
        TrackLine::Sample s = variants[i].line.at(place.distance);
        // Leaves out a road whose nearest place is more than 2.6 m above its ground. If no road is
        // left, the result is the largest float.
        if (!withDecks && s.position.y - ground(i, s) > kOpenDeck) continue;
        nearest = std::min(nearest, glm::length(position - Vec2(s.position.x, s.position.z)) - s.width / 2);
    }
    return nearest;
}
