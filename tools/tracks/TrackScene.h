#pragma once
// Writes a finished track: meshes, materials, the scene with everything that a race needs, and its pictures.

#include <functional>

#include "Baker.h"
#include "TrackWorld.h"

void writeTrack(const TrackPlan& plan, const Theme& theme, const SceneryProps& items,
                const std::function<TrackWorld(const Theme&)>& build, BakeOutput& out);

// Where a mouth of another variant's closed branch opens beside a variant's road.
struct TrackMouth {
    float from = 0, to = 0; // metres after the finish
    float side = 1;         // 1 right, -1 left
};
std::vector<TrackMouth> findMouths(const TrackPlan& plan, std::size_t variant);
