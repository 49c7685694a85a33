// What the player's car does when it touches something.

#include "core/AudioPlayer.h"
#include "core/MsgFacade.h"
#include "core/config/XGamePrefabs.h"
#include "core/services/Analytics.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"

using CarState = XCarController::CarState;

static constexpr float kCrashSpeedKPH = 180; // from here on things break
static constexpr float kRubbing = 24; // m/s² that a barrier takes from a fast car while they touch, more than an engine gives

static Task destroyLater(Ref<SceneObject> effect) {
    co_await realSeconds(2);
    destroy(effect);
}

// A null `original` means no effect, so callers can pass a prefab field without testing it.
static void addShortEffect(Component* owner, SceneObject* original, Vec3 point, Vec3 velocity) {
    SceneObject* effect = original ? clone(original, owner->object()) : nullptr;
    if (!effect) return;
    effect->setPosition(point);
    effect->setForward(maths::normalized(velocity));
    owner->run(destroyLater(effect));
}

static constexpr float kHard = 15; // m/s: glass breaks

// Metres per second at which the two ran into each other.
static float impact(const Contact& contact) {
    // Only the speed along the normal counts: sliding past a wall at 50 m/s while closing in at 4
    // m/s gives 4. The contact must have at least one point.
    return std::abs(glm::dot(contact.relativeVelocity, contact.points.front().normal));
}

// The harder the hit, the harder and longer the camera is thrown about.
static void kickCamera(const Contact& contact) {
    // A hit of 10 m/s shakes by 0.2 for 0.3 s; from 25 m/s the strength stays at 0.5, and above 15
    // m/s it lasts 0.5 s. At 3 m/s or less the camera keeps still.
    const float hard = impact(contact);
    if (XCarCamera::instance && hard > 3)
        XCarCamera::instance->shakeCam(Vec3(std::min(hard * 0.02f, 0.5f)), hard > kHard ? 0.5f : 0.3f);
}

bool XPlayerCar::isOutOfAction() const {
    return !isEnabled() || (carEngine->isCrashed() && carEngine->state != CarState::AICrash);
}

// The sound plays on every call, but wear is no longer added once the level is complete.
void XPlayerCar::countWear() {
    if (carEngine->impactSound) carEngine->impactSound->play();
    if (!DriveGates::levelComplete) DriveFeats::reduceMaintainNum += 0.1f;
}

void XPlayerCar::contactBegin(const Contact& contact) {
    if (isOutOfAction()) {
        hittedCar = hittedRoadSide = false;
        return;
    }
    // The handlers and `impact` read the first point without a test, so a contact without points
    // must stop here.
    if (contact.points.empty()) return;
    bool crashed = false;
    // The handlers leave their result in `hittedCar` and `hittedRoadSide`, from which the code
    // after the switch decides on effects and voice.
    switch (classify(contact)) {
    case Other::Barrier:
        hitBarrier(contact, crashed);
        break;
    case Other::Car:
        hitCar(contact);
        break;
    case Other::Road:
        clearBarrierSide();
        // Wheels touch the road below the centre of mass, which needs no reaction. Only a point
        // above it clears the hit flags and can end a drift that has flown for 1 or more.
        if (!carEngine->COM || contact.points.front().point.y <= carEngine->COM->position().y) break;
        hittedCar = hittedRoadSide = false;
        if (carEngine->state == CarState::Drift && carEngine->curFlyTime >= 1) {
            carEngine->SetState(CarState::DriftOver);
            trans->setForward(carEngine->runningForward);
        }
        break;
    case Other::Else:
        clearBarrierSide();
        break;
    }
    if (crashed) return;
    if (const XGamePrefabs* effects = XGamePrefabs::instance; hittedCar && !GuidedDriving::forceGuiding && effects)
        addShortEffect(this, impact(contact) > kHard ? effects->fxCrashAI : effects->fxImpactCar, contact.points.front().point,
                       contact.relativeVelocity);
    // The flag stays set until `allowVoice` clears it 5 seconds later, so a series of knocks
    // brings one remark and not one for each.
    if ((!hittedCar && !hittedRoadSide) || carEngine->collisionVoicePlayed) return;
    carEngine->collisionVoicePlayed = true;
    run(allowVoice());
    int r = rng::range(0, 100);
    AudioPlayer::play(r < 33 ? "voice_no_good" : r < 66 ? "voice_uoh" : "voice_oh_man");
}

Task XPlayerCar::allowVoice() {
    co_await seconds(5);
    carEngine->collisionVoicePlayed = false;
}

void XPlayerCar::hitBarrier(const Contact& contact, bool& crashed) {
    ++trackEventCollisionRoadSideCount;
    if (!StorePlayer::hasInnerGameForceGuide) AnalyticsState::TrackEvent_Career_Action("crash_roadside");
    // `physicsStep` runs this timer, so repeated scrapes cost one unit at most every 3 seconds of
    // driving, and a hit within the first 3 seconds costs none.
    if (reduceCarHpTimer > 3) {
        reduceCarHpTimer = 0;
        MsgFacade::sendMsg(MsgType::UpdateCarMaintainNum, 1.0f);
    }
    noteBarrierSide(contact);
    hittedRoadSide = true;
    carEngine->safeDriveTime = 0;
    // Lifts the locks that `bump` may have set; with its height frozen the car could not be thrown
    // up by the crash below.
    rigid->constraints = RigidBody::FreezeNone;
    kickCamera(contact);
    // Tested before the wear, the drift and the sparks, which belong to a scrape that the car
    // drives on from.
    crashed = checkCrash(wallTangent(contact));
    if (crashed) return;
    countWear();
    runOrEndDrift(false);
    fixLocalEulerAngleXZ();
    showFxCollisionRoadSide(contact.points.front().point, maths::normalized(contact.relativeVelocity), true);
}

bool XPlayerCar::checkCrash(Vec3 forward) {
    if (carEngine->currentSpeedKPH <= kCrashSpeedKPH || carEngine->isOutOfControl()) return false;
    float degrees = maths::angle(forward, carBody ? carBody->forward() : trans->forward());
    // Near 90 degrees the car runs straight into the barrier; at 45 it only scrapes along. The
    // range is symmetrical, so it doesn't matter which way the tangent points: 85 degrees becomes
    // 95, and both crash.
    if (degrees <= 80 || degrees >= 100) return false;
    hittedCar = hittedRoadSide = false;
    carEngine->SetState(CarState::PlayerCrash);
    // Pushing from two metres underneath throws the car upwards.
    rigid->addExplosionForce(20000, trans->position() - kUp * 2.0f, 5, 1);
    return true;
}

void XPlayerCar::crashSparks(const Contact& contact) {
    if (!XGamePrefabs::instance) return;
    for (std::size_t i = 0; i < std::min<std::size_t>(contact.points.size(), 5); ++i)
        addShortEffect(this, XGamePrefabs::instance->fxCrashAI, contact.points.front().point, contact.relativeVelocity);
}

void XPlayerCar::hitCar(const Contact& contact) {
    clearBarrierSide();
    kickCamera(contact);
    auto* other = contact.object ? contact.object->get<XAICar>() : nullptr;
    // A hard hit also needs an AI car that isn't crashing already. The tests for null in here
    // protect the uses of `other` below, and everything else ends as a plain bump.
    bool hard = carEngine->currentSpeedKPH > kCrashSpeedKPH && !carEngine->flashing && other && other->carEngine &&
                other->carEngine->state != CarState::AICrash;
    if (!hard) return bump(contact, 1);
    // Racers are knocked down; cars marked `obstacleAI` never are.
    if (!other->obstacleAI) return knockDown(contact, other);
    const SceneObject *own = carBody ? carBody.get() : trans, *theirs = other->carBody ? other->carBody.get() : other->trans;
    // Hitting such a car from behind, say with headings 20 degrees apart, halves the bump speed;
    // at 170 degrees apart the player crashes.
    if (maths::angle(own->forward(), theirs->forward()) < 90) return bump(contact, 0.5f);
    carEngine->SetState(CarState::PlayerCrash); // head-on: the bonnet goes up
    rigid->addExplosionForce(20000, contact.points.front().point - kUp, 5, 1);
    crashSparks(contact);
}

void XPlayerCar::bump(const Contact& contact, float strength) {
    hittedCar = true;
    // Keeps the hit from lifting or spinning the car until `contactEnd` or a barrier frees it.
    rigid->constraints = RigidBody::FreezePositionY | RigidBody::FreezeRotationY;
    rigid->setVelocity(bumpVelocity(contact.object, carBody ? carBody.get() : trans) * strength);
    // The engine keeps its own speed, which has to follow the velocity just set.
    carEngine->currentSpeed = glm::length(rigid->velocity());
    if (carEngine->isDrifting()) {
        carEngine->SetState(CarState::DriftOver);
        trans->setForward(carEngine->runningForward);
    } else
        carEngine->SetState(CarState::Run);
    carEngine->safeDriveTime = 0;
    countWear();
}

void XPlayerCar::knockDown(const Contact& contact, XCar* other) {
    const SceneObject* body = carBody ? carBody.get() : trans;
    Vec3 away = other->trans->position() - body->position();
    // A car at 30 degrees gets the front shot and one at 150 the back shot; between 45 and 135 the
    // side decides.
    float bearing = maths::angle(body->forward(), away);
    if (XCarCamera* camera = XCarCamera::instance)
        camera->destroyAIStart(bearing < 45                        ? camera->frontAICrashSet
                               : bearing > 135                     ? camera->backAICrashSet
                               : glm::dot(body->right(), away) > 0 ? camera->leftAICrashSet
                                                                   : camera->rightAICrashSet);
    run(takeDown(other, contact.points.front().point));
    if (DrivingGuide::current) DrivingGuide::current->knockedDown();
    crashSparks(contact);
}

Task XPlayerCar::takeDown(Ref<XCar> other, Vec3 point) {
    // Taken before the wait, from the speed at the hit. At 200 km/h the extra of 2000 is raised to
    // 10000, giving 30000; at 300 km/h it is 12000, giving 32000; from 480 km/h it stays at 50000.
    float force = 20000 + maths::clamp((carEngine->currentSpeedKPH - kCrashSpeedKPH) * 100, 10000.0f, 30000.0f);
    // The racer drives on until then: the push comes from where it was hit. From lower on the body it would not reach the car.
    Vec3 place = other->trans->toLocal(point);
    // A hit at (1.2, 0.3, 0.5) becomes (0.8, 0.8, 0.5).
    place = {maths::clamp(place.x, -0.8f, 0.8f), std::max(place.y, 0.8f), maths::clamp(place.z, -1.8f, 1.8f)};
    co_await realSeconds(0.02f);
    carEngine->SetState(CarState::PlayerDestroyAI);
    // The other car may have gone during the wait, so it is tested again; the player's own state
    // has changed by then in either case.
    if (!other || !other->carEngine) co_return;
    other->carEngine->SetState(CarState::AICrash);
    other->rigid->addExplosionForce(force, other->trans->toWorld(place) - kUp, 1, 1);
}

void XPlayerCar::contactStay(const Contact& contact) {
    if (isOutOfAction()) {
        hittedCar = hittedRoadSide = false;
        return;
    }
    if (contact.points.empty()) return;
    Other other = classify(contact);
    if (other == Other::Barrier) {
        noteBarrierSide(contact);
        hittedRoadSide = true;
        carEngine->safeDriveTime = 0;
        fixLocalEulerAngleXZ();
        runOrEndDrift(false);
        checkStayHitRoadSide(glm::dot(contact.relativeVelocity, contact.relativeVelocity));
        // Dividing by the speed makes the loss the same at any pace: at 40 m/s and a step of 0.02
        // s the term is 0.012, which takes 0.48 m/s, or 24 m/s². The limit of 75 km/h also keeps
        // the divisor well away from 0.
        if (carEngine->currentSpeedKPH > 75)
            rigid->setVelocity(rigid->velocity() * (0.999f - kRubbing * Clock::kStep / carEngine->currentSpeed));
    } else if (other == Other::Car) {
        hittedCar = true;
        if (!countCarContact()) {
            carEngine->safeDriveTime = 0;
            Vec3 velocity = partFrom(contact.object);
            // Keeps the car's own vertical speed, so that parting the two neither lifts nor drops
            // it.
            velocity.y = rigid->velocity().y;
            rigid->setVelocity(velocity);
            carEngine->currentSpeed = glm::length(velocity);
        }
        clearBarrierSide();
    }
}

void XPlayerCar::contactEnd(const Contact& contact) {
    Other other = classify(contact);
    bool isObstacle = other == Other::Barrier || other == Other::Car;
    if (isObstacle) rigid->constraints = RigidBody::FreezeNone; // in every state: a wreck must not keep its height
    // Cleared whichever contact ends; if another one still lasts, `contactStay` sets its flag
    // again.
    hittedCar = hittedRoadSide = false;
    if (isOutOfAction()) return hideFxCollisionRoadSide();
    clearBarrierSide();
    if (!isObstacle) return;
    hideFxCollisionRoadSide();
    leaveContact();
}
