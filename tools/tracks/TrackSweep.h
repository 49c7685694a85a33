#pragma once
// Strips along a road, from which barriers, decks and tunnels are made.

#include <algorithm>

#include "SceneryMesh.h"
#include "TrackLine.h"

struct TrackProfile {
    float gap, up; // metres beyond the drivable edge and above the road
};

inline Vec3 besideRoad(const TrackLine::Sample& s, float side, TrackProfile p) {
    return s.position + s.right * (side * std::max(0.0f, s.width / 2 + p.gap)) + Vec3(0, p.up, 0);
}

// From the inner line `a` to the outer or higher line `b`, facing the road or the sky. From `s` on to `e`.
inline void sweepStrip(const TrackLine::Sample& s, const TrackLine::Sample& e, float side, TrackProfile a, TrackProfile b,
                       Color colorA, Color colorB, SceneryMesh& mesh) {
    if (side > 0)
        mesh.quad(besideRoad(e, side, a), besideRoad(e, side, b), besideRoad(s, side, b), besideRoad(s, side, a), colorA, colorB);
    else
        mesh.quad(besideRoad(s, side, a), besideRoad(s, side, b), besideRoad(e, side, b), besideRoad(e, side, a), colorA, colorB);
}
