/*
 * Lets things on the track react to cars and readies them for the next one. Solid items are
 * reached through contactBegin() and contactEnd(), those that are driven through by way of
 * triggerEnter() and triggerExit(). On both ways beHit bars a second reaction until reset() arms
 * the item again: at once, after a timer, or not at all, depending on iType. created() has to
 * store the starting place before reset() can restore it. Tasks and timers run beside this for the
 * finish banner, for hiding obstacles and for fetching lost items back.
 */
#include "race/Item.h"

#include <cmath>

#include "core/AudioPlayer.h"
#include "core/DeviceState.h"
#include "core/MatchKind.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "economy/Missions.h"
#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/Log.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/motion/Tween.h"
#include "race/RaceScene.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XCarController.h"

REGISTER_COMPONENT(Item);

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

void Item::describe(Describe& d) {
    d.field("iType", &Item::iType)
        .field("iCollider", &Item::iCollider)
        .field("nitroVolume", &Item::nitroVolume)
        .field("hitCarSndName", &Item::hitCarSndName)
        .field("SpeedUpItemDelayTime", &Item::SpeedUpItemDelayTime)
        .field("guidePostType", &Item::guidePostType);
}

namespace {

// The contact may name a part of the car, so the object is asked first and then its direct parent.
// Anything else gives null.
XCarController* touchedBy(const Contact& contact) {
    SceneObject* other = contact.object;
    if (!other) return nullptr;
    if (auto* car = other->get<XCarController>()) return car;
    return other->parent() ? other->parent()->get<XCarController>() : nullptr;
}
XCarController* enteredBy(Collider& other) { return other.object()->root()->get<XCarController>(); }

bool isPlayer(const XCarController& car) { return RaceScene::instance && RaceScene::instance->playerCarEngine.get() == &car; }
bool hasTwoLaps() { return PlayState::curCfgMatch && PlayState::curCfgMatch->lap == 2; }

} // namespace

void Item::created() {
    originPos = object()->position();
    originAngle = object()->euler();
    originScale = object()->localScale();
    rigid = object()->get<RigidBody>();
    // Kept before the reset() below, which writes it back to the body.
    if (rigid) useGravity = rigid->useGravity;
    if (!iCollider) iCollider = object()->get<Collider>();
    reset();
    if (iType == ItemType::EndFlag && !PlayState::matchKind().endlessLaps) run(bannerOfFirstLap());
    if (rigid) run(returnWhenLost());
    const int layer = iType == ItemType::JumpBoard ? DeviceState::JumpingBoardLayer() : DeviceState::ItemLayer();
    // With a negative layer the item keeps the one it has. The collider may sit on another object,
    // which then needs the layer as well.
    if (layer >= 0) {
        object()->setLayer(layer);
        if (iCollider) iCollider->object()->setLayer(layer);
    }
    // Cars must pass through the finish, and crossFinish() is reached from triggerEnter(), which a
    // solid collider would not bring about.
    if (iCollider && (iType == ItemType::EndFlag || iType == ItemType::EndFlagPlus)) iCollider->isTrigger = true;
}

void Item::reset() {
    beHit = false;
    object()->setLocalScale(originScale);
    object()->setPlace(originPos, maths::euler(originAngle));
    if (rigid) {
        rigid->useGravity = useGravity;
        if (!rigid->isKinematic()) {
            rigid->setVelocity(Vec3(0));
            rigid->setAngularVelocity(Vec3(0));
        }
        // An obstacle stands upright until it is hit; contactBegin() lifts this so that it can
        // tumble.
        if (iType == ItemType::Obstacle) rigid->constraints = RigidBody::FreezeRotation;
    }
    if (iCollider) iCollider->setEnabled(true);
    object()->setActive(true);
}

void Item::recycle() { object()->setActive(false); }

void Item::resetAfter(float time) {
    // The race may be over by the time the timer ends, so that is checked then and not now.
    tween::timer(this, time, [this] {
        if (RaceScene::instance) reset();
    });
}

void Item::greet(XCarController& car) {
    if (!hitCarSndName.empty() && !car.isAI) AudioPlayer::play(hitCarSndName);
}

void Item::carStartSkill() {
    const XCarController* player = RaceScene::player();
    if (player)
        Log::info("carStartSkill, deltaY: " + std::to_string(std::abs(player->trans->position().y - object()->position().y)));
}

// --- bumped into

void Item::contactBegin(const Contact& contact) {
    XCarController* car = touchedBy(contact);
    if (!car) return;
    // Noted even while beHit is set, because returnWhenLost() needs the latest car.
    hitBy_ = car;
    greet(*car);
    if (car->impactSound) car->impactSound->play();
    // The sounds above come with each touch, what follows with the first one after a reset().
    if (beHit) return;
    beHit = true;
    if (iType != ItemType::Obstacle) return;
    if (isPlayer(*car)) CarFeats::countFeat(DriveFeats::cityBreakCount, DriverDisplay::TipType::CityBreak);
    // At a relative velocity of 30 m/s the obstacle flies off with 6 m/s and the car's own
    // velocity changes by 3 m/s. Its spin is cleared so that the bump does not turn it round.
    if (rigid && !rigid->isKinematic()) {
        rigid->constraints = RigidBody::FreezeNone;
        if (car->rigid) {
            car->rigid->setAngularVelocity(Vec3(0));
            car->rigid->setVelocity(car->rigid->velocity() - contact.relativeVelocity * 0.1f);
        }
        rigid->setVelocity(contact.relativeVelocity * 0.2f);
    }
    run(hideObstacle());
}

// The obstacle lies about for 2 s and is hidden for 2 more, so it stands in its place again 4 s
// after the hit.
Task Item::hideObstacle() {
    co_await seconds(2);
    resetAfter(2);
    recycle();
}

// A car can squeeze it through the barrier, and out there is no ground. Or it carries it across the road on its nose, and would
// stop dead where the two meet the other barrier.
Task Item::returnWhenLost() {
    constexpr float kDeepest = 40; // metres below its place: more than it slides down any road
    constexpr float kFurthest = 30, kFurthestByRival = 8, kOnTheNose = 3.5f;
    for (;;) {
        co_await seconds(0.5f);
        const Vec3 at = object()->position();
        const float furthest = hitBy_ && hitBy_->isAI ? kFurthestByRival : kFurthest;
        // After an AI car's touch it counts as carried from 8 m on, after another car's from 30 m,
        // and in both cases just while that car is within 3.5 m. A reset() brings the distance
        // back to 0, so the next look does not repeat it.
        const bool carried = iType == ItemType::None && hitBy_ && glm::distance(at, originPos) > furthest &&
                             glm::distance(at, hitBy_->trans->position()) < kOnTheNose;
        if (carried || at.y < originPos.y - kDeepest) reset();
    }
}

void Item::contactEnd(const Contact& contact) {
    XCarController* car = touchedBy(contact);
    if (!car) return;
    // Parting costs the car a tenth of the speed difference: at 30 m/s, leaving an obstacle that
    // moves at 10 m/s the same way, it goes on at 28 m/s.
    if (iType == ItemType::Obstacle && rigid && !rigid->isKinematic() && car->rigid) {
        const Vec3 velocity = car->rigid->velocity();
        car->rigid->setAngularVelocity(Vec3(0));
        car->rigid->setVelocity(velocity - (velocity - rigid->velocity()) * 0.1f);
    }
    if (iType == ItemType::JumpBoard && !car->isAI) AudioPlayer::play("jumpSound");
}

// --- driven through

void Item::triggerEnter(Collider& other) {
    XCarController* car = enteredBy(other);
    if (!car) return;
    greet(*car);
    if (beHit) return;
    beHit = true;
    switch (iType) {
    case ItemType::NitroBlue:
    case ItemType::NitroYellow:
        car->addNitro(nitroVolume, iType, true);
        // Out of sight for 0.2 s, then there for the next car.
        recycle();
        resetAfter(0.2f);
        if (!car->isAI) Missions::countMission(XGameConfigs::MissionType::CollectNitro);
        break;
    case ItemType::EndFlag:
        // Armed again before the lap is counted, so that a car close behind is noticed too.
        reset();
        crossFinish(*car);
        break;
    case ItemType::EndFlagPlus:
        reset();
        car->updateLap(1, true);
        break;
    case ItemType::SpeedUP:
        enterSpeedPad(*car);
        // beHit stays set until then, so another car that enters within these 2 s gets no boost.
        resetAfter(2);
        break;
    case ItemType::ResetCar:
        car->resetCar();
        reset();
        break;
    case ItemType::GuidePost:
        // For the player the sign stays used until triggerExit() hides the message. For others it
        // is armed at once, or a rival ahead would use it up before the player comes.
        if (isPlayer(*car) && !car->isAI)
            MsgFacade::sendMsg(MsgType::ShowGuidePost, guidePostType);
        else
            reset();
        break;
    default: // used up for the rest of the race
        break;
    }
}

void Item::triggerExit(Collider& other) {
    XCarController* car = enteredBy(other);
    if (!car) return;
    if (iType == ItemType::GuidePost && beHit && isPlayer(*car)) {
        MsgFacade::sendMsg(MsgType::HideGuidePost, guidePostType);
        resetAfter(0.2f);
    } else if (iType == ItemType::SpeedUP)
        leaveSpeedPad(*car);
}

// --- the finish and its banner

void Item::crossFinish(XCarController& car) {
    // Counted first, since the banner goes by the new curLap. In a race of two laps, 0 brings LAP2
    // after 10 s, 1 brings FINISH after 10 s, and anything else hides the banner after 5 s. In a
    // race of one lap, 0 brings FINISH and 1 hides the banner.
    car.updateLap(1, false);
    if (car.isAI || PlayState::matchKind().endlessLaps) return;
    if (car.curLap == 0)
        run(bannerAfter(10, true, hasTwoLaps()));
    else if (car.curLap == 1)
        run(bannerAfter(10, hasTwoLaps(), false));
    else
        run(bannerAfter(5, false, false));
}

void Item::showBanner(bool shown, bool lap2) {
    SceneObject* display = object()->child("display");
    if (!display) return;
    display->setActive(shown);
    if (!shown) return;
    if (SceneObject* sign = display->child("LAP2")) sign->setActive(lap2);
    if (SceneObject* sign = display->child("FINISH")) sign->setActive(!lap2);
}

Task Item::bannerOfFirstLap() {
    co_await realSeconds(PlayState::eventRacing ? 45 : 15);
    const XCarController* player = RaceScene::player();
    // Once the player has got past lap 0 the banner belongs to crossFinish(), and showing it here
    // would undo that.
    if (player && player->curLap == 0) showBanner(true, hasTwoLaps());
}

Task Item::bannerAfter(float time, bool shown, bool lap2) {
    co_await seconds(time);
    showBanner(shown, lap2);
}

// --- speed pads: nitro that costs nothing

void Item::enterSpeedPad(XCarController& car) {
    // Nitro stays free until the timer of leaveSpeedPad() puts the rates back to 10 and 20.
    car.nitro1Consume = car.nitro2Consume = 0;
    // The pad lifts the car by one step, None to Step1 or Step1 to Step2. Any other state is left
    // as it is.
    if (car.nitroState == NosState::Step1)
        car.setNitroState(NosState::Step2, false);
    else if (car.nitroState == NosState::None) {
        car.setNitroState(NosState::Step1, false);
        if (car.isDrifting()) car.SetState(CarState::Run);
    }
    car.checkNitroAcc();
}

void Item::leaveSpeedPad(XCarController& car) {
    // The car may be gone before the delay is over, so the timer holds a Ref and looks again.
    tween::timer(this, SpeedUpItemDelayTime, [left = Ref<XCarController>(&car)] {
        if (!RaceScene::instance || !left) return;
        left->nitro1Consume = 10;
        left->nitro2Consume = 20;
    });
}
