/*
 * Runs the state machine of one car, together with its set-up, nitro stages and delayed work.
 * created() finds the parts, started() builds sounds and effects and calls init(), and a second
 * later freezeUntilStart() holds the car in place. SetState() announces and stores a new state,
 * then enterState() does the entry work; the crash states also queue a method that ends them. The
 * clock scale belongs to the whole game, so a state that slows it relies on those queued methods
 * to bring it back to 1.
 */
#include "vehicle/XCarController.h"

#include "core/AudioPlayer.h"
#include "core/RoomCalls.h"
#include "core/config/XGameConfigs.h"
#include "core/store/StoreCareer.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/RaceCars.h"
#include "vehicle/VehicleState.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/wheels/XWheelSuspension.h"

REGISTER_COMPONENT(XCarController);

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

void XCarController::describe(Describe& d) {
    // A pointer to an inherited member has the type of the base class that declares it. The cast
    // turns it into a member of XCarController, which lets the same lambda serve the car's own
    // fields and those CarTuning::list() passes in.
    const auto field = [&d]<typename M, typename Part>(const char* name, M Part::*member) {
        d.field(name, static_cast<M XCarController::*>(member));
    };
    field("bodyRenderer", &XCarController::bodyRenderer);
    field("glassRenderer", &XCarController::glassRenderer);
    field("colorModRenderers", &XCarController::colorModRenderers);
    field("decalModRenderers", &XCarController::decalModRenderers);
    field("frontRotateCenter", &XCarController::frontRotateCenter);
    field("backRotateCenter", &XCarController::backRotateCenter);
    field("COM", &XCarController::COM);
    field("wheelFL", &XCarController::wheelFL);
    field("wheelFR", &XCarController::wheelFR);
    field("wheelRL", &XCarController::wheelRL);
    field("wheelRR", &XCarController::wheelRR);
    field("suspensionFL", &XCarController::suspensionFL);
    field("suspensionFR", &XCarController::suspensionFR);
    field("suspensionRL", &XCarController::suspensionRL);
    field("suspensionRR", &XCarController::suspensionRR);
    field("engineClip", &XCarController::engineClip);
    field("skidClip", &XCarController::skidClip);
    field("impactClip", &XCarController::impactClip);
    field("jet1Clip", &XCarController::jet1Clip);
    field("jet2Clip", &XCarController::jet2Clip);
    field("touchGroundClip", &XCarController::touchGroundClip);
    field("jetStopClip", &XCarController::jetStopClip);
    field("nightLightL", &XCarController::nightLightL);
    field("nightLightR", &XCarController::nightLightR);
    field("brakeLightL", &XCarController::brakeLightL);
    field("brakeLightR", &XCarController::brakeLightR);
    field("frontLightL", &XCarController::frontLightL);
    field("frontLightR", &XCarController::frontLightR);
    field("fastSpeedFxPos", &XCarController::fastSpeedFxPos);
    CarTuning::list(field);
}

bool XCarController::autoDrive() const { return car && car->autoDrive; }
// A car without a driver component isn't automatic and therefore counts as driven by hand.
bool XCarController::drivenByHand() const { return !autoDrive() || XPlayerCar::userCtrling; }
bool XCarController::isTraffic() const { return car && car->obstacleAI; }

// Turning about the centre of mass spins the car on the spot. About another point the rotation
// would also shift it.
void XCarController::rotateCar(float degrees) {
    trans->rotateAround(COM ? COM->position() : trans->position(), trans->up(), degrees);
}

// --- delayed work; ends with the car

// Real time stands still while the pause dialog is open. Pauses of the tutorial count on.
Task XCarController::laterReal(float seconds, void (XCarController::*action)()) {
    // Counts frame by frame, so the action comes on the first frame at or past the time. A wait of
    // 2 s with the pause dialog open for 5 s ends about 7 s after it began; in slow motion it
    // still takes 2 real seconds.
    for (float elapsed = 0; elapsed < seconds;) {
        co_await nextFrame();
        if (!DriveGates::gamePaused || GuidedDriving::forceGuiding) elapsed += Clock::unscaledDelta();
    }
    (this->*action)();
}
// A wait that has begun runs its action even if the car has changed state meanwhile. An action
// that may be out of date has to check for itself, as endCorrecting() does.
void XCarController::afterReal(float seconds, void (XCarController::*action)()) { run(laterReal(seconds, action)); }

// --- coming up

void XCarController::created() {
    trans = object();
    carNormalLayer = Layers::index("Vehicle");
    roadLayer = Layers::index("Road");
    itemLayer = Layers::index("Item");
    maskRoadLayer = Layers::mask("Road") | Layers::mask("Item");
    createPickUpFlashes(frontRotateCenter ? frontRotateCenter.get() : trans);
    carBody = trans->child("CarBody");
    shadow = trans->child("CarBody/Shadow");
    rigid = trans->get<RigidBody>();
    spShadow = trans->get<ProjectedShadow>();
    if (SceneObject* meshes = trans->child("CarBody/Meshes"))
        for (Collider* collider : meshes->getAllInChildren<Collider>())
            if (collider->material) {
                collider->material->bounciness = 0;
                Log::info("set car physic material bounciness:::0");
            }
    if (rigid) rigid->angularDrag = 0;
}

void XCarController::started() {
    if (!roadSystem) roadSystem = XRoadSystem::instance;
    if (SceneObject* meshes = trans->child("CarBody/Meshes"))
        for (BoxCollider* box : meshes->getAllInChildren<BoxCollider>()) box->center.y += 0.25f;
    // The body expects its centre of mass in the car's own coordinates, so the world position of
    // COM is converted.
    if (rigid && COM) rigid->centerOfMass = trans->toLocal(COM->position());
    if (frontRotateCenter && backRotateCenter)
        wheelBase = glm::length(frontRotateCenter->position() - backRotateCenter->position());
    steerAngleMaxLimit = maxSteerAngle;
    originTopSpeed_ = topSpeedKPH * kKphToMs;
    runningForward = trans->forward();
    createSounds(trans);
    after(0.5f, &XCarController::startEngineSound);
    createSmoke({suspensionFL, suspensionFR, suspensionRL, suspensionRR});
    dressBody(carBody, !isAI);
    if (!isAI) createSpeedStreaks();
    findFlames(curNitroFxs, !isAI);
    // The player's car decides for all cars of a race.
    if (StorePlayer::hasInnerGameForceGuide)
        driftSteerRate = 2;
    else if (const XGameConfigs::Car* chosen = XGameConfigs::carAt(StoreCareer::curCarIdx))
        driftSteerRate = chosen->driftSteerRate;
    hitLeftRoadSide = hitRightRoadSide = false;
    // Comes after the streaks and flames were set up, because init() puts them into their state
    // for no nitro. The wheel radius is read afterwards, when the suspensions have been
    // initialised.
    init();
    wheelRadius = suspensionFL ? suspensionFL->Radius() : wheelRadius;
    wheelPerimeter = 2 * 3.1415927f * wheelRadius;
    roadLowestPosY = roadSystem ? roadSystem->lowestPosY : 0;
    findRenderers(carBody);
    setEnabled(false); // its driver ticks it
}

void XCarController::init() {
    originNitroAddMaxSpeed = nitroAddMaxSpeed * kKphToMs;
    // Forced, because the switch to None would otherwise skip turning the nitro effects off when
    // no nitro was running.
    setNitroState(NosState::None, true);
    for (SceneObject* streaks : {nitro1SpeedFx.get(), nitro2SpeedFx.get()}) showSpeedStreaks(streaks, false);
    totalNitro = 30.000002f;
    if (!isAI) {
        // The exchange clears the flag as it is read, so a full start is used up by one player's
        // car and doesn't carry over to the next race.
        if (std::exchange(VehicleState::fullNitroStart, false)) totalNitro = 100;
        showNitro(totalNitro, false);
    }
    initState();
    after(1, &XCarController::freezeUntilStart);
    setUpLamps();
    showMapMarker();
    for (const Wheel& wheel : wheels())
        if (wheel.suspension) {
            wheel.suspension->init(wheel.visible, rigid ? rigid->mass : 1500, false, isAI);
            wheel.suspension->initSuspension(wheel.visible);
        }
}

// Motion is cleared before the body becomes kinematic, so no speed from settling is left in it.
// Racers' drivers are switched off here, while the driver of a traffic car stays enabled.
void XCarController::freezeUntilStart() {
    if (rigid) {
        rigid->setVelocity(Vec3(0));
        rigid->setAngularVelocity(Vec3(0));
        rigid->setKinematic(true);
    }
    if (car) car->setEnabled(car->obstacleAI);
    totalPathNodeCount = roadSystem ? static_cast<int>(roadSystem->pathNodes.size()) : 0;
}

void XCarController::showMapMarker() {
    SceneObject* marker = trans->child("MapCarPoint");
    if (!marker) return;
    marker->setActive(!isTraffic());
    Vec3 at = marker->localPosition();
    // The player's marker lies 20 units above those of the racers, which keeps them apart in
    // height where cars are close together.
    at.y = isAI ? 130 : 150;
    marker->setLocalPosition(at);
    if (auto* renderer = marker->getInChildren<MeshRenderer>())
        if (auto material = renderer->material())
            material->setColor(isAI ? VehicleState::XReadOnly::RACER_MAP_COLOR : VehicleState::XReadOnly::PLAYER_MAP_COLOR);
    marker->setLayerInTree(Layers::index("Map"));
}

// --- the state machine

void XCarController::SetState(CarState st) {
    if (st == state) return;
    OnStateChanged(st);
    CarState last = state;
    state = st;
    Lighting();
    if (isDrifting() && autoDrive()) setNitroState(NosState::None, false);
    // A shove freezes the car's height and turn; whoever is wrecked flies free.
    if (rigid && (st == CarState::PlayerCrash || st == CarState::PlayerDestroyAI || st == CarState::AICrash))
        rigid->constraints = RigidBody::FreezeNone;
    enterState(last);
}

// `first` and `second` are the last numbers of their shares out of 0 to 99. With 32 and 65, 0 to
// 32 plays the first sound, 33 to 65 the second and 66 to 99 the third.
void XCarController::playOneOf(const char* const (&names)[3], int first, int second) {
    int r = rng::range(0, 100);
    AudioPlayer::play(names[r <= first ? 0 : r <= second ? 1 : 2]);
}

void XCarController::enterState(CarState last) {
    DriverDisplay* ui = DriverDisplay::current;
    RaceCars* race = RaceCars::current;
    XCarCamera* camera = XCarCamera::instance;
    switch (state) {
    case CarState::Empty:
        stopSkidSound();
        correctCarBody();
        break;
    case CarState::Run:
        stopSkidSound();
        drawRunFire(true, false, NosState::None);
        if (rigid) rigid->setAngularVelocity(Vec3(0));
        correctCarBody();
        // The comparison depends on the order in which CarState declares its values. Moving a
        // state into or out of this range changes after which states the controls are released.
        if (last >= CarState::BarrelRool && last <= CarState::PlayerCrashOver) resetControl();
        break;
    case CarState::Reverse:
        stopSkidSound();
        setNitroState(NosState::None, false);
        break;
    case CarState::Drift:
        downForce = 0;
        InitialDrift(last);
        break;
    case CarState::DriftOver:
        break;
    case CarState::BarrelRool:
    case CarState::FlatSpin:
        stopSkidSound();
        break;
    case CarState::PlayerCrash:
        AudioPlayer::play("sfx_crash_impact_big_3");
        // A tween still moving the body would work against the free flight of the crash.
        tween::kill(rigid);
        resetControl();
        if (ui) ui->updateReverseState(false);
        flashCar(false);
        setNitroState(NosState::None, true);
        if (camera) camera->playerCrashStart(); // before the slow motion: its fades take the time scale of this moment
        if (ui) ui->setUICamState(false);
        if (race) race->setMapCamState(false);
        Clock::setScale(0.1f);
        // Measured in real time: 2 s here are only 0.2 s of game time at scale 0.1. A wait in game
        // time would last 20 real seconds.
        afterReal(2, &XCarController::endPlayerCrash);
        break;
    case CarState::PlayerCrashOver:
        tween::kill(rigid);
        resetControl();
        // Has to come before the scale changes, as its fade takes the scale in force. That is
        // still 0.1 from the crash, so its timer of 1 s becomes 0.1 s of game time.
        if (camera) camera->playerCrashOver();
        Clock::setScale(0.5f);
        if (ui) ui->updateReverseState(false);
        afterReal(1, &XCarController::endPlayerCrashOver);
        break;
    case CarState::PlayerDestroyAI:
        playOneOf({"zhuang1", "zhuang2", "zhuang3"}, 32, 65);
        tween::kill(rigid);
        // Only a real-time wait ends this state: after 1.5 s endDestroyAI() restores the clock,
        // the camera and the Run state.
        addNitro(VehicleState::crashAIAddNitro, TrackItem::ItemType::None, true);
        Clock::setScale(0.1f);
        countFeat(DriveFeats::knockDownCount, DriverDisplay::TipType::KnockDown);
        afterReal(1.5f, &XCarController::endDestroyAI);
        break;
    case CarState::AICrash:
        // Both waits start now, so the explosion comes halfway and the car is put back 1.5 s after
        // it. The clock isn't touched here, since this state belongs to the wrecked car.
        afterReal(1.5f, &XCarController::explode);
        afterReal(3, &XCarController::endAICrash);
        break;
    }
}

void XCarController::endPlayerCrash() {
    // Normally the crash goes on to a second phase at half speed. After the end of the level that
    // phase is skipped, so the camera has to be restored here, which enterState() would otherwise
    // do.
    if (!DriveGates::levelComplete) return SetState(CarState::PlayerCrashOver);
    if (XCarCamera::instance) XCarCamera::instance->playerCrashOver(); // no more slow motion once the results come up
    endPlayerCrashOver();
}

void XCarController::endPlayerCrashOver() {
    Clock::setScale(1);
    resetCar();
    // Brings back the two cameras that PlayerCrash switched off. Once the level is complete they
    // stay off.
    if (!DriveGates::levelComplete) {
        if (DriverDisplay::current) DriverDisplay::current->setUICamState(true);
        if (RaceCars::current) RaceCars::current->setMapCamState(true);
    }
    correctCarBody();
}

void XCarController::endDestroyAI() {
    Clock::setScale(1);
    SetState(CarState::Run);
    if (XCarCamera::instance) XCarCamera::instance->destroyAIOver();
    correctCarBody();
    // Turns the car most of the way towards its target node, so that it leaves the slow motion
    // facing along its route. An index past the last node or an empty node leaves the rotation
    // alone.
    if (roadSystem && curTargetIdx < static_cast<int>(roadSystem->pathNodes.size()))
        if (SceneObject* target = roadSystem->pathNodes[static_cast<std::size_t>(curTargetIdx)]) {
            Vec3 angles = maths::eulerAngles(maths::lookRotation(target->position() - trans->position()));
            // Keeps the pitch towards the node but drops any roll.
            Quat wanted = maths::euler(angles.x, angles.y, 0), now = trans->rotation();
            // A quaternion and its negative mean the same rotation. Without the sign change, the
            // blend could take the long way round or nearly cancel out.
            if (glm::dot(now, wanted) < 0) wanted = -wanted;
            // A weighted sum has to be normalised to be a rotation again. On level ground a car 40
            // degrees off ends about 12 degrees off.
            trans->setRotation(glm::normalize(now * 0.3f + wanted * 0.7f));
        }
    RoomCalls::countMission(XGameConfigs::MissionType::TotalKnockDownCar);
}

void XCarController::explode() {
    if (car) car->showFxExplosion();
    playOneOf({"bomb1", "bomb2", "bomb3"}, 32, 65);
    if (XCarCamera::instance) XCarCamera::instance->shakeCam(Vec3(1), 0.2f);
}

// Entering Run first stops the spin and rights the body, then resetCar() puts the car back.
void XCarController::endAICrash() {
    SetState(CarState::Run);
    resetCar();
}

// Only the event depends on a real change; the rest is applied on every call. For the player's car
// each call with Step2 therefore counts another perfect nitro, so it should be made once per
// boost.
void XCarController::setNitroState(NosState st, bool force) {
    if (st != nitroState) OnNosStateChanged(st);
    nitroState = st;
    if (!isAI) playJet(static_cast<int>(st));
    switch (st) {
    case NosState::Step2:
        nitroAccelerating = true;
        setAccNitro1Active(false, force);
        setAccNitro2Active(true, force);
        if (!isAI) countFeat(DriveFeats::perfectNitroCount, DriverDisplay::TipType::PerfectNitro);
        break;
    case NosState::Step1:
        nitroAccelerating = true;
        setAccNitro2Active(false, force);
        setAccNitro1Active(true, force);
        break;
    case NosState::None:
        nitroAcc = 0;
        curMaxAcceleration = tunedAcceleration();
        if (nitroAccelerating || force) {
            // lastState is written at the end of the method, so here it still names the stage that
            // is ending, which tells drawRunFire() which flames to deal with.
            drawRunFire(true, force, lastState);
            setAccNitro1Active(false, force);
            setAccNitro2Active(false, force);
        } else
            drawRunFire(false, false, NosState::None);
        nitroAccelerating = false;
        break;
    }
    lastState = st;
}

// --- small operations

void XCarController::UpdateRigidSetting(bool interpolate, bool /*continuous*/) {
    if (!rigid) return;
    rigid->interpolate = interpolate;
    rigid->continuous = true; // whatever is asked: any car that is hit may fly fast enough to pass a wall
}

// Releases the inputs as well as the steering value. Otherwise a button held during a crash would
// go on steering or braking afterwards.
void XCarController::resetControl() {
    steerValue = 0;
    for (XCarInput* input : {inputSteerR.get(), inputSteerL.get(), inputBrake.get(), inputAutoDriveDrift.get()})
        if (input) input->release();
    steerDirection = SteerDirection::None;
}

void XCarController::initState() {
    curDriftDis = 0;
    flashing = false;
    flashTime = 0;
    safeDriveTime = 0;
    eliminated = false;
    Fx();
    Lighting();
    flashCar(false);
}

// In automatic driving the brake lights show drifts instead of braking, which is why SetState()
// calls this after storing the state.
void XCarController::Lighting() { showBrakeLights(autoDrive() ? isDrifting() : isBraking); }

void XCarController::flashCar(bool flashState) {
    // Only starting is refused in the tutorial or before the race is ready. Stopping always goes
    // through, so the meshes get their normal layer back.
    if (flashState && (GuidedDriving::forceGuiding || !DriveGates::isReady)) return;
    flashing = flashState;
    flashTime = 2;
    flashInterval = 0.15f;
    updateRenderState(!flashState);
    if (SceneObject* meshes = trans->child("CarBody/Meshes"))
        meshes->setLayerInTree(flashState ? Layers::index("Flash") : carNormalLayer);
}

// Racers and traffic snap upright at once. The player's body turns back over one real second, and
// the two flags keep repeated calls from starting a second tween while one runs or after it is
// done.
void XCarController::correctCarBody() {
    if (isAI) {
        if (carBody) carBody->setLocalRotation(Quat(1, 0, 0, 0));
        return;
    }
    if (bodyCorrected || bodyCorrecting) return;
    bodyCorrecting = true;
    if (carBody) tween::rotateLocal(carBody, Vec3(0), 1).unscaled();
    afterReal(1, &XCarController::endCorrecting);
}

void XCarController::endCorrecting() {
    if (!bodyCorrecting) return; // turned again since
    // Runs when the one-second turn is due to be over, and only then marks the body as corrected.
    balanceBody();
    bodyCorrected = true;
    bodyCorrecting = false;
}
