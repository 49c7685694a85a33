#pragma once
// A track at another hour: the same meshes under another sky, lit anew where the sun has moved far. A scene of its own.

#include <string>

#include "Description.h"
#include "SceneryLight.h"
#include "TrackPicture.h"

TrackSky readSky(const Description& from);
SceneryLightSettings readLight(const Description& from, Vec3 toSun);

struct TrackHour {
    std::string scene;
    bool night = false;
    TrackSky sky;
    SceneryLightSettings light; // on cars

    // Whether the sun stands so far from where it shone on the meshes that their shadows would look wrong.
    bool movesShadows(const SceneryLightSettings& own) const;
    // The track's own light from this hour's sun. Level ground stays as bright as it is.
    SceneryLightSettings sunlight(const SceneryLightSettings& own) const;

    static TrackHour read(const Description& from);
};
