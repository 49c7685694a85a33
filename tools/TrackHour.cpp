/*
 * Reads one hour of a track: its scene name, sky and light. TrackHour::read must take the sky
 * before the light, because readSky works out the direction to the sun and readLight only passes
 * it on.
 */
#include "TrackHour.h"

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
    // A unit vector: direction 0 points along z and 90 along x. Direction 90 at height 30 gives
    // about (0.87, 0.5, 0).
    sky.toSun = {std::sin(yaw) * std::cos(height), std::sin(height), std::cos(yaw) * std::cos(height)};
    return sky;
}

SceneryLightSettings readLight(const Description& from, Vec3 toSun) {
    SceneryLightSettings light;
    light.toSun = toSun;
    auto lamp = [&from](const std::string& name) {
        // The strength scales the linear colour, so 2 means twice the light, which it wouldn't on
        // a screen colour.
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
