#pragma once
// Everything visible of a track, lit and cut into pieces that can be left out when they are behind the camera.

#include "Scenery.h"
#include "TrackRoad.h"
#include "TrackTerrain.h"

struct TrackWorld {
    static constexpr float kLandFar = 1000, kPropsFar = 130, kPropsHide = 600, kSmallHide = 110, kCrowdHide = 260,
                           kSheetsHide = 1500; // metres from the camera
    // Large squares: ground and what can be seen from far away.
    struct Land {
        SceneryMesh near, far;
    };
    std::vector<Land> land;
    // Small squares: what stands on the ground near the road.
    struct Detail {
        SceneryMesh props, propsFar, signs;        // drawn up to kPropsHide metres away
        SceneryMesh small;                         // grass and stones, up to kSmallHide
        std::map<std::string, SceneryMesh> sheets; // by material
    };
    std::vector<Detail> details;
    std::vector<SceneryMesh> houses;  // walls with windows, in squares
    std::vector<SceneryMesh> horizon; // in sectors around
    std::vector<SceneryMesh> water;   // uv.x: metres to the shore
    std::vector<TrackRoad> roads;     // one per variant
    TrackPicture signSheet;
    std::vector<TrackPicture> mirrors; // one per variant that has a wet road

    static TrackWorld build(const TrackPlan& plan, const Theme& theme, const SceneryProps& props);
};
