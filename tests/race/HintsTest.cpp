// The hints of the first chapter's races.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/LevelGuideManager.h"
#include "testkit/Garage.h"

namespace {

using Guide = GuideTypes::GuideType;

// Brings the game from the garage to three seconds after the start. The two counters are set
// before the race is started, since they decide whether its hints appear: two drifts without nitro
// still leave them on, one of each turns them off.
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
    // The second argument is the time scale the hint slows the race down to, as the check after
    // 2.5 seconds shows. The last two are seconds and add up to the five after which the hint goes
    // by itself.
    hints.CheckGuide(Guide::DriftRight, 0.1f, 3, 2);
    EXPECT_TRUE(game.isShown("Hints/TouchTips/DriftRight"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.run(2.5f);
    EXPECT_NEAR(Clock::scale(), 0.1f, 0.01f);

    GameUI::instance->pauseGame(0, true); // the pause owns the time
    // A hint that kept setting the scale during the pause would set the race moving again, so it
    // must still be 0 after four seconds.
    game.run(4);
    EXPECT_EQ(Clock::scale(), 0);
    GameUI::instance->resumeGame();
    game.run(0.1f);
    // Stopping a hint that is not the current one must change nothing.
    hints.StopGuide(Guide::Nitro1); // another one
    EXPECT_EQ(hints.curGuideType, Guide::DriftRight);
    // The steering comes first, because SetState ends the hint at once and the hint asks for a
    // drift to the right. No frame runs before the checks.
    RaceScene::player()->steerValue = 1;
    RaceScene::player()->SetState(XCarController::CarState::Drift);
    EXPECT_EQ(hints.curGuideType, Guide::None);
    EXPECT_EQ(Clock::scale(), 1);

    // Back to plain running, so that the drift does not decide about the nitro hint. The limit
    // lies between the two amounts: 10 is too little, 11 is enough.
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

TEST(Hints, NoSignLiesOverAnotherOrOverAGauge) {
    GameRun game;
    // A scale of 1 leaves the race at full speed, and the long stay keeps the hint up through the
    // nine layouts below, each of which takes one frame.
    race(game, 0, 0).CheckGuide(Guide::DriftRight, 1, 3, 20);
    GameUI& ui = *GameUI::instance;
    const SceneObject& eye = *Camera::main()->object();
    for (const glm::ivec2 size : {glm::ivec2(1280, 720), glm::ivec2(1280, 800), glm::ivec2(1024, 768)})
        for (const float side : {-30.0f, 0.0f, 30.0f}) {
            Screen::setSize(size.x, size.y);
            // The signs take their places for the new size during a frame, so one has to pass
            // before anything is measured.
            game.frame();
            // The point lies as far above the view axis as ahead of the eye, 45 degrees up, and up
            // to 30 units to either side. That drives the tip for the car in front towards the
            // edges, where the gauges are.
            const Vec3 high = eye.position() + eye.forward() * 20.0f + eye.right() * side + eye.up() * 20.0f;
            ui.updateFrontCarTip(high.x, high.y, high.z, 20);
            std::vector<std::pair<std::string, Rect>> signs{
                {"hint", game.find("Hints")->get<RectTransform>("Back")->screenRect()}};
            for (const char* name :
                 {"Road/FrontCar", "Signs/RankTip", "Signs/GuidePost", "EliminationTimer", "EliminationTip", "Tips/Drift",
                  "DynamicUI/Time", "DynamicUI/Lap", "DynamicUI/MiniMap", "CarHp", "BtnPause", "Speed"})
                signs.emplace_back(name, ui.baseUI->get<RectTransform>(name)->screenRect());
            // Comparing the names takes each pair once and no sign with itself. An overlap of up
            // to one unit is allowed: a sign that ends at 100 and one that begins at 99 pass.
            for (const auto& [one, a] : signs)
                for (const auto& [other, b] : signs)
                    EXPECT_FALSE(one < other && a.x + 1 < b.x + b.width && b.x + 1 < a.x + a.width && a.y + 1 < b.y + b.height &&
                                 b.y + 1 < a.y + a.height)
                        << one << " and " << other << " at " << size.x << "x" << size.y;
        }
}

TEST(Hints, NotForWhoDriftedAndBurntNitroBefore) {
    GameRun game;
    LevelGuideManager& hints = race(game, 1, 1);
    // The same call as in the first test, but with one drift and one burst of nitro on record, so
    // no hint may start.
    hints.CheckGuide(Guide::DriftRight, 0.1f, 3, 2);
    EXPECT_EQ(hints.curGuideType, Guide::None);
}
