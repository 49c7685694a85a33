/*
 * Turns descriptions into car decals and number plates, given out as pictures, meshes and text.
 * For a decal, a shape is read in the coordinates of one view, onSheet maps it to polygons in the
 * sheet's 0 to 1 space, and Sheet blends them in the order of the description, so later shapes
 * cover earlier ones. The finished sheet then feeds the small sample picture too. Plates take
 * another path: they share one sign picture and differ in the region of it that their mesh shows.
 */
#include "DecalKind.h"

#include <algorithm>

#include "MeshShapes.h"
#include "SceneryText.h"

using namespace shapes;

namespace {

constexpr int kSize = 1024;          // pixels, both ways
constexpr float kHalfFront = 0.155f; // half the car's width as a share of its wall from nose to tail

// The sheet: the car from above between v 0.25 and 0.75, its left wall below, its right wall above.
std::vector<Polygon> onSheet(const Polygon& shape, std::size_t view) {
    // v runs upwards here. From the side, height 0 lies on the sheet's outer edge and 1 next to
    // the top view: height 0.4 gives v 0.9 on the right wall and 0.1 on the left. At front and
    // rear, across is cut off below 0 and scaled, so 1 lands at u 0.155 or 0.845.
    Polygon right, left;
    for (Vec2 p : shape) {
        Vec2 q = p;
        if (view == 0) q = {p.x, 0.5f + 0.25f * p.y};
        if (view == 1) q = {p.x, 1 - 0.25f * p.y};
        if (view == 2) q = {std::max(p.x, 0.0f) * kHalfFront, 1 - 0.25f * p.y};
        if (view == 3) q = {1 - std::max(p.x, 0.0f) * kHalfFront, 1 - 0.25f * p.y};
        right.push_back(q);
        left.emplace_back(q.x, 1 - q.y);
    }
    // The top view is one area that holds both halves of the car, so the mirrored copy is dropped.
    if (view == 0) return {right};
    return {right, left};
}

struct Sheet {
    // Straight colours, not premultiplied, top row first. The zeros it starts with mean fully
    // transparent.
    std::vector<std::uint8_t> rgba = std::vector<std::uint8_t>(kSize * kSize * 4);

    void fill(const Polygon& shape, Color color) {
        constexpr int kSamples = 4;
        Vec2 low(1e9f), high(-1e9f);
        for (Vec2 p : shape) low = glm::min(low, p), high = glm::max(high, p);
        // Clamping keeps the loops on the sheet, so whatever reaches over its edge is cut off.
        auto pixel = [](float v) { return maths::clamp(static_cast<int>(v * kSize), 0, kSize - 1); };
        for (int y = pixel(low.y); y <= pixel(high.y); ++y) {
            for (int x = pixel(low.x); x <= pixel(high.x); ++x) {
                // Smooths the edge: 16 points are tested in a pixel, and 8 of them inside give a
                // share of 0.5.
                int inside = 0;
                for (int k = 0; k < kSamples * kSamples; ++k) {
                    Vec2 at(static_cast<float>(x) + (static_cast<float>(k % kSamples) + 0.5f) / kSamples,
                            static_cast<float>(y) + (static_cast<float>(k / kSamples) + 0.5f) / kSamples);
                    inside += contains(shape, at / static_cast<float>(kSize));
                }
                // Polygons count y upwards but rows run downwards, hence the flip.
                if (inside > 0) blend(x, kSize - 1 - y, color, static_cast<float>(inside) / (kSamples * kSamples));
            }
        }
    }
    void blend(int x, int row, Color color, float share) {
        std::uint8_t* p = &rgba[static_cast<std::size_t>((row * kSize + x) * 4)];
        // On an empty pixel, an `over` of 0.25 gives alpha 0.25 and, after the division by it,
        // still the full colour. The lower bound of the divisor matters when both the paint and
        // the pixel have alpha 0.
        float over = color.a * share, under = static_cast<float>(p[3]) / 255 * (1 - over), all = over + under;
        for (int c = 0; c < 3; ++c)
            p[c] = static_cast<std::uint8_t>((color[c] * 255 * over + static_cast<float>(p[c]) * under) / std::max(all, 1e-4f) +
                                             0.5f);
        p[3] = static_cast<std::uint8_t>(all * 255 + 0.5f);
    }
};

// The decal as shops show it: on a car seen from above, its nose to the left.
void bakeSample(const std::string& name, const Sheet& sheet, BakeOutput& out) {
    // The division drops the remainder: 1024 / 192 is 5, so a pixel averages 25 samples.
    constexpr int kWidth = 192, kHeight = 112, kStep = kSize / kWidth;
    std::vector<std::uint8_t> rgba;
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x) {
            Vec3 color(0);
            float cover = 0;
            for (int k = 0; k < kStep * kStep; ++k) {
                const Vec2 at((static_cast<float>(x) + (static_cast<float>(k % kStep) + 0.5f) / kStep) / kWidth,
                              (static_cast<float>(y) + (static_cast<float>(k / kStep) + 0.5f) / kStep) / kHeight);
                // The body is a rectangle with rounded ends: the high powers keep the sides nearly
                // straight until close to the corners. Samples outside it add neither colour nor
                // cover.
                const Vec2 fromMiddle = glm::abs(at * 2.0f - 1.0f) / Vec2(0.98f, 0.86f);
                if (std::pow(fromMiddle.x, 7.0f) + std::pow(fromMiddle.y, 5.0f) > 1) continue;
                // The top view fills the middle half of the sheet, so at.y from 0 to 1 runs over
                // rows 256 to 768.
                const auto column = static_cast<std::size_t>(at.x * kSize),
                           row = static_cast<std::size_t>((0.25f + at.y / 2) * kSize);
                const std::uint8_t* p = &sheet.rgba[(row * kSize + column) * 4];
                // Bows both windows outwards at the car's middle: there the front one spans 0.33
                // to 0.43 instead of 0.36 to 0.46. Glass hides the decal beneath it.
                const float bend = 0.03f * (1 - fromMiddle.y * fromMiddle.y); // of the windows
                const bool glass = fromMiddle.y < 0.8f &&
                                   ((at.x > 0.36f - bend && at.x < 0.46f - bend) || (at.x > 0.76f + bend && at.x < 0.83f + bend));
                const Vec3 body = Vec3(0.86f, 0.88f, 0.92f) * (1 - 0.25f * std::pow(fromMiddle.y, 4.0f));
                color += glass ? Vec3(0.10f, 0.12f, 0.18f)
                               : glm::mix(body, Vec3(p[0], p[1], p[2]) / 255.0f, static_cast<float>(p[3]) / 255);
                cover += 1;
            }
            // Averages over the samples that hit the car, not all 25, so that the rim doesn't
            // darken; the share of hits goes into alpha.
            color = cover > 0 ? color / cover : color;
            for (float v : {color.r, color.g, color.b, cover / (kStep * kStep)})
                rgba.push_back(static_cast<std::uint8_t>(maths::clamp01(v) * 255 + 0.5f));
        }
    out.image("Sprites/Decals/" + name + ".png", kWidth, kHeight, rgba);
}

void bakeDecal(const Description& decal, BakeOutput& out) {
    Sheet sheet;
    for (const Description& d : decal.list("shapes")) {
        std::size_t view = d.choice("view", {"top", "side", "front", "rear"});
        Color color = d.color("color");
        Polygon shape;
        if (d.has("line")) {
            Polygon line = d.points("line", 2);
            shape = band(d.flag("curved") ? smoothCurve(line, 8) : line, d.numberIn("width", 0.001f, 2));
        } else if (d.has("circle")) {
            Vec3 c = d.vec3("circle");
            // The two radii differ because a unit along the car is longer than one across or up.
            // From the side, 0.1 becomes 0.1 along and 0.46 in height.
            shape = ellipse(Vec2(c), {c.z, c.z * d.number("stretch", view == 0 ? 2.2f : 4.6f)}, 40); // round on the car
        } else {
            shape = d.points("outline", 3);
            if (d.flag("curved")) {
                // The curve has to come back to its start, so the first point is repeated before
                // smoothing.
                shape.push_back(shape.front());
                shape = smoothCurve(shape, 6);
            }
        }
        int times = d.has("repeat") ? d.integer("repeat") : 1;
        // The step is in units of the view, not of the sheet, and is added after drawing, so the
        // first copy stays where the description puts it.
        Vec2 step = d.vec2("step", Vec2(0));
        for (int i = 0; i < times; ++i) {
            for (const Polygon& part : onSheet(shape, view)) sheet.fill(part, color);
            if (d.flag("both")) { // on the left as on the right
                // Mirrors the shape as already moved, so on the top view the copies on the other
                // side step away in mirror image.
                Polygon other = shape;
                for (Vec2& p : other) p.y = -p.y;
                for (const Polygon& part : onSheet(other, view)) sheet.fill(part, color);
            }
            for (Vec2& p : shape) p += step;
        }
    }
    // Without shapes there is no decal picture, but the sample still shows the bare car.
    if (!decal.list("shapes").empty()) out.image("Decals/" + decal.name() + ".png", kSize, kSize, sheet.rgba);
    bakeSample(decal.name(), sheet, out);
}

void bakePlates(const Description& plates, BakeOutput& out) {
    SignSheet signs = SignSheet::draw(plates);
    std::string sheet = "License/" + plates.name();
    out.image(sheet + ".png", signs.picture.width, signs.picture.height, signs.picture.rgba);
    out.text(sheet + ".mat", "{ \"shader\": \"lit\", \"smoothness\": 0.5, \"texture\": \"" + sheet + "\" }\n");
    Vec2 size = plates.vec2("size"); // metres
    for (const auto& [name, region] : signs.regions) {
        const Vec2 whole(signs.picture.width, signs.picture.height);
        // Regions count v upwards and rows count downwards, so the high edge becomes the top: with
        // 256 rows, high.y 0.75 gives row 64. Adding 0.5 rounds to the nearest pixel.
        const int left = static_cast<int>(region.low.x * whole.x + 0.5f),
                  right = static_cast<int>(region.high.x * whole.x + 0.5f),
                  top = static_cast<int>((1 - region.high.y) * whole.y + 0.5f),
                  bottom = static_cast<int>((1 - region.low.y) * whole.y + 0.5f);
        std::vector<std::uint8_t> sample; // for shops
        for (int y = top; y < bottom; ++y) {
            const auto row = signs.picture.rgba.begin() + y * signs.picture.width * 4;
            sample.insert(sample.end(), row + left * 4, row + right * 4);
        }
        out.image("Sprites/Plates/" + name + ".png", right - left, bottom - top, sample);
        // The face looks along +z; a thin dark rim shows from the side.
        MeshData mesh;
        for (auto [x, y] : {std::pair{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) {
            mesh.positions.emplace_back(static_cast<float>(x) * size.x / 2, static_cast<float>(y) * size.y / 2, 0.006f);
            mesh.normals.push_back(kForward);
            // Seen from outside, +x is on the left.
            mesh.uvs.emplace_back(x < 0 ? region.high.x : region.low.x, y < 0 ? region.low.y : region.high.y);
        }
        mesh.indices = {0, 1, 2, 0, 2, 3};
        // The plate's single part spans the six indices and carries the name under which the .mat
        // was written above; the two must stay alike.
        mesh.parts.push_back({sheet, 0, 6});
        out.mesh("License/plate_" + name + ".mesh", mesh);
        out.text("License/License_" + name + ".xml", "<object name=\"License_" + name +
                                                         "\" layer=\"Vehicle\">\n <MeshRenderer mesh=\"License/plate_" + name +
                                                         "\" hideDistance=\"45\"/>\n</object>\n");
    }
}

} // namespace

BakeKind decalKind() { return {"decal", "Decals", ".json", bakeDecal}; }
BakeKind plateKind() { return {"plates", "License", ".json", bakePlates}; }
