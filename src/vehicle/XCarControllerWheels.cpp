// The visible wheels.

#include "engine/Clock.h"
#include "engine/Layers.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"
#include "vehicle/XCarController.h"
#include "vehicle/wheels/XWheelSuspension.h"

using CarState = XCarController::CarState;

void XCarController::rotateWheels() {
    // In a drift the front wheels point where the car goes.
    float yaw = steerAngle;
    // The angle between the direction of travel and the body's heading replaces the steering
    // angle.
    if (isDrifting()) yaw = -maths::deltaAngle(maths::eulerAngles(maths::lookRotation(runningForward)).y, trans->euler().y);
    turnWheels(currentSpeed, yaw);
    UpdateWheelPos();
    layShadow();
}

// On the ground below the car, fainter the higher it flies.
void XCarController::layShadow() {
    // The height is relative to the car: the mean of the touching wheels' contact points, or a ray
    // down to the road when no wheel touches. If the ray finds nothing it stays 0, as if on the
    // ground.
    if (!spShadow || !spShadow->isEnabled()) return;
    const Vec3 at = trans->position();
    float ground = 0;
    int touching = 0;
    for (const Wheel& wheel : wheels())
        if (wheel.suspension && wheel.suspension->isTouchGround) {
            ground += wheel.suspension->hit.point.y - at.y;
            ++touching;
        }
    RayHit below;
    if (touching > 0)
        ground /= static_cast<float>(touching);
    else if (Physics::rayCast(at + kUp, -kUp, 20, Layers::mask("Road"), &below))
        ground = below.point.y - at.y;
    spShadow->height = maths::clamp(ground, -20.0f, 0.5f);
    // At 3 below the car the opacity is 0.75 * 0.5 = 0.375, and from 6 on the shadow is gone.
    spShadow->opacity = 0.75f * maths::clamp01(1 + spShadow->height / 6);
}

void XCarController::UpdateWheelPos() {
    // The absolute value makes fast reversing blur them too.
    blurWheels(std::abs(currentSpeedKPH) > 60);
    if (state == CarState::BarrelRool || state == CarState::FlatSpin) return; // they turn with the body
    for (const Wheel& wheel : wheels())
        if (wheel.visible && wheel.suspension && wheel.suspension->wCollider)
            wheel.visible->setPosition(wheel.suspension->wCollider->wheelPosition());
}

// Spare: nothing in the game calls these.

void XCarController::setRearWheeltDownForce(float force) {
    // Spaces the pushes out: the timer must pass 2 again after each.
    if (updateDownForceTimer <= 2) return;
    updateDownForceTimer = 0;
    run(pushDown(force));
}

// Waits briefly, holds the force for 0.35 seconds, then sets it to 0 whatever it was before.
Task XCarController::pushDown(float force) {
    co_await realSeconds(0.08f);
    downForce = force;
    co_await realSeconds(0.35f);
    downForce = 0;
}
