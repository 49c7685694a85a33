// A new player's way: the first car, the first races, and the garage's buttons that open one after the other.

#include <gtest/gtest.h>

#include "app/LoadingScreen.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/io/Json.h"
#include "engine/ui/Ui.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/GameRun.h"
#include "ui/UIManager.h"
#include "vehicle/XCarController.h"

namespace {

// Gives an empty name when there is no event system, nothing has the focus, or the focused object
// is hidden. Callers can wait for a name without checking for null.
std::string focus() {
    const SceneObject* object = EventSystem::current() ? EventSystem::current()->focus() : nullptr;
    return object && object->isActive() ? object->name : "";
}

// The garage may be shown while the loading screen still covers it, so this also waits for that to
// go and for a button to take the focus.
void enterGarage(GameRun& game) {
    game.runUntil([&] { return game.isShown("Garage/Car") && !UILoading::instance && !focus().empty(); }, 25, "the garage");
    game.run(1);
}

// Presses Enter about once a second; how often it took.
int enterUntil(GameRun& game, const std::function<bool()>& condition, const char* what) {
    // The condition is tested on every frame before the next press, so 0 means that it held
    // already and 1 that the first Enter was enough.
    for (int presses = 0; presses < 25; ++presses) {
        for (float time = 0; time < 1; time += 0.02f) {
            if (condition()) return presses;
            game.frame();
        }
        game.press(Key::Enter);
    }
    ADD_FAILURE() << what << " did not come; Enter is at '" << focus() << "' in " << UIManager::Instance()->GetTopUIName();
    // The failure is recorded already, so a caller that only asks for "at most 3" does not let
    // this -1 through.
    return -1;
}

bool loadsRace() { return XGlobal::loadingGameScene; }
bool ownsFirstCar() { return LocalDB::isCarUnlocked(0, XGlobal::getCarNameByIdx(0)); }

TEST(Opening, EnterAloneLeadsThroughTheFirstRaceIntoTheNext) {
    GameRun game({.newcomer = true, .calendar = true});
    enterGarage(game);
    EXPECT_EQ(focus(), "Btn-BuyGold");
    EXPECT_EQ(LocalDB::gold, 500);
    // A single Enter buys the car, and its price is all the gold a new player has.
    EXPECT_EQ(enterUntil(game, ownsFirstCar, "the first car"), 1);
    EXPECT_EQ(LocalDB::gold, 0);
    EXPECT_LE(enterUntil(game, loadsRace, "the first race"), 3);
    ASSERT_EQ(XGlobal::curlv, 0);

    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 8, "the race");
    game.runUntil([] { return XGlobal::readied; }, 10, "the start");
    Beginner hands(game);
    EXPECT_GT(hands.drive(150), 50);
    // Held keys are released before Enter is used on the result.
    hands.letGo();
    EXPECT_LE(RaceScene::instance->playerCarEngine->rankIdx, 3);

    enterUntil(
        game, [] { return LocalDB::gold > 0; }, "the coins");
    // Loading alone is not enough: curlv must also have moved on from the race just driven.
    enterUntil(
        game, [] { return loadsRace() && XGlobal::curlv == 1; }, "the second race");
}

// Whatever the player missed by closing the game comes later.
TEST(Opening, EachLessonOpensItsButtonAlsoAfterARestart) {
    // All starts below share one store, so each continues where the one before it ended, and their
    // order matters.
    const std::string store = newStore();
    constexpr int allRaces = -1; // of the first chapter
    const auto start = [&](int raced, const std::string& open, const std::function<void(GameRun&)>& then = {}) {
        SCOPED_TRACE(raced);
        inNewProcess([&] {
            GameRun game({.store = store, .newcomer = true});
            // Says which race was driven last, before the garage opens and decides on its lesson.
            // The marker -1 becomes the number of races the configuration gives the first chapter.
            XGlobal::lastLv =
                raced != allRaces
                    ? raced
                    : static_cast<int>(json::readResource("PIMData/GameConfigs.json")["matchLevels"][0]["matches"].size());
            enterGarage(game);
            std::string usable;
            for (const char* tool : {"Upgrade", "Mod", "Maintain"}) {
                const auto* button = game.find("Garage/Car/Tools/" + std::string(tool))->get<Button>("Btn-" + std::string(tool));
                // The names are joined in the fixed order of the loop, each with a space after it,
                // which is why the expected strings end in one.
                if (button->interactable) usable += std::string(tool) + " ";
            }
            EXPECT_EQ(usable, open);
            if (then) then(game);
        });
    };
    // Without a car no tool is open. The second start must bring back the lesson that the first
    // one left undone, and only then is the car bought.
    start(0, "", [](GameRun&) { EXPECT_EQ(focus(), "Btn-BuyGold"); });
    start(0, "", [](GameRun& game) { // closed before the first car was bought
        EXPECT_EQ(focus(), "Btn-BuyGold");
        EXPECT_EQ(enterUntil(game, ownsFirstCar, "the first car"), 1);
    });
    start(2, "Upgrade ");
    start(3, "Upgrade Maintain ");
    // The last race is back at 0, yet both buttons stay usable: what a lesson has opened is kept
    // in the store and does not depend on the race driven last.
    start(0, "Upgrade Maintain ", [](GameRun&) { EXPECT_EQ(focus(), "Btn-Maintain"); }); // worn by the lesson
    start(allRaces, "Upgrade Mod Maintain ");
    // The same holds for all three after the end of the chapter.
    start(0, "Upgrade Mod Maintain ");
}

} // namespace
