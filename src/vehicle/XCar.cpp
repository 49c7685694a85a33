/*
 * Holds what drivers of a car have in common: finding its parts, moving along the path, answering
 * contacts and showing effects. bindCar must run first, as nearly everything else goes through the
 * object, body and engine it looks up. Contact handlers sort a touch with classify and then pick a
 * new velocity or heading. The counters of long touches and the time of the last one outlive a
 * single contact, so that a car which bounces or sticks is noticed and reset.
 */
#include "vehicle/XCar.h"

#include <algorithm>

#include "core/config/XGamePrefabs.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Layers.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XCarController.h"

using CarState = XCarController::CarState;

void XCar::describe(Describe& d) {
    d.field("HIT_CAR_FIX_FORCE", &XCar::HIT_CAR_FIX_FORCE)
        .field("steerInput", &XCar::steerInput)
        .field("brakeInput", &XCar::brakeInput)
        .field("pathNodeDetectDistance", &XCar::pathNodeDetectDistance)
        .field("obstacleAI", &XCar::obstacleAI)
        .field("clockwise", &XCar::clockwise)
        .field("topSpeedKPH", &XCar::topSpeedKPH)
        .field("maxAcc", &XCar::maxAcc)
        .field("maxSteerAngle", &XCar::maxSteerAngle)
        .field("activeDis", &XCar::activeDis);
}

void XCar::bindCar() {
    trans = object();
    rigid = trans->get<RigidBody>();
    carEngine = trans->get<XCarController>();
    // Links back, so that the engine knows its driver; the last driver to bind wins.
    if (carEngine) carEngine->car = this;
    carBody = trans->child("CarBody");
}

bool XCar::mayDrive() const { return DriveGates::isReady && !DriveGates::gamePaused; }

// Moves on once the target is nearer than pathNodeDetectDistance, compared in squares, and tells
// whether it did. The node reached is reported to the engine before the index changes. Traffic
// wraps round by count: from 0 against the clock with 50 nodes, (0 + 49) % 50 = 49.
bool XCar::advanceTarget() {
    int passed = carEngine->curTargetIdx;
    Vec3 away = roadSystem->nodePosition(passed) - trans->position();
    if (glm::dot(away, away) >= pathNodeDetectDistance * pathNodeDetectDistance) return false;
    carEngine->addDetectedPoint(passed);
    int count = static_cast<int>(roadSystem->pathNodes.size());
    carEngine->curTargetIdx = !obstacleAI ? roadSystem->GetNextIndex(passed) : (passed + (clockwise ? 1 : count - 1)) % count;
    return true;
}

// --- contacts

XCar::Other XCar::classify(const Contact& contact) const {
    if (!contact.object) return Other::Car; // only cars vanish while they are touched
    // The tag goes before the layers, so a barrier is one whatever layer it lies on.
    if (contact.object->tag == "RoadSide") return Other::Barrier;
    if (contact.object->layer() == carEngine->carNormalLayer) return Other::Car;
    return contact.object->layer() == carEngine->roadLayer ? Other::Road : Other::Else;
}

// Needs at least one contact point. The sign of the flat cross product tells the side: heading (0,
// 0, 1) with the touch 1 m to the right, away.x is -1 and the result 1, hence right.
void XCar::noteBarrierSide(const Contact& contact) {
    Vec3 forward = trans->forward(), away = trans->position() + forward - contact.points.front().point;
    bool left = forward.x * away.z - forward.z * away.x < 0;
    carEngine->hitLeftRoadSide = left;
    carEngine->hitRightRoadSide = !left;
}

void XCar::clearBarrierSide() { carEngine->hitLeftRoadSide = carEngine->hitRightRoadSide = false; }

// Gives the wall's horizontal direction, or zero if no face is steep enough, which callers must
// check. The side must have been noted before. It flips the normal so that both sides agree: (1,
// 0, 0) on the left and (-1, 0, 0) on the right both give (0, 0, 1).
Vec3 XCar::wallTangent(const Contact& contact) const {
    // Lorries and cars in the air also touch its top, which tells nothing of its direction.
    const auto face = std::ranges::find_if(contact.points, [](const ContactPoint& p) { return std::abs(p.normal.y) < 0.7f; });
    if (face == contact.points.end()) return Vec3(0);
    const Vec3 normal = -face->normal;
    return maths::normalized(glm::cross(carEngine->hitLeftRoadSide ? -normal : normal, kUp));
}

// Pushes the car away from the quarter where the other one is, as seen along the given axes. With
// a force of 1, a car ahead on the right costs 2 m/s forward and adds 2 to the left; one behind on
// the right adds 2 to the left and 0.5 forward.
Vec3 XCar::bumpVelocity(SceneObject* other, const SceneObject* axes) {
    if (static_cast<float>(Clock::realTime()) - lastHitSideExitTime < 0.2f) return partFrom(other); // still the same touch
    Vec3 away = other ? other->position() - trans->position() : Vec3(0);
    Vec3 forward = trans->forward(), right = trans->right(), velocity = carEngine->runningForward * carEngine->currentSpeed;
    bool ahead = glm::dot(axes->forward(), away) > 0, toTheRight = glm::dot(axes->right(), away) > 0;
    float force = HIT_CAR_FIX_FORCE;
    if (ahead) return velocity - 2 * force * (toTheRight ? forward + right : forward - right);
    return toTheRight ? velocity - force * (2.0f * right - 0.5f * forward) : velocity + force * (2.0f * right + 0.5f * forward);
}

// The same shove step after step would stop both cars: while they touch they only move apart, and who pushes from behind slows
// down to less than the other's speed.
Vec3 XCar::partFrom(SceneObject* other) {
    if (!other) return carEngine->runningForward * carEngine->currentSpeed;
    const Vec3 away = other->position() - trans->position(), forward = trans->forward(), right = trans->right();
    const float aside = glm::dot(right, away), before = glm::dot(forward, away), force = HIT_CAR_FIX_FORCE;
    trans->setPosition(trans->position() - right * ((aside > 0 ? 2 : -2) * force * Clock::kStep)); // the driver heads straight on
    float speed = carEngine->currentSpeed;
    // Only for a car mainly ahead. At 30 m/s behind one at 25 with a force of 2, the first step
    // takes off min(7, 4) = 4, the next 3, and at 23 it takes off nothing more.
    if (const auto* theirs = other->get<RigidBody>(); theirs && before > 1.5f * std::abs(aside))
        speed -= maths::clamp(speed - glm::dot(theirs->velocity(), forward) + force, 0.0f, 2 * force);
    return carEngine->runningForward * std::max(speed, 0.0f);
}

// Lets 30 steps of touching pass. The next one starts the blinking, and true tells the caller to
// leave the velocity alone.
bool XCar::countCarContact() {
    if (++stayHitCount <= 30) return false;
    if (blinkOut_.isRunning()) return true;
    carEngine->flashCar(true);
    blinkOut_ = run(blinkOut());
    return true;
}

Task XCar::blinkOut() {
    co_await seconds(1);
    carEngine->resetCar();
}

// A drift goes over into its end phase instead of breaking off. The flag says whether an end phase
// already under way may go on; without it the car simply runs.
void XCar::runOrEndDrift(bool fromDriftOverToo) {
    bool drifting = carEngine->state == CarState::Drift || (fromDriftOverToo && carEngine->state == CarState::DriftOver);
    carEngine->SetState(drifting ? CarState::DriftOver : CarState::Run);
}

void XCar::leaveContact() {
    if (!carEngine->isDrifting()) carEngine->SetState(CarState::Run);
    float now = static_cast<float>(Clock::realTime());
    // Counts are dropped only if the last touch ended more than 0.2 s ago, so a car that jitters
    // against another still adds up. The time must be stored after this comparison.
    if (now - lastHitSideExitTime > 0.2f) stayHitCount = carEngine->stayHitRoadSideCount = 0;
    lastHitSideExitTime = now;
}

void XCar::checkStayHitRoadSide(float relativeSqrMagnitude) {
    // Squared speed: from about 8.7 m/s on the car is scraping along, not stuck. Thirty slower
    // steps without a faster one between them reset it.
    if (relativeSqrMagnitude >= 75) {
        carEngine->stayHitRoadSideCount = 0;
        return;
    }
    if (carEngine->nitroAccelerating) carEngine->setNitroState(XCarController::NosState::None, false);
    if (++carEngine->stayHitRoadSideCount < 30) return;
    carEngine->stayHitRoadSideCount = 0;
    carEngine->resetCar();
}

static float levelled(float degrees, float above, float below) {
    // Brings 0..360 to a signed angle first: 350 counts as -10.
    float off = maths::deltaAngle(0, degrees);
    return off > 2 ? above : off < -2 ? below : degrees;
}

void XCar::fixLocalEulerAngleXZ() {
    Vec3 angles = trans->localEuler();
    // Pitch beyond 2 degrees is set to 1 degree on the other side, roll is held at 2 on its own
    // side: 350 becomes 1 for pitch and -2 for roll.
    Vec3 fixed(levelled(angles.x, -1, 1), angles.y, levelled(angles.z, 2, -2));
    if (fixed != angles) trans->setLocalEuler(fixed);
}

void XCar::hitRoadSideRotate(float forwardAngle, Vec3 forwardAxis, float rotateRate) {
    // Turns the shorter way to the wall's line, whichever way that runs: 20 degrees stay 20, while
    // 170 become -10, so the car is never turned round.
    float turn = (forwardAngle < 90 ? forwardAngle : forwardAngle - 180) * rotateRate;
    trans->rotateAround(carEngine->COM ? carEngine->COM->position() : trans->position(), kUp, forwardAxis.y < 0 ? -turn : turn);
}

// --- effects

static SceneObject* bodyEffect(SceneObject* original, SceneObject* body) {
    // Gives null without an original or a body; callers check the effect before they use it.
    SceneObject* effect = original && body ? clone(original, body) : nullptr;
    if (!effect) return nullptr;
    effect->setLocalPosition(Vec3(0));
    effect->setLocalRotation(Quat(1, 0, 0, 0));
    effect->setLocalScale(Vec3(1));
    effect->setActive(false);
    return effect;
}

// May be called again: it makes only what is still missing, so an effect that couldn't be made at
// the start gets another chance when it is needed.
void XCar::loadFxExplosion() {
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    if (!prefabs || !carEngine) return;
    if (!fxExplosion) fxExplosion = bodyEffect(prefabs->fxCarExplosion, carEngine->carBody);
    if (!fxSmoke) fxSmoke = bodyEffect(prefabs->fxCarSmoke, carEngine->carBody);
}

void XCar::showFxExplosion() {
    loadFxExplosion();
    if (fxExplosion) fxExplosion->setActive(true);
    if (fxSmoke) fxSmoke->setActive(true);
    run(explosionEnd());
}

Task XCar::explosionEnd() {
    // The smoke outlasts the explosion by a second. Both are checked again after waiting.
    co_await seconds(1);
    if (fxExplosion) fxExplosion->setActive(false);
    co_await seconds(1);
    if (fxSmoke) fxSmoke->setActive(false);
}

void XCar::showFxCollisionRoadSide(Vec3 pos, Vec3 forwd, bool useLocalAngleY) {
    // Made at the first impact and used again for later ones.
    if (!impactRoadSideFx && XGamePrefabs::instance)
        impactRoadSideFx = bodyEffect(XGamePrefabs::instance->fxImpactRoadSide, carBody);
    SceneObject* sparks = impactRoadSideFx;
    if (!sparks) return;
    sparks->setActive(true);
    sparks->setPosition(pos);
    sparks->setForward(forwd);
    // Comes after setForward, of which it keeps at most the heading, so the sparks stay level with
    // the car.
    sparks->setLocalEuler({0, useLocalAngleY ? 180 : sparks->localEuler().y, 0});
    Vec3 at = sparks->localPosition(); // on the flank
    // A touch at (1.4, 0.2, 2) in the body's space moves to (1, 0.5, 2).
    sparks->setLocalPosition({maths::clamp(at.x, -1.0f, 1.0f), maths::clamp(at.y, 0.5f, 0.9f), at.z});
}

void XCar::hideFxCollisionRoadSide() {
    if (impactRoadSideFx) impactRoadSideFx->setActive(false);
}

// Spare: nothing in the game calls these.

void XCar::fixLocalEulerAngleZ() {
    Vec3 angles = trans->localEuler();
    trans->setLocalEuler({angles.x, angles.y, levelled(angles.z, 2, -2)});
}
