/*
 * Lets a pointer turn the object by hand and a rigid body carry the turn on after release. While
 * manualRot is set, drag events write the angles directly and record speeds; DragEnd hands their
 * mean to setAngularSpeed, which clears the flag and lets physicsStep take over again.
 */
#include "ui/spare/DragRotate.h"

#include <cmath>
#include <stdexcept>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/physics/Physics.h"

REGISTER_COMPONENT(DragRotate);

void DragRotate::describe(Describe& d) {
    d.field("axis", &DragRotate::axis)
        .field("androidDragRegion", &DragRotate::androidDragRegion)
        .field("iPadDragRegion", &DragRotate::iPadDragRegion)
        .field("minAngularSpeed", &DragRotate::minAngularSpeed)
        .field("dragSensitivity", &DragRotate::dragSensitivity);
}

void DragRotate::started() {
    rigid = object()->get<RigidBody>();
    if (rigid) {
        rigid->useGravity = false;
        // Puts the centre of mass at the object's own origin, so that it spins about that point.
        rigid->centerOfMass = Vec3(0);
    }
    if (!androidDragRegion) return;
    androidDragRegion->add(PointerEventKind::BeginDrag, this, &DragRotate::DragBegin);
    androidDragRegion->add(PointerEventKind::Drag, this, &DragRotate::Drag);
    androidDragRegion->add(PointerEventKind::EndDrag, this, &DragRotate::DragEnd);
}

float DragRotate::AngularSpeed() const { return rigid ? rigid->angularVelocity()[static_cast<int>(axis)] : 0; }

void DragRotate::setAngularSpeed(float speed) {
    // Cleared before the checks, so that a drag also ends without a body or with an unusable
    // speed.
    manualRot = false;
    if (!rigid || !std::isfinite(speed)) return;
    Vec3 velocity(0);
    velocity[static_cast<int>(axis)] = speed;
    rigid->setAngularVelocity(velocity);
}

void DragRotate::setDragRegionState(bool state) {
    if (androidDragRegion) androidDragRegion->object()->setActive(state);
}

void DragRotate::DragBegin(PointerData& data) {
    // A further finger ends the drag instead of pulling against the first.
    if (data.pointerId > 0) return DragEnd(data);
    manualRot = true;
    // Stops the spin, which would otherwise go on turning the object under the finger.
    if (rigid) rigid->setAngularVelocity(Vec3(0));
    lastDragTime = Clock::time();
}

void DragRotate::Drag(PointerData& data) {
    if (data.pointerId > 0) return DragEnd(data);
    if (axis == Axis::Z) throw std::logic_error("DragRotate: the z axis cannot be dragged");
    const int turned = axis == Axis::Y ? 1 : 0;
    // Sideways movement turns about y, vertical movement about x. With 10 units at a sensitivity
    // of 0.5 the step is 5 degrees, and an angle of 90 becomes 85.
    const float step = (axis == Axis::Y ? data.delta.x : data.delta.y) * dragSensitivity;
    Vec3 angles(0);
    angles[turned] = object()->localEuler()[turned] - step;
    object()->setLocalEuler(angles);
    const auto elapsed = static_cast<float>(Clock::time() - lastDragTime);
    // Too short a time would make the quotient below huge or infinite. The object has turned all
    // the same.
    if (elapsed < 0.001f) return;
    // Degrees a second: a step of 5 in 0.02 seconds is stored as -250.
    lastAngularSpeeds.Push(-step / elapsed);
    lastDragTime = Clock::time();
}

void DragRotate::DragEnd(PointerData&) {
    float sum = 0;
    int count = 0;
    for (int i = 0; i < lastAngularSpeeds.Count(); ++i)
        if (std::isfinite(lastAngularSpeeds[i])) {
            sum += lastAngularSpeeds[i];
            ++count;
        }
    // The body takes radians, so a mean of -250 degrees becomes about -4.36. Without a usable
    // sample the speed is 0.
    setAngularSpeed(count ? glm::radians(sum / static_cast<float>(count)) : 0);
}

void DragRotate::physicsStep() {
    if (manualRot) return;
    // Takes out any tilt about x and z that the physics has caused and keeps the heading.
    object()->setLocalEuler({0, object()->localEuler().y, 0});
    const float speed = AngularSpeed();
    // Keeps the object turning in the direction it has; from a standstill it starts in the
    // positive one.
    if (std::abs(speed) < minAngularSpeed) setAngularSpeed(speed < 0 ? -minAngularSpeed : minAngularSpeed);
}
