// The hints of the first chapter's races.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/World.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/LevelGuideManager.h"
#include "testkit/Garage.h"

namespace {

using Guide = GuideTypes::GuideType;

LevelGuideManager& race(GameRun& game, int driftsBefore, int nitrosBefore) {
    waitForGarage(game);
    LocalDB::updateControlMode(LocalDB::ControlMode::Touch);
    LevelGuideManager::levelDriftCount = driftsBefore;
    LevelGuideManager::levelNitroCount = nitrosBefore;
    startNextRace(game);
    game.runUntil([] { return GameUI::isReady && GameUI::instance; }, 60, "the start");
    game.run(3);
    return *LevelGuideManager::instance;
}

} // namespace

TEST(Hints, SlowTheRaceAndEndWithTheDeed) {
    GameRun game;
    LevelGuideManager& hints = race(game, 2, 0);
    EXPECT_FALSE(World::all<GuideItem>().empty()) << "triggers stand on the road";
    hints.CheckGuide(Guide::DriftRight, 0.1f, 3, 2);
    EXPECT_TRUE(game.isShown("Hints/TouchTips/DriftRight"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.run(2.5f);
    EXPECT_NEAR(Clock::scale(), 0.1f, 0.01f);

    GameUI::instance->pauseGame(0, true); // the pause owns the time
    game.run(4);
    EXPECT_EQ(Clock::scale(), 0);
    GameUI::instance->resumeGame();
    game.run(0.1f);
    hints.StopGuide(Guide::Nitro1); // another one
    EXPECT_EQ(hints.curGuideType, Guide::DriftRight);
    RaceScene::player()->steerValue = 1;
    RaceScene::player()->SetState(XCarController::CarState::Drift);
    EXPECT_EQ(hints.curGuideType, Guide::None);
    EXPECT_EQ(Clock::scale(), 1);

    RaceScene::player()->SetState(XCarController::CarState::Run);
    RaceScene::player()->totalNitro = 10;
    hints.CheckGuide(Guide::Nitro1, 0.1f, 3, 2);
    EXPECT_EQ(hints.curGuideType, Guide::None) << "there is hardly any";
    RaceScene::player()->totalNitro = 11;
    hints.CheckGuide(Guide::Nitro1, 0.1f, 3, 2);
    EXPECT_EQ(hints.curGuideType, Guide::Nitro1);
    game.run(5.2f); // slows down, stays, and goes by itself
    EXPECT_EQ(hints.curGuideType, Guide::None);
    EXPECT_EQ(Clock::scale(), 1);
}

TEST(Hints, NotForWhoDriftedAndBurntNitroBefore) {
    GameRun game;
    LevelGuideManager& hints = race(game, 1, 1);
    hints.CheckGuide(Guide::DriftRight, 0.1f, 3, 2);
    EXPECT_EQ(hints.curGuideType, Guide::None);
}
