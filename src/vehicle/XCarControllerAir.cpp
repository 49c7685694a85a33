// Off the ground, stunts, and back onto the road.

#include <cmath>

#include "core/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/motion/Tween.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/VehicleState.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/wheels/XWheelSuspension.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

// Judges from the wheels' ground contact whether the car drives, flies, hangs or has fallen, and
// acts on it. updatePhysics() calls CheckException() after driving() has set the velocity; from
// there control goes to takeOff(), land() or resetCar(), which share floating and curFlyTime. The
// stunts turn carBody inside the car, and balanceBody() keeps that turned body placed and its
// boxes level.
void XCarController::CheckException() {
    if (trans->position().y < roadLowestPosY - 0.5f && curFlyTime > 3) return resetCar();
    int touching = 0;
    for (const Wheel& wheel : wheels()) touching += wheel.suspension && wheel.suspension->isTouchGround;
    // Hung up on an edge, with wheels in the air.
    const Vec3 moves = rigid->velocity();
    // The three seconds must be unbroken: a step with four wheels down, a speed of 1 m/s or more,
    // or a crash sets the count back to zero.
    hungTime = touching < 4 && glm::dot(moves, moves) < 1 && !isCrashed() ? hungTime + Clock::kStep : 0;
    if (hungTime > 3) {
        hungTime = 0;
        return resetCar();
    }
    // This one wheel is enough to skip the flight code, but landing waits for all four.
    if (suspensionFL && suspensionFL->isTouchGround) {
        if (floating && touching == 4) land();
        return;
    }
    if (touching > 0) return;

    rigid->addForce({0, -25, 0}, ForceMode::Acceleration);
    if (floating) {
        const float before = curFlyTime;
        curFlyTime = static_cast<float>(Clock::time()) - floatStartTime;
        addNitro(Clock::kStep * kNitroForFlight, TrackItem::ItemType::None, false);
        if (curFlyTime > maxFloatTime) return resetCar();
        if (!isAI) showFlyTime(before, curFlyTime);
        if (!isCrashed()) {
            rigid->setAngularVelocity(Vec3(0));
            // A drift outlives a hop of up to 0.3 s, because land() leaves Drift as it is; driving
            // and reversing change to Empty without that delay.
            if (state == CarState::Run || state == CarState::Reverse || (isDrifting() && curFlyTime > 0.3f))
                SetState(CarState::Empty);
        }
    } else
        takeOff();
    // As a double, 0.01f is slightly less than 0.01, so steer() takes the capped value for no
    // steering.
    for (XCarInput* input : {inputSteerR.get(), inputSteerL.get()}) // steering does not build up in the air
        if (input && input->inputValue > 0) input->inputValue = 0.01f;
}

void XCarController::takeOff() {
    floating = true;
    floatStartTime = static_cast<float>(Clock::time());
}

void XCarController::land() {
    if (!isAI && touchGroundSound) touchGroundSound->play();
    floating = false;
    if (state == CarState::Empty || state == CarState::Reverse || state == CarState::DriftOver) SetState(CarState::Run);
    if (!isAI) {
        DriveFeats::totalFlyTime += curFlyTime;
        if (DriveGates::isReady && curFlyTime > 0.5f) playOneOf({"landingSound", "landingSound_1", "landingSound_2"}, 32, 65);
    }
    curFlyTime = 0;
}

void XCarController::resetCar() {
    curFlyTime = 0;
    floating = false;
    flashCar(true);
    SetState(CarState::Run);
    setNitroState(NosState::None, true);
    resetControl();
    hitLeftRoadSide = hitRightRoadSide = false;
    rigid->constraints = RigidBody::FreezeNone;
    if (roadSystem && !roadSystem->pathNodes.empty()) {
        curTargetIdx = roadSystem->GetPrevIndex(curTargetIdx);
        Vec3 node = roadSystem->nodePosition(curTargetIdx);
        trans->setPlace(node + kUp * 0.1f, maths::euler(0, roadSystem->yawAt(node), 0));
    }
    if (car && car->isActive()) car->resetPos();
    if (carBody) {
        tween::kill(carBody);
        carBody->setLocalRotation(Quat(1, 0, 0, 0));
    }
    Vec3 velocity = runningForward * (originTopSpeed_ * (isAI ? 1 : 0.5f) * kKphToMs); // a gentle start
    rigid->setVelocity({velocity.x, 0.1f, velocity.z});
    rigid->setAngularVelocity(Vec3(0));
    if (inputBrake) inputBrake->release();
    // updatePhysics() refreshes the lights only when isBraking changes; clearing it here can hide
    // that change, hence the direct call of Lighting().
    isBraking = false;
    Lighting();
    if (XCarCamera::instance && XCarCamera::instance->carEngine == this) XCarCamera::instance->standBehind();
}

// Gives the vertical speed a clear direction: in flight +3 becomes -1 while -4 stays, on the
// ground 0 becomes 1 while 2 stays.
void XCarController::fixCollisionRigidVelocityY() {
    if (isCrashed()) return;
    Vec3 velocity = rigid->velocity();
    if (floating && velocity.y > -0.5f)
        velocity.y = -1;
    else if (!floating && velocity.y < 0.5f)
        velocity.y = 1;
    rigid->setVelocity(velocity);
}

// --- stunts

// A turned body turns about its middle, and what collides stays level: on a tilted box the car would never come down.
void XCarController::balanceBody() {
    if (bodyCorrected || !carBody) return;
    const Quat turned = carBody->localRotation(), back = glm::inverse(turned);
    // Upside down, turned * middle is (0, -0.6, 0), so place becomes (0, 1.2, 0) and the middle
    // stays where it was.
    const Vec3 middle(0, 0.6f, 0), place = middle - turned * middle;
    carBody->setLocalPosition(place);
    const SceneObject* meshes = carBody->child("Meshes");
    if (!meshes) return;
    for (BoxCollider* box : meshes->getAllInChildren<BoxCollider>()) {
        // Undoes the body's offset and turn for the box, given no further offset in between.
        box->object()->setLocalPosition(back * -place);
        box->object()->setLocalRotation(back);
    }
}

// Spare: nothing in the game calls these.

void XCarController::checkFlySkill(TrackItem* item) {
    if (!isAI && item) {
        float above = trans->position().y - item->object()->position().y;
        if (above > 0.2f && isDrifting()) {
            item->carStartSkill();
            readyFlySkill(CarState::FlatSpin);
            // Read only after readyFlySkill(), which lines the car up with the road and keeps the
            // body's world rotation: the yaw is now the body's angle inside the car. deltaAngle()
            // gives it a sign, so 350 counts as -10.
            float yaw = carBody ? maths::deltaAngle(0, carBody->localEuler().y) : 0;
            flatSpinForce = std::abs(yaw) * VehicleState::flatSpinForceCoefficient;
            flatSpinForce = maths::clamp(flatSpinForce, VehicleState::minFlatSpinForce, VehicleState::maxFlatSpinForce);
            if (yaw < 0) flatSpinForce = -flatSpinForce;
        } else if (above > 0.5f && state == CarState::Run) {
            barrelRollForce = glm::length(rigid->angularVelocity());
            float roll = trans->toLocalDirection(rigid->angularVelocity()).z;
            // The roll about the car's long axis decides on the stunt and its side, while the
            // strength comes from the whole spin.
            if (std::abs(roll) > 1) {
                item->carStartSkill();
                readyFlySkill(CarState::BarrelRool);
                barrelRollForce = maths::clamp(barrelRollForce * VehicleState::barrelRollForceCoefficient,
                                               VehicleState::minBarrelRollForce, VehicleState::maxBarrelRollForce);
                if (roll < 0) barrelRollForce = -barrelRollForce;
            }
        }
    }
    // The spin is stopped even when no stunt starts; a stunt's turning is done by accelerate() on
    // carBody alone.
    rigid->setAngularVelocity(Vec3(0));
}

void XCarController::goDie() {
    totalNitro = 100;
    if (!rigid || rigid->isKinematic()) return;
    Vec3 velocity = Vec3(runningForward.x, 0, runningForward.z) * topSpeed();
    velocity.y = rigid->velocity().y;
    rigid->setVelocity(velocity);
}

void XCarController::readyFlySkill(CarState st) {
    bodyCorrected = bodyCorrecting = false;
    if (carBody) {
        tween::kill(carBody);
        // The world rotation is saved first because turning the car would carry the body with it.
        Quat body = carBody->rotation();
        if (roadSystem && !roadSystem->pathNodes.empty()) {
            Vec3 at = trans->position();
            at.y = roadSystem->nodePosition(curTargetIdx).y;
            trans->setEuler({0, roadSystem->yawAt(at), 0});
        }
        carBody->setRotation(body); // now it sits turned inside the car
    }
    if (!floating) takeOff();
    SetState(st);
}
