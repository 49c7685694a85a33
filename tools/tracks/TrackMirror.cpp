/*
 * Spreads the faces of houses and signs as points over a strip that is unrolled along the road,
 * then averages them into a picture. Columns are distance along the line, rows are height above
 * the road, with one half for each side. Houses and signs gather in separate strips, so that
 * draw() can lay the signs over the houses whatever their numbers of points. Where nothing was
 * gathered, the haze shows.
 */
#include "TrackMirror.h"

#include <algorithm>

#include "House.h"

namespace {

constexpr int kHalf = TrackMirror::kHeight / 2;

struct Strip {
    const TrackLine& line;
    // Colours add up in rgb and their number in a, so rgb / a is the mean.
    std::vector<Vec4> sums = std::vector<Vec4>(TrackMirror::kWidth * TrackMirror::kHeight, Vec4(0)); // colour, samples

    void add(Vec3 at, Vec3 color) {
        const TrackLine::Place place = line.nearest({at.x, at.z});
        // What stands farther than 45 m from the centre line leaves no trace.
        if (std::abs(place.side) > 45) return;
        const float up = (at.y - line.at(place.distance).position.y) / TrackMirror::kReach;
        if (up < 0 || up >= 1) return;
        // The remainder brings a distance equal to the length back to column 0. On a road of 1000
        // m, a point at 500 m, 9 m up on the right, lands in column 1024 and row 4 + 16 = 20.
        const int x = static_cast<int>(place.distance / line.length() * TrackMirror::kWidth) % TrackMirror::kWidth,
                  y = static_cast<int>(up * kHalf) + (place.side > 0 ? kHalf : 0);
        sums[static_cast<std::size_t>(y * TrackMirror::kWidth + x)] += Vec4(color, 1);
    }

    // All four-cornered faces, a point every metre or two.
    template <typename Paint> void add(const SceneryMesh& mesh, float apart, Paint paint) {
        // A four-cornered face is two triangles that start at the same vertex. Its corners must
        // lie in a row in `vertices`, counted from that one.
        for (std::size_t i = 0; i + 5 < mesh.indices.size(); i += 3) {
            if (mesh.indices[i + 3] != mesh.indices[i]) continue; // a gable
            const auto* v = &mesh.vertices[mesh.indices[i]];
            // Together with the loop's own step this passes both triangles.
            i += 3;
            // Judged by one corner only, hence wider than the 45 m for single points: a face that
            // begins outside may reach inside.
            if (std::abs(line.nearest({v[0].position.x, v[0].position.z}).side) > 60) continue;
            // At least one point and at most 40 each way; a wall 10 m wide at 1.7 m gets 5.
            const int across = std::clamp(static_cast<int>(glm::distance(v[0].position, v[3].position) / apart), 1, 40),
                      up = std::clamp(static_cast<int>(glm::distance(v[0].position, v[1].position) / apart), 1, 40);
            for (int x = 0; x < across; ++x)
                for (int y = 0; y < up; ++y) {
                    const float a = (static_cast<float>(x) + 0.5f) / static_cast<float>(across),
                                b = (static_cast<float>(y) + 0.5f) / static_cast<float>(up);
                    auto blend = [&](auto part) {
                        return glm::mix(glm::mix(part(v[0]), part(v[3]), a), glm::mix(part(v[1]), part(v[2]), a), b);
                    };
                    Color color = blend([](const auto& w) { return w.color; });
                    // Alpha comes unblended from the first corner, so `paint` sees exactly the
                    // value stored there.
                    color.a = v[0].color.a;
                    add(blend([](const auto& w) { return w.position; }), paint(color, blend([](const auto& w) { return w.uv; })));
                }
        }
    }
};

} // namespace

TrackPicture TrackMirror::draw(const TrackPlan& plan, std::size_t variant, const Theme& theme, const SceneryMesh& walls,
                               const SceneryMesh& signs, const TrackPicture& sheet) {
    const TrackLine& line = plan.variants[variant].line;
    Strip behind{line}, before{line};
    behind.add(walls, 1.7f, [&](Color color, Vec2 uv) { return paintHouse(theme.windows, color, uv); });
    before.add(signs, 0.8f, [&](Color color, Vec2 uv) {
        // uv counts from the bottom but the sheet's rows from the top; the clamp keeps a uv of 1
        // on the last pixel.
        const int x = std::clamp(static_cast<int>(uv.x * static_cast<float>(sheet.width)), 0, sheet.width - 1),
                  y = std::clamp(static_cast<int>((1 - uv.y) * static_cast<float>(sheet.height)), 0, sheet.height - 1);
        const std::uint8_t* p = &sheet.rgba[static_cast<std::size_t>(y * sheet.width + x) * 4];
        return Vec3(color) * Vec3(p[0], p[1], p[2]) / 255.0f;
    });
    TrackPicture picture{kWidth, kHeight, {}};
    // Rows are stored from the top, so the highest row of the sums goes first.
    for (int y = kHeight - 1; y >= 0; --y)
        for (int x = 0; x < kWidth; ++x) {
            const auto i = static_cast<std::size_t>(y * kWidth + x);
            Vec3 color = Vec3(theme.sky.haze) * 0.8f;
            if (behind.sums[i].a > 0) color = Vec3(behind.sums[i]) / behind.sums[i].a;
            // Few points cover thinly: one hides a third of what is behind, three or more hide it
            // fully.
            if (const Vec4 light = before.sums[i]; light.a > 0)
                color = glm::mix(color, Vec3(light) / light.a, std::min(1.0f, light.a / 3));
            for (int k = 0; k < 3; ++k) picture.rgba.push_back(static_cast<std::uint8_t>(maths::clamp01(color[k]) * 255 + 0.5f));
            picture.rgba.push_back(255);
        }
    return picture;
}
