// The visible wheels.

#include "engine/Clock.h"
#include "engine/Layers.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"
#include "vehicle/SpunWheel.h"
#include "vehicle/XCarController.h"
#include "vehicle/XWheelSuspension.h"

using CarState = XCarController::CarState;

void XCarController::rotateWheels() {
    float spin = currentSpeed * Clock::delta() / wheelPerimeter * 360;
    for (const Wheel& wheel : wheels())
        if (wheel.visible) wheel.visible->rotate({spin, 0, 0});
    // In a drift the front wheels point where the car goes.
    float yaw = steerAngle;
    if (isDrifting()) yaw = -maths::deltaAngle(maths::eulerAngles(maths::lookRotation(runningForward)).y, trans->euler().y);
    for (SceneObject* front : {wheelFL.get(), wheelFR.get()}) {
        if (!front) continue;
        Vec3 angles = front->localEuler();
        front->setLocalEuler({angles.x, yaw - angles.z, angles.z});
    }
    UpdateWheelPos();
    layShadow();
}

// On the ground below the car, fainter the higher it flies.
void XCarController::layShadow() {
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
    spShadow->opacity = 0.75f * maths::clamp01(1 + spShadow->height / 6);
}

// Above 60 km/h nobody sees single spokes.
void XCarController::blurWheels() {
    const bool fast = std::abs(currentSpeedKPH) > 60;
    if (fast == wheelsBlurred_) return;
    wheelsBlurred_ = fast;
    for (std::size_t i = 0; i < stillWheels_.size(); ++i) {
        auto* drawn = wheels()[i].visible ? wheels()[i].visible->get<MeshRenderer>() : nullptr;
        if (!drawn) continue;
        if (fast) stillWheels_[i] = drawn->mesh;
        drawn->mesh = fast ? spunWheel(drawn->mesh) : std::exchange(stillWheels_[i], nullptr);
    }
}

void XCarController::UpdateWheelPos() {
    blurWheels();
    if (state == CarState::BarrelRool || state == CarState::FlatSpin) return; // they turn with the body
    for (const Wheel& wheel : wheels())
        if (wheel.visible && wheel.suspension && wheel.suspension->wCollider)
            wheel.visible->setPosition(wheel.suspension->wCollider->wheelPosition());
}

void XCarController::setVisualWheelsSuspension() {
    const std::array<Wheel, 4> all = wheels();
    float* const eased[] = {&FLCompression, &FRCompression, &RLCompression, &RRCompression};
    float* const wanted[] = {&FLCompressionTemp, &FRCompressionTemp, &RLCompressionTemp, &RRCompressionTemp};
    for (std::size_t i = 0; i < all.size(); ++i) {
        const XWheelSuspension* suspension = all[i].suspension;
        const WheelSuspension* collider = suspension ? suspension->wCollider.get() : nullptr;
        if (!all[i].visible || !collider) continue;
        const SceneObject* o = suspension->object();
        *wanted[i] = collider->travel;
        if (suspension->isTouchGround) {
            float height = glm::dot(o->position() - suspension->hit.point, o->up()) - collider->radius * o->worldScale().y;
            *wanted[i] = 1 - height / collider->travel;
        }
        *eased[i] = maths::clamp(maths::lerp(*eased[i], *wanted[i], Clock::delta() * 50), 0.6f, 1.3f);
        all[i].visible->setPosition(o->position() + o->up() * ((*eased[i] - 1) * collider->travel));
    }
}

Task XCarController::pushDown(float force) {
    co_await realSeconds(0.08f);
    downForce = force;
    co_await realSeconds(0.35f);
    downForce = 0;
}

void XCarController::setRearWheeltDownForce(float force) {
    if (updateDownForceTimer <= 2) return;
    updateDownForceTimer = 0;
    run(pushDown(force));
}
