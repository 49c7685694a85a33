/*
 * Turns a distance along the race road and an offset to its side into a world position and a
 * heading, and a position back into a distance. Distances become fractions of the spline's length,
 * negative where the race runs against the spline. RoadPlace uses the first two conversions once,
 * when it is created, to place its object. Without a road, or with one of no length, the road
 * counts as a straight line along z.
 */
#include "race/lessons/RoadPlace.h"

#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/physics/Physics.h"
#include "vehicle/XRoadSystem.h"

REGISTER_COMPONENT(RoadPlace);

// The road's own parameter grows against the race where that runs the other way round.
static float onSpline(const XRoadSystem& road, float along) { return (road.antiClockwise ? -along : along) / road.splineLength; }

Vec3 RoadLine::at(float along, float side, float height) {
    const XRoadSystem* road = XRoadSystem::instance;
    if (!road || road->splineLength <= 0) return {side, height, along};
    // On a road of 1000 m, 250 m along is 0.25 of the spline, or -0.25 when antiClockwise is set.
    const Vec3 middle = road->getPositionOnSpline(onSpline(*road, along));
    // The offset is turned by the heading, so positive values lie to the right as the race runs,
    // not as the spline does.
    const Vec3 place = middle + heading(along) * kRight * side;
    RayHit ground;
    // The ray starts 8 above the spline and is 20 long, so it finds road down to 12 below it.
    // Without a hit the spline's own height is used.
    const bool found = Physics::rayCast(place + kUp * 8.0f, -kUp, 20, Layers::mask("Road"), &ground);
    return {place.x, (found ? ground.point.y : middle.y) + height, place.z};
}

Quat RoadLine::heading(float along) {
    const XRoadSystem* road = XRoadSystem::instance;
    if (!road || road->splineLength <= 0) return maths::euler(0, 0, 0);
    const float yaw = maths::eulerAngles(road->getRotationOnSpline(onSpline(*road, along))).y;
    // Only the yaw is kept, so slopes and banking don't tilt what is placed here.
    return maths::euler(0, road->antiClockwise ? yaw + 180 : yaw, 0);
}

float RoadLine::along(Vec3 place) {
    const XRoadSystem* road = XRoadSystem::instance;
    if (!road || road->splineLength <= 0) return place.z;
    const float way = road->getPassedTimeOnSpline(place, 3) * road->splineLength;
    return road->antiClockwise ? -way : way;
}

void RoadPlace::describe(Describe& d) {
    d.field("along", &RoadPlace::along)
        .field("side", &RoadPlace::side)
        .field("height", &RoadPlace::height)
        .field("turn", &RoadPlace::turn);
}

void RoadPlace::created() {
    object()->setPosition(RoadLine::at(along, side, height));
    object()->setRotation(RoadLine::heading(along) * maths::euler(0, turn, 0));
}
