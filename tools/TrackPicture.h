#pragma once
// A small software renderer of the baked world, for loading pictures.

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/MeshData.h"

struct TrackPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba; // top row first
};

struct TrackCamera {
    Vec3 position{0}, target{0, 0, 1};
    float fieldOfView = 55; // vertical, degrees
};

struct TrackSky {
    std::array<Vec3, 3> colors{}; // horizon, middle, top; as on screen
    Vec3 sunColor{1};
    Vec3 toSun{0, 1, 0};
    Vec3 haze{1};
    float hazeStart = 50, hazeLength = 900; // metres
    Vec3 at(Vec3 direction) const;
    float hazeShare(float distance) const; // 0..1
};

using TrackPaint = std::function<Vec3(Color color, Vec2 uv, float footprint)>; // colour of a surface point; footprint: metres per pixel

struct TrackPictureMesh {
    const MeshData* mesh = nullptr;
    TrackPaint paint = {};
    const TrackPicture* texture = nullptr;
};

TrackPicture renderTrack(const std::vector<TrackPictureMesh>& meshes, const TrackSky& sky, const TrackCamera& camera, int width, int height,
                         int samples = 2);
