#pragma once
// What engineers built around a road: decks on pillars, tunnels, suspension bridges.

#include "SceneryLight.h"
#include "Theme.h"
#include "TrackPlan.h"

// One step of a road between two places. `land` is the height of the ground below the deck.
struct RoadStep {
    const TrackLine::Sample &from, &to;
    int index = 0; // from the finish
};

void sweepDeck(const RoadStep& step, const TrackStretch& deck, const Theme& theme, SceneryMesh& mesh);
void sweepTunnel(const RoadStep& step, const TrackStretch& tunnel, const Theme& theme, SceneryMesh& near, SceneryMesh& far);
// The lamps of all tunnels, for the light on road and walls.
std::vector<SceneryLamp> tunnelLamps(const TrackPlan& plan);
// Towers, cables and hangers of all suspension bridges.
SceneryMesh suspension(const TrackPlan& plan, const Theme& theme);
