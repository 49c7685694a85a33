/*
 * Plays one race of the season through the real game and measures it. play() starts a GameRun,
 * sets up car, match and opponent in LocalDB and XGlobal, and sends StartRace; only once the race
 * scene exists can raceAlone() take the other cars out of it. Then Beginner's keys or the game's
 * own XAICar drive until the level is complete or kLongest is over. Since all of this passes
 * through global state, the order of the steps matters.
 */
#include "testkit/SeasonRace.h"

#include <fstream>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/Garage.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"

namespace {

constexpr float kLongest = 240; // s

void buy(const std::string& name, int tuned) {
    const int car = XGlobal::getCarIdxByName(name, 0);
    LocalDB::updateCarUnlocked(car, "", true, false);
    LocalDB::updateCurCarIdx(car);
    LocalDB::updateCarTopSpeedLevel(name, tuned);
    LocalDB::updateCarAccLevel(name, tuned);
    LocalDB::updateCarNosSpeedLevel(name, tuned);
    LocalDB::updateCarHandleLevel(name, tuned);
    LocalDB::updateCarReducedMaintainNum(name, -100);
}

// The stand-by opponent goes: a ghost is in nobody's way.
void raceAlone(RaceScene& scene) {
    // Each car leaves the ranking before the list that names it is cleared.
    for (XCarController* other : scene.aiCtrlList) {
        std::erase(scene.rankedCars, other);
        other->trans->setActive(false);
    }
    scene.aiCtrlList.clear();
}

void letComputerDrive(XCarController& player) {
    auto* computer = player.trans->get<XAICar>();
    // The former driver is switched off before the pointer moves on; otherwise two components
    // would steer one car.
    if (player.car) player.car->setEnabled(false);
    player.car = computer;
    computer->activeAI();
    player.isAI = false; // the race still counts him as the player
}

} // namespace

SeasonRace::Outcome SeasonRace::play() const {
    GameRun game({.seed = seed});
    LocalDB::updateControlMode(driver == "assisted" ? LocalDB::ControlMode::AutoDrive : LocalDB::ControlMode::Touch);
    waitForGarage(game);
    buy(car, tuned);
    XUser::CarData& data = XUser::instance->GetCarData(LocalDB::curCarIdx);
    data.updateCarProperty();
    Outcome out{.strength = static_cast<int>(data.Performance())};

    if (!XGameConfigs::instance->battlePassEvent) SeasonState::setCurBattlePassData();
    XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
    XGlobal::curEventMatchIdx = match;
    XGlobal::opponentPlayer = XGlobal::dummyAIParsePlayer_New;
    XGlobal::eventRacing = true;
    MsgFacade::sendMsg(MsgType::StartRace);
    if (!XGlobal::loadingGameScene) CarView::Instance()->StartRacing(); // advice was given
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 20, "the race");
    RaceScene& scene = *RaceScene::instance;
    raceAlone(scene);
    game.runUntil([] { return XGlobal::readied; }, 40, "the start");

    Beginner hands(game, seed);
    hands.driveAs(driver == "assisted" ? "good" : driver);
    if (driver == "computer") letComputerDrive(*scene.playerCarEngine);
    // For "computer" only frames are played and no keys pressed, but with the same step, so times
    // stay comparable.
    for (float time = 0; time < kLongest && !GameUI::levelComplete; time += hands.step)
        driver == "computer" ? game.frame(hands.step) : hands.frame();
    hands.letGo();
    if (!GameUI::levelComplete) return out;
    // Seconds become whole milliseconds, the rest cut off: 83.4567 gives 83456.
    out.time = static_cast<int>(scene.playerCarEngine->totalRunTime * 1000);
    if (!recording.empty())
        if (const auto run = PlayerRecord::Instance->getBuiltInTrackData()) std::ofstream(recording, std::ios::binary) << *run;
    return out;
}
