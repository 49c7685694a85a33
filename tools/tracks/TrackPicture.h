#pragma once
// A small software renderer of the baked world, for loading pictures.

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/graphics/MeshData.h"

struct TrackPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba; // top row first
};

struct TrackCamera {
    Vec3 position{0}, target{0, 0, 1};
    float fieldOfView = 55; // vertical, degrees
};

// Colours as on screen; the same sky as the game draws.
struct TrackSky {
    Vec3 top{0}, horizon{0}, ground{0}, haze{0};
    Vec3 sun{1}; // of its glow
    float sunSize = 1, clouds = 0, stars = 0, aurora = 0;
    Vec3 daylight{1}; // on the land, at another hour than its own
    Vec3 toSun{0, 1, 0};
    float hazeDensity = 0.001f; // per metre
    Vec3 at(Vec3 direction) const;
    float hazeShare(float distance) const { return 1 - std::exp2(-distance * hazeDensity); }
};

using TrackPaint =
    std::function<Vec3(Color color, Vec2 uv, float footprint)>; // colour of a surface point; footprint: metres per pixel

struct TrackPictureMesh {
    const MeshData* mesh = nullptr;
    TrackPaint paint = {};
    const TrackPicture* texture = nullptr;
};

TrackPicture renderTrack(const std::vector<TrackPictureMesh>& meshes, const TrackSky& sky, const TrackCamera& camera, int width,
                         int height, int samples = 2);
