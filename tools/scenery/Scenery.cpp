/*
 * Makes the props of a scenery file: for each name, several makes that differ by random numbers
 * and by the colours or pictures picked from lists. The constructor draws the sign sheet first,
 * then build() turns each entry of "shapes" into a mesh, mostly with form(), moves it to its place
 * and sorts it into the near, far, sign or sheet part of the prop. The generator is passed along
 * by reference, so what one shape draws affects the following ones. find() hands out the finished
 * props.
 */
#include "Scenery.h"

#include <algorithm>

#include <glm/gtc/matrix_transform.hpp>

namespace {

// Makes of each prop; find() wraps higher numbers round to these.
constexpr std::size_t kMakes = 5;

Color shiny(const Description& shape, std::string_view key = "color") {
    Color color = shape.color(key);
    color.a = shape.numberIn("glow", 0, 1, 0) * 0.998f; // 1 would be a plain colour
    return color;
}

// Wraps the text into a description, so that a name from a list goes through the same colour
// reader as a single "color".
Color named(const std::string& color, const Description& shape) {
    return Description::parse("{\"colors\": \"" + color + "\"}", shape.file()).color("colors");
}

Mat4 placed(const Description& shape) {
    // Turned first, about the shape's own origin, and then moved.
    return glm::translate(Mat4(1), shape.vec3("at", Vec3(0))) * glm::mat4_cast(maths::euler(shape.vec3("turn", Vec3(0))));
}

// A ball with flattened underside, pushed in and out at random. `low`: how far down its sides go, in radians; a tree's crown
// narrows again below its middle.
SceneryMesh rock(Vec3 size, float rough, int detail, float low, Color color, SceneryRandom& random) {
    int sides = detail > 1 ? 9 : detail ? 7 : 5, rings = detail > 1 ? 4 : detail ? 3 : 2;
    std::vector<std::vector<Vec3>> points;
    for (int r = 0; r <= rings; ++r) {
        // The angle climbs from -low at the ground to the tip. With low = 1.1 the foot has
        // cos(1.1) to the power of 0.7, so 0.575 of the full radius; with 0 it is the widest part.
        // The height is rescaled to start at 0 and end at 1.
        float up = static_cast<float>(r) / static_cast<float>(rings), a = glm::mix(-low, kPi * 0.5f, up);
        float radius = std::pow(std::cos(a), 0.7f), height = (std::sin(a) + std::sin(low)) / (1 + std::sin(low));
        std::vector<Vec3> ring;
        for (int s = 0; s < sides; ++s) {
            // Odd rings are turned by half a step, so that the triangles between rings interlock.
            float angle = 2 * kPi * (static_cast<float>(s) + (r % 2 ? 0.5f : 0.0f)) / static_cast<float>(sides),
                  push = random.range(1 - rough, 1 + rough * 0.5f);
            ring.push_back(Vec3(std::cos(angle) * radius * push, height * random.range(1 - rough * 0.6f, 1),
                                std::sin(angle) * radius * push) *
                           size * Vec3(0.5f, 1, 0.5f));
        }
        // The last ring shrinks to one point, the tip, a little off the middle; what the loop made
        // for it is dropped.
        if (r == rings)
            ring.assign(static_cast<std::size_t>(sides),
                        Vec3(random.range(-0.1f, 0.1f) * size.x, size.y, random.range(-0.1f, 0.1f) * size.z));
        points.push_back(ring);
    }
    SceneryMesh mesh;
    for (std::size_t r = 0; r + 1 < points.size(); ++r)
        for (std::size_t s = 0; s < points[r].size(); ++s) {
            std::size_t next = (s + 1) % points[r].size();
            // Angles run from x to z: seen from outside, the next point lies to the right.
            Vec3 a = points[r][s], b = points[r + 1][s], c = points[r + 1][next], d = points[r][next];
            Color shade(Vec3(color) * random.range(0.9f, 1.08f), color.a);
            // All points of the last ring are the same, so one triangle reaches it; a second would
            // have no area.
            if (r + 2 == points.size()) {
                mesh.triangle(a, b, d, shade);
            } else if (r % 2) {
                // The quad is split along its shorter diagonal, which changes with the ring
                // because of the half step.
                mesh.triangle(a, b, c, shade);
                mesh.triangle(a, c, d, shade);
            } else {
                mesh.triangle(a, b, d, shade);
                mesh.triangle(b, c, d, shade);
            }
        }
    return mesh;
}

// Rings one above the other; the outline stays the same from ring to ring, as in layered rock.
SceneryMesh lathe(const Description& shape, bool far, SceneryRandom& random) {
    auto rings = shape.rows("lathe");
    if (rings.size() < 2) shape.fail("lathe", "needs two rings or more");
    int sides = shape.integer("sides", 10);
    float rough = shape.numberIn("rough", 0, 0.9f, 0);
    auto names = shape.texts("colors");
    std::vector<Color> colors;
    const float glow = shape.numberIn("glow", 0, 1, 0) * 0.998f;
    for (const std::string& name : names) colors.push_back(Color(Vec3(named(name, shape)), glow));
    if (colors.empty()) colors.push_back(shiny(shape));
    std::vector<float> outline;
    for (int s = 0; s < sides; ++s) outline.push_back(random.range(1 - rough, 1 + rough));
    std::vector<std::vector<Vec3>> points;
    for (const auto& ring : rings) {
        if (ring.size() != 2) shape.fail("lathe", "each ring is [radius, height]");
        std::vector<Vec3> row;
        for (int s = 0; s < sides; ++s) {
            float angle = 2 * kPi * static_cast<float>(s) / static_cast<float>(sides);
            float radius = ring[0] * outline[static_cast<std::size_t>(s)] * random.range(1 - rough * 0.25f, 1 + rough * 0.25f);
            row.push_back({std::cos(angle) * radius, ring[1], std::sin(angle) * radius});
        }
        // The outline is drawn at full count and thinned out afterwards, so the far shape keeps
        // nearly the same silhouette: 10 sides become 5. Below 8 sides it stays as it is.
        if (far && sides >= 8)
            for (std::size_t s = 1; s < row.size(); ++s)
                row.erase(row.begin() + static_cast<std::ptrdiff_t>(s)); // every second one
        points.push_back(row);
    }
    SceneryMesh mesh;
    for (std::size_t r = 0; r + 1 < points.size(); ++r)
        for (std::size_t s = 0; s < points[r].size(); ++s) {
            std::size_t next = (s + 1) % points[r].size();
            // Colours go upwards band by band; the last one serves for the bands left over.
            Color color = colors[std::min(r, colors.size() - 1)];
            color = Color(Vec3(color) * random.range(0.94f, 1.05f), color.a);
            if (rings[r + 1][0] < 0.01f)
                mesh.triangle(points[r][s], points[r + 1][s], points[r][next], color);
            else
                mesh.quad(points[r][s], points[r + 1][s], points[r + 1][next], points[r][next], color);
        }
    // An open top gets a lid, raised in the middle by 3 % of its radius.
    if (rings.back()[0] >= 0.01f) {
        const auto& top = points.back();
        Vec3 middle(0, rings.back()[1] + rings.back()[0] * 0.03f, 0);
        for (std::size_t s = 0; s < top.size(); ++s) mesh.triangle(top[s], middle, top[(s + 1) % top.size()], colors.back());
    }
    return mesh;
}

// A natural bridge: a rough ring swept over a half ellipse, thick at its feet.
SceneryMesh arch(const Description& shape, SceneryRandom& random) {
    constexpr int kSteps = 11, kSides = 7;
    Vec3 size = shape.vec3("arch"); // inner width and height, thickness
    float rough = shape.numberIn("rough", 0, 0.9f, 0.15f);
    auto bands = shape.texts("colors");
    if (bands.empty()) shape.fail("colors", "needs one colour or more, from the ground upwards");
    std::vector<std::vector<Vec3>> rings;
    for (int i = 0; i <= kSteps; ++i) {
        // foot is 1 at both ends and 0 at the crown, so the thickness goes from 1.37 to 0.62 times
        // the given one before the random part.
        float a = kPi * static_cast<float>(i) / kSteps, foot = std::pow(std::abs(std::cos(a)), 3.0f);
        float thick = size.z * (0.62f + 0.75f * foot) * random.range(1 - rough, 1 + rough);
        // Half the thickness is added outside the opening, so that the inner width and height stay
        // near the given ones.
        Vec3 out(-std::cos(a), std::sin(a), 0), middle = out * Vec3(size.x * 0.5f + thick * 0.5f, size.y + thick * 0.5f, 0);
        // The ends go 4 m into the ground, so that no gap shows on a slope.
        if (i == 0 || i == kSteps) middle.y = -4;
        std::vector<Vec3> ring;
        for (int k = 0; k < kSides; ++k) {
            float b = 2 * kPi * static_cast<float>(k) / kSides;
            ring.push_back(middle + (out * std::cos(b) + kForward * std::sin(b) * 1.25f) *
                                        (thick * 0.5f * random.range(1 - rough, 1 + rough)));
        }
        rings.push_back(ring);
    }
    SceneryMesh mesh;
    for (std::size_t i = 0; i + 1 < rings.size(); ++i)
        for (std::size_t k = 0; k < kSides; ++k) {
            std::size_t next = (k + 1) % kSides;
            // The height of the face picks the band. The 0.01 keeps the index below the count:
            // with three bands the very top gives 2.99, so 2.
            float up = (rings[i][k].y + rings[i + 1][next].y) * 0.5f / (size.y + size.z);
            Color color =
                named(bands[static_cast<std::size_t>(maths::clamp01(up) * (static_cast<float>(bands.size()) - 0.01f))], shape);
            color = Color(Vec3(color) * random.range(0.92f, 1.06f), 0);
            mesh.triangle(rings[i][k], rings[i][next], rings[i + 1][next], color);
            mesh.triangle(rings[i][k], rings[i + 1][next], rings[i + 1][k], color);
        }
    return mesh;
}

SceneryMesh blades(const Description& shape, SceneryRandom& random) {
    auto size = shape.vec2("blades");
    int count = shape.integer("count", 6);
    float width = shape.numberIn("width", 0.01f, 3, size.y * 0.2f), bend = shape.numberIn("bend", -2, 2, 0);
    Color color = shiny(shape), tip = shape.color("tip", color);
    SceneryMesh mesh;
    for (int i = 0; i < count; ++i) {
        float angle = 2 * kPi * (static_cast<float>(i) + random.range(-0.3f, 0.3f)) / static_cast<float>(count);
        Vec3 out(std::cos(angle), 0, std::sin(angle)), side(-out.z, 0, out.x);
        Vec3 top = out * random.around(size.x, 0.25f) + Vec3(0, random.around(size.y, 0.25f), 0);
        // A positive bend lifts the middle and makes the blade droop towards its tip; a negative
        // one lets it sag.
        Vec3 middle = top * 0.5f + Vec3(0, bend * size.y, 0);
        auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        // One normal for the whole blade, leaning upwards, so both sides are lit alike.
        Vec3 normal = glm::normalize(out + Vec3(0, 1.2f, 0));
        mesh.vertices.push_back({out * size.x * 0.05f, normal, color, {}});
        mesh.vertices.push_back({middle - side * width * 0.5f, normal, glm::mix(color, tip, 0.5f), {}});
        mesh.vertices.push_back({middle + side * width * 0.5f, normal, glm::mix(color, tip, 0.5f), {}});
        mesh.vertices.push_back({top, normal, tip, {}});
        // Both windings over the same four vertices make the blade visible from either side.
        for (std::uint32_t k : {0u, 2u, 1u, 1u, 2u, 3u}) mesh.indices.push_back(first + k);
        for (std::uint32_t k : {0u, 1u, 2u, 1u, 3u, 2u}) mesh.indices.push_back(first + k);
    }
    return mesh;
}

std::vector<Vec3> corners(const SceneryMesh& mesh, const Mat4& place) {
    std::vector<Vec3> points;
    for (const auto& v : mesh.vertices) points.push_back(Vec3(place * Vec4(v.position, 1)));
    return points;
}

// One shape by itself; the one for the distance has fewer corners.
SceneryMesh form(const Description& shape, std::size_t make, bool far, SceneryRandom& random) {
    SceneryMesh mesh;
    if (shape.has("box")) {
        Vec3 size = shape.vec3("box");
        Color color = shiny(shape);
        // Makes take turns in the list: with two colours, makes 0 to 4 get the first, second,
        // first, second, first.
        if (auto choice = shape.texts("colors"); !choice.empty())
            color = Color(Vec3(named(choice[make % choice.size()], shape)), color.a);
        mesh.box({0, size.y / 2, 0}, size, color, shape.numberIn("taper", 0, 4, 1), shape.flag("underside"));
    } else if (shape.has("ramp")) {
        Vec3 size = shape.vec3("ramp"), half = size * 0.5f;
        Color color = shiny(shape);
        // The slope rises from -half.z to half.z and falls to the ground at end; with "back" at 0
        // the rear is a vertical wall.
        const float end = half.z + shape.numberIn("back", 0, 20, 0); // over which it comes down again
        Vec3 a(-half.x, 0, -half.z), b(-half.x, size.y, half.z), c(half.x, size.y, half.z), d(half.x, 0, -half.z),
            e(half.x, 0, end), f(-half.x, 0, end);
        // Bars are the odd strips, so the slope begins and ends plain: three bars make seven
        // strips, with 1, 3 and 5 painted.
        const int bars = shape.integer("bars", 0), strips = 2 * bars + 1; // painted, not raised: nothing may stop a wheel
        const Color bar = bars > 0 ? Color(Vec3(named(shape.text("barColor"), shape)), color.a) : color;
        for (int i = 0; i < strips; ++i) {
            const float from = static_cast<float>(i) / static_cast<float>(strips),
                        to = static_cast<float>(i + 1) / static_cast<float>(strips);
            mesh.quad(glm::mix(a, b, from), glm::mix(a, b, to), glm::mix(d, c, to), glm::mix(d, c, from), i % 2 ? bar : color);
        }
        mesh.quad(e, c, b, f, color);
        mesh.triangle(f, b, a, color);
        mesh.triangle(d, c, e, color);
    } else if (shape.has("tube")) {
        Vec2 radius = shape.vec2("tube");
        int sides = shape.integer("sides", 6);
        mesh.tube(shape.vec3("from"), shape.vec3("to"), radius.x, radius.y, far ? 3 : sides, shiny(shape), !far);
    } else if (shape.has("rock")) {
        int detail = shape.integer("detail", 1);
        const bool soft = shape.flag("soft");
        // low follows the detail asked for and not the one drawn, so that a soft crown keeps its
        // narrowing foot in the distance, where detail is 0.
        const float rough = shape.numberIn("rough", 0, 0.9f, 0.25f), low = soft && detail > 0 ? 1.1f : 0.0f;
        mesh = rock(shape.vec3("rock"), rough, far ? 0 : detail, low, shiny(shape), random);
        if (soft || far) mesh.join();
    } else if (shape.has("pane")) {
        // Only the width is halved; half.y is the full height.
        const Vec2 half = shape.vec2("pane") * Vec2(0.5f, 1);
        mesh.quad({-half.x, 0, 0}, {-half.x, half.y, 0}, {half.x, half.y, 0}, {half.x, 0, 0}, shiny(shape));
    } else if (shape.has("lathe")) {
        mesh = lathe(shape, far, random);
    } else if (shape.has("wheel")) {
        Vec2 size = shape.vec2("wheel"); // radius, number of vanes
        for (int i = 0; i < static_cast<int>(size.y); ++i) {
            // A vane covers 0.6 of its share of the circle: with 12 vanes, 18 of 30 degrees.
            float a = 2 * kPi * static_cast<float>(i) / size.y, b = a + kPi / size.y * 1.2f;
            Vec3 in(std::sin(a), std::cos(a), 0), out(std::sin(b), std::cos(b), 0);
            mesh.quad(in * (size.x * 0.25f), in * size.x, out * size.x, out * (size.x * 0.25f), shiny(shape));
        }
        mesh.bothSides();
    } else if (shape.has("arch")) {
        mesh = arch(shape, random);
    } else if (shape.has("blades")) {
        mesh = blades(shape, random);
    } else {
        // "sheet" and "sign" never get here, as build() deals with them itself.
        shape.fail("", "needs one of \"box\", \"ramp\", \"tube\", \"rock\", \"lathe\", \"arch\", \"wheel\", \"blades\", "
                       "\"sheet\" or \"sign\"");
    }
    return mesh;
}

} // namespace

SceneryProps::SceneryProps(const Description& file, std::uint64_t seed) : sheet_(SignSheet::draw(file)) {
    for (const auto& [name, from] : file.part("props").members()) {
        // The seed depends on the name, so adding or reordering props leaves the looks of the
        // others alone.
        std::uint64_t own = seed;
        for (char c : name) own = own * 31 + static_cast<unsigned char>(c);
        std::vector<SceneryProp>& makes = props_[name];
        for (std::size_t i = 0; i < kMakes; ++i) {
            SceneryRandom random(own + i * 977);
            makes.push_back(build(from, i, random));
        }
    }
    // Last, because the keys of the props are read only while they are built.
    file.checkAllRead();
}

// Null for an unknown name, which callers have to test. Any make will do: 63 becomes 3 with five
// makes. The pointer leads into props_ and must not outlive it.
const SceneryProp* SceneryProps::find(const std::string& name, std::size_t make) const {
    auto found = props_.find(name);
    return found == props_.end() ? nullptr : &found->second[make % found->second.size()];
}

SceneryProp SceneryProps::build(const Description& from, std::size_t make, SceneryRandom& random) const {
    SceneryProp prop;
    prop.radius = from.numberIn("radius", 0, 1000, 1);
    prop.landmark = from.flag("landmark");
    prop.wire = from.vec3("wire", Vec3(0));
    for (const Description& shape : from.list("shapes")) {
        Mat4 place = placed(shape);
        bool small = shape.flag("small");
        // Signs are drawn from the sheet and go into their own mesh; they still count as a body,
        // but have no solid or far part.
        if (shape.has("sign")) {
            SceneryMesh mesh;
            Vec2 size = shape.vec2("sign");
            std::string key = shape.has("pictures") ? "pictures" : "picture", picture;
            if (key == "picture")
                picture = shape.text(key);
            else if (auto choice = shape.texts(key); !choice.empty())
                picture = choice[make % choice.size()];
            auto region = sheet_.regions.find(picture);
            if (region == sheet_.regions.end()) shape.fail(key, "there is no picture \"" + picture + "\" under \"pictures\"");
            float x = size.x / 2;
            Color light(1, 1, 1, shape.numberIn("glow", 0, 1, 0) * 0.998f);
            mesh.texturedQuad({-x, 0, 0}, {-x, size.y, 0}, {x, size.y, 0}, {x, 0, 0}, region->second.low, region->second.high,
                              light);
            prop.signs.append(mesh, place);
            prop.bodies.push_back(corners(mesh, place));
            continue;
        }
        if (shape.has("sheet")) {
            SceneryMesh sheet;
            Vec2 size = shape.vec2("sheet");
            std::string surface = shape.text("surface");
            float x = size.x / 2;
            // Texture coordinates grow with the size, so the surface keeps its scale on larger
            // sheets; Steam is stretched once over the whole.
            sheet.texturedQuad({-x, 0, 0}, {-x, size.y, 0}, {x, size.y, 0}, {x, 0, 0}, {0, 0},
                               surface == "Steam" ? Vec2(1) : size, shape.color("color", Color(1)));
            prop.sheets[surface].append(sheet, place);
            continue;
        }
        // A reach of 0 means no lamp. The lamp sits at the shape's origin, and the shape itself is
        // built all the same.
        if (const float reach = shape.numberIn("light", 0, 100, 0); reach > 0)
            prop.lamps.push_back({Vec3(place * Vec4(0, 0, 0, 1)),
                                  linearColor(shape.color("color")) * shape.numberIn("strength", 0, 10, 1), reach});
        // Both versions start from the same random numbers, so that rough outlines agree between
        // near and far. The copy has to be taken before form() draws from random.
        SceneryRandom again = random;
        SceneryMesh mesh = form(shape, make, false, random);
        prop.solid.append(mesh, place);
        // Small shapes are neither seen from afar nor kept as bodies.
        if (small) continue;
        prop.far.append(form(shape, make, true, again), place);
        prop.bodies.push_back(corners(mesh, place));
    }
    return prop;
}
