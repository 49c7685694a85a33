// A rival whom the game drives by itself races the player: he neither drops behind a driver nor waits for one who has left.

#include <gtest/gtest.h>

#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/EventRace.h"
#include "testkit/GameRun.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

namespace {

// Metres that the player is ahead when the first of the two arrives. He lets go of the keys after that share of the road.
float leadOfBeginner(float drives) {
    GameRun game({.seed = 3});
    LocalDB::updateControlMode(LocalDB::ControlMode::Touch);
    waitForGarage(game);
    XGlobal::curMatchAiType = XGlobal::AiType::Fool; // left by the career race that was looked at last
    startBet(4);
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 20, "the race");
    game.runUntil([] { return XGlobal::readied; }, 40, "the start");
    RaceScene& race = *RaceScene::instance;
    const XCarController &player = *race.playerCarEngine, &rival = *race.aiCtrlList.at(0);
    const auto all = static_cast<float>(race.roadSystem->pathNodes.size());
    auto way = [&](const XCarController& car) { return static_cast<float>(car.totalLapDetectList.size()) / all; };
    Beginner hands(game);
    for (float time = 0; time < 200 && !GameUI::levelComplete && rival.curLap < 1; time += hands.step) {
        if (way(player) < drives) {
            hands.frame();
            continue;
        }
        hands.letGo();
        game.frame(hands.step);
    }
    return (way(player) - way(rival)) * race.roadSystem->splineLength;
}

} // namespace

TEST(Rival, StaysWithABeginner) { EXPECT_LT(std::abs(leadOfBeginner(1)), 250); }

TEST(Rival, DoesNotWaitForOneWhoLetsGo) { EXPECT_LT(leadOfBeginner(0.5f), -150); }
