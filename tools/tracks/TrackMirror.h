#pragma once
// What a wet road mirrors: one picture per road with the lights of both sides, along it and upwards.

#include "Theme.h"
#include "TrackPlan.h"

struct TrackMirror {
    static constexpr int kWidth = 2048, kHeight = 32; // the left side in the lower half
    static constexpr float kReach = 36;               // metres upwards

    // `walls` and `signs` in their light.
    static TrackPicture draw(const TrackPlan& plan, std::size_t variant, const Theme& theme, const SceneryMesh& walls,
                             const SceneryMesh& signs, const TrackPicture& sheet);
};
