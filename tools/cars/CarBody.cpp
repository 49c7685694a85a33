/*
 * Models a car at one of three levels of detail: the right half of body and cabin is spun from
 * curves, cut up by the plan's outlines, mirrored to the left and thinned to a triangle budget.
 * Material tags carry the state from step to step: a cut gives a region a temporary number, and
 * later steps move, take out or remove that region before it gets its final material.
 * CarModel::build fixes the order: arches and cabin openings first, then the exchangeable parts
 * are taken out of the body, and reshaping comes before thinning, because thinning needs the final
 * places of the seams.
 */
#include "CarBody.h"

#include <algorithm>
#include <set>

#include "CarDetails.h"
#include "CarWheel.h"

using namespace shapes;
using namespace carMaterials;
using View = CarPlan::View;
using Detail = CarPlan::Detail;
using Vertex = Surface::Vertex;

namespace {

// Points asked for along half the outline, steps from one rail to the next, and steps from the top
// rail to the middle line. Five rails with 3 steps give 4 * 3 + 1 = 13 wall rows.
struct Fineness {
    int columns, rowsPerRail, capRows;
};
constexpr Fineness kBody{58, 3, 5}, kCabin{36, 2, 5}, kLining{14, 1, 2};
constexpr int kArchCorners = 32;
// This table and the next are indexed by the value of CarPlan::Detail, so their order has to
// follow that enum.
constexpr std::size_t kBudget[] = {700, 3000, 15000};   // triangles of a whole car: far, race, show
constexpr float kSeamError[] = {0.03f, 0.006f, 0.001f}; // metres by which the seams of parts may be off

// Measures that turn places on the car into texture coordinates. Body and cabin are given the same
// ones, so both land on one sheet at one scale.
struct Sheet {
    float front, rear, halfWidth, wallTop;
};

// Right half of a shell, from its bottom rail to the middle line of its cap.
Surface shellHalf(const CarPlan::Shell& shell, const Fineness& fine, const Sheet& sheet, bool closedBelow) {
    std::vector<Vec2> outline = resample(smoothCurve(shell.outline), fine.columns, 0.25f);
    float halfWidth = 0;
    for (Vec2 p : outline) halfWidth = std::max(halfWidth, p.x);
    float front = outline.front().y, rear = outline.back().y;

    // One line of points from nose to tail. The same index is the same column in every row; the
    // curves between rails, the cap and the net all rely on that.
    struct Row {
        std::vector<Vec3> points;
        bool crease;
    };
    std::vector<Row> rails;
    for (const auto& rail : shell.rails) {
        std::vector<Vec2> heights, insets;
        for (std::size_t i = 0; i < shell.stations.size(); ++i) {
            heights.emplace_back(shell.stations[i], rail.heights[i]);
            insets.emplace_back(shell.stations[i], rail.insets[i]);
        }
        Graph height = Graph::smooth(heights), inset = Graph::smooth(insets);
        Row row{{}, rail.crease};
        for (Vec2 p : outline) {
            float z = p.y;
            // Pulls the end of this rail back by rail.front at the very nose and by less towards
            // frontEnd, where nothing moves. With frontEnd 1.5, front 2.0 and rail.front 0.1 the
            // nose goes to 1.9 and a point at 1.75 to 1.70. The tail works the same way.
            if (z > shell.frontEnd) z = shell.frontEnd + (z - shell.frontEnd) * (1 - rail.front / (front - shell.frontEnd));
            if (z < shell.rearEnd) z = shell.rearEnd + (z - shell.rearEnd) * (1 - rail.rear / (shell.rearEnd - rear));
            // The inset holds in full where the outline is widest and shrinks in proportion to x,
            // so points on the middle line stay there. Both curves are read at the unshifted p.y.
            row.points.emplace_back(p.x * (1 - inset.at(p.y) / halfWidth), height.at(p.y), z);
        }
        rails.push_back(row);
    }

    // Between creases the wall is one smooth curve through its rails.
    std::vector<Row> rows;
    for (std::size_t r = 0; r < rails.size(); ++r) {
        rows.push_back(rails[r]);
        if (r + 1 == rails.size()) break;
        // Outer neighbours for the slopes at both rails. At a crease or at the last rail the rail
        // stands in for its own neighbour, and the slope becomes simply b - a; with that at both
        // ends the wall between them is straight.
        std::size_t before = r > 0 && !rails[r].crease ? r - 1 : r;
        std::size_t after = r + 2 < rails.size() && !rails[r + 1].crease ? r + 2 : r + 1;
        for (int k = 1; k < fine.rowsPerRail; ++k) {
            float t = static_cast<float>(k) / static_cast<float>(fine.rowsPerRail);
            Row row{{}, false};
            for (std::size_t i = 0; i < outline.size(); ++i) {
                Vec3 a = rails[r].points[i], b = rails[r + 1].points[i], p = rails[before].points[i], q = rails[after].points[i];
                float whole = glm::distance(a, b);
                // Slopes scaled by the distances, so that uneven rails do not make the curve swing out.
                auto slope = [&](Vec3 from, Vec3 to, float share) { return (to - from) * (whole / std::max(share, 1e-4f)); };
                Vec3 m0 = slope(p, b, glm::distance(p, a) + whole), m1 = slope(a, q, glm::distance(b, q) + whole);
                float t2 = t * t, t3 = t2 * t;
                // Cubic Hermite curve: t = 0 would give a and t = 1 would give b, which is why k
                // leaves out both; the rails are added as rows of their own.
                row.points.push_back(a * (2 * t3 - 3 * t2 + 1) + m0 * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) + m1 * (t3 - t2));
            }
            rows.push_back(row);
        }
    }

    // The cap: from the top rail towards the middle line; at the ends the rows fan out.
    const std::vector<Vec3> top = rows.back().points;
    std::vector<Vec2> edgeHeight, edgeWidth;
    for (Vec3 p : top) edgeHeight.emplace_back(p.z, p.y), edgeWidth.emplace_back(p.z, p.x);
    Graph height(edgeHeight), width(edgeWidth), middle = Graph::smooth(shell.middle);
    auto capPoint = [&](float x, float z) {
        float edge = height.at(z), wide = width.at(z), share = maths::clamp01(x / std::max(wide, 1e-3f));
        float rise =
            (middle.at(z) - edge) * maths::clamp01(std::min(top.front().z - z, z - top.back().z) / 0.2f); // none at the ends
        // Full rise on the middle line, none at the rail. A crown of 2 still has 75 % of the rise
        // halfway out; a larger one makes the roof flatter and its edge rounder.
        return Vec3(x, edge + rise * (1 - std::pow(share, shell.crown)), z);
    };
    std::vector<float> along{0};
    for (std::size_t i = 1; i < top.size(); ++i)
        along.push_back(along.back() + glm::distance(Vec2(top[i].x, top[i].z), Vec2(top[i - 1].x, top[i - 1].z)));
    // First and last column that lie between the two ends of the shell. Columns between them run
    // straight across the car; those outside are spread along the middle line.
    std::size_t frontCorner = 0, rearCorner = top.size() - 1;
    while (frontCorner + 1 < top.size() && top[frontCorner].z > shell.frontEnd) ++frontCorner;
    while (rearCorner > 0 && top[rearCorner].z < shell.rearEnd) --rearCorner;
    for (int k = 1; k <= fine.capRows; ++k) {
        float q = static_cast<float>(k) / static_cast<float>(fine.capRows);
        Row row{{}, false};
        for (std::size_t i = 0; i < top.size(); ++i) {
            float center = top[i].z;
            // Shares out the middle line by the length walked along the rail: a point halfway to
            // the corner ends halfway between nose and corner. Without this the columns would
            // crowd together near the nose.
            if (i < frontCorner) center = glm::mix(top[0].z, top[frontCorner].z, along[i] / along[frontCorner]);
            if (i > rearCorner)
                center = glm::mix(top[rearCorner].z, top.back().z,
                                  (along[i] - along[rearCorner]) / (along.back() - along[rearCorner]));
            row.points.push_back(capPoint(top[i].x * (1 - q), glm::mix(top[i].z, center, q)));
        }
        rows.push_back(row);
    }

    // Texture sheet: the car from above in the middle (v 0.25 to 0.75), its unrolled right wall above that; u runs from
    // nose to tail. The walls meet the cap in two rows in one place.
    std::vector<float> around{0};
    for (std::size_t i = 1; i < outline.size(); ++i) around.push_back(around.back() + glm::distance(outline[i], outline[i - 1]));
    std::size_t wallRows = rows.size() - static_cast<std::size_t>(fine.capRows);
    std::vector<std::vector<Vertex>> net;
    std::vector<bool> creases;
    auto addRow = [&](const Row& row, bool cap) {
        std::vector<Vertex> line;
        for (std::size_t i = 0; i < row.points.size(); ++i) {
            Vec3 p = row.points[i];
            // The cap has v 0.5 on the middle line and 0.75 at halfWidth; the wall has 0.75 at
            // wallTop and 1 at height 0. The top rail needs both mappings, so its points are added
            // twice.
            Vec2 uv = cap ? Vec2((sheet.front - p.z) / (sheet.front - sheet.rear), 0.5f + 0.25f * p.x / sheet.halfWidth)
                          : Vec2(around[i] / around.back(), 1 - 0.25f * p.y / sheet.wallTop);
            line.push_back({p, {}, {}, uv});
        }
        net.push_back(line);
        creases.push_back(row.crease && !cap);
    };
    for (std::size_t r = 0; r < rows.size(); ++r) {
        if (r == wallRows) addRow(rows[r - 1], true);
        addRow(rows[r], r >= wallRows);
    }
    Surface surface;
    // The top rail already exists twice, so its crease mark is cleared before addNet and only
    // remembered here, to decide whether the two copies share a normal.
    bool sharpTop = rows[wallRows - 1].crease;
    creases[wallRows - 1] = false;
    surface.addNet(net, Paint, creases);
    surface.smooth();
    if (!sharpTop) {
        auto sharpBelow = static_cast<std::size_t>(
            std::count(creases.begin() + 1, creases.begin() + static_cast<std::ptrdiff_t>(wallRows), true));
        // Index of the wall's copy of the top rail; the cap's copy follows one row later. This
        // counts on addNet storing rows in order and creased rows twice. With 13 wall rows, 58
        // columns and one crease below the top it is (12 + 1) * 58 = 754.
        std::size_t columns = outline.size(), first = (wallRows - 1 + sharpBelow) * columns;
        for (std::size_t i = first; i < first + columns; ++i) {
            Vec3 both = maths::normalized(surface.vertices[i].normal + surface.vertices[i + columns].normal);
            surface.vertices[i].normal = surface.vertices[i + columns].normal = both;
        }
    }
    // At both ends of the cap a whole column of points lies in one place.
    for (std::size_t end : {std::size_t(0), outline.size() - 1}) {
        // The last row is the middle line, and its two ends are nose and tail. The first pass adds
        // up the normals of all vertices within 0.1 mm, the second hands out the sum; in a single
        // pass the early vertices would get a partial one.
        Vec3 at = surface.vertices[surface.vertices.size() - outline.size() + end].position, sum(0);
        for (int pass = 0; pass < 2; ++pass)
            for (Vertex& v : surface.vertices) {
                if (glm::distance(v.position, at) > 1e-4f) continue;
                if (pass == 0)
                    sum += v.normal;
                else
                    v.normal = maths::normalized(sum);
            }
    }
    surface.flattenMiddle();

    if (closedBelow) {
        Surface floor;
        std::vector<std::vector<Vertex>> below(2);
        // Two rows, the bottom rail and its shadow on the middle line, both facing down.
        for (Vec3 p : rows.front().points) {
            below[0].push_back({p, -kUp, {}, {}});
            below[1].push_back({Vec3(0, p.y, p.z), -kUp, {}, {}});
        }
        floor.addNet(below, Under, {}, true);
        surface.append(floor);
    }
    return surface;
}

// Front and rear share the last projection, so an outline for one end also covers the other. Only
// the filter from facing() keeps a cut to its own end.
Surface::Projection projection(View view) {
    switch (view) {
    case View::Side:
        return [](const Vertex& v) { return Vec2(v.position.z, v.position.y); };
    case View::Top:
        return [](const Vertex& v) { return Vec2(v.position.x, v.position.z); };
    default:
        return [](const Vertex& v) { return Vec2(v.position.x, v.position.y); };
    }
}

// Only what can be seen in that view.
Surface::Filter facing(View view) {
    Vec3 to = view == View::Side ? kRight : view == View::Top ? kUp : view == View::Front ? kForward : -kForward;
    return [to](const Vertex& a, const Vertex& b, const Vertex& c) {
        Vec3 face = maths::normalized(glm::cross(b.position - a.position, c.position - a.position));
        // Leaves out faces turned more than about 85 degrees away from the view; seen nearly
        // edge-on, an outline would smear over them.
        return glm::dot(face, to) > 0.08f;
    };
}

// From far away a car is paint, dark windows and red lamps, all flat. False for what does not show.
bool seenFromFar(CarPlan::Shape& shape) {
    // Reads the material as it is at the time of the call, so the changes below count for the
    // answer: a TailGlow shape has become Tail by then and is kept. The shape is altered in place,
    // which is why apply() hands over a copy.
    auto is = [&](std::initializer_list<int> tags) { return std::find(tags.begin(), tags.end(), shape.material) != tags.end(); };
    shape.push = 0;
    if (shape.onCabin && is({Glass, Hole})) shape.material = Black;
    if (is({TailGlow})) shape.material = Tail;
    return shape.from != Detail::Show && (is({Tail}) || (shape.onCabin && is({Black})));
}

// Cuts the shapes one after another. Each takes only triangles with a tag in shape.on, so a shape
// may lie on the material of an earlier one and the order in the list matters. The region number
// is free again after each round, because the region is always retagged.
void apply(Surface& surface, const std::vector<CarPlan::Shape>& all, Detail detail, bool cabin) {
    int region = 1000;
    for (CarPlan::Shape shape : all) {
        if (shape.onCabin != cabin || (detail == Detail::Far ? !seenFromFar(shape) : shape.from > detail)) continue;
        // The shape it would lie on may have been left out at this distance.
        if (detail == Detail::Far) shape.on = {Paint};
        surface.cut(shape.outline, projection(shape.view), region, shape.on, facing(shape.view));
        if (shape.until != 0) {
            // Back to what it was behind that line.
            float end = shape.view == View::Front ? -20.0f : 20.0f;
            // For the front view everything behind `until` is given back, for the other views
            // everything in front of it. A rear lamp with until -1.8 keeps only what lies behind z
            // = -1.8. Zero means that there is no such line.
            surface.cut(rectangle({std::min(end, shape.until), -1}, {std::max(end, shape.until), 9}), projection(View::Side),
                        shape.on.front(), {region});
        }
        // A sloped panel: the outline shrunk by `slope` is the flat inner part, the rest a ring
        // around it. With slope 0.02 and push -0.01 the ring falls 1 cm over a width of 2 cm.
        if (shape.push != 0 && shape.slope > 0) {
            constexpr int kInner = 1001;
            surface.cut(shrunk(shape.outline, shape.slope), projection(shape.view), kInner, {region});
            Surface panel = surface.take(region);
            Surface inner = surface.take(kInner);
            // Ring and inner part have their own vertices along the common line. They are moved by
            // place, so both copies go together and no gap opens, while the outer edge of the ring
            // stays put.
            std::set<PlaceKey> moved;
            for (const Vertex& v : inner.vertices) moved.emplace(v.position);
            panel.append(inner);
            for (Vertex& v : panel.vertices)
                if (moved.contains(PlaceKey(v.position))) v.position += v.normal * shape.push;
            panel.smoothByAngle(12);
            panel.flattenMiddle();
            panel.retag(region, shape.walls);
            panel.retag(kInner, shape.material);
            surface.append(panel);
            continue;
        }
        if (shape.push != 0) surface.push(region, shape.push, shape.walls);
        surface.retag(region, shape.material);
    }
}

// Opening for a wheel: a turned-out lip, an edge that goes inwards, and a dark housing.
void openArch(Surface& surface, const CarPlan& plan, float axle, Detail detail) {
    float radius = plan.wheelRadius + plan.archGap, lip = plan.archLip > 0 && detail == Detail::Show ? 0.045f : 0;
    constexpr int kRing = 2000, kHole = 2001;
    // Side view of the opening: a half circle around the wheel centre, then straight down to the
    // ground on both sides.
    auto opening = [&](float r) {
        Polygon p;
        for (int i = 0; i <= kArchCorners; ++i) {
            float a = kPi * static_cast<float>(i) / static_cast<float>(kArchCorners);
            p.emplace_back(axle + std::cos(a) * r, plan.wheelRadius + std::sin(a) * r);
        }
        p.emplace_back(axle - r, 0.0f);
        p.emplace_back(axle + r, 0.0f);
        return p;
    };
    const Surface::Projection side = projection(View::Side);
    std::vector<int> from{Paint, Plastic};
    if (lip > 0) surface.cut(opening(radius + lip), side, kRing, from, facing(View::Side));
    surface.cut(opening(radius), side, kHole, {Paint, Plastic, kRing}, facing(View::Side));
    // The floor faces down and would fail the side filter, so it gets a cut of its own without
    // one.
    surface.cut(opening(radius), side, kHole, {Under});
    // Edges of the opening without those on the floor. They are collected before the hole is
    // removed but used after it, so the vertices must not be renumbered in between.
    std::vector<Surface::Edge> edge;
    for (const auto& e : surface.border(kHole))
        if (surface.vertices[e.a].normal.y > -0.99f && surface.vertices[e.b].normal.y > -0.99f) edge.push_back({e.b, e.a});
    surface.remove(kHole);
    // Distance from the middle of the opening, measured to match its outline: level below the
    // wheel centre, radial above it.
    auto distance = [&](Vec3 p) {
        return p.y < plan.wheelRadius ? std::abs(p.z - axle) : glm::distance(Vec2(p.z, p.y), Vec2(axle, plan.wheelRadius));
    };

    if (lip > 0) {
        Surface ring = surface.take(kRing);
        for (Vertex& v : ring.vertices) {
            // 1 at the opening, 0 at the outer rim of the lip. With lip 0.045 a vertex 0.015
            // outside the opening gets 2/3 of archLip, and the rim stays joined to the body.
            float out = maths::clamp01(1 - (distance(v.position) - radius) / lip);
            v.position.x += plan.archLip * out;
            // It leans away from the wheel.
            Vec3 away(0, std::max(0.0f, v.position.y - plan.wheelRadius), v.position.z - axle);
            v.normal = maths::normalized(v.normal + maths::normalized(away) * (plan.archLip / lip));
        }
        ring.retag(kRing, plan.archLipMaterial);
        // The ring was taken out and comes back behind the existing vertices, so the edges are
        // collected anew, shifted by `first`, which has to be read before the append. The distance
        // test keeps the inner border only.
        edge.clear();
        auto first = static_cast<std::uint32_t>(surface.vertices.size());
        for (const auto& e : ring.border(plan.archLipMaterial))
            if (distance(ring.vertices[e.a].position) < radius + lip * 0.3f &&
                distance(ring.vertices[e.b].position) < radius + lip * 0.3f)
                edge.push_back({first + e.b, first + e.a});
        surface.append(ring);
    }
    std::vector<Surface::Edge> turnedEdge;
    for (auto e : edge) turnedEdge.push_back({e.b, e.a});
    surface.extrude(turnedEdge, {Vec3(-0.05f, 0, 0)}, Under);

    // Housing: half a drum that opens outwards, closed towards the middle of the car.
    float outer = 0;
    for (auto e : edge) outer = std::max(outer, surface.vertices[e.a].position.x);
    float depth = plan.wheelWidth + 0.16f;
    // 4 mm wider than the opening, so that the drum sits behind the edge. It starts 35 mm inside
    // the outermost point while the edge reaches 50 mm inwards, so there the two overlap by 15 mm.
    Surface drum = turned({{radius + 0.004f, 0}, {radius + 0.004f, -depth}, {0.02f, -depth}}, std::max(8, kArchCorners / 2),
                          Under, 40, -90, 90);
    Surface housing;
    housing.append(drum, glm::translate(Mat4(1), Vec3(outer - 0.035f, plan.wheelRadius, axle)) *
                             glm::mat4_cast(glm::angleAxis(-kPi / 2, kRight)));
    surface.append(housing);
}

// What the windows show: a tub under the cabin and the inside of its roof and pillars.
void openInterior(Surface& body, Surface& cabin, const CarPlan& plan, Detail detail) {
    constexpr int kTub = 4000;
    // The cabin's outline in the top view, scaled about the origin. It is carried on to x = -0.1,
    // so that no side of the polygon runs along the middle line.
    auto inside = [&](float share) {
        Polygon p;
        for (Vec2 q : resample(smoothCurve(plan.cabin.outline), 14, 0.3f)) p.push_back(q * share);
        p.push_back({-0.1f, p.back().y});
        p.push_back({-0.1f, p.front().y});
        return p;
    };
    // Has to be asked before the holes are removed, and after apply() has cut the cabin's shapes.
    bool open = std::any_of(cabin.triangles.begin(), cabin.triangles.end(), [](const auto& t) { return t.tag == Hole; });
    cabin.remove(Hole);
    if (detail != Detail::Show && !open) { // nobody looks in; the rest reaches under the cabin, so that no gap shows
        body.cut(inside(0.9f), projection(View::Top), kTub, {Paint}, facing(View::Top));
        body.remove(kTub);
        return;
    }
    // Leaves a rim of Interior between the two outlines; the tub inside it is sunk by 0.42 m, and
    // interior() puts its seats into it.
    body.cut(inside(0.985f), projection(View::Top), Interior, {Paint}, facing(View::Top));
    body.cut(inside(0.95f), projection(View::Top), kTub, {Interior}, facing(View::Top));
    body.pushAlong(kTub, Vec3(0, -0.42f, 0), Interior);
    body.retag(kTub, Interior);
    // The lining is a coarse copy with the same openings; the small ones of the trim do not matter.
    Surface lining = cabin;
    if (detail == Detail::Show) lining.remove(Glass); // further away panes are not see-through, and need a back
    for (auto& t : lining.triangles)
        if (t.tag != Glass) t.tag = Interior;
    lining.simplify(260, 1);
    // Turns the copy inside out. The vertices move inwards along the old normal before it is
    // flipped, and stop at x = 0, because this is still the right half.
    for (auto& t : lining.triangles) std::swap(t.corners[1], t.corners[2]);
    for (Vertex& v : lining.vertices) {
        v.position -= v.normal * 0.015f;
        v.position.x = std::max(v.position.x, 0.0f);
        v.normal = -v.normal;
    }
    cabin.append(lining);
}

// Mirrored vertices are expected behind the existing ones. Flipping v gives the left side its own
// half of the sheet: a wall at v 0.9 on the right is at 0.1 on the left.
void addLeftHalf(Surface& surface) {
    std::size_t right = surface.vertices.size();
    surface.addMirrored();
    for (std::size_t i = right; i < surface.vertices.size(); ++i) surface.vertices[i].uv.y = 1 - surface.vertices[i].uv.y;
}

// Bends the finished pieces. Seams are known by their places, so the set is replaced by the places
// after bending; otherwise the simplification would no longer find them. The exhausts contribute
// no seams and additionally move back by kOut.
void reshape(CarModel& model, const CarPlan& plan, std::set<PlaceKey>& seams) {
    constexpr float kOut = 0.05f; // the bumper now leans back over the pipes
    std::set<PlaceKey> moved;
    plan.reshape.apply(model.body, seams, moved);
    for (auto& part : model.parts)
        for (Surface& variant : part.variants) plan.reshape.apply(variant, seams, moved);
    for (auto& exhaust : model.exhausts) {
        plan.reshape.apply(exhaust.surface, {}, moved);
        for (Vec3& tip : exhaust.tips) tip = plan.reshape.at(tip) - kForward * kOut;
        for (Vertex& v : exhaust.surface.vertices) v.position -= kForward * kOut;
    }
    seams = moved;
}

// The same error everywhere, as small as the number of triangles allows.
void fitToBudget(CarModel& model, Detail detail, std::size_t reserved, const std::set<PlaceKey>& seams) {
    std::size_t budget = kBudget[static_cast<std::size_t>(detail)] - reserved;
    if (model.triangles() <= budget) return;
    constexpr float kLargest = 0.2f;
    std::vector<Surface*> pieces{&model.body};
    for (auto& part : model.parts) pieces.push_back(&part.variants.front());
    // What cannot be thinned: after the loop only the wheels and the first exhaust are left in it.
    std::size_t fixed = model.triangles();
    std::vector<std::vector<Surface::SimplifyStep>> courses;
    for (const Surface* piece : pieces) {
        fixed -= piece->triangles.size();
        // A trial run on a copy. It records how many triangles remain at which error, so the
        // search below needs no further simplification.
        courses.push_back(Surface(*piece).simplify(0, kLargest, seams));
    }
    float low = 0, high = kLargest;
    // Halves the range 24 times, down to about a hundred-millionth of a metre. `high` is an error
    // that fits the budget, or stays at kLargest if none does.
    for (int step = 0; step < 24; ++step) {
        float middle = (low + high) / 2;
        std::size_t sum = fixed;
        for (const auto& course : courses) {
            // The last step whose error is not above `middle`. The steps must be sorted by error
            // and start with one that is always reached, or there would be nothing for std::prev
            // to step back to.
            auto after =
                std::upper_bound(course.begin(), course.end(), middle, [](float e, const auto& s) { return e < s.error; });
            sum += std::prev(after)->triangles;
        }
        (sum > budget ? low : high) = middle;
    }
    model.body.simplify(0, high, seams);
    for (auto& part : model.parts)
        for (auto& variant : part.variants) variant.simplify(0, high, seams);
}

} // namespace

// Counts four wheels, the first variant of each part and the first exhaust. Every part therefore
// needs at least one variant.
std::size_t CarModel::triangles() const {
    std::size_t sum = body.triangles.size() + 4 * wheel.triangles.size();
    for (const Part& part : parts) sum += part.variants.front().triangles.size();
    if (!exhausts.empty()) sum += exhausts.front().surface.triangles.size();
    return sum;
}

// A part with fewer variants shows its last one, so any number can be asked for. `without` leaves
// out the part of that name, or the pipes for "Exhaust".
Surface CarModel::assembled(std::size_t variant, const std::string& without) const {
    Surface all = body;
    for (const Part& part : parts)
        if (part.name != without) all.append(part.variants[std::min(variant, part.variants.size() - 1)]);
    if (!exhausts.empty() && without != "Exhaust") all.append(exhausts[std::min(variant, exhausts.size() - 1)].surface);
    for (Vec3 center : wheels) {
        float side = center.x < 0 ? -1.0f : 1.0f;
        all.append(wheel, glm::scale(glm::translate(Mat4(1), center), Vec3(side, 1, 1)));
    }
    return all;
}

// Order matters throughout: parts are cut from a body that already has its arches, shapes are
// applied to each piece separately, and halves are mirrored before extras are added, since those
// bring their own left side.
CarModel CarModel::build(const CarPlan& plan, const CarWheel& rim, Detail detail) {
    CarModel model;
    Sheet sheet{plan.body.outline.front().y, plan.body.outline.back().y, plan.width / 2,
                *std::max_element(plan.body.rails.back().heights.begin(), plan.body.rails.back().heights.end())};
    Surface body = shellHalf(plan.body, kBody, sheet, true);
    float side = body.maximum().x;
    // Kept without arches, windows and parts, so that a detail looking for the surface cannot fall
    // through an opening.
    Surface whole = body; // things are set on it
    for (float axle : {plan.frontAxle, plan.rearAxle}) openArch(body, plan, axle, detail);
    // Centre of the wheel: with a side at 0.90, an inset of 0.02 and a width of 0.22 it is 0.77.
    // The side was measured before the arches got their lips.
    float x = side - plan.wheelInset - plan.wheelWidth / 2;
    model.wheels = {Vec3(-x, plan.wheelRadius, plan.frontAxle), Vec3(x, plan.wheelRadius, plan.frontAxle),
                    Vec3(-x, plan.wheelRadius, plan.rearAxle), Vec3(x, plan.wheelRadius, plan.rearAxle)};
    model.wheel = rim.build(plan.wheelRadius, plan.wheelWidth, detail);

    Surface cabin = shellHalf(plan.cabin, kCabin, sheet, false);
    whole.append(cabin);
    apply(cabin, plan.shapes, detail, true);
    openInterior(body, cabin, plan, detail);

    auto addExtras = [&](Surface& to, const std::vector<Description>& extras) {
        for (const Description& extra : extras) {
            bool fineOnly = extra.flag("fine");
            Surface made = carDetails::make(extra, plan, whole, detail);
            for (Vertex& v : made.vertices) v.uv = Vec2(0.001f); // decals leave this corner free
            if (detail == Detail::Show || (!fineOnly && detail == Detail::Race)) to.append(made);
        }
    };
    std::vector<int> partTags;
    for (const CarPlan::Part& part : plan.parts) {
        // A part without an outline still uses up a number. Its piece is then empty and consists
        // of its extras alone, and numbers and parts keep the same index.
        partTags.push_back(3000 + static_cast<int>(partTags.size()));
        if (!part.outline.empty())
            body.cut(part.outline, projection(part.view), partTags.back(), {Paint},
                     part.view == View::Top ? facing(part.view) : Surface::Filter());
    }
    // Thins the common borders while body and parts are still one surface, so both sides keep the
    // same points.
    std::set<PlaceKey> seams = body.thinBorders(partTags, kSeamError[static_cast<std::size_t>(detail)]);
    for (const Vertex& v : body.vertices) // and those of the left half
        if (seams.contains(PlaceKey(v.position))) seams.emplace(v.position * Vec3(-1, 1, 1));
    for (const CarPlan::Part& part : plan.parts) {
        int tag = partTags[static_cast<std::size_t>(&part - plan.parts.data())];
        Surface piece = body.take(tag);
        piece.retag(tag, Paint);
        Part made{part.name, {}};
        for (const CarPlan::Variant& variant : part.variants) {
            Surface fitted = piece;
            // The whole piece becomes Gap, and all but a border of 14 mm is turned back into
            // Paint.
            if (detail == Detail::Show && !part.outline.empty()) {
                // The seam around it.
                fitted.retag(Paint, Gap);
                fitted.cut(shrunk(part.outline, 0.014f), projection(part.view), Paint, {Gap});
            }
            // The variant's own shapes come first and so get the paint before those of the plan.
            std::vector<CarPlan::Shape> all = variant.shapes;
            all.insert(all.end(), plan.shapes.begin(), plan.shapes.end());
            apply(fitted, all, detail, false);
            fitted.compact();
            addLeftHalf(fitted);
            addExtras(fitted, variant.extras);
            // Comes last so that it also reaches the materials of the extras.
            for (auto [from, to] : variant.swaps) fitted.retag(from, to);
            made.variants.push_back(std::move(fitted));
        }
        model.parts.push_back(std::move(made));
    }
    apply(body, plan.shapes, detail, false);
    model.body = std::move(body);
    model.body.append(cabin);
    model.body.compact();
    addLeftHalf(model.body);
    addExtras(model.body, plan.extras);
    for (const auto& pipes : plan.exhausts) {
        if (detail == Detail::Far) break;
        Exhaust exhaust;
        for (const Description& pipe : pipes) {
            exhaust.surface.append(carDetails::make(pipe, plan, whole, detail));
            Vec3 tip = pipe.vec3("at");
            // The right tip always counts; the left one only if the pipe is mirrored and not in
            // the middle, where both would be the same.
            for (float s : {-1.0f, 1.0f})
                if (s > 0 || (tip.x > 0.01f && pipe.flag("mirrored", true)))
                    exhaust.tips.emplace_back(s * tip.x * plan.scaleX, tip.y * plan.scaleY, plan.along.at(tip.z));
        }
        model.exhausts.push_back(exhaust);
    }
    // Already covers both sides. It is not thinned, only its triangles are reserved, and it is
    // bent separately after the budget is met.
    Surface inside;
    if (detail == Detail::Show) {
        inside = carDetails::interior(plan);
        Surface brake = CarWheel::brake(plan.wheelRadius, detail);
        for (Vec3 center : model.wheels)
            inside.append(brake, glm::scale(glm::translate(Mat4(1), center), Vec3(center.x < 0 ? -1 : 1, 1, 1)));
    }
    reshape(model, plan, seams);
    fitToBudget(model, detail, inside.triangles.size(), seams);
    plan.reshape.apply(inside, {}, seams);
    model.body.append(inside);
    return model;
}
