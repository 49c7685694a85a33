/*
 * Moves the race camera and runs the effects laid over the whole picture. Every frame starts by
 * making sure there is a car; frame() then sets field of view, lens dirt and edge blur, and
 * lateFrame() places the rig in follow() before lean() rolls it. Mode changes, crashes and
 * knock-downs swap the framing through takeSet(): the distance jumps to the new set at once, while
 * height, angle and field of view ease over. Following and blur count in unscaled time, and fade()
 * converts its times from the clock scale, because crashes slow the game down.
 */
#include "vehicle/XCarCamera.h"

#include "core/AudioPlayer.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/World.h"
#include "engine/graphics/Renderer.h"
#include "engine/motion/Tween.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/OnRenderFlare.h"
#include "vehicle/RaceCars.h"
#include "vehicle/XAICar.h"

REGISTER_COMPONENT(XCarCamera);

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

void XCarCamera::CameraSet::describe(Describe& d) {
    d.field("distance", &CameraSet::distance)
        .field("height", &CameraSet::height)
        .field("heightOffset", &CameraSet::heightOffset)
        .field("heightFollowSpeed", &CameraSet::heightFollowSpeed)
        .field("rotationFollowSpeed", &CameraSet::rotationFollowSpeed)
        .field("minimumFOV", &CameraSet::minimumFOV)
        .field("maximumFOV", &CameraSet::maximumFOV)
        .field("nitro1Distance", &CameraSet::nitro1Distance)
        .field("nitro1DisSpeed", &CameraSet::nitro1DisSpeed)
        .field("nitro2Distance", &CameraSet::nitro2Distance)
        .field("nitro2DisSpeed", &CameraSet::nitro2DisSpeed)
        .field("xDis", &CameraSet::xDis);
}

void XCarCamera::describe(Describe& d) {
    d.field("carEngine", &XCarCamera::carEngine)
        .field("cameraModeSet", &XCarCamera::cameraModeSet)
        .field("playerCrashSet", &XCarCamera::playerCrashSet)
        .field("leftAICrashSet", &XCarCamera::leftAICrashSet)
        .field("rightAICrashSet", &XCarCamera::rightAICrashSet)
        .field("frontAICrashSet", &XCarCamera::frontAICrashSet)
        .field("backAICrashSet", &XCarCamera::backAICrashSet)
        .field("curFloatingOffset", &XCarCamera::curFloatingOffset)
        .field("angleZSpeed", &XCarCamera::angleZSpeed)
        .field("completeFx", &XCarCamera::completeFx)
        .field("snowEffect", &XCarCamera::snowEffect)
        .field("blurAmount", &XCarCamera::blurAmount)
        .field("blurTime", &XCarCamera::blurTime);
}

void XCarCamera::created() {
    trans = object();
    instance = this;
    AudioPlayer::ears = object();
    if (!XGamePrefabs::instance) return;
    if (SceneObject* audio = clone(XGamePrefabs::instance->gameAudio.get(), trans)) {
        audio->setLocalPosition(Vec3(0));
        AudioPlayer::setInstance(audio->get<AudioPlayer>());
    }
}

void XCarCamera::started() {
    sceneCam = trans->get<Camera>("SceneCamera");
    speedBarCam = trans->get<Camera>("SpeedBarCamera");
    // All three start switched off. blurEdges() and fade() enable an effect when it is needed and
    // disable it once its amount is back at zero.
    for (CameraEffect* e : {static_cast<CameraEffect*>(effect<RadialBlur>()), static_cast<CameraEffect*>(effect<PhotoFilter>()),
                            static_cast<CameraEffect*>(effect<Grayscale>())})
        if (e) e->setEnabled(false);
    // Without configured sets, three default ones keep every CameraMode a valid index.
    if (cameraModeSet.empty()) cameraModeSet.resize(3);
    findCar();
    updateModeSet(StorePlayer::camMode);
    if (Bloom* bloom = effect<Bloom>()) {
        bloom->lensDirt = 0;
        bloom->setEnabled(StorePlayer::blurState);
    }
    const XGameConfigs::Match* match = PlayState::curCfgMatch;
    bool rain = match && match->rainEffect;
    // All flares are switched off first, so that at most the one named by the match stays lit.
    // With rain or no matching flare curRenderFlare stays empty, updateLensDirt() returns early
    // and the lens dirt keeps the zero set above.
    if (SceneObject* flares = trans->child("LensFlaresFixed")) {
        for (SceneObject* flare : flares->children()) flare->setActive(false);
        SceneObject* flare = match && !match->newShowSceneName.empty() ? flares->child(match->newShowSceneName) : nullptr;
        flares->setActive(flare && !rain);
        if (flare && !rain) {
            flare->setActive(true);
            curRenderFlare = flare->get<OnRenderFlare>();
        }
    }
    rainFx = sceneCam ? sceneCam->object()->child("RainInner") : nullptr;
    if (rainFx) rainFx->setActive(rain);
}

// Called every frame because the player's car may appear later than the camera. Once carRigid is
// set the inner block is skipped, which keeps the nitro handler from being subscribed again for
// the same car.
bool XCarCamera::findCar() {
    if (!carEngine && RaceCars::current) carEngine = RaceCars::current->playerCarEngine;
    if (!carEngine) return false;
    if (!carRigid) {
        carRigid = carEngine->object()->get<RigidBody>();
        carEngine->OnNosStateChanged.add(this, &XCarCamera::OnNosStateChanged);
    }
    return carRigid;
}

// --- framings

void XCarCamera::takeSet(const CameraSet& set) {
    curSet = set;
    curMaxFOV = set.maximumFOV;
    curDis = set.distance;
}

// A mode beyond the end of cameraModeSet changes curMode but leaves the framing as it is. The int
// overload turns 1 into Mode2 and any other number into Mode1, so a stored mode can't select
// Mode3.
void XCarCamera::updateModeSet(CameraMode mode) {
    curMode = mode;
    if (static_cast<std::size_t>(mode) < cameraModeSet.size()) takeSet(cameraModeSet[static_cast<std::size_t>(mode)]);
}

void XCarCamera::changeCamMode() {
    updateModeSet(curMode == CameraMode::Mode1 ? CameraMode::Mode2 : CameraMode::Mode1);
    StorePlayer::updateCamMode(static_cast<int>(curMode));
}

// Needs a non-empty list, which both callers check first. The upper bound of the range is
// exclusive, so the result is always a valid index.
static const XCarCamera::CameraSet& anyOf(const std::vector<XCarCamera::CameraSet>& sets) {
    return sets[static_cast<std::size_t>(rng::range(0, static_cast<int>(sets.size())))];
}

// Mode1 is set even when there is no set to take, because Mode3 would keep follow() from looking
// at the car. curXDis only counts while the car is in PlayerDestroyAI.
void XCarCamera::destroyAIStart(const std::vector<CameraSet>& camSets) {
    curMode = CameraMode::Mode1;
    if (camSets.empty()) return;
    takeSet(anyOf(camSets));
    curXDis = curSet.xDis;
}

void XCarCamera::destroyAIOver() { updateModeSet(StorePlayer::camMode); }

// --- following

void XCarCamera::frame() {
    if (!findCar() || !DriveGates::isReady || !sceneCam) return;
    curMaxFOV = curSet.maximumFOV;
    // The factor 0.02 reaches 1 at 50 m/s. With a range of 50 to 55 degrees, 25 m/s gives 0.5 and
    // so 52.5 degrees, which smoothDamp then approaches over roughly 0.3 s.
    float wanted = maths::lerp(curSet.minimumFOV, curSet.maximumFOV, carEngine->currentSpeed * 0.02f);
    sceneCam->fieldOfView = maths::smoothDamp(sceneCam->fieldOfView, wanted, curFovVelocity, 0.3f, Clock::unscaledDelta());
    if (speedBarCam) speedBarCam->fieldOfView = sceneCam->fieldOfView;
    updateLensDirt();
    blurEdges();
}

void XCarCamera::updateLensDirt() {
    Bloom* bloom = effect<Bloom>();
    if (!curRenderFlare || !bloom || !StorePlayer::blurState) return;
    float angle = maths::angle(trans->forward(), curRenderFlare->object()->position() - trans->position());
    const OnRenderFlare& flare = *curRenderFlare;
    // Looking straight at the flare gives maxBloom, falling in a line with the angle. With a
    // maxAngle of 40, an angle of 10 leaves 0.75 of maxBloom; beyond 40 the fixed minBloom
    // applies.
    bloom->lensDirt = angle > flare.maxAngle ? flare.minBloom : (1 - angle / flare.maxAngle) * flare.maxBloom;
    if (std::abs(lastBloomValue - bloom->lensDirt) > 0.05f) lastBloomValue = bloom->lensDirt;
}

void XCarCamera::lateFrame() {
    if (!findCar() || !DriveGates::isReady) return;
    float real = Clock::unscaledDelta();
    bool guided = GuidedDriving::forceGuiding || DriveGates::gamePaused;
    // In the tutorial or a pause, very short frames count as 0.03 s: a delta of 0.004 becomes
    // 0.03, while 0.016 stays as it is. Only the easing of angle, height and distance uses this
    // step; drift offsets and roll use the real delta.
    follow(guided && real < 0.01f ? 0.03f : real);
    lean(real);
    if (!Renderer::current()) return; // nobody looks
    // Runs after follow(), since the test needs the rig's final position for this frame.
    for (XAICar* other : XAICar::all)
        if (other->carEngine && other->carEngine != carEngine) other->carEngine->hideWhileInside(trans->position());
}

void XCarCamera::follow(float step) {
    const float real = Clock::unscaledDelta();
    const SceneObject* car = carEngine->trans;
    const Vec3 carPosition = car->position();
    const bool drifting = carEngine->isDrifting(), automatic = carEngine->car && carEngine->car->autoDrive;
    const float nextSinA = carEngine->car ? carEngine->car->nextSinA : 0;

    rotationFollowSpeedRatio = maths::lerp(rotationFollowSpeedRatio, 1, real);
    Vec3 velocity = carRigid->velocity();
    velocity.y = 0;
    // The car's own heading is the fallback while drifting, reversing or moving at 2 m/s or less
    // (squared speed 4). Otherwise the direction of travel counts. In reverse that direction
    // points backwards and would swing the rig to the front of the car.
    wantedRotationAngleY = car->euler().y;
    if (drifting) {
        if (automatic) rotationFollowSpeedRatio = maths::lerp(rotationFollowSpeedRatio, 1.35f, 5 * real);
    } else if (carEngine->state != CarState::Reverse && glm::dot(velocity, velocity) > 4)
        wantedRotationAngleY = maths::eulerAngles(maths::lookRotation(velocity)).y;
    // Beside a knocked-down racer the rig looks askance: following from that angle would whirl it round the car.
    const float from = carEngine->state == CarState::PlayerDestroyAI ? currentRotationAngle : trans->euler().y;
    // Each frame closes a share of the remaining angle. With a follow speed of 2.5, a step of 0.02
    // and a ratio of 1 the share is 0.05, so a rig 20 degrees off turns by 1 degree. lerpAngle
    // takes the short way across 360.
    currentRotationAngle =
        maths::lerpAngle(from, wantedRotationAngleY, curSet.rotationFollowSpeed * step * rotationFollowSpeedRatio);
    currentHeight = maths::lerp(trans->position().y, carPosition.y + curSet.height, curSet.heightFollowSpeed * step);
    if (!GuidedDriving::forceGuiding && !DriveGates::gamePaused) currentHeight += curFloatingOffset;

    NosState nitro = carEngine->nitroState;
    float distance = nitro == NosState::Step2   ? curSet.nitro2Distance
                     : nitro == NosState::Step1 ? curSet.nitro1Distance
                                                : curSet.distance;
    // Eases from the current distance, so nitro pulls the rig back gradually: from 6 towards 7 at
    // speed 5, a step of 0.02 gives 6.1. Without nitro the return uses the speed of the first
    // stage.
    curDis = maths::lerp(curDis, distance, (nitro == NosState::Step2 ? curSet.nitro2DisSpeed : curSet.nitro1DisSpeed) * step);

    Quat heading = maths::euler(0, currentRotationAngle, 0);
    Vec3 place = carPosition - heading * kForward * curDis;
    if (carEngine->state == CarState::PlayerDestroyAI)
        place -= heading * kRight * curXDis;
    else {
        // The offset fades towards zero every frame and a drift overwrites it below, so it dies
        // away by itself once the drift ends.
        driftDeltaPos = maths::slerp(driftDeltaPos, Vec3(0), 5 * real);
        if (drifting && automatic) {
            // Angles under 5 degrees shrink the offset in proportion: 4 degrees gives 0.8 and so 4
            // m instead of 5. When the next node is almost straight ahead nothing is assigned, and
            // the earlier offset keeps fading.
            driftDeltaRatio = std::min(carEngine->car->nextTargetAngle / 5, 1.0f);
            if (std::abs(nextSinA) > 0.05f) driftDeltaPos = car->right() * ((nextSinA > 0 ? 5.0f : -5.0f) * driftDeltaRatio);
        } else if (drifting)
            driftDeltaPos = car->right() * (carEngine->driftDirection == XCarController::SteerDirection::Left ? -2.0f : 2.0f);
        curDriftDeltaPos = maths::slerp(curDriftDeltaPos, driftDeltaPos, 1.5f * real);
        // One frame applies only the fraction `real` of the offset, about 0.08 m of 4 m at 0.02 s.
        // lookAt() below then turns the rig towards the car, and the next frame starts from that
        // yaw, so the shift builds up during a drift. The height of this result is dropped in
        // favour of currentHeight.
        place = maths::slerp(place, place + curDriftDeltaPos, real);
    }
    trans->setPosition({place.x, currentHeight, place.z});

    // This mode keeps a fixed pitch and the smoothed yaw instead of aiming at the car.
    if (curMode == CameraMode::Mode3) {
        trans->setEuler({9.5f, currentRotationAngle, curAngleZ});
        return;
    }
    trans->lookAt(carPosition + kUp * curSet.heightOffset);
    if (carEngine->state == CarState::PlayerCrash) return;
    Vec3 angles = trans->euler();
    trans->setEuler({angles.x, angles.y, curAngleZ});
}

// Must follow follow(), whose rotation it reads and writes back with the new roll. In an automatic
// drift the target is 8 degrees, negative for a node to the right, otherwise level. With a speed
// of 0.5 and 0.02 s, 1 percent of the gap closes per frame.
void XCarCamera::lean(float realDelta) {
    newAngleZ = 0;
    angleVector = trans->localEuler();
    if (carEngine->isDrifting()) {
        angleVector = trans->euler();
        float nextSinA = carEngine->car ? carEngine->car->nextSinA : 0;
        if (carEngine->car && carEngine->car->autoDrive && std::abs(nextSinA) > 0.05f) newAngleZ = nextSinA > 0 ? -8.0f : 8.0f;
    }
    curAngleZ = maths::lerp(curAngleZ, newAngleZ, realDelta * angleZSpeed);
    trans->setEuler({angleVector.x, angleVector.y, curAngleZ});
}

void XCarCamera::resetCamera(Vec3 localPos, Vec3 localAngle) {
    if (!sceneCam) return;
    sceneCam->object()->setLocalPosition(localPos);
    sceneCam->object()->setLocalEuler(localAngle);
}

// Sets the smoothed values directly to their resting state. Left alone, they would make the rig
// glide over from the place where the car was before.
void XCarCamera::standBehind() {
    if (!carEngine) return;
    const SceneObject* car = carEngine->trans;
    driftDeltaPos = curDriftDeltaPos = Vec3(0);
    curAngleZ = 0;
    curDis = curSet.distance;
    currentRotationAngle = car->euler().y;
    trans->setPosition(car->position() - maths::euler(0, currentRotationAngle, 0) * kForward * curDis + kUp * curSet.height);
    trans->lookAt(car->position() + kUp * curSet.heightOffset);
}

// Shakes the camera inside the rig, because follow() rewrites the rig's own position every frame.
// Going back to zero first stops an interrupted shake from leaving a lasting shift, and unscaled
// time keeps the shake short in slow motion.
void XCarCamera::shakeCam(Vec3 shakePos, float shakeTime) {
    if (!sceneCam) return;
    SceneObject* camera = sceneCam->object();
    tween::kill(camera);
    camera->setLocalPosition(Vec3(0));
    tween::shake(camera, shakeTime, shakePos).unscaled();
}

// --- effects over the screen

void XCarCamera::fade(CameraEffect* effect, float from, float perSecond, float seconds, float end) {
    // An earlier fade of the same effect must end here, or its timer would later force its own end
    // value or switch the effect off.
    tween::kill(effect);
    effect->setEnabled(true);
    effect->amount = from;
    // Counted in scaled time as of now; what a frame adds follows the scale of that frame.
    tween::timer(effect, seconds * Clock::scale(), [effect, end] {
        effect->amount = end;
        if (end == 0) effect->setEnabled(false);
    }).onStep([effect, perSecond] {
        // Guards the division while time stands still. The clamp lets an amount that arrives early
        // wait at 0 or 1 until the timer ends.
        if (Clock::scale() > 0)
            effect->amount = maths::clamp01(effect->amount + perSecond * Clock::unscaledDelta() / Clock::scale());
    });
}

void XCarCamera::playerCrashStart() {
    Grayscale* gray = effect<Grayscale>();
    if (!gray) return;
    fade(gray, 0, 0.5f, 2, 1);
    if (playerCrashSet.empty()) return;
    curMode = CameraMode::Mode1;
    takeSet(anyOf(playerCrashSet));
}

void XCarCamera::playerCrashOver() {
    Grayscale* gray = effect<Grayscale>();
    if (!gray) return;
    fade(gray, 1, -1, 1, 0);
    updateModeSet(StorePlayer::camMode);
}

void XCarCamera::stopPhotoFilter() {
    PhotoFilter* filter = effect<PhotoFilter>();
    if (!filter) return;
    tween::kill(filter);
    filter->setEnabled(false);
}

// Uses the argument, not carEngine->nitroState, which still holds the old stage while this event
// is sent.
void XCarCamera::OnNosStateChanged(NosState st) {
    if (st != NosState::None && DriveGates::isReady && !DriveGates::levelComplete) // a kick in the back
        shakeCam({0.05f, 0.05f, st == NosState::Step2 ? 0.3f : 0.2f}, 0.4f);
}

// Nitro blurs the edges of the picture.
void XCarCamera::blurEdges() {
    RadialBlur* blur = effect<RadialBlur>();
    if (!blur) return;
    const bool sharp = !StorePlayer::blurState || carEngine->isCrashed(); // as slow motion shall be, under nitro too
    const float wanted = sharp || carEngine->nitroState == NosState::None ? 0 : blurAmount;
    // The largest change for one frame. With 0.2 over 0.5 s, a frame of 0.02 s moves the amount by
    // 0.008, so full blur takes 25 frames either way.
    const float step = blurAmount / blurTime * Clock::unscaledDelta();
    // A disabled effect counts as zero, whatever amount was left in it, so the blur always grows
    // from a sharp picture.
    blur->amount = blur->isEnabled() ? blur->amount : 0;
    blur->amount += maths::clamp(wanted - blur->amount, -step, step);
    blur->setEnabled(blur->amount > 0);
}

void XCarCamera::updateBloomState(bool state) {
    if (SceneObject* flares = trans->child("LensFlaresFixed")) flares->setActive(state);
    if (Bloom* bloom = effect<Bloom>()) bloom->setEnabled(state);
}

void XCarCamera::showCompleteFx() {
    std::vector<SceneObject*> effects(completeFx.begin(), completeFx.end());
    if (DriverDisplay::current) DriverDisplay::current->showCompleteFx(effects);
}

// Spare: nothing in the game calls these.

void XCarCamera::startPhotoFilter(float seconds) {
    if (PhotoFilter* filter = effect<PhotoFilter>()) fade(filter, 0, 1 / seconds, seconds, 1);
}

// Starts from the present amount at the rate of a full fade. At normal speed, 0.4 with 2 seconds
// reaches zero after 0.8 s, and the filter is switched off when the 2 seconds are over. seconds
// must not be zero.
void XCarCamera::endPhotoFilter(float seconds) {
    if (PhotoFilter* filter = effect<PhotoFilter>()) fade(filter, filter->amount, -1 / seconds, seconds, 0);
}

void XCarCamera::updateSpeedBarCam(bool show) {
    if (speedBarCam) speedBarCam->object()->setActive(show);
}

void XCarCamera::playSnowManEffect() {
    if (instance && instance->snowEffect) instance->snowEffect->play();
}

SceneObject* XCarCamera::GetSceneReflectionProbe() const { return sceneCam ? sceneCam->object()->child("Reflection") : nullptr; }
