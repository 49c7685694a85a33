// Drifts, and the nitro that they earn.

#include <cmath>

#include "core/services/Analytics.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarController.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

// Takes a drift from its start to its recovery and turns the distance slid into nitro.
// checkDrift() follows steer() in the physics step, because it reads the fresh isSteering and
// steerDirection, and leads from Run to Drift, to DriftOver and back. The way is measured from
// lastDriftPos, so this is moved only after counting. totalNitro joins both halves: drifts and
// addNitro() fill it up to 100, the nitro input starts the burning, and checkNitroAcc() drains it.
void XCarController::checkDrift() {
    if (state == CarState::Run) {
        bool braking = inputBrake && inputBrake->pressed;
        bool mayDrift = isAI ? !floating : !floating && !autoDrive() && currentSpeedKPH > driftMinSpeed;
        if (mayDrift && isSteering && braking) SetState(CarState::Drift);
    } else if (state == CarState::Drift) {
        countDriftDistance();
        turnIntoDrift();
        // Letting go of the steering gives None and so ends the drift too; the brake is needed
        // only to start it.
        if (steerDirection != driftDirection || currentSpeedKPH < driftMinSpeed) {
            SetState(CarState::DriftOver);
            driftOverAngle = carAngle;
        }
        lastDriftPos = trans->position();
        updateSkidSound();
    } else if (state == CarState::DriftOver) {
        // Positive while the body leans to the same side as when the drift ended: 12 against 30
        // goes on, -1 against 30 is over.
        driveDrifting = carAngle * driftOverAngle > 0;
        if (!driveDrifting && drivenByHand()) return SetState(CarState::Run);
        countDriftDistance();
        // With a maximum of 40 degrees and a share of 0.5, steering to either side above 20
        // degrees takes the drift up again.
        if (driftDirection != SteerDirection::None && std::abs(steerValue) > 0.001f &&
            carAngleABS > driftCarAngleMax * redriftAnglePercent)
            return SetState(CarState::Drift);
        if (driveDrifting && drivenByHand()) {
            float back = driftOverAngularSpeed * Clock::kStep * driftAngularSpeedCurve.at(carAngleABS / driftCarAngleMax);
            if (carAngle > 0) back = -back;
            rotateCar(back);
            // Nose and travel direction turn towards each other: with speeds of 60 and 30, a body
            // step of 1.2 degrees left turns the travel 0.6 right and closes the angle by 1.8.
            runningForward = maths::angleAxis(-back * (driftOverAntiSpeed / driftOverAngularSpeed), trans->up()) * runningForward;
        }
        updateSkidSound();
        lastDriftPos = trans->position();
    }
}

void XCarController::InitialDrift(CarState last) {
    driftCarAngleEnd = steerValue < 0 ? -driftCarAngleMax : driftCarAngleMax;
    driftDirection = steerValue < 0 ? SteerDirection::Left : SteerDirection::Right;
    driftInMaxAngle = false;
    lastDriftPos = trans->position();
    if (!isAI && !DriveGates::levelComplete) {
        if (DrivingGuide::current) DrivingGuide::current->drifted();
        if (last != CarState::DriftOver && !StorePlayer::hasInnerGameForceGuide)
            trackEventDriftCount += AnalyticsState::TrackEvent_Career_Action("drift");
        playSkidSound(carAngleABS / driftCarAngleMax);
        if (DriverDisplay::current) DriverDisplay::current->resetTip(DriverDisplay::TipType::DriftDis, true);
    }
    if (last != CarState::DriftOver) curDriftDis = 0; // a drift taken up again goes on counting
}

void XCarController::countDriftDistance() {
    float way = glm::length(trans->position() - lastDriftPos);
    // Rivals earn nitro here as well; only the count and the gauge are the player's.
    totalNitro = std::min(totalNitro + way * driftDistanceToNitro, 100.0f);
    if (isAI) return;
    countDrift(way);
    showNitro(totalNitro, false);
}

// The body swings out towards its largest angle and never back while the drift lasts.
void XCarController::turnIntoDrift() {
    float share = std::abs(carAngle) / driftCarAngleMax;
    // Set before the return, since accelerate() needs it under automatic driving too.
    driftInMaxAngle = share > 0.9f;
    if (!drivenByHand()) return;
    float step = driftAngularSpeedCurve.at(share) * driftAngularSpeed * Clock::kStep;
    // Drifting left towards -40, a body at -10 gets -step; one at -45 would get +5 and is left
    // alone.
    float turn = driftCarAngleEnd - carAngle;
    if (driftDirection == SteerDirection::Left) {
        if (carAngle > driftCarAngleEnd) turn = -step;
        if (turn > 0) return;
    } else if (driftDirection == SteerDirection::Right) {
        if (carAngle < driftCarAngleEnd) turn = step;
        if (turn < 0) return;
    }
    rotateCar(turn);
}

void XCarController::updateSkidSound() {
    if (!isAI) setSkidIntensity(autoDrive() ? std::max(car->nextTargetAngle / 15, 0.2f) : carAngleABS / driftCarAngleMax);
}

// --- nitro

Task XCarController::fireAfter(float seconds, bool real) {
    for (float elapsed = 0; elapsed < seconds; elapsed += real ? Clock::unscaledDelta() : Clock::delta()) co_await nextFrame();
    // A wait in real time gives way to nitro that is already burning by then; the other kind fires
    // regardless.
    if (!real || !nitroAccelerating) setNitroState(NosState::Step1, false);
}

static Task hideAfter(Ref<SceneObject> object, float time) {
    co_await seconds(time);
    if (object) object->setActive(false);
}

void XCarController::addNitro(float num, TrackItem::ItemType nitroType, bool tweenUpdate) {
    // A rival's gain starts a wait of 0.5 to about 3 s before it fires. Flight is left out, as it
    // adds nitro step by step and would start a wait each time.
    totalNitro = std::min(totalNitro + num, 100.0f);
    if (!isAI)
        showNitro(totalNitro, tweenUpdate);
    else if (!nitroAccelerating && !floating)
        run(fireAfter(static_cast<float>(rng::range(5, 30)) * 0.1f, true));
    SceneObject* flash = nitroType == TrackItem::ItemType::NitroYellow ? yellowNitroEf.get()
                         : nitroType == TrackItem::ItemType::NitroBlue ? blueNitroEf.get()
                                                                       : nullptr;
    if (!flash) return;
    flash->setActive(true);
    run(hideAfter(flash, 0.3f));
}

void XCarController::takeInputs(const DriverInputs& inputs) {
    static_cast<DriverInputs&>(*this) = inputs;
    resetInputNitro();
}

void XCarController::resetInputNitro() {
    if (inputNitro) inputNitro->OnPressDown.add(this, &XCarController::inputNitroPressed);
}

void XCarController::inputNitroPressed(XCarInput*) {
    if (totalNitro < 0.001f) return;
    if (nitroState == NosState::Step1)
        setNitroState(NosState::Step2, false);
    else if (nitroState == NosState::None) {
        setNitroState(NosState::Step1, false);
        // Starting nitro straightens a drift into Run; raising it to Step2 leaves the state alone.
        if (isDrifting()) SetState(CarState::Run);
    }
}

void XCarController::checkNitroAcc() {
    if (!nitroAccelerating) {
        // topSpeed() adds currentNitroSpeed, so clearing it brings the limit back down.
        nitroAcc = currentNitroSpeed = 0;
        curMaxAcceleration = tunedAcceleration();
        return;
    }
    bool second = nitroState == NosState::Step2;
    // The rates are per second: at 20, a full gauge lasts 5 s.
    totalNitro -= (second ? nitro2Consume : nitro1Consume) * Clock::kStep;
    nitroAcc = second ? nitro2Acceleration : nitro1Acceleration;
    currentNitroSpeed = (second ? 2.0f : 1.0f) * originNitroAddMaxSpeed;
    if (totalNitro < 0) {
        totalNitro = 0;
        setNitroState(NosState::None, false);
        if (!isAI && nitroStopSound) nitroStopSound->play();
    }
    curMaxAcceleration = tunedAcceleration() + nitroAcc;
    // The gauge is redrawn in every third burning step, and for the player only.
    if (isAI || ++updateUINitroTime < 3) return;
    updateUINitroTime = 0;
    showNitro(totalNitro, false);
}

void XCarController::setAccNitro1Active(bool show, bool force) {
    // With force a rival shows flames too; streaks and display stay with the player.
    if (!isAI || force) showFlames(fxAccNitro1, show);
    if (isAI) return;
    showSpeedStreaks(nitro1SpeedFx, show);
    if (DriverDisplay::current) DriverDisplay::current->showNitro1Bg(show);
}

void XCarController::setAccNitro2Active(bool show, bool force) {
    if (!isAI || force) showFlames(fxAccNitro2, show);
    if (isAI) return;
    showSpeedStreaks(nitro2SpeedFx, show);
    if (DriverDisplay::current) DriverDisplay::current->showNitro2Bg(show);
}

static Task endFire(XCarController* car, bool force, NosState step) {
    co_await seconds(0.5f);
    car->drawRunFire(false, force, step);
}

void XCarController::drawRunFire(bool show, bool force, NosState step) {
    if (fxRunNitro.empty() || (!force && (isAI || !fxRunNitro[0]))) return;
    const auto& fires = step == NosState::None    ? fxRunNitro_normal
                        : step == NosState::Step1 ? fxRunNitro_nitrol1
                                                  : fxRunNitro_nitrol2;
    showRunFires(fires, show);
    // The later call comes with show false and so starts no further timer.
    if (show) run(endFire(this, force, step));
}
