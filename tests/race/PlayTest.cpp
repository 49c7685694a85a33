// A race as a player goes it: with keys alone, from the garage to the coins and back.

#include <csignal>

#include <gtest/gtest.h>

#include "app/LoadingScreen.h"
#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceResult.h"
#include "race/RaceScene.h"
#include "race/RatingDlg.h"
#include "testkit/Beginner.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "testkit/ManyGames.h"

namespace {

// Gives null when there is no event system or nothing has the focus, so callers test it before
// they read the name.
const SceneObject* focused() { return EventSystem::current() ? EventSystem::current()->focus() : nullptr; }

// Every test of this fixture gets a game of its own, which is already running when its body
// begins.
struct Played : testing::Test {
    GameRun game;

    // Serves at the beginning as well as after a race. The frame at the end lets the garage settle
    // once the loading screen is gone.
    void toGarage() {
        game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 25, "the garage");
        game.frame();
    }
    void race() { // to "GO"
        toGarage();
        startNextRace(game);
        // The scene reports its start before the cars may go; readied is the later of the two and
        // marks the "GO".
        game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 8, "the race");
        game.runUntil([] { return XGlobal::readied; }, 10, "the start");
    }
    XCarController& player() { return *RaceScene::instance->playerCarEngine; }
    // From the result to the garage.
    void claim() {
        // Three screens follow each other: the result, the rating and the way on. Each Enter waits
        // for the focus to reach that screen's button, since an earlier one would go to whatever
        // had it before.
        for (const char* button : {"BtnNext", "BBtnNext", "BtnNext"}) {
            game.runUntil([&] { return focused() && focused()->name == button; }, 4, button);
            game.press(Key::Enter);
        }
    }
};

TEST_F(Played, ARaceWithKeysPaysAndLeadsBack) {
    LocalDB::controlMode = LocalDB::ControlMode::Touch;
    race();
    game.run(2);
    game.press(Key::Escape);
    ASSERT_TRUE(game.isShown("GameUI/PauseDlg"));
    // The race clock must stand still for the whole second of the pause.
    const float pausedAt = player().totalRunTime;
    game.run(1);
    EXPECT_EQ(player().totalRunTime, pausedAt);
    game.press(Key::Escape);
    EXPECT_FALSE(game.isShown("GameUI/PauseDlg"));

    EXPECT_GT(Beginner(game, 2).drive(150), 50);
    ASSERT_TRUE(GameUI::levelComplete);
    const int place = player().rankIdx;
    EXPECT_LE(place, 3); // a beginner's race
    game.runUntil([] { return focused() && focused()->name == "BtnNext"; }, 4, "the result");
    EXPECT_TRUE(game.isShown("GameUI/RaceOverDlg"));
    EXPECT_GT(LocalDB::getLevelBestTime(0, 0), 50);
    game.press(Key::Enter);
    EXPECT_TRUE(AudioPlayer::Instance()->isSoundPlaying(std::string("Tap")));
    game.runUntil([] { return focused() && focused()->name == "BBtnNext"; }, 4, "the rating");
    // Stars fall with the place: 3 for the first, 1 for the third. The check of the place above
    // keeps this from going below 1.
    EXPECT_EQ(LocalDB::getSubLevelStar(0, 0), 4 - place);
    const auto* firstRow = GameUI::instance->ratingDlg->tipItems.front()->get<Text>("Lab-ShowItems");
    EXPECT_EQ(firstRow->text, "Finish " + XGlobal::getStarRankDetail(place));
    // Read while the rating is up and before the claim, so that the rise can only come from this
    // Enter.
    const float before = LocalDB::gold;
    game.press(Key::Enter);
    EXPECT_GT(LocalDB::gold, before);
    game.runUntil([] { return focused() && focused()->name == "BtnNext"; }, 4, "the way on");
    game.press(Key::Enter);
    toGarage();
    // Back in the garage the interface of the race must be gone, not just hidden.
    EXPECT_FALSE(GameUI::instance);
}

// How often he wins them only many races can say: see FirstRaces.
TEST_F(Played, ABeginnersFirstTwoRacesFollowEachOtherAndPayStarsByPlace) {
    for (int match : {0, 1}) {
        race();
        EXPECT_EQ(XGlobal::curlv, match);
        Beginner(game).drive(150);
        const int place = player().rankIdx;
        claim();
        // In the first race the sixth place would give 4 - 6 = -2, so the stars stop at 0. The
        // duel knows only 3 stars or none.
        const int stars = match == 0 ? std::max(0, 4 - place) : place == 1 ? 3 : 0; // the second is a duel
        EXPECT_EQ(LocalDB::getSubLevelStar(0, match), stars);
    }
    toGarage();
}

TEST_F(Played, AVideoInThePauseTellsWhatItPaid) {
    race();
    // The video lasts 2 seconds, well within the 5 allowed for the gold to arrive.
    VornSdk::use(R"({"rewardVideos": true, "rewardVideoLength": 2, "rewardVideoPause": 600})");
    game.press(Key::Escape);
    game.run(0.5f);
    const float before = LocalDB::gold;
    game.tap("GameUI/PauseDlg/SettingContent/Content/Videos/Btn_Video_Gold");
    game.runUntil([&] { return LocalDB::gold == before + 500; }, 5, "the gold");
    // Gives an empty text while the notice is hidden, so the same function can wait for it to
    // appear and to go.
    const auto said = [&] {
        const SceneObject* notice = game.find("GameUI/SystemTip/Normal");
        return notice->isActive() ? notice->get<Text>("Text")->text : "";
    };
    game.runUntil([&] { return said() == "You got 500 gold"; }, 5, "the notice");
    // The pause holds the game's time at 0, so the notice has to count its stay by another clock,
    // or it would never leave.
    game.runUntil([&] { return said().empty(); }, 5, "its end, though the race stands still");
}

TEST_F(Played, FromThePauseIntoANewRaceOrBack) {
    race();
    auto paused = [&] {
        game.run(2);
        game.press(Key::Escape);
        return game.isShown("GameUI/PauseDlg");
    };
    ASSERT_TRUE(paused());
    // Moves the focus away from the first button before the pause is closed. The next pause must
    // begin at BtnContinue again.
    game.press(Key::Down);
    game.press(Key::Escape);
    ASSERT_TRUE(paused());
    EXPECT_EQ(focused()->name, "BtnContinue") << "each time";
    game.press(Key::Down);
    EXPECT_EQ(focused()->name, "BtnReplay");
    // The reference becomes empty when its object is destroyed. Without it the wait below could be
    // met by the old race, which has an interface and a started scene as well.
    const Ref<GameUI> first = GameUI::instance;
    game.press(Key::Enter);
    game.runUntil([&] { return !first && GameUI::instance && RaceScene::instance && RaceScene::instance->racingStarted; }, 10,
                  "the new race");
    // The old race was left while time stood still; the new one must not inherit that.
    EXPECT_EQ(Clock::scale(), 1);
    game.runUntil([&] { return game.isShown("GameUI/BaseUI"); }, 10, "its start");
    ASSERT_TRUE(paused());
    game.press(Key::Down);
    game.press(Key::Down);
    EXPECT_EQ(focused()->name, "BtnExit");
    game.press(Key::Enter);
    toGarage();
    EXPECT_EQ(Clock::scale(), 1);
    // Leaving through the pause pays nothing.
    EXPECT_EQ(LocalDB::gold, 0);
}

// The action runs in the garage, after the store and settings are loaded and before the race
// starts. Tests use it to set what the race and its rating will read.
void startFirstRace(GameRun& game, const Action& before = {}) {
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 25, "the garage");
    callIfSet(before);
    game.frame();
    startNextRace(game);
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 8, "the race");
    game.runUntil([] { return XGlobal::readied; }, 10, "the start");
}
void winFirstRace(GameRun& game, const Action& before = {}) {
    startFirstRace(game, before);
    // One short touch of a control is enough to count as taking part. Without it the race would
    // pay neither style nor record, and the sums expected below would be wrong.
    game.hold(Key::Left); // he took part
    game.run(0.1f);
    game.release(Key::Left);
    // The place is set by hand just before the end, so the reward does not depend on how the race
    // went.
    RaceScene::instance->playerCarEngine->rankIdx = 1;
    GameUI::instance->gameOver();
}
// Goes from the finish to the rating. The payout is the full path of the panel that the settings
// call for, so the wait fails if another panel comes up.
void showRating(GameRun& game, const std::string& payout) {
    game.runUntil([&] { return game.isShown("GameUI/RaceOverDlg"); }, 3, "the result");
    game.run(0.5f);
    game.tap("GameUI/RaceOverDlg/Frame/BtnNext");
    game.runUntil([&] { return game.isShown(payout); }, 4, "the rating");
}

// Any one race can be lost by bad luck, and five in a row were. Who steers himself finds the first one hardest.
TEST(FirstRaces, ABeginnerMostlyWinsThem) {
    using Mode = LocalDB::ControlMode;
    struct Case {
        int race;
        const char* hands;
        Mode mode;
        int least;
    };
    // Each case is driven 15 times, with the seeds 1 to 15, and at least 8 wins, or 7 for the
    // clumsy driver, are asked of it.
    for (const Case& each : {Case{0, "beginner", Mode::Tilt, 8}, {1, "beginner", Mode::Tilt, 8}, {0, "clumsy", Mode::Touch, 7}}) {
        const std::vector<int> places = playMany(
            std::vector<unsigned>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15},
            [each](unsigned seed) {
                GameRun game({.seed = seed});
                waitForGarage(game);
                LocalDB::updateControlMode(each.mode);
                startRace(0, each.race);
                game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 10, "the race");
                game.runUntil([] { return XGlobal::readied; }, 12, "the start");
                // The seed goes to the game as well as to the driver, so both differ from race to
                // race.
                Beginner hands(game, seed);
                hands.driveAs(each.hands);
                hands.drive(150);
                // A race not finished in time gives 0, which counts as no win.
                return GameUI::levelComplete ? RaceScene::player()->rankIdx : 0;
            },
            2);
        EXPECT_GE(std::ranges::count(places, 1), each.least)
            << each.hands << " in race " << each.race << ": " << testing::PrintToString(places);
    }
}

TEST(Rating, WhoNeverTouchesAControlIsPaidNeitherForStyleNorForARecord) {
    for (const auto mode : {LocalDB::ControlMode::Touch, LocalDB::ControlMode::AutoDrive})
        for (const Key key : {Key::None, Key::Left, Key::Space, Key::Down})
            inNewProcess([=] {
                GameRun game;
                startFirstRace(game, [=] { LocalDB::updateControlMode(mode); });
                game.run(1);
                // Key::None stands for the player who does nothing. The others hold one key for a
                // tenth of a second, and even Down alone is enough.
                if (key != Key::None) game.hold(key);
                game.run(0.1f);
                if (key != Key::None) game.release(key);
                game.run(1);
                // Three safe drives are worth 30 and the record 27, while sixth place adds
                // nothing: 57 for whoever touched a key, 0 for whoever did not.
                GameUI::safeDriveCount = 3;
                RaceScene::player()->rankIdx = 6;
                GameUI::instance->gameOver();
                EXPECT_EQ(RaceScene::playerResult()->coins, key == Key::None ? 0 : 30 + 27)
                    << nameOf(mode) << ", key " << static_cast<int>(key);
            });
}

constexpr float coins = 270 + 27; // three new stars, new record

// However the player leaves the result, its coins are paid, and paid once.
TEST(Rating, PaysOnceWhateverIsPressed) {
    // One way to leave the result, and how many times the reward of 297 must be in the store
    // afterwards.
    struct Case {
        const char* what;
        const char* videos;               // provider
        std::vector<std::string> presses; // "!": the next one follows at once
        int times;                        // the coins that are paid
        bool direct = false;              // the look whose double asks no question
        bool early = false;               // closes the game before the result is up
    };
    // The first provider has no videos, so nothing can be doubled; the second shows them.
    const char *none = "{}", *videos = R"({"rewardVideos": true})";
    for (const Case& c : {
             Case{"claim, twice", none, {"ABtnNext", "ABtnNext"}, 1},
             Case{"double, then claim", videos, {"BtnDouble", "ABtnNext"}, 2},
             Case{"double at once, twice", videos, {"BtnDouble!", "BtnDouble", "BtnMissout"}, 2, true},
             Case{"double at once before the next video",
                  R"({"rewardVideos": true, "rewardVideoPause": 1000})",
                  {"BtnDouble", "BtnMissout"},
                  1,
                  true},
             Case{"claim while the video runs", videos, {"BtnDouble!", "ABtnNext"}, 1},
             Case{"a video that fails, then on",
                  R"({"rewardVideos": true, "rewardVideosFail": true})",
                  {"BtnDouble", "BtnNext"},
                  1},
             Case{"again, unpaid", none, {"BtnReplay"}, 1},
             Case{"on, unpaid", none, {"BtnNext"}, 1},
             Case{"close the game", none, {}, 1},
             Case{"close the game at the finish", none, {}, 1, false, true},
         }) {
        SCOPED_TRACE(c.what);
        const std::string store = newStore();
        // The panel follows from the same flag that is put into rating_btn_config below, so the
        // two have to be changed together.
        const std::string panel = std::string("GameUI/RatingDlg/Frame/Panel") + (c.direct ? "B1" : "A");
        inNewProcess([&] {
            GameRun game({.store = store});
            winFirstRace(game, [&] {
                VornSdk::use(c.videos);
                // In the case with the long pause one video is shown beforehand. Its wait still
                // runs at the rating, so the double is not granted and the coins are paid once.
                if (std::string_view(c.videos).ends_with("1000}")) VornSdk::ShowRewardAd(0);
                XGlobal::rating_btn_config = {c.direct, 1};
                XGlobal::level_double_config = {true, 0};
                LocalDB::updateGameOverDoubleRewardADConfirm(true);
            });
            // The process ends right after the finish, with nothing claimed. The next start has to
            // pay.
            if (c.early) return;
            showRating(game, panel);
            // Until something is pressed the coins are owed, not paid.
            EXPECT_EQ(LocalDB::gold, 0);
            for (std::string name : c.presses) {
                // The mark is cut off to get the button's name. Without the wait no frame passes
                // before the next press, as with two taps at once.
                const bool wait = name.back() != '!';
                if (!wait) name.pop_back();
                // An earlier press may already have led out of the race, and then there is nothing
                // left to press.
                if (!GameUI::instance) break;
                SceneObject* button = game.find(panel)->child(name);
                // Some buttons are not direct children of the panel but stand elsewhere in the
                // dialog, as the question about the video may.
                if (!button) button = game.find("GameUI/RatingDlg")->descendant(name);
                // The button is switched on even if the dialog has hidden it, so that a press at
                // the wrong moment is tried too.
                button->setActive(true);
                button->get<Button>()->press();
                if (wait) game.run(0.8f);
            }
        });
        // A second process opens the same store, so this counts what was saved, together with
        // anything a new start still pays. Paid twice it is 594.
        inNewProcess([&] {
            GameRun game({.store = store});
            game.run(2);
            EXPECT_EQ(LocalDB::gold, coins * static_cast<float>(c.times));
            EXPECT_EQ(LocalDB::getSubLevelStar(0, 0), 3);
        });
    }
}

TEST(Rating, TheVideoButtonAsksForWhatItPaysOrSaysHowLongItWaits) {
    const std::string panel = "GameUI/RatingDlg/Frame/PanelB0";
    for (const bool waits : {false, true})
        inNewProcess([&] {
            GameRun game;
            winFirstRace(game, [&] {
                VornSdk::use(R"({"rewardVideos": true, "rewardVideoPause": 600})");
                // A video shown in the garage starts the pause of 600 seconds, that is ten
                // minutes.
                if (waits) VornSdk::ShowRewardAd(0);
                XGlobal::rating_btn_config = {true, 0};
                XGlobal::level_over_free_diamond_double_config = {true, 5};
                LocalDB::updateLevelOverDiamondVideoEnableState(true);
                LocalDB::updateLevelOverDiamondVideoState(1, 1, true);
            });
            showRating(game, panel);
            game.run(0.5f);
            const SceneObject& question = *GameUI::instance->ratingDlg->ADConfirmPanel;
            ASSERT_EQ(game.isShown(panel + "/BtnDouble/NoVideo"), waits);
            if (waits) {
                // The text holds from the first second after the video until a minute after it, so
                // the way from the garage to the rating must take less than that.
                EXPECT_TRUE(game.find(panel + "/BtnDouble/NoVideo/Text")->get<Text>()->text.starts_with("Next video in 09:"));
                EXPECT_FALSE(game.find(panel + "/BtnDouble")->get<Button>()->isUsable());
                // The button is locked while it waits, so there is no question to look at.
                return;
            }
            game.tap(panel + "/BtnDouble");
            game.run(0.3f);
            EXPECT_EQ(question.get<Text>("Frame/Title")->text, "Diamonds on top");
            // The number in the question has to be the 5 that was configured above.
            EXPECT_NE(question.get<Text>("Frame/Body/Text")->text.find("5 diamonds"), std::string::npos);
        });
}

// Nobody pays for another's car, nor races on with what was lent for one race or is worn out.
TEST(Rating, WhatFollowsDependsOnWhoseCarItWas) {
    struct Case {
        const char* what;
        bool own, testDrive, worn;
        std::string ways;
    };
    // Only the player's own car can be upgraded, and it can race again only if it is not worn out.
    // The other two leave just the way on.
    for (const Case& c : {Case{"his own", true, false, false, "again, upgrade"}, Case{"worn out", true, false, true, "upgrade"},
                          Case{"lent by a video", false, false, false, ""}, Case{"a test drive", false, true, false, ""}})
        inNewProcess([&] {
            SCOPED_TRACE(c.what);
            GameRun game;
            startFirstRace(game, [&] {
                XGlobal::rating_btn_config = {false, 0};
                LocalDB::updateUpgradeGuideState(false);
                LocalDB::updateDynamicMaintainGuideState(false);
                XGameConfigs::Match& match = *XGlobal::careerMatch(0, 0);
                // The match is changed in the loaded configuration before the race starts: it
                // becomes a test drive with the car of index 1.
                if (c.testDrive) match.type = XGameConfigs::MatchType::TestDrive, match.needCarIdx = 1;
                // The remaining lines lend a car, which the player's own does not need. Only the
                // car lent by a video is also marked as free to play.
                if (c.own) return;
                LocalDB::updateCarCanFreePlayState(XGlobal::getCarNameByIdx(1), !c.testDrive);
                XGlobal::lendCar(1);
            });
            EXPECT_EQ(XGlobal::ownsCurCar(), c.own);
            if (c.worn) LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 100);
            game.press(Key::Escape);
            // The pause follows a different rule from the rating: here only wear hides the replay,
            // while a lent car still offers it.
            EXPECT_EQ(game.isShown("GameUI/PauseDlg/SettingContent/Content/Ways/BtnReplay"), !c.worn);
            game.press(Key::Escape);
            game.run(0.2f);
            RaceScene::player()->rankIdx = 2;
            GameUI::instance->gameOver();
            const std::string panel = "GameUI/RatingDlg/Frame/PanelA";
            showRating(game, panel);
            game.tap(panel + "/ABtnNext");
            game.run(2);
            const RatingDlg& rating = *GameUI::instance->ratingDlg;
            // The way on must be there in every case, so that nobody is stuck at the rating.
            EXPECT_TRUE(rating.nextBtn->isActive());
            std::string ways = rating.replayBtn->isActive() ? "again" : "";
            if (rating.upgradeBtn->isActive()) ways += ways.empty() ? "upgrade" : ", upgrade";
            EXPECT_EQ(ways, c.ways);
        });
}

// From the line on the race is the player's. What he has not claimed is paid by a later start, wherever the game is killed on the
// way.
TEST(Rating, AKilledGamePaysItsCoinsOnce) {
    const std::string panel = "GameUI/RatingDlg/Frame/PanelB0";
    enum class Killed { AtTheLine, BeforeTheClaim, AfterTheClaim };
    for (const Killed when : {Killed::AtTheLine, Killed::BeforeTheClaim, Killed::AfterTheClaim}) {
        SCOPED_TRACE(static_cast<int>(when));
        const std::string store = newStore();
        // The child kills itself only if none of its checks failed. A failed check therefore shows
        // up here as a different way of ending.
        EXPECT_EQ(killedInNewProcess([&] {
                      GameRun game({.store = store});
                      winFirstRace(game);
                      // Killed at the line, the game has shown no result yet, so the reward must
                      // already be in the store by then.
                      if (when != Killed::AtTheLine) showRating(game, panel);
                      EXPECT_EQ(LocalDB::gold, 0);
                      if (when == Killed::AfterTheClaim) {
                          game.tap(panel + "/BBtnNext");
                          game.run(1.5f);
                      }
                      if (!testing::Test::HasFailure()) raise(SIGKILL);
                  }),
                  -SIGKILL);
        // Three more starts are killed in turn, the first as soon as the store is loaded. The
        // coins must be there at once, and each later start must find them paid and not add them
        // again.
        for (const int frames : {0, 1, 60}) // after the store was loaded
            EXPECT_EQ(killedInNewProcess([&] {
                          GameRun game({.store = store});
                          game.runUntil([] { return LocalDB::hasInit; }, 5, "the store");
                          for (int i = 0; i < frames; ++i) game.frame();
                          EXPECT_EQ(LocalDB::gold, coins);
                          if (!testing::Test::HasFailure()) raise(SIGKILL);
                      }),
                      -SIGKILL);
        // A last start that ends normally: still 297 coins, and the three stars were kept as well.
        inNewProcess([&] {
            GameRun game({.store = store});
            game.run(2);
            EXPECT_EQ(LocalDB::gold, coins);
            EXPECT_EQ(LocalDB::getSubLevelStar(0, 0), 3);
        });
    }
}

} // namespace
