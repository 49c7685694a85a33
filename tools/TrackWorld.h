#pragma once
// Everything visible of a track, lit and cut into pieces that can be left out when they are behind the camera.

#include "Scenery.h"
#include "TrackRoad.h"
#include "TrackTerrain.h"

struct TrackWorld {
    static constexpr float kPropsFar = 170, kPropsHide = 700, kSmallHide = 130; // metres from the camera
    // Large squares: ground and what can be seen from far away.
    std::vector<SceneryMesh> land;
    // Small squares: what stands on the ground near the road.
    struct Detail {
        SceneryMesh props, propsFar, signs; // drawn up to kPropsHide metres away
        SceneryMesh small;                  // grass and stones, up to kSmallHide
    };
    std::vector<Detail> details;
    SceneryMesh horizon;
    std::vector<TrackRoad> roads; // one per variant
    TrackPicture signSheet;

    static TrackWorld build(const TrackPlan& plan, const Theme& theme, const SceneryProps& props);
};
