// One physics step of the driving model: steering, acceleration, velocity; and its work of each frame.

#include <cmath>

#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/VehicleState.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/wheels/XWheelSuspension.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

// Runs one physics step of the car: reads speed and heading from the rigid body, decides on
// steering, state and acceleration, and writes a new horizontal velocity back. steer() comes
// early, as checkDrift() reads its direction and accelerate() the accExtend it changes; driving()
// then refreshes the nitro values, picks an acceleration by state and sets the velocity, before
// CheckException() looks at flight and falls. In drifts runningForward, the direction of travel,
// parts from the nose. Work that follows frames, such as race time, stands in updateFrame().
void XCarController::updatePhysics() {
    if (!rigid) return;
    updateSuspension();
    balanceBody();
    // steer() changes accExtend relative to its old value, so without this the cost of steering
    // would pile up over the steps.
    accExtend = 0;
    float speed = glm::length(rigid->velocity());
    // A velocity's length has no sign; the state supplies it, and reversing counts as 20 m/s at
    // most.
    currentSpeed = state == CarState::Reverse ? -std::min(speed, 20.0f) : speed;
    currentSpeedKPH = currentSpeed * kMsToKph;
    if (state == CarState::Empty || state == CarState::Run || state == CarState::BarrelRool || state == CarState::FlatSpin)
        runningForward = trans->forward();
    if (SceneObject* pivot = isDrifting() ? frontRotateCenter : backRotateCenter; pivot && COM)
        COM->setPosition(pivot->position());
    Vec3 forward = trans->forward();
    carAngleABS = maths::angle(runningForward, forward);
    // Travelling along +z with the nose towards +x, the cross product points up and the angle is
    // +90.
    carAngle = glm::cross(runningForward, forward).y > 0 ? carAngleABS : -carAngleABS;
    steer();
    checkDrift();

    bool pressed = inputBrake && inputBrake->pressed;
    if (inputBrake) brakeValue = inputBrake->inputValue;
    if (pressed != isBraking) {
        isBraking = pressed;
        Lighting();
        if (isBraking && !autoDrive()) setNitroState(NosState::None, false);
    }
    driving();
    UpdateEngineSound();
    Fx();
    CheckException();

    adjustAiSpeedTimer += Clock::kStep;
    if (adjustAiSpeedTimer >= 2) {
        adjustAiSpeedTimer = 0;
        if (VehicleState::ai_new_logic && isAI && !isTraffic()) aiSpeedChange();
    }
    adjustTimer += Clock::kStep;
    if (adjustTimer >= adjustArugmentInterval) {
        adjustTimer = 0;
        dynamticAdjustAIArguments();
    }
}

// Presses the player's car onto the road, less on slopes: ramps shall throw it.
void XCarController::updateSuspension() {
    if (isAI || DriveGates::levelComplete || floating || !suspensionFL || !suspensionFL->isTouchGround) return;
    targetDownForce = maths::lerp(targetDownForce, downForce, Clock::kStep * 100);
    angle = maths::angle(kUp, suspensionFL->hit.normal);
    // A slope of 4 degrees leaves 0.3 of the force, 6 leave 0.1, and above 7 nothing is pressed.
    weight = angle > 7 ? 0 : angle > 5 ? 0.1f : angle > 2 ? 0.3f : 1;
    updateDownForceTimer += Clock::kStep;
    Vec3 down = -trans->up() * weight;
    auto press = [&](XWheelSuspension* wheel, float force) {
        if (wheel && force != 0) rigid->addForceAtPosition(down * force, wheel->object()->position());
    };
    for (XWheelSuspension* wheel : {suspensionRR.get(), suspensionRL.get(), suspensionFR.get(), suspensionFL.get()})
        press(wheel, targetDownForce);
    if (state == CarState::Drift) {
        press(suspensionFR, 4000);
        press(suspensionFL, 4000);
    } else if (state == CarState::Run) {
        press(isBraking ? suspensionFR : suspensionRR, 3000);
        press(isBraking ? suspensionFL : suspensionRL, 3000);
        auto lean = [&](const XCarInput* input, XWheelSuspension* own, XWheelSuspension* other) {
            if (!input) return;
            if (static_cast<double>(input->inputValue) > 0.01)
                press(own, 3000);
            else if (static_cast<double>(input->inputValue) < -0.01)
                press(other, 3000);
        };
        lean(inputSteerL, suspensionFL, suspensionFR);
        lean(inputSteerR, suspensionFR, suspensionFL);
    }
}

void XCarController::steer() {
    if (isOutOfControl()) return;
    steerValue = (inputSteerR ? inputSteerR->inputValue : 0) - (inputSteerL ? inputSteerL->inputValue : 0);
    const double value = steerValue; // the thresholds lie just beyond the float 0.01
    // Only steering into the barrier that is touched is refused; steering away from it must still
    // work.
    bool blocked = (value < -0.01 && hitLeftRoadSide) || (value > 0.01 && hitRightRoadSide);
    if (blocked) rigid->setAngularVelocity(Vec3(0));
    if (blocked || (value > -0.01 && value < 0.01)) {
        steerDirection = SteerDirection::None;
        isSteering = false;
        return;
    }
    isSteering = true;
    steerDirection = value > 0 ? SteerDirection::Right : SteerDirection::Left;
    float ratio = currentSpeed / topSpeed();
    steerAngleMaxLimit = (maxSteerAngle + extraSteerAngle) * steerLimitCurve.at(ratio);
    steerAngle = steerAngleMaxLimit * steerValue;
    // Speed over the turning radius.
    steerAngleSpeed = currentSpeed / (wheelBase / std::sin(steerAngle * kDegToRad)) * radSpeed;
    // At 20 m/s, with 5 degrees of steering and a base of 2.5, the radius is 28.7 and the rate 40
    // degrees/s, so a step of 0.02 s turns 0.8. The negative speed in reverse flips the turn.
    float turn = steerAngleSpeed * Clock::kStep;
    if (isDrifting()) {
        // In a drift steering bends only the path; the nose is turned in checkDrift().
        if (drivenByHand()) runningForward = maths::angleAxis(turn * driftSteerRate, trans->up()) * runningForward;
    } else if (state == CarState::Reverse || drivenByHand()) {
        rotateCar(turn);
        runningForward = trans->forward();
    }
    // Cornering costs acceleration: with 10 current, 12 maximum and a small angle, about 5 + 1.2
    // is taken off.
    accExtend -= currentAcceleration * 0.5f * std::cos(steerAngle * kDegToRad) + curMaxAcceleration * 0.1f;
}

void XCarController::checkEmptyAcc() {
    currentAcceleration = isBraking ? -std::abs(brakeValue * brakeAcceleration) : emptyAcc + nitroAcc;
    if (currentSpeed > topSpeed()) currentAcceleration = emptyAcc;
}

void XCarController::spinBody(SceneObject* body, float degrees, Vec3 axis) {
    // Multiplying step after step lets rounding errors grow, so the result is brought back to unit
    // length.
    if (body) body->setLocalRotation(glm::normalize(body->localRotation() * maths::angleAxis(degrees, axis)));
}

void XCarController::driving() {
    if (flashing && !blink()) flashCar(false);
    if (isCrashed()) return;
    // Must precede accelerate(), which reads curMaxAcceleration and, through topSpeed(), the nitro
    // speed.
    checkNitroAcc();
    accelerate();

    if (currentSpeed > topSpeed()) {
        // A speed above the limit is not cut down to it: with originTopSpeed_ at 60 and 10 per
        // nitro step, up to 80 remains.
        currentSpeed = std::min(currentSpeed, originTopSpeed_ + 2 * originNitroAddMaxSpeed);
        currentAcceleration = std::min(currentAcceleration, emptyAcc);
    }
    float speed = currentSpeed + currentAcceleration * Clock::kStep;
    // Braking on in Run leads to Reverse: at 0.1 m/s and -20, a step of 0.02 s gives -0.3.
    if (speed < -0.01f)
        SetState(CarState::Reverse);
    else if (state == CarState::Reverse)
        SetState(CarState::Run);

    Vec3 direction = runningForward, velocity = rigid->velocity();
    if (state == CarState::Empty || state == CarState::BarrelRool || state == CarState::FlatSpin) {
        // The fall must not count as forward speed: 40 forwards and 10 down make a currentSpeed of
        // 41.2, so the speed is taken again from the horizontal part.
        direction = maths::normalized({direction.x, 0, direction.z});
        if (floating) currentAcceleration *= 3;
        speed = glm::length(Vec2(velocity.x, velocity.z)) + currentAcceleration * Clock::kStep;
    }
    rigid->setVelocity({direction.x * speed, velocity.y, direction.z * speed});

    if (!isAI && droveSafely()) addNitro(kNitroForSafeDrive, TrackItem::ItemType::None, true);
}

void XCarController::accelerate() {
    float ratio = currentSpeed / topSpeed();
    float throttle = curMaxAcceleration * torqueCurve.at(ratio), brake = -std::abs(brakeValue * brakeAcceleration);
    // A whole turn of a stunt pays.
    auto countTurn = [&](int& delay, float rest, int& count, DriverDisplay::TipType tip) {
        // The rest is a quaternion part, the sine of half the angle: below 0.02 means within about
        // 2.3 degrees of a whole turn. More than 10 steps since the last payment keep one pass
        // from paying twice.
        if (std::abs(rest) >= 0.02f || delay <= 10) return;
        delay = 0;
        addNitro(kNitroForTurn, TrackItem::ItemType::None, true);
        countFeat(count, tip);
    };
    if (floating && state >= CarState::Run && state <= CarState::DriftOver) return checkEmptyAcc();
    switch (state) {
    case CarState::Empty:
        checkEmptyAcc();
        break;
    case CarState::FlatSpin:
        ++spinAddNitroDelay;
        checkEmptyAcc();
        spinBody(carBody, flatSpinForce * Clock::kStep, kUp);
        if (carBody)
            countTurn(spinAddNitroDelay, carBody->localRotation().y, DriveFeats::flatSpinCount, DriverDisplay::TipType::FlatSpin);
        // The spin goes on after landing until the body points within 5 degrees of straight ahead.
        if (!floating && carBody && std::abs(maths::deltaAngle(0, carBody->localEuler().y)) < 5) SetState(CarState::Run);
        break;
    case CarState::BarrelRool: {
        checkEmptyAcc();
        bool rolled = carBody && std::abs(maths::deltaAngle(0, carBody->localEuler().z)) > 5;
        if (!rolled && !floating) { // on the ground a turn ends, and none begins
            SetState(CarState::Run);
            break;
        }
        ++barrelAddNitroDelay;
        spinBody(carBody, barrelRollForce * Clock::kStep, kForward);
        if (carBody)
            countTurn(barrelAddNitroDelay, carBody->localRotation().z, DriveFeats::barrelRollCount,
                      DriverDisplay::TipType::BarrelRoll);
        break;
    }
    case CarState::Run:
        if (isBraking) {
            currentAcceleration = autoDrive() ? nitroAcc + extraAcceleration + brake : brake;
            break;
        }
        if (currentSpeed < topSpeed()) currentAcceleration = throttle;
        // accExtend is added below and is mostly a loss from cornering; twice its size turns that
        // into a gain, so -6 ends as +6.
        if (isAI && currentSpeed < 5)
            currentAcceleration += 2 * std::abs(accExtend) + maxAcceleration * (static_cast<float>(rng::range(3, 6)) * 0.1f);
        currentAcceleration += accExtend;
        break;
    // Here the brake drives backwards; without it the throttle pushes forwards until driving()
    // changes back to Run.
    case CarState::Reverse:
        if (currentSpeed >= 0.2f * topSpeed()) {
            currentSpeed = 0.2f * topSpeed();
            currentAcceleration = 0;
        } else
            currentAcceleration = isBraking ? -throttle : throttle;
        currentAcceleration += accExtend;
        break;
    case CarState::Drift:
        // Near the largest angle a fixed driftAcceleration replaces both throttle and steering
        // cost.
        if (isBraking)
            currentAcceleration = brake;
        else if (driftInMaxAngle)
            currentAcceleration = driftAcceleration;
        else
            currentAcceleration = (currentSpeed < topSpeed() ? throttle : currentAcceleration) + accExtend;
        break;
    case CarState::DriftOver:
        if (isBraking)
            currentAcceleration = brake;
        else {
            currentAcceleration = throttle + accExtend;
            // Only a push is reduced, a slowing value stays whole: at 60 degrees half remains,
            // under automatic driving a quarter.
            if (currentAcceleration > 0) currentAcceleration *= std::cos(carAngleABS * kDegToRad) * (autoDrive() ? 0.5f : 1);
        }
        break;
    default:
        break;
    }
}

void XCarController::UpdateEngineSound() {
    if (!DriveGates::levelComplete) tuneEngineSound(engineVolume, currentSpeed / topSpeed());
}

void XCarController::Fx() { showSmoke(isDrifting() || firstStartSmokeTime > 0, -runningForward); }

bool XCarController::isRacing() const {
    const XGameConfigs::Match* match = PlayState::curCfgMatch;
    if (eliminated) return false;
    if (PlayState::matchKind().endlessLaps) return true;
    // With lap at 3, a curLap of 0, 1 or 2 still races; without a match one lap is assumed.
    return StorePlayer::hasInnerGameForceGuide ? !DriveGates::levelComplete : curLap < (match ? match->lap : 1);
}

void XCarController::updateFrame() {
    if (isRacing()) totalRunTime += Clock::delta();
    blinkFrontLights();
    // Nitro has its own streaks, so this effect steps aside while it burns.
    if (!isAI && fastSpeedFx) fastSpeedFx->setActive(currentSpeedKPH > 200 && !nitroAccelerating);
}
