#pragma once
// One house upon its footprint: walls with windows, a ground floor of shops, what hangs on the front and stands on the roof.

#include <array>

#include "HouseStyle.h"
#include "Scenery.h"
#include "SceneryLight.h"

struct HouseSite {
    // As seen from the street: left and right corner of the front, then right and left corner of the back.
    std::array<Vec2, 4> corners{};
    float foot = 0;                                          // metres; the walls go down to here
    float floor = 0;                                         // height of the pavement
    bool openBack = true, openLeft = true, openRight = true; // walls that can be seen
};

// Triangles of all houses of some place.
struct HouseMeshes {
    SceneryMesh
        walls;        // texture coordinates count windows and floors, alpha holds the kind and the house: see the shader "houses"
    SceneryMesh trim; // colours only, seen from near
    SceneryMesh far;  // what of the trim can be seen from afar
    SceneryMesh signs; // pictures of the sign sheet
    std::vector<SceneryLamp> lamps;
};

void buildHouse(const HouseStyle& style, const HouseSite& site, const SceneryProps& props, SceneryRandom& random,
                HouseMeshes& to);

// The same paint as the shader's, for pictures drawn without it. Colour: the wall in its light.
Vec3 paintHouse(const WindowLight& light, Color color, Vec2 uv);
