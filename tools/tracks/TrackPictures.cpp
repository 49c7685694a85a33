/*
 * Makes two pictures of a track. The loading picture gathers the world's meshes with a kind that
 * selects their paint or texture, places a camera relative to the road and leaves the rest to
 * renderTrack(). The minimap needs no meshes: it measures each pixel's distance to the centre line
 * and turns it into colour and alpha with soft edges.
 */
#include "TrackPictures.h"

#include <algorithm>

#include "House.h"

TrackPicture drawLoadingPicture(const TrackPlan& plan, const Theme& theme, const TrackWorld& world,
                                const TrackPlan::Picture& from) {
    std::vector<std::pair<const SceneryMesh*, int>> sources; // 0 plain, 1 road, 2 signs, 3 houses, 4 water
    for (const auto& land : world.land) sources.push_back({&land.near, 0});
    for (const SceneryMesh& houses : world.houses) sources.push_back({&houses, 3});
    for (const SceneryMesh& water : world.water) sources.push_back({&water, 4});
    for (const SceneryMesh& sector : world.horizon) sources.push_back({&sector, 0});
    for (const auto& detail : world.details) {
        sources.push_back({&detail.props, 0});
        sources.push_back({&detail.small, 0});
        sources.push_back({&detail.signs, 2});
        if (const auto fall = detail.sheets.find("Waterfall"); fall != detail.sheets.end()) sources.push_back({&fall->second, 0});
    }
    // Only the pictured variant's road; the rest of the world is added whole.
    for (const TrackRoadPiece& piece : world.roads[from.variant].pieces) {
        sources.push_back({&piece.surface, 1});
        sources.push_back({&piece.sides, 0});
    }
    std::vector<MeshData> meshes;
    // `parts` keeps pointers into `meshes`, so it must never grow beyond this reserve, or they
    // would dangle.
    meshes.reserve(sources.size());
    std::vector<TrackPictureMesh> parts;
    for (auto [mesh, kind] : sources) {
        if (mesh->empty()) continue;
        // Plain meshes are made without uvs; the other kinds need them for paint or texture.
        meshes.push_back(mesh->toMesh("", kind != 0));
        TrackPictureMesh part;
        part.mesh = &meshes.back();
        if (kind == 1)
            part.paint = [&theme](Color color, Vec2 uv, float footprint) { return paintRoad(theme, color, uv, footprint); };
        if (kind == 3) part.paint = [&theme](Color color, Vec2 uv, float) { return paintHouse(theme.windows, color, uv); };
        if (kind == 4)
            part.paint = [&theme](Color, Vec2, float) {
                // renderTrack() multiplies by the daylight, so the sky's share is divided by it
                // first and comes out as the horizon looks.
                return glm::mix(Vec3(theme.land.deep), theme.sky.horizon / theme.sky.daylight, 0.25f);
            };
        if (kind == 2) part.texture = &world.signSheet;
        parts.push_back(part);
    }
    const TrackLine::Sample s = plan.variants[from.variant].line.at(from.at);
    TrackCamera camera;
    camera.position = s.position + s.right * from.side + Vec3(0, from.height, 0);
    // The slope is dropped from the direction, so that a hill doesn't tilt the view.
    Vec3 ahead = maths::euler(0, from.turn, 0) * Vec3(s.forward.x, 0, s.forward.z);
    // The gaze sinks by 0.4 of the camera's height over about 40 m: from 5 m up, it falls 2 m.
    camera.target = camera.position + ahead * 40.0f - Vec3(0, from.height * 0.4f, 0);
    return renderTrack(parts, theme.sky, camera, 1280, 720, 2);
}

TrackPicture drawMiniMap(const TrackPlan& plan, std::size_t variant) {
    constexpr int kSize = 256;
    constexpr float kMargin = 18, kLine = 4.5f, kRim = 7.5f; // pixels
    const TrackLine& line = plan.variants[variant].line;
    Vec2 low(1e9f), high(-1e9f);
    for (float d = 0; d < line.length(); d += 10) {
        Vec3 p = line.at(d).position;
        low = glm::min(low, Vec2(p.x, p.z));
        high = glm::max(high, Vec2(p.x, p.z));
    }
    // Metres per pixel, set by the longer side so that both fit. A road 1100 m across gets 1100 /
    // 220 = 5.
    float scale = std::max(high.x - low.x, high.y - low.y) / (kSize - 2 * kMargin);
    Vec2 middle = (low + high) * 0.5f;
    TrackLine::Sample start = line.at(0);
    TrackPicture picture{kSize, kSize, {}};
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            // From the pixel's centre to the plane, with north at the top: rows count down while z
            // grows upwards.
            Vec2 p = middle + Vec2(static_cast<float>(x) + 0.5f - kSize / 2, kSize / 2 - static_cast<float>(y) - 0.5f) * scale;
            float away = line.distanceTo(p) / scale;
            // A soft edge one pixel wide: `inside` is 1 up to 4 pixels from the line, 0.5 at 4.5
            // and 0 from 5.
            float inside = maths::clamp01(kLine - away + 0.5f), rim = maths::clamp01(kRim - away + 0.5f);
            Vec2 d = (p - Vec2(start.position.x, start.position.z)) / scale;
            float along = std::abs(glm::dot(d, Vec2(start.forward.x, start.forward.z))),
                  across = std::abs(glm::dot(d, Vec2(start.right.x, start.right.z)));
            // The start is a bar across the road, about 5 pixels along it and 19 wide whatever the
            // scale.
            float flag = maths::clamp01(2.5f - along + 0.5f) * maths::clamp01(9.5f - across + 0.5f);
            Vec3 color = glm::mix(Vec3(0.04f, 0.06f, 0.11f), Vec3(1), inside);
            color = glm::mix(color, Vec3(1, 0.35f, 0.13f), flag);
            for (int k = 0; k < 3; ++k) picture.rgba.push_back(static_cast<std::uint8_t>(color[k] * 255 + 0.5f));
            // The strongest of the three decides the alpha; the dark rim alone reaches 140 of 255,
            // and beyond it the picture is clear.
            picture.rgba.push_back(static_cast<std::uint8_t>(std::max({inside, rim * 0.55f, flag}) * 255 + 0.5f));
        }
    return picture;
}
