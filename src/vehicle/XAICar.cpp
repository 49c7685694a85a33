/*
 * Drives a car without a human hand. Each frame wakes sleeping traffic when the race leader comes
 * near and picks a racer's mood. Each physics step picks the path node to head for, turns its
 * direction into steering, braking, drift and nitro, and then has the car engine move the car.
 * Contacts correct velocity, heading and engine state in between, and may stop the driving for a
 * while through hittingByPlayer. Traffic that was hit vanishes, while racers that are stuck or
 * face the wrong way are reset.
 */
#include "vehicle/XAICar.h"

#include "core/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/RaceCars.h"
#include "vehicle/VehicleState.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"

REGISTER_COMPONENT(XAICar);
REGISTER_COMPONENT(VisibleRigidBodyInterpolate);
static const bool stepsSecond [[maybe_unused]] = (setStepOrder<XAICar>(-20), true);

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

// One input steers both ways, with -1 for left and 1 for right, so the left one stays null. Nitro
// and drift inputs are handed back as they were, since the driver sets those states on the engine
// directly.
void XAICar::bindInputs() {
    carEngine->takeInputs({.inputSteerL = nullptr,
                           .inputSteerR = steerInput,
                           .inputBrake = brakeInput,
                           .inputNitro = carEngine->inputNitro,
                           .inputAutoDriveDrift = carEngine->inputAutoDriveDrift});
    carEngine->isAI = true;
}

void XAICar::created() {
    all.push_back(this);
    bindCar();
    bindInputs();
    // Racers drive from the start; traffic sleeps until frame() wakes it.
    actived = !obstacleAI;
    curState = AIState::Crazy;
}

void XAICar::destroyed() { std::erase(all, this); }

void XAICar::started() {
    if (!roadSystem) roadSystem = XRoadSystem::instance;
    originPos = trans->position();
    sqrPathNodeDetectDis = pathNodeDetectDistance * pathNodeDetectDistance;
    // A search that finds no node, with a negative index, falls back to node 0.
    carEngine->curTargetIdx = std::max(roadSystem->GetNearestPathNode(originPos, XRoadSystem::findPointDisY), 0);
    carEngine->startPathNodeIdx = carEngine->curTargetIdx;
    followPath();
    resetPos();
    loadFxExplosion();
    // The player's car carries both drivers on one object, which is how this one knows whose car
    // it has.
    isPlayerAI = trans->get<XPlayerCar>() != nullptr;
    carEngine->UpdateRigidSetting(true, isPlayerAI);
    if (isPlayerAI)
        carEngine->updateRenderState(true);
    else
        carEngine->setReflectionProbes(true);
    if (carEngine->bodyRenderer) carEngine->bodyRenderer->object()->getOrAdd<VisibleRigidBodyInterpolate>();
}

void XAICar::frame() {
    if (!mayDrive()) return;
    const RaceCars* race = RaceCars::current;
    if (!playerEngine && race) playerEngine = race->playerCarEngine;
    if (!actived) {
        // Without a ranking there is no leader to measure from, so traffic sleeps on.
        if (!race || race->rankedCars.empty()) return;
        Vec3 away = race->rankedCars.front()->trans->position() - trans->position();
        if (glm::dot(away, away) >= sqrActiveDis) return;
        resetObstacleCar(true);
        // Must follow resetObstacleCar, which puts the car to sleep and its flash state off even
        // when it shows it.
        actived = true;
        carEngine->resetFLFlashState(true);
        return;
    }
    if (obstacleAI) {
        if (!passbySndPlayed && playerEngine) {
            Vec3 away = playerEngine->trans->position() - trans->position();
            // Squared metres, so the horn sounds at about 34.6 m. It sounds once until
            // resetObstacleCar clears the mark.
            if (glm::dot(away, away) < 1200) {
                passbySndPlayed = true;
                AudioPlayer::play("Passby_car_horn");
            }
        }
    } else
        checkMood();
    // The wheels are brought up to date every third frame: the counter runs 1, 2, 3 and then
    // starts again.
    if (updateTime > 2) {
        updateTime = 0;
        if (isPlayerAI)
            carEngine->rotateWheels();
        else
            carEngine->UpdateWheelPos();
    }
    ++updateTime;
    carEngine->updateFrame();
}

// Starts from Crazy in each frame, so a mood set from outside doesn't last for a racer that is
// driving. With the player at index 30, a racer at index 9 turns Fool (30 - 9 = 21) and one at
// index 10 stays Crazy.
void XAICar::checkMood() {
    curState = AIState::Crazy;
    if (DriveGates::levelComplete || !playerEngine) return;
    if (playerEngine->rankIdx > 40 || playerEngine->rankIdx - carEngine->rankIdx >= 21) curState = AIState::Fool;
}

// The order matters: the target must be known before steering, and the inputs must be set before
// the engine's step. While the player pushes this car, none of it runs and the contact's velocity
// stands.
void XAICar::physicsStep() {
    if (!mayDrive() || !actived || hittingByPlayer || !roadSystem) return;
    followPath();
    steer();
    carEngine->updatePhysics();
}

// --- along the path

// Racers use the whole road; traffic keeps one of the two lanes on its right.
void XAICar::newOffset() {
    // While the tutorial guides, everybody keeps to the path itself. Traffic draws a lane only
    // while its offset isn't positive, so it stays at 3 or 8 once chosen instead of changing lanes
    // at every node.
    if (!obstacleAI || GuidedDriving::forceGuiding)
        curOffsetLocalX = GuidedDriving::forceGuiding ? 0 : rng::range(-10, 10);
    else if (curOffsetLocalX <= 0)
        curOffsetLocalX = rng::range(0, 2) ? 3 : 8;
}

void XAICar::followPath() {
    if (carEngine->state == CarState::AICrash) return;
    // A racer draws a new offset with each node it reaches, which spreads the field across the
    // road.
    if (advanceTarget()) newOffset();
    curTarget = roadSystem->pathNodes[static_cast<std::size_t>(carEngine->curTargetIdx)];
}

void XAICar::steer() {
    if (carEngine->state == CarState::AICrash) return;
    Vec3 target = roadSystem->nodePosition(carEngine->curTargetIdx);
    localTargetPos = trans->toLocal(target);
    // The offset is added along the car's own right axis, not across the road.
    localTargetPos.x += static_cast<float>(curOffsetLocalX);
    // The lower bound keeps the division below from meeting zero when the car stands on its
    // target.
    distance = std::max(glm::length(localTargetPos), 1e-3f);
    sinA = localTargetPos.x / distance;
    // Full lock or nothing, with a dead zone of about 6 degrees. A target 4 m to the right and 20
    // m ahead gives 4 / 20.4 = 0.196, hence 1.
    steerValue = sinA > 0.1f ? 1 : sinA < -0.1f ? -1 : 0;
    // In a drift the wheel also goes straight for the step in which the target changes sides, so
    // that the car doesn't swing back at once.
    if (carEngine->state == CarState::Drift && (std::abs(sinA) < 0.1f || sinA * lastSinA <= 0)) steerValue = 0;
    // May override the value above, so it has to come before the input is written. After the
    // finish the player's car has this driver too and must not dodge itself.
    if (VehicleState::ai_new_logic && playerEngine && playerEngine.get() != carEngine.get()) avoidPlayer();
    if (steerInput) steerInput->inputValue = steerValue;
    lastSinA = sinA;
    // Measured to the node without the offset, so the choice of lane doesn't trigger braking or
    // drifting.
    curTargetAngle = maths::angle(trans->forward(), target - trans->position());
    // The node lies behind the car. If that adds up to more than two seconds, the car is reset; a
    // racer starts counting anew as soon as the angle is 130 degrees or less.
    if (curTargetAngle > 130) {
        if (brakeInput) brakeInput->release();
        reverseTime += Clock::kStep;
        if (reverseTime > 2) {
            reverseTime = 0;
            carEngine->resetCar();
        }
        runOrEndDrift(true);
    } else if (!obstacleAI) {
        reverseTime = 0;
        driveByMood();
    }
}

// Steers half away from a human player whose rank index is lower, within 20 m. A player 3 m to the
// right gives -0.5, one 4 m to the left gives 0.5; from 5 m to the right on he is ignored.
void XAICar::avoidPlayer() {
    if (playerEngine->isAI || playerEngine->rankIdx >= carEngine->rankIdx) return;
    Vec3 player = trans->toLocal(playerEngine->trans->position());
    if (glm::dot(player, player) < 400 && player.x < 5) steerValue = player.x > 0 ? -0.5f : 0.5f;
}

void XAICar::driveByMood() {
    if (curState == AIState::Normal || !brakeInput) return;
    // Released first in every step, so that braking lasts only as long as the bend calls for it.
    brakeInput->release();
    if (curState == AIState::Fool) {
        if (curTargetAngle > 20 && carEngine->currentSpeed >= 5) {
            brakeInput->pressed = true;
            brakeInput->inputValue = -1;
        }
        return;
    }
    // Between 5 and 20 degrees nothing changes, so a drift begun above 20 lasts until the car
    // points within 5 degrees of its node. Without that gap the state would flicker around a
    // single limit.
    if (curTargetAngle > 20) {
        if (carEngine->isDrifting()) {
            if (hittedRoadSide) carEngine->SetState(CarState::Run);
        } else if (carEngine->currentSpeedKPH > 50 && !hittedRoadSide && (!carEngine->floating || carEngine->curFlyTime < 0.3f)) {
            carEngine->SetState(CarState::Drift);
            carEngine->setNitroState(NosState::None, false);
        } else
            carEngine->SetState(CarState::Run);
    } else if (curTargetAngle < 5) {
        carEngine->SetState(CarState::Run);
        if (!hittedRoadSide && carEngine->totalNitro > 0.1f) carEngine->setNitroState(NosState::Step2, false);
    }
}

// --- resets

void XAICar::resetPos() {
    if (!roadSystem) return;
    if (obstacleAI) {
        Vec3 road = maths::eulerAngles(roadSystem->getRotationOnSpline(roadSystem->getPassedTimeOnSpline(trans->position(), 3)));
        // Equal flags mean that this car goes against the spline's rotation, so it is turned
        // round.
        if (clockwise == roadSystem->antiClockwise) road.y += 180;
        trans->setEuler(road);
    }
    auto isBehind = [this](int node) { return trans->toLocal(roadSystem->nodePosition(node)).z < 0; };
    int& target = carEngine->curTargetIdx;
    // A target behind the car would make it turn back. Traffic moves on by one node in its own
    // direction, where adding count - 1 is one step back: of 50 nodes, 0 leads to 49. Racers move
    // on by at most four.
    if (isBehind(target)) {
        int count = static_cast<int>(roadSystem->pathNodes.size());
        if (obstacleAI)
            target = (target + (clockwise ? 1 : count - 1)) % count;
        else {
            target = roadSystem->GetNextIndex(target);
            for (int i = 0; i < 3 && isBehind(roadSystem->GetNextIndex(target)); ++i) target = roadSystem->GetNextIndex(target);
        }
    }
    newOffset();
}

// Hiding only puts the car to sleep and out of sight. Showing puts it back at its starting place
// with its own limits, at rest and ready to go.
void XAICar::resetObstacleCar(bool show) {
    actived = false;
    carEngine->resetFLFlashState(false);
    passbySndPlayed = false;
    carEngine->flashCar(false);
    setEnabled(show);
    if (show) {
        trans->setPosition(originPos);
        sqrActiveDis = activeDis * activeDis;
        carEngine->maxAcceleration = maxAcc;
        carEngine->maxSteerAngle = carEngine->steerAngleMaxLimit = maxSteerAngle;
        carEngine->originTopSpeed_ = topSpeedKPH * XCarController::kKphToMs;
        rigid->constraints = RigidBody::FreezeNone;
        hittingByPlayer = false;
        // Needs the position set above, from which it takes the road's direction and the next
        // target.
        resetPos();
        carEngine->readyGo();
        // Drops the slope that resetPos took from the road and keeps only the heading.
        trans->setEuler({0, trans->euler().y, 0});
        rigid->setVelocity(Vec3(0));
        rigid->setAngularVelocity(Vec3(0));
    }
    trans->setActive(show);
}

// Goes on from the node after the player's target. Binding the inputs again takes them from the
// player and marks the car as computer-driven, which contacts and avoidPlayer ask for.
void XAICar::activeAI() {
    if (!roadSystem) roadSystem = XRoadSystem::instance;
    carEngine->curTargetIdx = roadSystem->GetNextIndex(carEngine->curTargetIdx);
    bindInputs();
    carEngine->SetState(CarState::Run);
    setEnabled(true);
}

// --- contacts

static XCarController* carOf(const Contact& contact) { return contact.object ? contact.object->get<XCarController>() : nullptr; }

void XAICar::alongBarrier(const Contact& contact) {
    // Must come first: wallTangent reads the side noted here.
    noteBarrierSide(contact);
    hittedRoadSide = true;
    Vec3 wall = wallTangent(contact), forward = trans->forward();
    // No direction is known if only flat faces were touched, and then the car keeps its heading.
    // Otherwise a rate of 1 lines it up with the wall in one go.
    if (wall != Vec3(0)) hitRoadSideRotate(maths::angle(forward, wall), glm::cross(forward, wall), 1);
}

void XAICar::contactBegin(const Contact& contact) {
    // The barrier code reads the first contact point, so a contact without points must not get
    // through.
    if (!isEnabled() || contact.points.empty()) return;
    if (carEngine->state == CarState::AICrash) {
        hittedCar = hittedRoadSide = false;
        return;
    }
    switch (classify(contact)) {
    case Other::Barrier:
        // An earlier touch with a car may have frozen height and turning, which would hinder the
        // car at the wall.
        rigid->constraints = RigidBody::FreezeNone;
        alongBarrier(contact);
        runOrEndDrift(false);
        checkStayHitRoadSide(glm::dot(contact.relativeVelocity, contact.relativeVelocity));
        fixLocalEulerAngleXZ();
        carEngine->fixCollisionRigidVelocityY();
        rigid->setAngularVelocity(Vec3(0));
        hittingByPlayer = false;
        if (carEngine->currentSpeedKPH > 25) rigid->setVelocity(rigid->velocity() * 0.99f);
        break;
    case Other::Car: {
        XCarController* other = carOf(contact);
        if (other && !other->isAI && !obstacleAI) {
            // At 150 km/h this car takes the bump itself and stops driving until the player lets
            // go; at 200 it leaves everything as it is, unless it is flashing.
            hittingByPlayer = other->currentSpeedKPH <= 180 || carEngine->flashing;
            if (!hittingByPlayer) return; // the player's car decides what happens
        }
        hittedCar = true;
        // Keeps the cars from climbing or spinning each other while they touch. contactEnd lifts
        // it.
        rigid->constraints = RigidBody::FreezePositionY | RigidBody::FreezeRotationY;
        Vec3 velocity = bumpVelocity(contact.object, trans);
        velocity.y = -0.5f;
        rigid->setVelocity(velocity);
        // The engine must learn the new speed, since bumpVelocity and partFrom build on
        // currentSpeed and not on the body.
        carEngine->currentSpeed = glm::length(velocity);
        if (obstacleAI && !vanishing_.isRunning()) vanishing_ = run(vanish());
        runOrEndDrift(true);
        fixLocalEulerAngleXZ();
        carEngine->fixCollisionRigidVelocityY();
        break;
    }
    case Other::Road:
        clearBarrierSide();
        // Lifts the car a little and levels it, keeping its heading, so that it comes free of the
        // road.
        trans->setPlace(trans->position() + kUp * 0.15f, maths::euler(0, trans->euler().y, 0));
        break;
    case Other::Else:
        break;
    }
}

Task XAICar::vanish() {
    co_await seconds(1);
    carEngine->flashCar(true);
    co_await seconds(1);
    resetObstacleCar(false);
}

void XAICar::contactStay(const Contact& contact) {
    if (!isEnabled() || contact.points.empty()) return;
    if (carEngine->state == CarState::AICrash) {
        hittedCar = hittedRoadSide = false;
        return;
    }
    Other other = classify(contact);
    if (other == Other::Barrier) {
        alongBarrier(contact);
        fixLocalEulerAngleXZ();
        carEngine->fixCollisionRigidVelocityY();
        rigid->setAngularVelocity(Vec3(0));
        runOrEndDrift(false);
        checkStayHitRoadSide(glm::dot(contact.relativeVelocity, contact.relativeVelocity));
    } else if (other == Other::Car) {
        hittedCar = true;
        // A touch that lasts too long ends in blinking and a reset, and from then on the cars
        // aren't pushed apart any more.
        if (countCarContact()) return;
        rigid->setVelocity(partFrom(contact.object));
        carEngine->currentSpeed = glm::length(rigid->velocity());
        if (!obstacleAI) rigid->setAngularVelocity(Vec3(0));
        fixLocalEulerAngleXZ();
        carEngine->fixCollisionRigidVelocityY();
    } else if (other == Other::Else && obstacleAI && carEngine->currentSpeed < 0.2f && !vanishing_.isRunning())
        vanishing_ = run(vanish()); // traffic can't back out from behind a bumper that is wedged
}

Task XAICar::playerLetsGo(float time) {
    co_await seconds(time);
    hittingByPlayer = false;
}

void XAICar::contactEnd(const Contact& contact) {
    Other other = classify(contact);
    // A partner that vanished during the touch counts as a car, so the height is set free in that
    // case too.
    bool isObstacle = other == Other::Barrier || other == Other::Car;
    if (isObstacle) rigid->constraints = RigidBody::FreezeNone; // in every state: a wreck must not keep its height
    if (!isEnabled()) return;
    hittedCar = hittedRoadSide = false;
    // Comes before the check for a wreck, so that a wreck is let go as well. At a clock scale of
    // 0.5 the wait is 0.15.
    if (hittingByPlayer) run(playerLetsGo(Clock::scale() * 0.3f));
    if (carEngine->state == CarState::AICrash || !isObstacle) return;
    leaveContact();
    Vec3 velocity = rigid->velocity();
    // Takes away any upward speed left from the touch and presses the car gently down.
    rigid->setVelocity({velocity.x, -0.5f, velocity.z});
    rigid->setAngularVelocity(Vec3(0));
    fixLocalEulerAngleXZ();
}
