/*
 * Makes the small things that are set on a car, such as mirrors, pipes, wings and lamps, and the
 * furniture of its interior. carDetails::make reads the kind from a description, lets one helper
 * build the shape, and then repeats and mirrors the result, so helpers work on the right side
 * only. Positions come in the plan's measures and are fitted to the car first; where a thing has
 * to touch the car, a ray finds the surface. The level of detail decides on the number of sides,
 * bevels and inner faces. interior() stands apart: it builds both sides itself.
 */
#include "CarDetails.h"

#include <algorithm>

using namespace shapes;
using namespace carMaterials;
using View = CarPlan::View;
using Detail = CarPlan::Detail;

namespace {

// Turns first, then moves, so the angles are about the thing's own origin.
Mat4 at(Vec3 position, Vec3 degrees = Vec3(0)) {
    return glm::translate(Mat4(1), position) * glm::mat4_cast(maths::euler(degrees));
}

int material(const Description& d, int fallback) { return tagOf(d, "material", fallback); }

// Plan to car: x and y are scaled, z goes through the curve `along`. CarModel::build places the
// exhaust tips with the same formula, so the two must change together.
Vec3 fitted(const CarPlan& plan, Vec3 p) { return {p.x * plan.scaleX, p.y * plan.scaleY, plan.along.at(p.z)}; }

// The point of the body behind `place` in that view.
Surface::Vertex onBody(const Description& d, const Surface& body, View view, Vec2 place) {
    // Starts well outside the car and looks back at it. `place` has the axes of projection() in
    // CarBody.cpp: (z, y) for the side, (x, z) for the top, (x, y) for front and rear. The side is
    // looked at from the right.
    Vec3 from = view == View::Side    ? Vec3(5, place.y, place.x)
                : view == View::Top   ? Vec3(place.x, 9, place.y)
                : view == View::Front ? Vec3(place.x, place.y, 20)
                                      : Vec3(place.x, place.y, -20);
    Vec3 way = view == View::Side ? -kRight : view == View::Top ? -kUp : view == View::Front ? -kForward : kForward;
    Surface::Vertex found;
    if (!body.hit(from, way, found)) d.fail("at", "there is no body at this place");
    return found;
}

Surface mirror(const Description& d, const CarPlan& plan, const Surface& body, Detail level) {
    Vec2 place = plan.fit(View::Side, d.vec2("at"));
    Surface::Vertex foot = onBody(d, body, View::Side, place);
    Vec3 size = d.vec3("size", Vec3(0.21f, 0.125f, 0.10f));
    // Keeps 45 mm between the body and the inner edge of the shell: for the default width of 0.21
    // the centre is 0.105 + 0.045 = 0.15 m out.
    Vec3 center = foot.position + Vec3(size.x * 0.5f + 0.045f, size.y * 0.42f, -0.015f);
    int rings = level == Detail::Show ? 8 : 4, around = level == Detail::Show ? 14 : 6;
    Surface shell;
    std::vector<std::vector<Surface::Vertex>> rows;
    // Half an egg, open to the rear; rounder outside than inside.
    for (int r = 0; r <= rings; ++r) {
        // From the tip in front (0) to the open rim (90 degrees), where z is 0 before the sweep.
        // The tip is a whole ring in one place, as its spread is zero.
        float a = kPi / 2 * static_cast<float>(r) / static_cast<float>(rings);
        std::vector<Surface::Vertex> row;
        for (int i = 0; i <= around; ++i) {
            float b = 2 * kPi * static_cast<float>(i) / static_cast<float>(around);
            // A power below 1 pushes the circle out towards a rectangle; copysign restores the
            // sign that abs took away.
            auto square = [](float v, float power) { return std::copysign(std::pow(std::abs(v), power), v); };
            float spread = std::pow(std::sin(a), 0.7f);
            Vec3 p(square(std::cos(b), 0.62f) * spread * size.x / 2, square(std::sin(b), 0.62f) * spread * size.y / 2,
                   std::cos(a) * size.z);
            // The outer end rises by a tenth of its distance from the centre, and the next line
            // sweeps only the outer half back.
            p.y += p.x * 0.10f;
            p.z -= std::max(0.0f, p.x) * 0.25f;
            row.push_back({center + p, {}, {}, {}});
        }
        rows.push_back(row);
    }
    shell.addNet(rows, material(d, Paint), {}, true);
    shell.smoothByAngle(60);
    Surface glass;
    Polygon outline;
    for (const auto& v : rows.back()) outline.push_back(Vec2(v.position) - Vec2(center));
    // The ring ends where it began; a polygon must not hold that point twice.
    outline.pop_back();
    if (level == Detail::Show) {
        // The pane is 8 mm smaller all round and stands 4 mm further back than the black plate,
        // which shows around it as a frame.
        glass.append(extruded(shrunk(outline, 0.008f), 0.006f, 0, Mirror), at(center + Vec3(0, 0, -0.004f)));
        glass.append(extruded(outline, 0.004f, 0, Black), at(center));
    } else // no frame: from behind the car it would be dots
        glass.append(extruded(outline, 0.004f, 0, Mirror), at(center));
    shell.append(glass);
    // Starts 3 cm inside the body and ends inside the shell, so that neither end of the arm can be
    // seen.
    Vec3 from = foot.position - Vec3(0.03f, 0, 0), to = center + Vec3(-size.x * 0.15f, -size.y * 0.25f, size.z * 0.35f);
    shell.append(tube({from, (from + to) / 2.0f + Vec3(0, -0.008f, 0), to}, 0.016f, level == Detail::Show ? 8 : 4, Black));
    return shell;
}

Surface handle(const Description& d, const CarPlan& plan, const Surface& body) {
    Surface::Vertex place = onBody(d, body, View::Side, plan.fit(View::Side, d.vec2("at")));
    Surface s;
    // Follows the side: turned to its normal, a little off it.
    Mat4 turn = glm::mat4_cast(maths::lookRotation(place.normal, kUp));
    Surface grip = box({0.19f, 0.026f, 0.02f}, 0.007f, material(d, Paint));
    Surface shade = box({0.13f, 0.05f, 0.004f}, 0.0015f, Black);
    // The dark plate lies half a millimetre off the surface, so that the two do not flicker; the
    // grip floats 2 cm in front of it.
    s.append(shade, glm::translate(Mat4(1), place.position + place.normal * 0.0005f) * turn);
    s.append(grip, glm::translate(Mat4(1), place.position + place.normal * 0.02f) * turn);
    return s;
}

// Built along x with its mouth at 0 and the rest towards -x. The mouth therefore ends up exactly
// at "at", and the length reaches forward from there.
Surface pipe(const Description& d, const CarPlan& plan, Detail level) {
    Vec3 place = fitted(plan, d.vec3("at"));
    float radius = d.numberIn("radius", 0.01f, 0.2f, 0.045f), length = d.numberIn("length", 0.02f, 1, 0.14f);
    Vec2 stretch = d.vec2("stretch", Vec2(1));
    bool show = level == Detail::Show;
    int sides = show ? 18 : 7;
    Surface s;
    s.append(turned({{radius, -length}, {radius, 0}}, sides, material(d, Chrome), 50));
    if (show) s.append(turned({{radius, 0}, {radius * 0.9f, 0.004f}, {radius * 0.8f, 0}}, sides, material(d, Chrome), 50));
    // Up close the pipe is hollow: radius 0.045 and length 0.14 give an inner radius of 0.036 and
    // a dark end 0.098 deep. Further away a dark disc 1 cm inside the mouth does.
    float inner = show ? radius * 0.8f : radius, depth = show ? -length * 0.7f : -0.01f;
    if (show) s.append(turned({{inner, 0}, {inner, depth}}, sides, Under, 50));
    s.append(turned({{inner, depth}, {0, depth}}, sides, Under, 50));
    // Turned along x; points to the rear.
    Surface result;
    // The stretch comes after the turn, so its two numbers mean the car's width and height,
    // whatever axis the pipe was built along.
    result.append(s,
                  at(place) * glm::scale(Mat4(1), Vec3(stretch.x, stretch.y, 1)) * glm::mat4_cast(glm::angleAxis(kPi / 2, kUp)));
    return result;
}

// Builds the right half, from the middle (t = 0) to the tip (t = 1); without mirroring in make()
// it would stay a half.
Surface wing(const Description& d, const CarPlan& plan, const Surface& body, Detail level) {
    Vec3 place = fitted(plan, d.vec3("at")); // middle of the front edge
    float half = d.numberIn("span", 0.2f, 3) * plan.scaleX / 2, chord = d.numberIn("chord", 0.05f, 1, 0.25f),
          thick = d.numberIn("thick", 0.005f, 0.2f, 0.03f);
    float rise = d.number("angle", 8), drop = d.number("drop", 0), back = d.number("sweep", 0);
    int steps = level == Detail::Show ? 8 : 4, own = material(d, Paint);
    std::vector<Vec2>
        profile; // z backwards, y; upside-down aerofoil, sharp behind: an edge thinner than a pixel would show as dashes
    for (auto [z, y] : std::initializer_list<std::pair<float, float>>{
             {0, 0}, {0.08f, 0.5f}, {0.4f, 0.35f}, {1, 0.06f}, {0.55f, -0.45f}, {0.15f, -0.4f}, {0, 0}})
        profile.emplace_back(-z * chord, y * thick);
    std::vector<std::vector<Surface::Vertex>> rows;
    // A positive angle lifts the rear edge: 8 degrees raise the end of a 0.25 m chord by about 35
    // mm.
    glm::mat3 turn = glm::mat3_cast(glm::angleAxis(rise * kDegToRad, kRight));
    auto heightOf = [&](float t, float otherwise) { // of the body below the front edge
        Surface::Vertex found;
        return body.hit(Vec3(half * t, 9, place.z - back * t * t), -kUp, found) ? found.position.y : otherwise;
    };
    // One without stands grows out of the body: its front edge follows it, just below the surface.
    bool lies = !d.has("stands") && std::abs(heightOf(0, 0) - place.y) < 0.06f;
    // Drop and sweep grow with the square of t, so the curve is level in the middle and both
    // halves join without a kink. A wing that lies on the body stays 4 mm under its surface, but
    // never goes more than 5 cm below its own line where the body falls away.
    auto pointAt = [&](float t, Vec2 p) {
        Vec3 q = turn * Vec3(0, p.y, p.x);
        float low = place.y - drop * t * t;
        return Vec3(half * t, q.y + (lies ? std::max(heightOf(t, low) - 0.004f, low - 0.05f) : low),
                    place.z + q.z - back * t * t);
    };
    for (int i = 0; i <= steps; ++i) {
        std::vector<Surface::Vertex> row;
        for (Vec2 p : profile) row.push_back({pointAt(static_cast<float>(i) / static_cast<float>(steps), p), {}, {}, {}});
        rows.push_back(row);
    }
    Surface s;
    s.addNet(rows, own, {}, true);
    s.smoothByAngle(45);
    if (d.flag("plates", true)) {
        // The plate's outline is drawn around the middle of the chord, so it is set there and not
        // at the front edge.
        Vec3 end = pointAt(1, {-chord / 2, 0});
        Polygon plate{{-chord * 0.55f, -thick * 2.6f},
                      {chord * 0.5f, -thick * 2.2f},
                      {chord * 0.55f, thick * 0.6f},
                      {-chord * 0.58f, thick * 1.8f}};
        bool fine = level == Detail::Show;
        s.append(extruded(fine ? rounded(plate, 0.02f, 2) : plate, 0.012f, fine ? 0.002f : 0, own), at(end, {0, -90, 0}));
    }
    if (d.has("stands")) {
        float x = d.number("stands") * plan.scaleX;
        // x / half turns the distance from the middle into the wing's t, so the stand meets the
        // wing whatever its drop and sweep.
        Vec3 top = pointAt(x / half, {-chord * 0.45f, -thick * 0.2f});
        Surface::Vertex foot = onBody(d, body, View::Top, {x, top.z + 0.03f});
        constexpr float kInside = 0.07f; // the wing may rise by most of that
        Polygon stand{{foot.position.z - 0.05f, foot.position.y - kInside},
                      {foot.position.z + 0.07f, foot.position.y - kInside},
                      {top.z + 0.045f, top.y},
                      {top.z - 0.035f, top.y}};
        Surface upright = extruded(stand, 0.016f, level == Detail::Show ? 0.003f : 0, tagOf(d, "standMaterial", own));
        // Drawn in (z, y): extruded along x.
        for (auto& v : upright.vertices) {
            // Swaps the two axes and centres the 16 mm thickness on x. Such a swap is a
            // reflection, so the corners of the triangles have to be swapped below, or the faces
            // would look inwards.
            v.position = Vec3(x + v.position.z - 0.008f, v.position.y, v.position.x);
            v.normal = Vec3(v.normal.z, v.normal.y, v.normal.x);
        }
        for (auto& t : upright.triangles) std::swap(t.corners[1], t.corners[2]);
        s.append(upright);
    }
    return s;
}

// A plate that follows the body's outline: splitters, skirts, diffuser blades.
Surface lip(const Description& d, const CarPlan& plan, Detail level) {
    Vec2 range = d.vec2("range"); // z, front first
    // Sorted here, so the range may be given in either order.
    float from = plan.along.at(std::max(range.x, range.y)), to = plan.along.at(std::min(range.x, range.y));
    float y = d.number("y") * plan.scaleY, out = d.numberIn("out", -0.3f, 0.3f), thick = d.numberIn("thick", 0.004f, 0.3f, 0.02f),
          deep = d.numberIn("deep", 0.02f, 0.6f, 0.12f);
    float drop = d.number("drop", 0); // how far the outer edge turns down (or up)
    std::vector<Vec2> dense = smoothCurve(plan.body.outline), line;
    for (Vec2 p : dense)
        if (p.y <= from && p.y >= to) line.push_back(p);
    if (line.size() < 2) d.fail("range", "leaves nothing of the body's outline");
    line = resample(line, level == Detail::Show ? 22 : 9, 0.3f);
    std::vector<std::vector<Surface::Vertex>> rows;
    for (std::size_t i = 0; i < line.size(); ++i) {
        Vec2 along = glm::normalize(line[std::min(i + 1, line.size() - 1)] - line[i > 0 ? i - 1 : 0]);
        // The outline runs from nose to tail, so this normal points away from the car.
        Vec2 normal(-along.y, along.x);
        // On the middle line it points straight ahead or back, so the mirrored half continues
        // without a notch.
        if (line[i].x < 1e-3f) normal = Vec2(0, normal.y > 0 ? 1 : -1);
        // Ends run out softly where they do not reach the middle.
        float t = static_cast<float>(i) / static_cast<float>(line.size() - 1), ends = 1;
        // Starts at 15 % of the reach and is at full reach after about a tenth of the line. An end
        // on the middle line is left alone, because the other half carries on there.
        if (line.front().x > 0.01f) ends *= maths::clamp01(t * 8 + 0.15f);
        if (line.back().x > 0.01f) ends *= maths::clamp01((1 - t) * 8 + 0.15f);
        Vec2 outer = line[i] + normal * (out * ends), inner = line[i] - normal * deep;
        inner.x = std::max(inner.x, 0.0f);
        std::vector<Surface::Vertex> row;
        // Bevel of the outer edge, at most a third of the thickness so that some upright face
        // remains: 20 mm thick gives 4 mm, 6 mm thick gives 2 mm.
        float edge = std::min(0.004f, thick / 3);
        for (Vec3 p :
             {Vec3(inner.x, y, inner.y), Vec3(outer.x, y - drop, outer.y) - Vec3(normal.x, 0, normal.y) * edge,
              Vec3(outer.x, y - drop + edge, outer.y), Vec3(outer.x, y - drop + thick - edge, outer.y),
              Vec3(outer.x, y - drop + thick, outer.y) - Vec3(normal.x, 0, normal.y) * edge, Vec3(inner.x, y + thick, inner.y)})
            row.push_back({p, {}, {}, {}});
        rows.push_back(row);
    }
    Surface s;
    s.addNet(rows, material(d, Black), {}, true);
    s.smoothByAngle(35);
    return s;
}

// An outline in the side view, drawn out to a width, narrower towards its top.
Surface block(const Description& d, const CarPlan& plan, Detail level) {
    Polygon outline;
    for (Vec2 p : d.points("outline", 3)) outline.push_back(plan.fit(View::Side, p));
    Vec2 range = d.vec2("x") * plan.scaleX; // inner and outer side
    float taper = d.number("taper", 0), low = 1e9f, high = -1e9f;
    // Measured before rounding, so that the taper refers to the heights in the plan.
    for (Vec2 p : outline) low = std::min(low, p.y), high = std::max(high, p.y);
    if (float r = d.number("round", 0); r > 0) outline = rounded(outline, r, 2);
    float bevel = std::min(d.number("bevel", 0.006f), (range.y - range.x) * 0.4f);
    Surface s = extruded(outline, range.y - range.x, level == Detail::Show ? bevel : 0, material(d, Paint));
    for (auto& v : s.vertices) {
        float t = (v.position.y - low) / std::max(high - low, 1e-4f), share = v.position.z / (range.y - range.x);
        // A block away from the middle narrows from both sides: 0.3 to 0.5 with taper 0.05 is 0.35
        // to 0.45 at the top. One that starts at the middle keeps its inner side there, so that no
        // gap opens to its mirror image.
        float x = range.x + v.position.z - taper * t * (range.x > 0.001f ? share * 2 - 1 : share);
        v.position = Vec3(x, v.position.y, v.position.x);
    }
    // Depth and length changed places above, which turned the faces inside out.
    for (auto& t : s.triangles) std::swap(t.corners[1], t.corners[2]);
    s.smoothByAngle(40);
    return s;
}

Surface roundLamp(const Description& d, const CarPlan& plan, const Surface& body, Detail level) {
    std::size_t end = d.choice("view", {"front", "rear"});
    View view = end == 0 ? View::Front : View::Rear;
    Surface::Vertex place = onBody(d, body, view, plan.fit(view, d.vec2("at")));
    float r = d.numberIn("radius", 0.01f, 0.3f);
    int sides = level == Detail::Show ? 20 : 8, own = material(d, Light);
    Surface s;
    // The ring starts 4 cm inside the body, so that it still closes where the surface curves away.
    // Its last point is the first of the lens.
    s.append(turned({{r * 1.12f, -0.04f}, {r * 1.12f, 0.006f}, {r * 1.02f, 0.012f}, {r * 0.96f, 0.004f}}, sides,
                    tagOf(d, "ring", Chrome), 50));
    s.append(turned({{r * 0.96f, 0.004f}, {r * 0.7f, 0.010f}, {0, 0.016f}}, sides, own, 60));
    Surface result;
    // The lamp looks straight ahead or back, not along the body's normal.
    result.append(s, at(place.position) * glm::mat4_cast(glm::angleAxis(end == 0 ? -kPi / 2 : kPi / 2, kUp)));
    return result;
}

} // namespace

Surface carDetails::make(const Description& d, const CarPlan& plan, const Surface& body, Detail level) {
    // The index in this list is the case number below, and the last entry falls to `default`. A
    // new kind needs the same place in both.
    static const std::vector<std::string> kinds{"mirror", "handle", "pipe", "wing", "lip", "block", "box", "tube", "lamp"};
    Surface s;
    std::size_t kind = d.choice("kind", kinds);
    switch (kind) {
    case 0:
        s = mirror(d, plan, body, level);
        break;
    case 1:
        s = handle(d, plan, body);
        break;
    case 2:
        s = pipe(d, plan, level);
        break;
    case 3:
        s = wing(d, plan, body, level);
        break;
    case 4:
        s = lip(d, plan, level);
        break;
    case 5:
        s = block(d, plan, level);
        break;
    case 6: {
        Vec3 size = d.vec3("size");
        // Without a value a fifth of the shortest side: a box of 0.10 x 0.05 x 0.02 gets 4 mm. The
        // position is fitted to the car, the size is not.
        float bevel = d.numberIn("bevel", 0, 0.2f, std::min({size.x, size.y, size.z}) * 0.2f);
        s.append(box(size, level == Detail::Show ? bevel : 0, material(d, Black)),
                 at(fitted(plan, d.vec3("at")), d.vec3("turn", Vec3(0))));
        break;
    }
    case 7: {
        std::vector<Vec3> line;
        for (const auto& p : d.rows("line")) {
            if (p.size() != 3) d.fail("line", "must be a list of points [x, y, z]");
            line.push_back(fitted(plan, {p[0], p[1], p[2]}));
        }
        if (line.size() < 2) d.fail("line", "needs at least 2 points");
        s = tube(d.flag("curved") ? smoothCurve(line, 2) : line, d.numberIn("radius", 0.002f, 0.3f),
                 level == Detail::Show ? 8 : 4, material(d, Black));
        break;
    }
    default:
        s = roundLamp(d, plan, body, level);
        break;
    }
    int times = d.has("repeat") ? d.integer("repeat") : 1;
    Vec3 step = d.vec3("step", Vec3(0));
    Surface all;
    // The first copy stays in place: three with a step of -0.2 along z stand at 0, -0.2 and -0.4.
    // Mirroring comes afterwards, so the left copies step outwards as the right ones do.
    for (int i = 0; i < times; ++i) all.append(s, glm::translate(Mat4(1), step * static_cast<float>(i)));
    if (d.flag("mirrored", true)) all.addMirrored();
    return all;
}

// All heights hang on the body's middle line at the seats and all widths on the cabin's outline
// there, so the furniture follows the shape of the car. The result covers both sides and must not
// be mirrored again.
Surface carDetails::interior(const CarPlan& plan) {
    Surface s;
    float front = plan.cabin.outline.front().y, rear = plan.cabin.outline.back().y;
    std::vector<Vec2> sides;
    for (Vec2 p : plan.cabin.outline) sides.emplace_back(p.y, p.x);
    Graph side = Graph::smooth(sides);
    // A cabin longer than 2.4 m has its seats further forward, which leaves room for a bench. From
    // 0.9 to -1.7 they are at 0.9 - 0.52 * 2.6 = -0.452.
    float seatZ = glm::mix(front, rear, front - rear > 2.4f ? 0.52f : 0.62f);
    seatZ = std::max(seatZ, plan.cabin.middle.back().x + 0.35f); // heads stay under the roof
    float half = side.at(seatZ);
    // The floor is 2 cm less deep than the 0.42 m by which openInterior sinks the tub.
    float belt = Graph::smooth(plan.body.middle).at(seatZ), roof = plan.height, floor = belt - 0.40f;
    float top = std::min(belt + 0.12f, roof - 0.2f);
    for (float x : {-half * 0.47f, half * 0.47f}) {
        Polygon back{{0, floor}, {0.14f, floor}, {0.02f, top}, {-0.07f, top}};
        Surface seat = extruded(rounded(back, 0.03f, 2), 0.46f, 0.04f, Seat);
        seat.append(
            extruded(rounded({{0.05f, floor}, {0.55f, floor + 0.02f}, {0.55f, floor + 0.16f}, {0.05f, floor + 0.14f}}, 0.03f, 2),
                     0.46f, 0.03f, Seat));
        // Head rest, 0.24 wide. Moving it by 0.11 centres it on the 0.46 of the seat, as 0.11 +
        // 0.12 = 0.23. Its top keeps 0.1 m below the roof.
        seat.append(extruded(rounded({{-0.08f, top + 0.02f},
                                      {0.01f, top + 0.02f},
                                      {0.0f, std::min(top + 0.19f, roof - 0.1f)},
                                      {-0.07f, std::min(top + 0.19f, roof - 0.1f)}},
                                     0.02f, 1),
                             0.24f, 0.03f, Seat),
                    glm::translate(Mat4(1), Vec3(0, 0, 0.11f)));
        // Drawn in (z, y): turned so that the depth runs along x.
        for (auto& v : seat.vertices) {
            v.position = Vec3(x + v.position.z - 0.23f, v.position.y, seatZ + v.position.x);
            v.normal = Vec3(v.normal.z, v.normal.y, v.normal.x);
        }
        for (auto& t : seat.triangles) std::swap(t.corners[1], t.corners[2]);
        s.append(seat);
    }
    // Up to 0.85 m behind the seats. If the rear end of the roof pushes it closer than 0.55 m, it
    // is left out.
    float bench = std::max(seatZ - 0.85f, plan.cabin.middle.back().x + 0.05f); // under the roof
    if (seatZ - bench > 0.55f) s.append(box({half * 1.5f, 0.45f, 0.16f}, 0.04f, Seat), at({0, belt - 0.17f, bench}, {-14, 0, 0}));
    // As wide as 87.5 % of the cabin half a metre behind its front end.
    s.append(box({side.at(front - 0.5f) * 1.75f, 0.24f, 0.40f}, 0.05f, Interior),
             at({0, belt - 0.13f, front - 0.50f}, {8, 0, 0}));
    std::vector<Vec3> ring;
    for (int i = 0; i <= 16; ++i) {
        float a = 2 * kPi * static_cast<float>(i) / 16;
        ring.emplace_back(std::cos(a) * 0.18f, std::sin(a) * 0.18f, 0);
    }
    Surface wheel = tube(ring, 0.014f, 6, Seat, true);
    wheel.append(box({0.34f, 0.04f, 0.02f}, 0, Seat));
    // Uses the same 0.47 of the half width as the seats, so the steering wheel is in front of the
    // left one, 0.62 m ahead.
    s.append(wheel, at({-half * 0.47f, belt - 0.02f, seatZ + 0.62f}, {20, 0, 0}));
    return s;
}
