#pragma once
// What engineers built around a road: decks on pillars, tunnels, suspension bridges.

#include <functional>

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
// Arrows and crossings, and the traces of brakes before bends, on the pieces of one road.
void paintRoadMarks(const TrackPlan& plan, std::size_t variant, const std::function<SceneryMesh&(float)>& paint,
                    const std::function<SceneryMesh&(float)>& traces);
// The lamps of all tunnels, for the light on road and walls.
std::vector<SceneryLamp> tunnelLamps(const TrackPlan& plan);
// Their portals, and the hills over those in open land.
SceneryMesh tunnelShells(const TrackPlan& plan, const Theme& theme);
// Towers, cables and hangers of all suspension bridges.
SceneryMesh suspension(const TrackPlan& plan, const Theme& theme);
