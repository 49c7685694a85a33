/*
 * Spins, steers and blurs the visible wheels. wheels() pairs each one with its suspension in a
 * fixed order, and stillWheels_ relies on that order for its indices. Wheels that are absent are
 * skipped.
 */
#include "vehicle/parts/CarWheels.h"

#include <utility>

#include "engine/Clock.h"
#include "engine/physics/Physics.h"
#include "vehicle/wheels/SpunWheel.h"
#include "vehicle/wheels/XWheelSuspension.h"

std::array<CarWheels::Wheel, 4> CarWheels::wheels() const {
    return {{{wheelFL, suspensionFL}, {wheelFR, suspensionFR}, {wheelRL, suspensionRL}, {wheelRR, suspensionRR}}};
}

void CarWheels::turnWheels(float speed, float yaw) {
    // Distance over perimeter gives turns: 22 m/s for 0.02 s is 0.44 m, a fifth of 2.2 m, so 72
    // degrees.
    const float spin = speed * Clock::delta() / wheelPerimeter * 360;
    for (const Wheel& wheel : wheels())
        if (wheel.visible) wheel.visible->rotate({spin, 0, 0});
    for (SceneObject* front : {wheelFL.get(), wheelFR.get()}) {
        if (!front) continue;
        Vec3 angles = front->localEuler();
        front->setLocalEuler({angles.x, yaw - angles.z, angles.z});
    }
}

void CarWheels::blurWheels(bool fast) {
    // Needed for more than speed: a second call with true would store the spun mesh as the still
    // one, and the real wheel would be lost.
    if (fast == wheelsBlurred_) return;
    wheelsBlurred_ = fast;
    for (std::size_t i = 0; i < stillWheels_.size(); ++i) {
        auto* drawn = wheels()[i].visible ? wheels()[i].visible->get<MeshRenderer>() : nullptr;
        if (!drawn) continue;
        if (fast) stillWheels_[i] = drawn->mesh;
        drawn->mesh = fast ? spunWheel(drawn->mesh) : std::exchange(stillWheels_[i], nullptr);
    }
}

// Spare: nothing in the game calls these.

void CarWheels::setVisualWheelsSuspension() {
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
        // At 1 the wheel sits at the suspension's origin. A gap of 0.05 under the tyre with a
        // travel of 0.2 wants 0.75, which lowers the wheel by 0.05, just onto the road.
        all[i].visible->setPosition(o->position() + o->up() * ((*eased[i] - 1) * collider->travel));
    }
}
