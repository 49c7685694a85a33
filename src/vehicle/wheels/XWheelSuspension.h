#pragma once

#include "engine/physics/Physics.h"

// One wheel of a car: sets up the physics' wheel on its object and tells the driving model what the wheel touches.
class XWheelSuspension : public Component {
public:
    float dampForce = 10000, dampTravel = 0.05f; // of the visual suspension
    float wheelRadius = 0.35f;
    RayHit hitGround; // of the visual suspension
    bool isTouchGround = true;
    SceneObject* trans = nullptr;
    Ref<RigidBody> rigid;
    float fullCompressionSpringForce = 0; // half the car's weight, N
    unsigned roadLayer = 0;               // mask
    float rayDis = 0;
    bool onGround = true;
    bool isAI = false;
    float invertDampTravel = 1, thisOriginalHeight = 0, suspensionHeight = 0.075f, suspensionOffset = 0, wheelOriginalHeight = 0;
    Ref<SceneObject> wheel;
    float lastSpeed = 0, currentSpeed_Y = 0;
    Ref<::WheelSuspension> wCollider;
    struct WheelHit {
        Vec3 point{0}, normal{0, 1, 0};
    } hit; // last ground touched

    static void describe(Describe& d);
    void created() override;
    void physicsStep() override;
    void init(SceneObject* wheelTrans, float carMass, bool reduceMass, bool isAICar);
    void initSuspension(SceneObject* visibleWheel);
    float Radius() const { return wCollider ? wCollider->radius : wheelRadius; }
    void WheelSuspension(); // a step of the visual suspension, offered
};
