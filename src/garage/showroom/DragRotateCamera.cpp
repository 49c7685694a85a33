/*
 * Turns a camera round the pivot, which is carRoot's position, and keeps its distance from the
 * car. The pointer handlers and keys move nothing themselves: they set speedX, speedY and
 * targetDis, which frame() limits and uses up while `rotate` is true. frame() first finds the
 * car's surface, then eases the distance, then orbits and looks at the pivot. lateFrame() places
 * carRoot afterwards and aims the camera again. listenTo() has to come before enterRotateState()
 * if the player is to drag.
 */
#include "garage/showroom/DragRotateCamera.h"

#include "core/MsgFacade.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/motion/Tween.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Events.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(DragRotateCamera);

void DragRotateCamera::describe(Describe& d) {
    using C = DragRotateCamera;
    d.field("carRoot", &C::carRoot)
        .field("minDis", &C::minDis)
        .field("maxDis", &C::maxDis)
        .field("carLayer", &C::carLayer)
        .field("axisType", &C::axisType)
        .field("weight", &C::weight);
}

Vec3 DragRotateCamera::pivot() const { return carRoot ? carRoot->position() : Vec3(0); }

// Keeps the pivot's resting place once, because lateFrame() sets carRoot from it in every frame
// and would otherwise build on its own result.
void DragRotateCamera::created() { normalPos = pivot(); }

void DragRotateCamera::listenTo(SceneObject* region) {
    androidDragRegion = region;
    if (!region) return;
    auto* events = androidDragRegion->getOrAdd<EventTrigger>();
    events->add(PointerEventKind::BeginDrag, this, &DragRotateCamera::DragBegin);
    events->add(PointerEventKind::Drag, this, &DragRotateCamera::Drag);
    events->add(PointerEventKind::EndDrag, this, &DragRotateCamera::DragEnd);
    events->add(PointerEventKind::Scroll, this, &DragRotateCamera::turnWheel); // a list before it keeps the wheel to itself
}

// --- on and off

void DragRotateCamera::enterRotateState(bool tween) {
    parts::show(androidDragRegion, true);
    if (!tween) {
        rotate = true;
        return;
    }
    // Drops a timer still running from an earlier call, so that two do not turn the camera
    // together. The player gets control when the new one ends, after measure() has taken the
    // distance reached.
    tween::kill(this);
    tween::timer(this, 0.38f, [this] {
        measure();
        rotate = true;
    }).onStep([this] {
        // Covers a share of the angle that is left: at 60 frames a second 8/60, about 13%, so the
        // turn starts fast and ends softly.
        object()->setRotation(
            maths::slerp(object()->rotation(), maths::lookRotation(pivot() - object()->position()), Clock::delta() * 8));
    });
}

void DragRotateCamera::leaveRotateState() {
    tween::kill(this); // one that was just being entered
    rotate = false;
    parts::show(androidDragRegion, false);
}

// frame() counts the time down and leaves the camera alone until then. The countdown stands still
// while `rotate` is false, as frame() returns before it.
void DragRotateCamera::setPauseState(float pauseTime) {
    pauseState = true;
    pauseTimer = pauseTime;
}

// --- the player's hand

void DragRotateCamera::DragBegin(PointerData& data) {
    // The mouse or the first finger may turn the camera. A drag by a pointer with an id above 0
    // ends the turning, so that a pinch does not also spin the view.
    isDraging = data.pointerId <= 0;
    if (isDraging) speedX = speedY = 0;
}
void DragRotateCamera::Drag(PointerData& data) {
    if (data.pointerId > 0) isDraging = false;
    if (!isDraging || !rotate) return;
    // A jerk of 100 pixels counts as 60 sideways and as 30 up or down, which bounds the turn of a
    // single frame.
    speedX = maths::clamp(data.delta.x, -60.0f, 60.0f);
    speedY = maths::clamp(data.delta.y, -30.0f, 30.0f);
}
void DragRotateCamera::DragEnd(PointerData&) { isDraging = false; }
void DragRotateCamera::turnWheel(PointerData& data) { targetDis -= data.scroll.y * 0.25f; }

void DragRotateCamera::readKeys() {
    auto held = [this](Key arrow, Key letter) {
        // arrowKeys switches off the arrows alone; the letters work unless the player is typing.
        // Opposite keys held together cancel out to 0.
        return static_cast<float>((arrowKeys && Input::isHeld(arrow)) || (Input::isHeld(letter) && !EventSystem::isTyping()));
    };
    const float x = held(Key::Right, Key::D) - held(Key::Left, Key::A), y = held(Key::Down, Key::S) - held(Key::Up, Key::W);
    // Written just for a held key: storing 0 would cut off the run-out of a drag.
    if (x != 0) speedX = x * 18;
    if (y != 0) speedY = y * 10;
}

// --- the camera's way

bool DragRotateCamera::seeCar() {
    RayHit hit;
    // The ray runs from the camera to the pivot and reaches 10 units. On a miss hitPosToCarDis
    // keeps its old value, so measure() sets it to 0 itself.
    if (!Physics::rayCast(object()->position(), pivot() - object()->position(), 10, carLayer.bits, &hit)) return false;
    hitPosToCarDis = glm::length(hit.point - pivot());
    return true;
}

void DragRotateCamera::measure() {
    speedX = speedY = 0;
    if (!seeCar()) hitPosToCarDis = 0;
    // The reverse of the sum in frame(), so that the camera does not jump when control begins. At
    // 5 from the pivot, with the surface at 2 and weight 0.5, targetDis is 4, and frame() gets 2 *
    // 0.5 + 4 = 5 again, provided minDis and maxDis allow 4.
    targetDis = glm::length(object()->position() - pivot()) - hitPosToCarDis * weight;
}

void DragRotateCamera::zoom() {
    const auto& touches = Input::touches();
    if (touches.size() != 2) {
        isZoom = false;
        return;
    }
    const Vec2 apart = touches[0].position - touches[1].position;
    const float distance = glm::dot(apart, apart);
    // Works on squared pixels. Fingers going from 100 to 200 apart in one frame of 1/60 s give
    // (10000 - 40000) / 1000 / 60 = -0.5, so the camera comes nearer. The first frame with two
    // fingers just stores their distance, as there is nothing to compare it with.
    if (isZoom) targetDis += Clock::delta() * (doubleTouchLastDisSqr - distance) / 1000;
    isZoom = true;
    doubleTouchLastDisSqr = distance;
}

Vec3 DragRotateCamera::GetVerticalDir(Vec3 dir) {
    const Vec3 across(-dir.z, 0, dir.x);
    // A `dir` straight up or down has no level part, and normalizing zero would give no valid
    // axis; kRight stands in.
    return across == Vec3(0) ? kRight : glm::normalize(across);
}

static void turnAbout(SceneObject& camera, Vec3 centre, Vec3 axis, float degrees) {
    const Quat turn = maths::angleAxis(degrees, axis);
    // Position and rotation get the same turn, so the distance to `centre` and the car's place in
    // the picture stay as they were.
    camera.setPlace(centre + turn * (camera.position() - centre), turn * camera.rotation());
}

void DragRotateCamera::orbit() {
    const Vec3 centre = pivot(), from = object()->position() - centre;
    const float ease = Clock::delta() * 5;
    if (std::abs(speedX) > 0.1f) {
        turnAbout(*object(), centre, carRoot ? carRoot->up() : kUp, Clock::delta() * speedX * 5);
        speedX = maths::lerp(speedX, 0, ease);
    }
    angleY = maths::angle(from, carRoot ? carRoot->up() : kUp);
    angleX = maths::angle(from, carRoot ? carRoot->forward() : kForward);
    angleZ = maths::angle(from, carRoot ? carRoot->right() : kRight);
    if (std::abs(speedY) <= 0.1f) return;
    // angleY is 0 straight above the car and 90 level with it. The limits of 30 and 85 are tested
    // before the turn, so one step may pass them a little: speed 30 turns 30 * 5 / 60 = 2.5
    // degrees in 1/60 s.
    if ((angleY > 30 && speedY < 0) || (angleY < 85 && speedY > 0)) {
        turnAbout(*object(), centre, GetVerticalDir(-from), Clock::delta() * speedY * 5);
        speedY = maths::lerp(speedY, 0, ease);
    } else
        angleY = 0;
}

void DragRotateCamera::frame() {
    if (!rotate) return;
    if (pauseState) {
        pauseTimer -= Clock::kStep;
        if (pauseTimer > 0) return;
        // The camera may have been moved during the pause, so the distance is taken afresh before
        // the player's control resumes in the next frame.
        measure();
        pauseState = false;
        return;
    }
    readKeys();
    seeCar();
    zoom();
    targetDis = maths::clamp(targetDis, minDis, maxDis);
    hitPosToCarDis = std::max(hitPosToCarDis, 0.0f) * weight;
    realDis = hitPosToCarDis + targetDis;
    const Vec3 from = object()->position(), wanted = pivot() + maths::normalized(from - pivot()) * realDis;
    object()->setPosition(maths::lerp(from, wanted, Clock::delta() * 10));
    orbit();
    object()->lookAt(pivot());
    // Camera and car facing within 80 degrees of each other means that the car is seen from
    // behind. The message goes out in every frame of the free view, changed or not.
    const bool fromBehind = maths::angle(object()->forward(), carRoot ? carRoot->forward() : kForward) < 80;
    MsgFacade::sendMsg(MsgType::SetSpolierAnimatorState, fromBehind);
}

void DragRotateCamera::lateFrame() {
    if (!carRoot) return;
    if (axisType == AxisType::Dynamic) {
        angleX = maths::angle(object()->position() - pivot(), carRoot->forward());
        // The last term shifts the pivot along the car towards the camera's end: one unit forward
        // with the camera in front (angle 0), none from the side (90), one unit back from behind
        // (180).
        carRoot->setPosition(normalPos + maths::normalized(pivot()) - carRoot->forward() * ((angleX - 90) / 90));
    } else
        carRoot->setPosition(normalPos);
    // carRoot may just have moved, which would leave the aim taken in frame() beside it.
    if (rotate) object()->lookAt(pivot());
}

// Spare: nothing in the game calls these.

void DragRotateCamera::setAxisState(AxisType type) {
    axisType = type;
    if (type == AxisType::Normal && carRoot) carRoot->setPosition(normalPos);
}

void DragRotateCamera::lookAtCar() {
    object()->setRotation(
        maths::slerp(object()->rotation(), maths::lookRotation(pivot() - object()->position()), Clock::delta() * 10));
}
