/*
 * Reads the sky and the light on cars for one hour of a track, and derives from them how the track
 * itself is lit at that hour. The sky comes first, since its sun direction feeds the light.
 * movesShadows tells whether the sun has moved far enough to matter, and sunlight gives the
 * settings for lighting anew.
 */
#include "TrackHour.h"

#include <algorithm>

TrackSky readSky(const Description& from) {
    TrackSky sky;
    sky.top = Vec3(from.color("top"));
    sky.horizon = Vec3(from.color("horizon"));
    sky.ground = Vec3(from.color("ground"));
    sky.haze = Vec3(from.color("haze"));
    sky.sun = Vec3(from.color("sun"));
    sky.sunSize = from.numberIn("sunSize", 0, 5, 1);
    sky.clouds = from.numberIn("clouds", 0, 1, 0);
    sky.stars = from.numberIn("stars", 0, 1, 0);
    sky.aurora = from.numberIn("aurora", 0, 1, 0);
    sky.hazeDensity = from.numberIn("hazeDensity", 0, 0.1f);
    sky.daylight = Vec3(from.color("daylight", Color(1)));
    float yaw = from.numberIn("sunDirection", 0, 360) * kDegToRad, height = from.numberIn("sunHeight", 1, 90) * kDegToRad;
    // A unit vector: direction 90 and height 30 give (0.87, 0.5, 0). The least height of 1 degree
    // keeps the sun above the horizon.
    sky.toSun = {std::sin(yaw) * std::cos(height), std::sin(height), std::cos(yaw) * std::cos(height)};
    return sky;
}

SceneryLightSettings readLight(const Description& from, Vec3 toSun) {
    SceneryLightSettings light;
    light.toSun = toSun;
    auto lamp = [&from](const std::string& name) {
        // The strength scales the linear colour, so the result may exceed 1.
        return Color(linearColor(from.color(name)) * from.numberIn(name + "Strength", 0, 10), 1);
    };
    light.sun = lamp("sun");
    light.sky = lamp("sky");
    light.ground = lamp("ground");
    light.shade = from.numberIn("shade", 0, 1, 1);
    return light;
}

TrackHour TrackHour::read(const Description& from) {
    TrackHour hour;
    hour.scene = from.text("scene");
    hour.night = from.flag("night");
    hour.sky = readSky(from.part("sky"));
    hour.light = readLight(from.part("light"), hour.sky.toSun);
    return hour;
}

bool TrackHour::movesShadows(const SceneryLightSettings& own) const {
    // Both directions have length 1, so a dot product below 0.966 means more than 15 degrees
    // apart.
    return !night && glm::dot(sky.toSun, own.toSun) < std::cos(15 * kDegToRad);
}

SceneryLightSettings TrackHour::sunlight(const SceneryLightSettings& own) const {
    constexpr float kLowest = 0.31f; // sine of 18 degrees: below it whole streets would lie in the shade
    SceneryLightSettings light = own;
    const float height = std::max(sky.toSun.y, kLowest);
    // Shortens the level part to suit the raised height, so that the direction keeps length 1.
    const Vec2 along = glm::normalize(Vec2(sky.toSun.x, sky.toSun.z)) * std::sqrt(1 - height * height);
    light.toSun = {along.x, height, along.y};
    // Level ground receives colour times height. From 0.8 down to 0.31 the colour grows by 2.58,
    // and the product stays the same.
    light.sun = Color(Vec3(own.sun) * (own.toSun.y / height), own.sun.a);
    return light;
}
