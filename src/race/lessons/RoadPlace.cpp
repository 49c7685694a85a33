#include "race/lessons/RoadPlace.h"

#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/Physics.h"
#include "vehicle/XRoadSystem.h"

REGISTER_COMPONENT(RoadPlace);

Vec3 RoadLine::at(float along, float side, float height) {
    const XRoadSystem* road = XRoadSystem::instance;
    if (!road || road->splineLength <= 0) return {side, height, along};
    const float t = along / road->splineLength;
    const Vec3 middle = road->getPositionOnSpline(t);
    const Vec3 place = middle + heading(along) * kRight * side;
    RayHit ground;
    const bool found = Physics::rayCast(place + kUp * 8.0f, -kUp, 20, Layers::mask("Road"), &ground);
    return {place.x, (found ? ground.point.y : middle.y) + height, place.z};
}

Quat RoadLine::heading(float along) {
    const XRoadSystem* road = XRoadSystem::instance;
    if (!road || road->splineLength <= 0) return maths::euler(0, 0, 0);
    return maths::euler(0, maths::eulerAngles(road->getRotationOnSpline(along / road->splineLength)).y, 0);
}

void RoadPlace::describe(Describe& d) {
    d.field("along", &RoadPlace::along).field("side", &RoadPlace::side).field("height", &RoadPlace::height).field("turn", &RoadPlace::turn);
}

void RoadPlace::created() {
    object()->setPosition(RoadLine::at(along, side, height));
    object()->setRotation(RoadLine::heading(along) * maths::euler(0, turn, 0));
}
