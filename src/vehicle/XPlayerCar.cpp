/*
 * Runs the player's car. On every physics step it notes whether a hand is on the controls, then,
 * with automatic driving on, settles who holds the wheel, picks the target node, steers and
 * brakes, and last lets `carEngine` move the car. Both drivers work through the same inputs of
 * `carEngine`, and `userCtrling` says whose steering values stand there. That is why
 * `checkOverride` must run before `steerAutomatically`, and both before `updatePhysics`.
 */
#include "vehicle/XPlayerCar.h"

#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Layers.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/RaceCars.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/parts/RoadsideDust.h"
#include "vehicle/parts/SpeedFeel.h"

REGISTER_COMPONENT(XPlayerCar);
static const bool playersStepSecond [[maybe_unused]] = (setStepOrder<XPlayerCar>(-20), true);

using CarState = XCarController::CarState;

// Share of the easy speed at which a car left alone drives on: it steers for the player, but doesn't race for him.
static constexpr float kCruise = 0.6f;

void XPlayerCar::created() { bindCar(); }

void XPlayerCar::started() {
    if (!roadSystem) roadSystem = XRoadSystem::instance;
    loadFxExplosion();
    trans->getOrAdd<SpeedFeel>();
    trans->getOrAdd<RoadsideDust>();
    carEngine->UpdateRigidSetting(true, true);
    // The player starts out ranked behind the field: with 5 AI cars he is 6th, without a race he
    // is 1st.
    carEngine->rankIdx = (RaceCars::current ? RaceCars::current->getAICarsCount() : 0) + 1;
    sqrPathNodeDetectDis = pathNodeDetectDistance * pathNodeDetectDistance;
    carNormalLayer = Layers::index("Vehicle");
    roadLayer = Layers::index("Road");
    roadSideLayer = Layers::index("RoadSide");
    roadSideLayerMask = Layers::mask("RoadSide");
}

void XPlayerCar::frame() {
    if (!mayDrive()) return;
    carEngine->rotateWheels();
    carEngine->updateFrame();
}

void XPlayerCar::noteHands() {
    auto held = [](const XCarInput* input) { return input && input->pressed; };
    const XCarController& car = *carEngine;
    // With automatic driving on, the drift button is read in place of the brake, because
    // `steerAutomatically` presses the brake itself and that would pass for a hand.
    const bool presses = held(car.inputSteerL) || held(car.inputSteerR) || held(car.inputNitro) ||
                         held(autoDrive ? car.inputAutoDriveDrift : car.inputBrake);
    wasDriven = wasDriven || presses;
    const bool burns = car.nitroAccelerating && !isLeftAlone(); // a speed pad brings nobody back
    const bool acts = presses || burns || car.isCrashed();
    // The whole chain of conditions resets the count to 0, so a crash or forced guiding also keeps
    // the car from counting as left alone.
    handsOffTime = acts || StorePlayer::hasInnerGameForceGuide || GuidedDriving::forceGuiding ? 0 : handsOffTime + Clock::kStep;
}

void XPlayerCar::physicsStep() {
    if (!mayDrive()) return;
    noteHands();
    CarState state = carEngine->state;
    // During a crash or a takedown nobody steers, but `updatePhysics` below still runs so that the
    // state can play out.
    if (autoDrive && roadSystem && state != CarState::PlayerCrash && state != CarState::PlayerCrashOver &&
        state != CarState::PlayerDestroyAI) {
        checkOverride();
        advanceTarget();
        steerAutomatically();
    }
    carEngine->updatePhysics();
    reduceCarHpTimer += Clock::kStep;
    // Acts only when the speed crosses 150 km/h in either direction, so the animation is set once
    // for each change and not on every step.
    if ((carEngine->currentSpeedKPH >= 150) != spolierState) {
        spolierState = !spolierState;
        carEngine->setSpolierAnimaState(spolierState);
    }
}

void XPlayerCar::updateAutoDriveState(bool state) {
    autoDrive = state;
    if (state && DriverDisplay::current) DriverDisplay::current->updateReverseState(false);
    if (carEngine->inputBrake) carEngine->inputBrake->setEnabled(!state);
    if (carEngine->inputNitro) carEngine->inputNitro->setEnabled(true);
}

// --- automatic driving

void XPlayerCar::steerAutomatically() {
    const Vec3 position = trans->position();
    auto node = [this](int i) { return roadSystem->pathNodes[static_cast<std::size_t>(i)].get(); };
    int target = carEngine->curTargetIdx;
    curTarget = node(target);
    nextTarget = node(roadSystem->GetNextIndex(target));
    curLocalTargetPos = trans->toLocal(curTarget->position());
    nextLocalTargetPos = trans->toLocal(nextTarget->position());
    curTargetAngle = maths::angle(carEngine->runningForward, curTarget->position() - position);
    nextTargetAngle = maths::angle(carEngine->runningForward, nextTarget->position() - position);
    // Both ratios are 1 at a reference point: a next node 20 degrees off, and the car at its easy
    // speed.
    angleRatio = nextTargetAngle / 20;
    const float easySpeed = carEngine->topSpeedKPH * carEngine->autoDriveSteerBrakeSpeedRatio;
    speedRatio = carEngine->currentSpeedKPH / easySpeed;
    sinA = std::sin(curTargetAngle * degree2Radian);
    nextSinA = std::sin(nextTargetAngle * degree2Radian);
    // The angles carry no sign, so the side comes from the next node: a negative local x turns
    // both sines negative.
    if (nextLocalTargetPos.x < 0) {
        sinA = -sinA;
        nextSinA = -nextSinA;
    }
    // A node more than about 6 degrees off gets at least full steering: a speed ratio of 0.5 gives
    // 0.75, raised to 1, and a ratio of 1 gives 1.5. If only the next node is off, the car turns
    // in gently: 15 degrees at ratio 1 gives 0.75.
    if (sinA > 0.1f)
        steerValue = std::max(1.5f * speedRatio, 1.0f);
    else if (nextSinA > 0.1f)
        steerValue = angleRatio * speedRatio;
    else if (sinA < -0.1f)
        steerValue = std::min(-1.5f * speedRatio, -1.0f);
    else if (nextSinA < -0.1f)
        steerValue = -(angleRatio * speedRatio);
    else
        steerValue = 0;
    usedSteerValue = steerValue;
    prevTarget = node(roadSystem->GetPrevIndex(target));
    // Needs `prevTarget`, and must come before the test of `userCtrling`: if it takes the wheel
    // from the hand, the computer's value is applied in the same step.
    probeBarriers();
    if (!userCtrling) {
        // The right input carries the signed value for both directions, so the left one has to be
        // 0.
        if (carEngine->inputSteerL) carEngine->inputSteerL->inputValue = 0;
        if (carEngine->inputSteerR) carEngine->inputSteerR->inputValue = usedSteerValue;
    }
    XCarInput* brake = carEngine->inputBrake;
    // Braking lasts for one step at a time and continues only while a condition below presses the
    // brake again.
    if (brake) brake->release();
    // Facing more than 130 degrees away from the node for over 2 seconds in a row resets the car;
    // one step at a smaller angle restarts the count.
    if (curTargetAngle > 130) {
        reverseTime += Clock::kStep;
        if (reverseTime > 2) {
            reverseTime = 0;
            carEngine->resetCar();
        }
    } else {
        reverseTime = 0;
        // At 120 km/h with an easy speed of 100 and the next node 30 degrees off, the brake gets
        // 1.5 * 1.2 = 1.8.
        if (brake && carEngine->currentSpeedKPH > easySpeed && (curTargetAngle > 10 || nextTargetAngle > 10)) {
            brake->pressed = true;
            brake->inputValue = angleRatio * speedRatio;
        } else if (brake && isLeftAlone() && speedRatio > kCruise) {
            brake->pressed = true;
            brake->inputValue = 0.15f + carEngine->nitroAcc / std::abs(carEngine->brakeAcceleration); // speed pads light it
        }
        if (hittedRoadSide) carEngine->SetState(CarState::Run);
    }
    if (!userCtrling) aimAtPath();
}

// A hand that steers into a near barrier gives the wheel back.
void XPlayerCar::probeBarriers() {
    if (!curTarget || !prevTarget || !carEngine->frontRotateCenter) return;
    Vec3 along = maths::normalized(curTarget->position() - prevTarget->position());
    Vec3 from = carEngine->frontRotateCenter->position() + kUp;
    auto probe = [&](XCarInput* input, Vec3 side) {
        // Only a side that is pressed is probed. `pressed` stays set, so a hand that keeps
        // steering at the barrier is overruled again on each step.
        if (!input || !input->pressed || !Physics::rayCast(from, side, rayLength, roadSideLayerMask)) return;
        input->inputValue = 0;
        userCtrling = false;
    };
    // The rays leave at right angles to the path, not to the body. For a path along (0,0,1) the
    // first product is (-1,0,0), and the negated up vector gives the opposite side.
    probe(carEngine->inputSteerL, glm::cross(along, kUp));
    probe(carEngine->inputSteerR, glm::cross(along, -kUp));
}

void XPlayerCar::aimAtPath() {
    // Closes a share of the remaining angle: with a step of 0.02 s, a rate of 2 turns by 4 percent
    // of it, so the turn slows as it nears the goal.
    auto towards = [](Vec3 from, Vec3 to, float rate) { return maths::normalized(maths::slerp(from, to, rate * Clock::kStep)); };
    Vec3 position = trans->position(), forward = trans->forward();
    if (carEngine->isDrifting()) { // the body turns ahead of the way it goes
        carEngine->runningForward = towards(carEngine->runningForward, curTarget->position() - position, 2.5f);
        trans->setForward(towards(forward, nextTarget->position() - position, 4.5f));
    } else {
        trans->setForward(towards(forward, curTarget->position() - position, 2));
        carEngine->runningForward = trans->forward();
    }
}

void XPlayerCar::checkOverride() {
    XCarInput* drift = carEngine->inputAutoDriveDrift;
    if (!drift) return userStopControlDirection(nullptr);
    // Against a barrier or in the air, whoever has the wheel keeps it.
    if (hittedRoadSide || carEngine->floating) return;
    if (drift->pressed) {
        // Must come first: it clears the steering values only while `userCtrling` is still true,
        // and starting the drift sets that to false.
        userStopControlDirection(nullptr);
        userStartControlDrift(nullptr);
        return;
    }
    XCarInput* hand = carEngine->inputSteerL && carEngine->inputSteerL->pressed   ? carEngine->inputSteerL.get()
                      : carEngine->inputSteerR && carEngine->inputSteerR->pressed ? carEngine->inputSteerR.get()
                                                                                  : nullptr;
    if (hand)
        userStartControlDirection(hand);
    else
        userStopControlDirection(nullptr);
    userStopControlDrift(nullptr);
}

void XPlayerCar::releaseSteering() {
    if (carEngine->inputSteerL) carEngine->inputSteerL->pressed = false;
    if (carEngine->inputSteerR) carEngine->inputSteerR->pressed = false;
}

void XPlayerCar::userStartControlDirection(XCarInput* input) {
    if (!userCtrling) { // a hand starts from the middle, not from where the computer steered
        // Happens only on the first step of an override; later steps keep the value that the hand
        // has built up.
        if (input) input->inputValue = 0;
        for (XCarInput* side : {carEngine->inputSteerL.get(), carEngine->inputSteerR.get()})
            if (side && !side->pressed) side->inputValue = 0;
    }
    userCtrling = true;
}

void XPlayerCar::userStopControlDirection(XCarInput* input) {
    // Without an override the values are the automatic driver's and stay untouched, which lets
    // `checkOverride` call this on every step.
    if (userCtrling)
        for (XCarInput* side : {carEngine->inputSteerL.get(), carEngine->inputSteerR.get()})
            if (side && (!input || input == side)) side->inputValue = 0;
    userCtrling = false;
    releaseSteering();
}

void XPlayerCar::userStartControlDrift(XCarInput*) {
    userCtrling = false;
    releaseSteering();
    // A drift under way is not started again, so holding the button plays the skid sound once.
    if (hittedRoadSide || carEngine->floating || carEngine->isDrifting()) return;
    carEngine->SetState(CarState::Drift);
    // The angle dates from the previous step, as steering is worked out after this; 30 degrees
    // gives 2.
    carEngine->playSkidSound(nextTargetAngle / 15);
}

void XPlayerCar::userStopControlDrift(XCarInput*) {
    if (!carEngine->isDrifting()) return;
    carEngine->SetState(CarState::Run);
    if (XCarCamera::instance) XCarCamera::instance->rotationFollowSpeedRatio = 0.5f;
}
