#pragma once
// A track at another hour: the same meshes under another sky. A scene of its own.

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

    static TrackHour read(const Description& from);
};
