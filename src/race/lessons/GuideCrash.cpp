// The lesson of ramming: a computer car comes past, and the player shoves it off the road.

#include <cmath>

#include "core/LocalDB.h"
#include "engine/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "race/lessons/RoadPlace.h"
#include "ui/Parts.h"
#include "vehicle/XAICar.h"

using parts::show;
using Mode = LocalDB::ControlMode;
using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

// Without a point the car stays where it is. runningForward must follow the new rotation, because
// the callers drive along it.
static void place(XCarController& car, const SceneObject* point) {
    if (!point) return;
    car.trans->setPosition(point->position());
    car.trans->setEuler(point->euler());
    car.runningForward = car.trans->forward();
}

static void look(XCarController& car, Vec3 point) {
    // The height is dropped, so the car turns towards the point without pitching.
    const Vec3 way = point - car.trans->position();
    car.trans->setForward(maths::normalized({way.x, 0, way.z}));
    car.runningForward = car.trans->forward();
}

void InnerGameGuideManager::drive(XCarController& car, float speed, Vec3 direction) {
    // Speed is kept twice, in the car and in its body, and both are set here so that they agree.
    car.currentSpeed = speed;
    if (car.rigid) car.rigid->setVelocity(direction * speed);
}

void InnerGameGuideManager::showGenerateCrashingAI() {
    RaceScene& race = *RaceScene::instance;
    XCarController& car = *race.playerCarEngine;
    if (LocalDB::controlMode != Mode::AutoDrive) setGuideBtnActive(true, false);
    // The player is put back to a fixed point at half speed with nitro off, so that the other car
    // can come past from a known start. It must exist before InitCrashAIState(), which does
    // nothing without it.
    place(car, race.crashAIGuideResetPoint);
    drive(car, playerCarTopSpeed * 0.5f, car.runningForward);
    car.SetState(CarState::Run);
    car.setNitroState(NosState::None, false);
    crashAICarEngine = race.generateTempAI(readyCrashingCarIdx);
    InitCrashAIState();
    showPauseTipBeforeGuide(GuideType::GenerateCrashingAI);
}

// The other car starts behind the player, in a lane of its own.
void InnerGameGuideManager::InitCrashAIState() {
    if (!crashAICarEngine) return;
    XCarController& other = *crashAICarEngine;
    crashingAICar = other.trans->get<XAICar>();
    if (crashingAICar) crashingAICar->setEnabled(true);
    if (other.rigid) other.rigid->setKinematic(false);
    place(other, RaceScene::instance->crashAIGuideAIGeneratePoint);
    // Only now does right() belong to the new rotation, so the shift into the lane has to follow
    // place().
    other.trans->setPosition(other.trans->position() + other.trans->right() * crashAICarPosX);
    if (const XRoadSystem* road = other.roadSystem) {
        const int node = road->GetNearestPathNode(other.trans->position(), XRoadSystem::findPointDisY + 5);
        // A negative result of the search is taken as node 0, so the next index is looked up from
        // a node that is not negative.
        other.curTargetIdx = road->GetNextIndex(std::max(node, 0));
    }
    // 1.4 times the player's top speed against his 0.5: with a top of 50 that is 70 against 25,
    // and the gap closes by 45 a second.
    drive(other, playerCarTopSpeed * 1.4f, other.runningForward);
}

void InnerGameGuideManager::showCrashAI() {
    if (LocalDB::controlMode != Mode::AutoDrive) setGuideBtnActive(true, true);
    showMask(false);
    GameUI::instance->resumeGame();
    XCarController& car = *RaceScene::player();
    drive(car, playerCarTopSpeed * 0.5f, car.runningForward);
    car.SetState(CarState::Run);
    car.setNitroState(NosState::None, false);
}

Task InnerGameGuideManager::removeCrashingCar(float scaledSeconds, bool close) {
    // The reference is copied before the wait, as the member may name another car by then, and
    // checked after it, as the car may be gone. With `close`, the step ends only if it is still
    // CrashAI.
    Ref<XCarController> car = crashAICarEngine;
    co_await seconds(scaledSeconds);
    if (car) destroy(car->trans);
    if (close && GuideItem::curGuideType == GuideType::CrashAI) hideGuide(true);
}

void InnerGameGuideManager::checkCrash(float real) {
    XCarController& car = *RaceScene::player();
    const SceneObject* lookAt = RaceScene::instance->playerCrashingAILookAtPoint;
    const Vec3 ahead = lookAt ? lookAt->position() : car.trans->toWorld(kForward);
    // While the step before is still open, the player's car is only kept pointing ahead.
    if (GuideItem::curGuideType == GuideType::GenerateCrashingAI) return look(car, ahead);
    if (!crashAICarEngine || !crashingAICar) return;
    XCarController& other = *crashAICarEngine;
    car.SetState(CarState::Run);
    car.setNitroState(NosState::None, false);
    car.isBraking = false;
    // Brake and nitro are taken from the player on each call, so that nothing he does spoils the
    // meeting.
    if (car.inputBrake) car.inputBrake->release();
    crashingAICar->curOffsetLocalX = 0;
    crashingAICar->setEnabled(true);
    if (other.rigid) other.rigid->setKinematic(false); // nobody gave it the start

    // First phase: the other car overtakes. Both cars are steered and driven from here, and the
    // player's steering is released.
    if (!crashingAIOvertaked) {
        for (XCarInput* input : {car.inputSteerL.get(), car.inputSteerR.get()})
            if (input) input->release();
        // Aims at a point 30 m further along the road in its own lane, so it follows the bends.
        look(other, RoadLine::at(RoadLine::along(other.trans->position()) + 30, crashAICarPosX));
        drive(other, playerCarTopSpeed * 1.4f, other.runningForward);
        look(car, ahead);
        drive(car, playerCarTopSpeed * 0.5f, car.runningForward);
        const Vec3 way = (other.carBody ? other.carBody.get() : other.trans)->position() - car.trans->position();
        const Vec3 side = maths::normalized(way), right = car.trans->right();
        // Past means more than 8 m away, more than 5 degrees off the player's right, and in front
        // of him: with right along x, a car straight ahead along z gives a cross product with y =
        // -1. Anything else waits for a later call.
        if (glm::length(way) <= 8 || maths::angle(right, side) <= 5 || glm::cross(right, side).y >= 0) return;
        crashingAIOvertaked = true;
        playShowGuideSound(GuideType::CrashAI);
        // A time limit for the player: if he does not ram within 3 s, the car goes and the step
        // closes.
        run(removeCrashingCar(3, true));
        return;
    }
    // Second phase, held back while the button to continue is on the screen.
    if (tapToContinueBtn && tapToContinueBtn->activeSelf()) return;
    drive(other, aiCarTopSpeed, other.runningForward);
    // Turns the car a part of the way each call, real * 5, which is a tenth at 0.02 s, towards a
    // point just left of the other car. It stops once that car is no longer in front.
    if (carashAIOver && car.trans->toLocal(other.trans->position()).z > 0) // once begun it hits his side, whatever the hands do
        look(car, maths::lerp(car.trans->toWorld(kForward * 10.0f), other.trans->toWorld(-kRight), real * 5));
    drive(car, playerCarTopSpeed, car.runningForward);
    if (car.inputSteerL) car.inputSteerL->release();
    XCarInput* right = car.inputSteerR;
    if (right && (right->pressed || holdsKeysOf(right))) { // who held it before the other car was past need not let go
        carashAIOver = true;
        GameUI::instance->resumeGame();
        right->pressed = true;
        // Steering is fixed at nine tenths of the guide's value, however hard the player pushes.
        right->inputValue = guideDirInputFixValue * 0.9f;
        crashAICountTime += real;
        showMask(false);
        show(tapTip, false);
        show(btnCircle, false);
        hideNormalTips(false);
        // Only time with the right input held is added up, and after more than one second the step
        // closes.
        if (crashAICountTime > 1) hideGuide(true);
    } else if (!carashAIOver && !GameUI::gamePaused) {
        // Reached once: the pause itself makes gamePaused true and keeps later calls out, and
        // after the ramming has begun carashAIOver does. The player then has the time he needs to
        // find the button.
        GameUI::instance->pauseGame(-1, false);
        showMask(true, maskBgOriginAlpha);
        if (LocalDB::controlMode != Mode::Tilt) {
            // Lift first, because mark() looks for the button among the lifted ones. With tilt
            // there is no button to press.
            lift({names().right});
            mark(1, names().right, "Hold \"RIGHT\" button");
        }
        setGuideBtnActive(true, true);
        showNormalTipInGuide(GuideType::CrashAI);
    }
}
