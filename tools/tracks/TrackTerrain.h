#pragma once
// The land around a track's roads: few large triangles far away, small ones along the road.

#include <array>

#include "SceneryMesh.h"
#include "Theme.h"
#include "TrackPlan.h"
#include "engine/Maths.h"

class TrackTerrain {
public:
    TrackTerrain(const TrackPlan& plan, const Theme& theme);

    float height(Vec2 place) const;
    Color color(Vec2 place, float steep) const;                                                  // before light
    static float steepness(Vec3 normal) { return maths::clamp01((1 - std::abs(normal.y)) * 9); } // 0 flat .. 1
    SceneryMesh build(SceneryMesh& water) const; // without the ground under the roads; water gets metres to its shore as uv.x
    Vec2 middle() const { return (low_ + high_) * 0.5f; }
    Vec2 low() const { return low_; }
    Vec2 high() const { return high_; }

private:
    bool addWater(const std::array<Vec2, 3>& corners, SceneryMesh& water) const;

    const TrackPlan& plan_;
    const Theme& theme_;
    std::vector<Vec3> roadPoints_;
    Vec2 low_{0}, high_{0}; // the world's corners
};

// Triangles between points so that they are as even as possible (none contains another point in its circle).
// Three indices each, clockwise seen from above with x to the right and y upwards.
std::vector<std::uint32_t> triangulate(const std::vector<Vec2>& points);
