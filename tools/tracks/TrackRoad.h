#pragma once
// Road, verges, barriers and their collision shapes, swept along a track's line.

#include "SceneryLight.h"
#include "SceneryText.h"
#include "Theme.h"
#include "TrackPlan.h"

// The road's surface keeps the light in its colours; lines, kerbs and asphalt are painted on it from texture coordinates:
// x across (metres, the drivable edge at 12), y along. Alpha: (2 * kind of surface + 1 where a kerb lines it) / 16.
constexpr float kRoadEdge = 12;
constexpr float kRoadLight = 0.5f; // share of the light that the colours hold, so that bright places are not cut

struct TrackRoadPiece {
    SceneryMesh surface, surfaceFar;
    SceneryMesh shade;           // shadows lying on the surface, to be blended over it
    SceneryMesh pools;           // lamplight on the surface at night, where the colours hold the day
    SceneryMesh sides, sidesFar; // barriers, posts and arrow boards, vertex colours only
    SceneryMesh banners;         // on the barriers, with pictures of the sign sheet
};

struct TrackRoad {
    std::vector<TrackRoadPiece> pieces; // along the line from the finish
    MeshData ground;                    // collision
    MeshData barriers[2], walls[2];     // left, right; the walls stand invisible on the barriers
};

TrackRoad sweepRoad(const TrackPlan& plan, std::size_t variant, const Theme& theme, const SignSheet& signs);
void lightRoad(SceneryMesh& surface, const SceneryLight& light);
Vec3 paintRoad(const Theme& theme, Color color, Vec2 uv, float footprint);
