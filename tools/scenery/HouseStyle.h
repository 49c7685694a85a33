#pragma once
// What houses of one kind look like, as a theme describes them under "houses". docs/tracks.md explains every field.

#include <string>
#include <vector>

#include "Description.h"

struct HouseStyle {
    // How the windows of a wall are laid out; the shader "houses" knows them by number.
    enum Windows { Plain, Ribbon, Glass, Tall, Balcony, Blank, Sash };

    std::vector<Color> walls; // one is picked for each house
    Vec2 floors{4, 8};
    float floorHeight = 3.4f; // metres
    Vec2 width{9, 16};        // metres along the road
    float depth = 14;
    int windows = Plain;
    float windowWidth = 2.4f; // metres from window to window

    std::vector<std::string> shops; // pictures of the ground floor's fronts; none: windows down to the street
    float shopWidth = 8, shopHeight = 4.2f, shopGlow = 0;
    std::vector<std::string> blades; // upright signs that stand out over the pavement
    float bladeChance = 0, bladeGlow = 0.9f;
    std::vector<std::string> screens; // large pictures on the front
    float screenChance = 0, screenGlow = 0.9f;
    std::vector<Color> awnings;
    float awningChance = 0;
    float stairs = 0;  // chance of fire stairs on the front
    float cornice = 0; // metres that the edge of the roof stands out
    Color trim{0.5f, 0.5f, 0.5f, 0};
    std::vector<std::string> roofs; // props that stand on the roof
    float roofChance = 0.7f;
    int steps = 0;   // times that a tower gets narrower on its way up
    float gable = 0; // metres that a pitched roof rises; 0: flat
    Color roof{0.3f, 0.3f, 0.32f, 0};

    static HouseStyle read(const Description& from);
};

// What lies behind the windows of a place.
struct WindowLight {
    float lit = 0.1f; // share of the windows
    Color warm{1, 0.8f, 0.5f, 1}, cool{0.7f, 0.85f, 1, 1}, glass{0.3f, 0.35f, 0.42f, 1};
};
