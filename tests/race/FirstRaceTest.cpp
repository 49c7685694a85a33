// The first race of a new player, with its lessons, by somebody who does what the screen says, and by others.

#include <gtest/gtest.h>

#include <random>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/ui/Tree.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceOverDlg.h"
#include "race/RacePlace.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "race/lessons/InnerTimelineGuideManager.h"
#include "testkit/Pupil.h"
#include "tutorial/UI_TutorManager.h"

namespace {

using Step = GuideItem::GuideType;

// The manager may not exist yet while the game loads; that counts as no film, so waiting on this
// is possible from the first frame.
bool filming() { return InnerTimelineGuideManager::instance && InnerTimelineGuideManager::instance->isPlaying(); }

// The extra 0.6 s is needed because the question ignores keys for a moment after it appears. A
// test that pressed Enter at once would go unheard.
void waitForChoice(GameRun& game) {
    game.runUntil([&] { return game.isShown("Guide/Control-Option/Touch"); }, 60, "the choice of the controls");
    game.run(0.6f);
}

// What each way out of the first race must leave behind: the gold, the lessons marked as done,
// time at its normal pace, and the tour under way. A failed ASSERT leaves this helper, not the
// test that called it.
void expectGarageAfterFirstRace(GameRun& game, float gold) {
    ASSERT_TRUE(Pupil::inGarage(game));
    EXPECT_EQ(LocalDB::gold, gold);
    EXPECT_FALSE(LocalDB::hasInnerGameForceGuide);
    EXPECT_EQ(Clock::scale(), 1);
    game.runUntil([] { return Pim::UI_TutorManager::GetInstance()->IsTutoring(); }, 5, "the tour to the first car");
}

bool saw(const std::vector<Step>& seen, Step step) { return std::ranges::find(seen, step) != seen.end(); }

} // namespace

TEST(FirstRace, ByTheKeysThatTheScreenShows) {
    // One store for both processes, so the second game starts from what the first one saved.
    const std::string store = newStore();
    inNewProcess([&] {
        GameRun game({.store = store, .firstRace = true});
        game.runUntil([] { return filming(); }, 60, "the opening film");
        // Names of the layers from the lowest to the topmost, so a smaller index means lying
        // underneath.
        std::vector<std::string> layers;
        for (const UiLayer* layer : UiTree::layers()) layers.push_back(layer->canvas->object()->name);
        EXPECT_LT(std::ranges::find(layers, "Frame"), std::ranges::find(layers, "SystemTip")) << "notices lie over the film";
        waitForChoice(game);
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
        GameUI::instance->resetTip(GameUI::TipType::DriftDis, true); // deeds show below the captions of the lessons
        const auto* caption = game.find("Guide/Captions/Touch/DriftRight")->get<RectTransform>();
        // Heights grow upwards, so the caption's lower edge is its position less its height, and
        // the tip has to start below that.
        EXPECT_LT(GameUI::instance->driftTip->anchoredPosition().y, caption->anchoredPosition().y - caption->size().y);
        const std::vector<Step> seen = Pupil(game).drive(200);
        // Checked one by one, whatever else was seen and in whatever order, so a lesson left out
        // is named in the failure.
        for (Step step : {Step::TurnRight, Step::TurnLeft, Step::CrashAI, Step::DriftVideo, Step::DriftRight, Step::Nitro1,
                          Step::DriftLeft, Step::Nitro2})
            EXPECT_TRUE(saw(seen, step)) << nameOf(step);
        expectGarageAfterFirstRace(game, 500);
    });
    inNewProcess([&] { // never again
        GameRun game({.store = store});
        game.runUntil([&] { return Pupil::inGarage(game); }, 30, "the garage");
        EXPECT_FALSE(game.logged("ShowGuideScene"));
    });
}

// The lessons' places and times have to suit the road's bends and the way cars drift.
TEST(FirstRace, NoDriftLessonEndsAtTheBarrier) {
    for (const char* choice : {"Touch", "AutoDrive"})
        inNewProcess([=] {
            GameRun game({.firstRace = true});
            waitForChoice(game);
            game.tap(std::string("Guide/Control-Option/") + choice);
            Pupil pupil(game);
            // Counts the looks at which the car is drifting, not separate drifts. It also guards
            // the speed check: without a drift the slowest speed would stay at 1000 and pass.
            int drifts = 0;
            float slowest = 1000;
            pupil.look = [&] {
                const XCarController* car = RaceScene::instance ? RaceScene::player() : nullptr;
                // Films and the stretches outside the lessons are left out, since the speed of the
                // car there says nothing about a drift.
                if (!car || filming() || !GuideItem::forceGuiding) return;
                drifts += car->isDrifting();
                // From the first drift on the minimum is kept to the end, so a touch of the
                // barrier after the bend is noticed as well.
                if (drifts > 0) slowest = std::min(slowest, car->currentSpeedKPH);
            };
            pupil.drive(200);
            EXPECT_GT(drifts, 2) << choice;
            EXPECT_GT(slowest, 144) << choice; // the guide takes bends at 150
        });
}

// Who only watches is shown the drift. The car must not go on turning while slow pictures hold up the lesson's time.
TEST(FirstRace, TheDriftThatIsShownGoesRoundTheBendOnSlowMachinesToo) {
    // Lengths of two pictures in turn: quick and even, five a second, and uneven ones that
    // alternate between 0.05 and 0.1 s.
    for (auto [one, next] : {std::pair{0.02f, 0.02f}, {0.2f, 0.2f}, {0.05f, 0.1f}})
        inNewProcess([=] {
            GameRun game({.firstRace = true});
            waitForChoice(game);
            game.tap("Guide/Control-Option/Touch");
            Pupil pupil(game);
            float slowest = 1000;
            pupil.look = [&] {
                // Measures a single time, as any recorded speed is below 1000, and waits until the
                // screen asks for the keys. Nobody presses them, so the game has to show the drift
                // itself.
                if (slowest < 1000 || GuideItem::curGuideType != Step::DriftRight || Pupil::askedFor(game).empty()) return;
                // Real time is counted because the game's own clock may stand or crawl during a
                // lesson. Each round runs two frames, one of each length.
                for (const double end = Clock::realTime() + 18; Clock::realTime() < end; game.frame(one), game.frame(next))
                    slowest = std::min(slowest, RaceScene::player()->currentSpeedKPH);
            };
            pupil.drive(200);
            // The speed has to end up in a band: a drift brings it below 160, and the barrier
            // would push it below 144.
            EXPECT_GT(slowest, 144) << one;
            EXPECT_LT(slowest, 160) << one << ": no drift";
        });
}

// Nor does it end at the barrier where pictures come slowly.
TEST(FirstRace, HoldingTheKeysBeforeTheSpeechEndsIsADriftToo) {
    for (float picture : {0.02f, 0.2f})
        inNewProcess([=] {
            GameRun game({.firstRace = true});
            waitForChoice(game);
            Pupil pupil(game);
            float slowest = 1000;
            pupil.look = [&] {
                // Acts as soon as the step begins, without waiting for the keys to be asked for:
                // the speech is still going on then.
                if (slowest < 1000 || GuideItem::curGuideType != Step::DriftRight) return;
                game.hold(Key::Right);
                game.hold(Key::Down);
                // Two seconds of pictures, which is a hundred short ones or ten long ones. The
                // frame is run between two readings of the speed.
                for (float time = 0; time < 2; time += picture, game.frame(picture))
                    slowest = std::min(slowest, RaceScene::player()->currentSpeedKPH);
                // Let go again, so that the pupil who drives on afterwards finds no key stuck.
                game.release(Key::Right);
                game.release(Key::Down);
            };
            pupil.drive(200);
            EXPECT_GT(slowest, 144) << picture;
            EXPECT_LT(slowest, 160) << picture << ": no drift";
        });
}

TEST(FirstRace, WithHelpAtTheWheel) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    EXPECT_TRUE(game.tap("Guide/Control-Option/AutoDrive"));
    const std::vector<Step> seen = Pupil(game).drive(200);
    // AssistedDriveGuide stands here in place of the two turns that the run by the keys expects.
    for (Step step : {Step::AssistedDriveGuide, Step::CrashAI, Step::DriftRight, Step::Nitro1, Step::DriftLeft, Step::Nitro2})
        EXPECT_TRUE(saw(seen, step)) << nameOf(step);
    expectGarageAfterFirstRace(game, 500);
}

TEST(FirstRace, WhoPressesNothingFindsTheStepWaiting) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    game.run(20);
    EXPECT_TRUE(game.isShown("Guide/Control-Option/Touch"));
    game.press(Key::Enter);
    // Both conditions are needed: the step can be current before the race has come to its stop.
    game.runUntil([] { return GuideItem::curGuideType == Step::TurnRight && GameUI::gamePaused; }, 20, "the first step");
    game.run(30);
    EXPECT_EQ(Pupil::askedFor(game), std::vector<Key>{Key::Right});
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // None of these may move the lesson on, not even Enter, which answers speeches elsewhere.
    for (Key wrong : {Key::Left, Key::Space, Key::Down, Key::Enter}) game.press(wrong);
    EXPECT_EQ(GuideItem::curGuideType, Step::TurnRight);
    // The right key ends the step while it is still held; the race goes on within a tenth of a
    // second.
    game.hold(Key::Right);
    game.run(0.1f);
    EXPECT_FALSE(GameUI::gamePaused);
    game.release(Key::Right);
    game.runUntil([] { return GuideItem::curGuideType == Step::TurnLeft && GameUI::gamePaused; }, 20, "the second step");
    game.press(Key::Left);
    const std::string place = "GameUI/BaseUI/Signs/RankTip";
    EXPECT_TRUE(game.isShown("Guide/Praise"));
    game.runUntil([] { return GuideItem::curGuideType == Step::GenerateCrashingAI && GameUI::gamePaused; }, 20, "a speech");
    // Brings up the sign of the place during the speech, so that two notices of different origin
    // are on the screen together.
    GameUI::instance->updateRankIdx(1, true);
    EXPECT_TRUE(game.isShown(place));
    // The speech holds up the race, yet both notices have to run out in these two seconds.
    game.run(2);
    for (const std::string& moment : {std::string("Guide/Praise"), place}) EXPECT_FALSE(game.isShown(moment)) << moment;
}

// "Hold both keys", says the film of a drift: somebody does.
TEST(FirstRace, TheKeysThatTheFilmShowsEndIt) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    game.press(Key::Enter);
    game.run(0.5f);
    // With the places of the two turns switched off, the car cannot set off their lessons while
    // the test works on a later one.
    for (const char* passed : {"FirstRace/TurnRight", "FirstRace/TurnLeft"}) game.find(passed)->setActive(false);
    // The step is made current before it is shown, so the lesson finds the state that the earlier
    // ones would have left.
    GuideItem::curGuideType = Step::DriftVideo;
    InnerGameGuideManager::instance->showGuide(Step::DriftVideo, -1);
    // Far enough into the film for the keys to be on show; pressed from here on they count.
    game.run(8);
    game.hold(Key::Down);
    game.run(0.2f);
    // One of the two keys is not enough, and must not end the film.
    EXPECT_EQ(GuideItem::curGuideType, Step::DriftVideo);
    game.hold(Key::Right);
    game.run(0.2f);
    EXPECT_EQ(GuideItem::curGuideType, Step::DriftRight);
}

// After the drift to the left the race ends by itself, but not while the last lesson still waits.
TEST(FirstRace, TheLastLessonWaitsAndItsFilmCanBeSkipped) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    game.press(Key::Enter);
    game.run(0.3f);
    auto* lessons = InnerGameGuideManager::instance.get();
    for (const char* passed : {"FirstRace/TurnRight", "FirstRace/TurnLeft"}) game.find(passed)->setActive(false);
    // Plays the end of the left drift by hand and puts the last lesson up right behind it. That
    // sets the race's own ending against a lesson that is still open.
    GuideItem::curGuideType = Step::DriftLeft;
    lessons->hideGuide(true);
    GuideItem::curGuideType = Step::Nitro2;
    lessons->showGuide(Step::Nitro2, -1);
    // Long enough for the race to have ended by itself if the waiting lesson did not hold it.
    game.run(15);
    EXPECT_TRUE(GameUI::gamePaused);
    EXPECT_EQ(Pupil::askedFor(game), std::vector<Key>{Key::Space});
    // The first press may go to the speech instead of the nitro, so up to three are allowed; the
    // loop stops once the step has changed.
    for (int i = 0; i < 3 && GuideItem::curGuideType == Step::Nitro2; ++i) {
        game.press(Key::Space);
        game.run(0.2f);
    }
    game.runUntil([] { return filming(); }, 4, "the last film");
    game.run(0.5f);
    game.press(Key::Escape);
    EXPECT_FALSE(filming());
    game.runUntil([] { return GameUI::levelComplete; }, 2, "the end of the race");
    const auto& table = GameUI::instance->raceOverDlgA;
    game.runUntil([&] { return table->isShow; }, 10, "the table");
    EXPECT_EQ(table->rankTxt->text, placeText(1)); // as the film shows it, wherever the car was
    // A reference, so the checks below see the order as it stands after the rivals have come in.
    const auto& cars = RaceScene::instance->rankedCars;
    EXPECT_EQ(cars.front(), RaceScene::player());
    game.runUntil([&] { return std::ranges::none_of(cars, &XCarController::isRacing); }, 30, "the rivals to come in");
    // The player was put first whatever the car's position, so the times have to fit that: each
    // strictly longer than the one before it in the table.
    for (std::size_t i = 1; i < cars.size(); ++i) EXPECT_GT(cars[i]->totalRunTime, cars[i - 1]->totalRunTime) << i;
}

// A machine that stands still again and again behind the last drift: the car is not there yet when its time is up.
TEST(FirstRace, TheLastLessonComesHoweverOftenPicturesStop) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    game.tap("Guide/Control-Option/AutoDrive");
    Pupil pupil(game);
    pupil.look = [&] {
        // From the end of the left drift on, each look costs a picture of two seconds, so time
        // runs out in leaps while the car covers little ground.
        if (GuideItem::lastGuideType == Step::DriftLeft) game.frame(2);
    };
    EXPECT_TRUE(saw(pupil.drive(200), Step::Nitro2));
}

TEST(FirstRace, MouseAndEscapeSkipTheOpeningFilmsAndNoHastyKeyAnswersTheQuestion) {
    GameRun game({.firstRace = true});
    game.runUntil([] { return filming(); }, 60, "the opening film");
    game.run(0.5f);
    // Kept before the tap, so that this film can be seen to stop; skipping one leads to the next
    // and not straight to the question.
    const SceneObject* film = game.find("FirstRace/Rivals");
    game.tap("FirstRace/Film/Frame/Skip");
    EXPECT_FALSE(film->isActive()) << "the next one plays";
    // The number of films is left open, with ten presses as a limit against waiting forever.
    for (int i = 0; i < 10 && filming(); ++i) game.press(Key::Escape);
    ASSERT_TRUE(game.isShown("Guide/Control-Option/Touch"));
    // Escape is tried as well: so soon after the films it must not open the question about
    // skipping either.
    for (Key key : {Key::Escape, Key::Enter, Key::Space}) game.press(key);
    for (int i = 0; i < 10; ++i) game.run(0.2f), game.press(Key::Enter); // however long he hammers
    EXPECT_FALSE(game.isShown("Guide/SkipTip"));
    EXPECT_TRUE(game.isShown("Guide/Control-Option/Touch"));
    // Half a second without a key is what makes the question listen; during the hammering above
    // the gaps were 0.2 s.
    game.run(0.5f);
    game.press(Key::Enter);
    EXPECT_FALSE(game.isShown("Guide/Control-Option/Touch"));
}

TEST(FirstRace, WhoLeavesAtTheTableHasFinishedIt) {
    const std::string store = newStore();
    inNewProcess([&] {
        GameRun game({.store = store, .firstRace = true});
        waitForChoice(game);
        game.press(Key::Enter);
        // Jumps to the closing film as if the lessons were over, which saves driving the whole
        // race.
        GuideItem::forceGuiding = false;
        InnerTimelineGuideManager::instance->PlayTimelineGuide(Step::GuideEnd);
        // The process ends here, with the table open and nothing claimed. What the second game
        // finds must have been saved by now.
        game.runUntil([&] { return game.isShown("GameUI/RaceOverDlg"); }, 30, "the table");
    });
    inNewProcess([&] {
        GameRun game({.store = store});
        game.runUntil([&] { return Pupil::inGarage(game); }, 30, "the garage");
        expectGarageAfterFirstRace(game, 500);
    });
}

TEST(FirstRace, WhoPressesEverythingArrivesInTheGarage) {
    for (unsigned seed : {1u, 2u})
        inNewProcess([=] {
            GameRun game({.firstRace = true});
            // A fixed seed repeats the same keys on each run, so a failure can be played again.
            // The standard lays down this generator's output, and the plain remainder keeps it the
            // same everywhere.
            std::mt19937 chance(seed);
            constexpr Key all[] = {Key::Left, Key::Right, Key::Down, Key::Up, Key::Space, Key::Enter, Key::Escape, Key::Tab};
            game.runUntil([] { return RaceScene::instance.get(); }, 60, "the race");
            // Each round lasts 0.24 s, 0.1 with the key down and 0.14 without, so 400 s of play
            // are about 1667 keys.
            for (float time = 0; time < 400 && !Pupil::inGarage(game); time += 0.24f) {
                const Key key = all[chance() % std::size(all)];
                game.hold(key);
                game.run(0.1f);
                game.release(key);
                game.run(0.14f);
            }
            ASSERT_TRUE(Pupil::inGarage(game));
            // Pauses and slow motion may have been cut short at odd moments; none of them may
            // leave time altered.
            EXPECT_EQ(Clock::scale(), 1);
        });
}

// At eight pictures a second the race still stops where the lesson begins, and speech comes to its end.
TEST(FirstRace, OnAMachineThatIsFarTooSlow) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    game.press(Key::Enter);
    // At most 400 pictures of 0.125 s, or 50 s of play. The condition is asked once more at the
    // end, so running out of pictures gives false.
    const auto slowly = [&](const std::function<bool()>& until) {
        for (int i = 0; i < 400 && !until(); ++i) game.frame(0.125f);
        return until();
    };
    EXPECT_TRUE(slowly([] { return GameUI::gamePaused; }));
    EXPECT_EQ(GuideItem::curGuideType, Step::TurnRight);
    EXPECT_EQ(Pupil::askedFor(game), std::vector<Key>{Key::Right});
    // Pressed and let go before any picture is drawn; the press has to be remembered until the
    // next one.
    game.hold(Key::Right); // a tap shorter than a frame
    game.release(Key::Right);
    game.frame(0.125f);
    EXPECT_FALSE(GameUI::gamePaused);
}

TEST(FirstRace, SkippingAsksFirstAndNeverTakesGold) {
    GameRun game({.firstRace = true});
    waitForChoice(game);
    // More than the 500 that the first race leaves a new player with: leaving early must not set
    // the sum back to that.
    LocalDB::updateGold(900);
    game.press(Key::Escape);
    EXPECT_TRUE(game.isShown("Guide/SkipTip"));
    // A second Escape takes the question back, and the choice of the controls underneath stays
    // unanswered.
    game.press(Key::Escape);
    EXPECT_FALSE(game.isShown("Guide/SkipTip"));
    EXPECT_EQ(Clock::scale(), 0) << "the choice still stands still";
    game.press(Key::Escape);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("Guide/SkipTip/Frame/Body/ConfirmBtn");
    game.runUntil([&] { return Pupil::inGarage(game); }, 30, "the garage");
    expectGarageAfterFirstRace(game, 900);
}

// Where pictures come unevenly the car must stand all the same before it reaches the next lesson, or the film after it.
TEST(FirstRace, NoFilmBeginsUnderTheSpeechAboutRamming) {
    // Even and uneven pictures, from 12 and a half a second on average in the first pair down to
    // two and a half in the last.
    for (auto [one, next] : {std::pair{0.05f, 0.1f}, {0.08f, 0.12f}, {0.02f, 0.25f}, {0.4f, 0.4f}})
        inNewProcess([=] {
            SCOPED_TRACE(std::to_string(one) + " and " + std::to_string(next));
            GameRun game({.firstRace = true});
            waitForChoice(game);
            game.tap("Guide/Control-Option/AutoDrive");
            for (const char* passed : {"FirstRace/TurnRight", "FirstRace/TurnLeft"}) game.find(passed)->setActive(false);
            // Even rounds take the first length and odd ones the second. It stops at the first
            // pause, which has to belong to the speech and not to something behind it.
            for (int i = 0; i < 400 && !GameUI::gamePaused; ++i) game.frame(i % 2 ? next : one);
            EXPECT_EQ(GuideItem::curGuideType, Step::GenerateCrashingAI);
            EXPECT_FALSE(filming());
        });
}

// The other car comes past on the side that the screen then asks for; clumsy hands hit it as well.
TEST(FirstRace, WhoeverPressesTheKeyRamsTheOtherCar) {
    for (const char* choice : {"Touch", "AutoDrive"})
        for (const std::string hands : {"early", "short", "late"})
            inNewProcess([=] {
                SCOPED_TRACE(choice + (" " + hands));
                GameRun game({.firstRace = true});
                waitForChoice(game);
                game.tap(std::string("Guide/Control-Option/") + choice);
                for (const char* passed : {"FirstRace/TurnRight", "FirstRace/TurnLeft"}) game.find(passed)->setActive(false);
                game.runUntil([] { return GuideItem::curGuideType == Step::GenerateCrashingAI && GameUI::gamePaused; }, 20,
                              "the word about the other car");
                // Opens the question about skipping and declines it. The half second lets the
                // question start to listen before Enter answers it.
                const auto keepDriving = [&] {
                    game.press(Key::Escape); // "Skip the lesson?"
                    game.run(0.5f);
                    game.press(Key::Enter);
                    game.run(0.1f);
                };
                if (hands == "early") game.hold(Key::Right);
                if (hands == "late") {
                    game.run(5); // all is said
                    keepDriving();
                    // The same Enter must not also be taken as the answer to the speech that lies
                    // behind the question.
                    EXPECT_TRUE(GameUI::gamePaused) << "that Enter was the answer";
                }
                for (int i = 0; i < 2; ++i) game.press(Key::Enter), game.run(0.2f); // the speech, then on
                const auto* lessons = InnerGameGuideManager::instance.get();
                game.runUntil([&] { return lessons->crashingAIOvertaked; }, 5, "the other car to come past");
                // Valid as long as the other car exists. It is gone by the end of the test, so all
                // uses stand before the ramming.
                const SceneObject& other = *lessons->crashAICarEngine->carBody;
                // Measured in the axes of the player's own car: more than 2.5 to the right, the
                // side of the key that is asked for.
                EXPECT_GT(RaceScene::player()->trans->toLocal(other.position()).x, 2.5f);
                EXPECT_LT(maths::angle(other.up(), kUp), 4) << "it stands on its wheels";
                if (hands == "late") {
                    for (Key wrong : {Key::Left, Key::Space, Key::Down, Key::Enter}) game.press(wrong);
                    keepDriving();
                    // Half a minute without an answer: the race has to stay stopped and go on
                    // asking for the same key.
                    game.run(30);
                    EXPECT_TRUE(GameUI::gamePaused);
                    EXPECT_EQ(Pupil::askedFor(game), std::vector<Key>{Key::Right});
                }
                game.run(0.1f);
                if (hands != "early") game.hold(Key::Right);
                // For the short hand this is about four pictures, and the car must be hit all the
                // same.
                game.run(hands == "short" ? 0.08f : 2.0f);
                game.release(Key::Right);
                game.runUntil([] { return filming(); }, 15, "the lesson of drifting");
                // Exactly one: holding the key for two seconds may not count the same car twice.
                EXPECT_EQ(GameUI::knockDownCount, 1);
                EXPECT_FALSE(lessons->crashAICarEngine);
            });
}
