#pragma once
// The look of a track's world: sky, light, ground, road furniture and what grows where. A file below data/Themes/.

#include <map>

#include "Description.h"
#include "HouseStyle.h"
#include "LandLook.h"
#include "SceneryLight.h"
#include "TrackPicture.h"

struct Theme {
    // Things strewn over the land.
    struct Scatter {
        std::vector<std::string> props;     // one is picked each time
        std::vector<std::string> in;        // regions where they stand; empty: outside of all, "*": everywhere
        float spacing = 60;                 // metres between neighbours
        float nearest = 20, furthest = 400; // from the road's edge, metres
        Vec2 size{1, 1};
        float clumps = 0;    // 0 evenly spread .. 1 only in patches
        float sink = 0;      // metres into the ground
        bool near = false;   // small things, drawn close to the camera only
        Description written; // for messages
    };
    // Shapes on the horizon, all around.
    struct Horizon {
        std::string prop;
        int count = 8;
        Vec2 distance{1500, 2500}; // from the middle of the track, metres
        Vec2 size{1, 1};
        Description written; // for messages
    };

    // Towers far behind the first rows.
    struct Skyline {
        std::string houses;
        int count = 40;
        Vec2 distance{500, 1200}; // from the middle of the track, metres
        Description written;      // for messages
    };

    std::string name;
    bool night = false;
    TrackSky sky;
    SceneryLightSettings light;

    LandLook land;
    float hillHeight = 14, hillSize = 260; // metres
    bool paved = false;                    // grey ground is laid with slabs
    float rough = 1;                       // small unevenness; 0: paved

    Color asphalt{0.3f, 0.3f, 0.3f, 1}, worn{0.4f, 0.4f, 0.4f, 1}, edgeLine{1}, middleLine{1};
    Color kerbA{1}, kerbB{1}, verge{1};
    Color dust{0};               // raised beside the asphalt; alpha 0: nothing loose lies there
    Color railLight{0, 0, 0, 0}; // of glowing rails on parapets; alpha 0: none
    Color rail{1}, railPost{1}, wall{1}, sign{1}, signMark{1}, reflector{1};

    std::map<std::string, HouseStyle> houses;
    std::vector<Skyline> skyline;
    WindowLight windows;

    std::vector<Scatter> scatter;
    std::vector<Horizon> horizon;
    std::string props; // resource path of the file with the shapes

    static Theme read(const Description& from);
};
