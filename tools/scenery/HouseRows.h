#pragma once
// Street rows: houses side by side along a road, sharing their party walls.

#include "House.h"
#include "Theme.h"
#include "TrackPlan.h"
#include "TrackTerrain.h"

struct HouseRows {
    HouseMeshes meshes;
    std::vector<Vec3> taken; // x, z, radius: no room for anything else

    static HouseRows build(const TrackPlan& plan, const Theme& theme, const SceneryProps& props, const TrackTerrain& terrain);
};
