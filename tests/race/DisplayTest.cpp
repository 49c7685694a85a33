// What the display shows during a race, and when.

#include <gtest/gtest.h>

#include "CareerRace.h"
#include "engine/ui/Check.h"
#include "engine/ui/Ui.h"
#include "race/Item.h"
#include "race/RacePlace.h"
#include "race/RaceResult.h"

using MatchType = CareerRace::MatchType;
using Tip = GameUI::TipType;

static std::string textOf(GameRun& game, const std::string& path) {
    const SceneObject* object = game.find("GameUI/" + path);
    const Text* text = object ? object->get<Text>() : nullptr;
    return text ? text->text : "(no text)";
}
// Null counts as off, so a child that was not found needs no check of its own.
static bool isOn(const SceneObject* object) { return object && object->isActive(); }

TEST(Display, CountdownKeepsItsTimes) {
    CareerRace race;
    race.load();
    race.game.run(0.3f);
    GameUI& ui = *GameUI::instance;
    struct Moment {
        const char* what;
        float due;
        std::function<bool()> came;
        // Stays at -1 until the moment comes. One that is missed is thus at least 1 s from its due
        // time and fails the check at the end, whose tolerance is 0.1.
        float at = -1;
    };
    // The returned check keeps the pointer to the name and a reference to the display; both
    // outlive it, as the names are literals.
    auto digit = [&](const char* name) { return [&ui, name] { return isOn(ui.countDown->child(name)); }; };
    float released = -1, now = 0;
    std::vector<Moment> moments{{"3", 0, digit("3")},
                                {"2", 1.6f, digit("2")},
                                {"1", 3.2f, digit("1")},
                                {"cars ready", 4.5f, [] { return GameUI::isReady; }},
                                {"GO", 5.2f, digit("GO")},
                                {"released", 5.2f, [&] { return released >= 0; }},
                                {"display", 6.1f, [&] { return isOn(ui.baseUI); }},
                                {"over", 7.1f, [&] { return !isOn(ui.countDown); }}};
    // The callback copies the loop's own time, which puts the release on the same scale as the
    // moments that are polled.
    ui.startCountDown([&] { released = now; });
    for (; now < 7.5f; now += 0.02f) {
        // Polled before the frame is run, and written down once: the first time at which the
        // condition holds is the one that counts.
        for (Moment& m : moments)
            if (m.at < 0 && m.came()) m.at = now;
        // With steps of 0.02 this window lets one step through at about 2 s, in the middle of the
        // countdown, where Escape must not pause the game.
        if (std::abs(now - 2) < 0.01f) race.game.press(Key::Escape);
        EXPECT_FALSE(GameUI::gamePaused);
        race.game.frame();
    }
    for (const Moment& m : moments) EXPECT_NEAR(m.at, m.due, 0.1f) << m.what;
}

TEST(Display, ACarAlongsideKeepsItsNameInSight) {
    CareerRace race;
    race.start();
    GameUI& ui = *GameUI::instance;
    const SceneObject& eye = *Camera::main()->object();
    // With 5 ahead and 20 to the side the car stands about 76 degrees off the line of sight. Its
    // tag must still lie within the screen's width, give or take a pixel.
    for (float side : {-20.0f, 0.0f, 20.0f}) {
        const Vec3 at = eye.position() + eye.forward() * 5.0f + eye.right() * side;
        ui.updateFrontCarTip(at.x, at.y, at.z, 8);
        const Rect tag = ui.frontCarTip->screenRect();
        EXPECT_TRUE(tag.x >= -1 && tag.x + tag.width <= static_cast<float>(Screen::width()) + 1) << side << ": " << tag.x;
    }
    // One far away is named at the horizon, also when the road has turned aside.
    const Vec3 ahead = glm::cross(eye.right(), kUp);
    // The point lies 300 away and 3 below the eye. Taking a level direction leaves the camera's
    // pitch out of it, so turning aside should not move the name up or down.
    auto heightOfName = [&](Vec3 way) {
        const Vec3 at = eye.position() + way * 300.0f - kUp * 3.0f;
        ui.updateFrontCarTip(at.x, at.y, at.z, 300);
        return ui.frontCarTip->screenRect().y;
    };
    const float horizon = heightOfName(ahead);
    // The hundredth of the way ahead keeps the point about 3 units in front of the eye while it is
    // 300 to the side, so it is not quite beside the camera.
    for (float side : {-1.0f, 1.0f}) EXPECT_NEAR(heightOfName(eye.right() * side + ahead * 0.01f), horizon, 10) << side;
}

TEST(Display, TipsStackAndGoAfterASecond) {
    CareerRace race;
    race.start();
    race.game.run(1.5f);
    GameUI& ui = *GameUI::instance;
    // Distance below the first row: 0 is the top one, and -1 means hidden, which no row can be
    // mistaken for. It knows the three tips used here; another would be read as KnockDown.
    auto y = [&](Tip tip) {
        const Ref<RectTransform>& panel = tip == Tip::FlyTime     ? ui.flyTimeTip
                                          : tip == Tip::CityBreak ? ui.cityBreakTip
                                                                  : ui.knockDownTip;
        return isOn(panel->object()) ? ui.firstTipY - panel->anchoredPosition().y : -1;
    };
    // Tips gathered since the start would take up rows and shift the distances below.
    ui.tipsList.clear();
    ui.resetTip(Tip::FlyTime, true);
    race.game.run(0.5f);
    ui.resetTip(Tip::CityBreak, true);
    // The label is read right after the reset without a frame between, so the count has to be
    // there first.
    ui.knockDownCount = 3;
    ui.resetTip(Tip::KnockDown, true);
    EXPECT_EQ(textOf(race.game, "BaseUI/Tips/KnockDown/Lab"), "3");
    EXPECT_EQ(y(Tip::FlyTime), 0);
    EXPECT_EQ(y(Tip::CityBreak), 63);
    EXPECT_EQ(y(Tip::KnockDown), 126);
    // FlyTime is now 1.1 s old and past its second. The other two came 0.5 s later, are 0.6 s old,
    // and each moves up one row of 63.
    race.game.run(0.6f); // the first one has gone, the others moved up
    EXPECT_EQ(y(Tip::FlyTime), -1);
    EXPECT_EQ(y(Tip::CityBreak), 0);
    EXPECT_EQ(y(Tip::KnockDown), 63);

    // Both 1.25 and 1.75 are exact in binary and lie halfway, so they round to the even digit, 1.2
    // and 1.8. A whole number of seconds loses its decimal.
    for (auto [time, text] : {std::pair(1.25f, "1.2s"), std::pair(1.75f, "1.8s"), std::pair(2.0f, "2s")}) {
        ui.updateFlyTime(time);
        EXPECT_EQ(textOf(race.game, "BaseUI/Tips/FlyTime/Lab"), text);
    }
}

TEST(Display, AFirstRaceHasNoBestTimeYet) {
    CareerRace race;
    race.start();
    race.game.run(1);
    EXPECT_EQ(textOf(race.game, "BaseUI/DynamicUI/Time/Best/Text"), "--:--:--");
}

// Escape goes the way that the results lead, and takes the coins on it.
TEST(Display, EscapeLeadsFromTheResultsToTheGarage) {
    CareerRace race;
    race.start();
    // The place is set by hand, because the race is broken off here long before the line.
    race.player().rankIdx = 1;
    GameUI::instance->gameOver();
    race.game.run(1);
    race.game.press(Key::Escape); // still a key of the race
    race.game.run(1);
    EXPECT_TRUE(race.game.isShown("GameUI/RaceOverDlg"));
    // Read after the results have appeared, so what is gained below was gained on the way out.
    const float gold = LocalDB::gold;
    // The number of presses is left open up to four; the loop ends once the race's scene is gone.
    for (int press = 0; press < 4 && RaceScene::instance; ++press) {
        race.game.press(Key::Escape);
        // The first press leads to the rating, which takes its time to play; the later steps need
        // less.
        race.game.run(press < 1 ? 9.0f : 3.0f);
    }
    EXPECT_FALSE(RaceScene::instance);
    EXPECT_GT(LocalDB::gold, gold);
}

TEST(Display, RaceTimeTurnsRedBehindTheBestThatIsShown) {
    // Type and best times are static state, so each case gets a process of its own and cannot
    // inherit the other's.
    for (auto type : {XGlobal::GameType::Normal, XGlobal::GameType::Activity})
        inNewProcess([type] {
            CareerRace race;
            race.game.runUntil([&] { return race.game.isShown("Garage/Car"); }, 5, "the garage"); // its entry resets the type
            XGlobal::gameType = type;
            // A best time of 3 s is reached between the two looks: start() ends about 0.8 s after
            // the release, so they come at about 1.8 s and 4.8 s.
            LocalDB::updateLevelBestTime(0, 0, 3, false);
            race.start();
            const Text& time = *GameUI::instance->totalTime;
            race.game.run(1);
            // Green tells the colours apart: it is near 1 in white and low in red.
            EXPECT_GT(time.color.g, 0.9f);
            race.game.run(3);
            const bool career = type == XGlobal::GameType::Normal;
            // Compared with the flag instead of asserted, so the other type is checked for staying
            // white and hiding the best time.
            EXPECT_EQ(time.color.g < 0.5f, career);
            EXPECT_EQ(race.game.isShown("GameUI/BaseUI/DynamicUI/Time/Best"), career);
            EXPECT_EQ(textOf(race.game, "BaseUI/DynamicUI/Time/Best/Text"), career ? "00:03:00" : "--:--:--");
        });
}

TEST(Display, TheButtonsOfEveryControlModeDriveTheCar) {
    CareerRace race;
    race.start();
    race.game.run(2);
    GameUI& ui = *GameUI::instance;
    for (auto mode : {LocalDB::ControlMode::Touch, LocalDB::ControlMode::Tilt, LocalDB::ControlMode::AutoDrive}) {
        SCOPED_TRACE(nameOf(mode));
        // The mode is stored first and then announced; the message is what makes the running race
        // take up the new layout.
        LocalDB::updateControlMode(mode);
        MsgFacade::sendMsg(MsgType::UpdateControlMode);
        const std::string layout = "GameUI/BaseUI/" + std::string(mode == LocalDB::ControlMode::Touch  ? "Touch"
                                                                  : mode == LocalDB::ControlMode::Tilt ? "Tilt"
                                                                                                       : "AutoDrive");
        EXPECT_TRUE(race.game.isShown(layout + "/BtnL"));
        race.game.hold(Key::Left);
        race.game.run(0.3f);
        EXPECT_GT(race.player().inputSteerL->inputValue, 0.1f);
        race.game.release(Key::Left);
        race.game.run(0.6f);
        // Exactly zero: steering left over from one mode would carry into the next.
        EXPECT_EQ(race.player().inputSteerL->inputValue, 0);

        // Each pass starts with the nitro off and the gauge filled. Otherwise the burn from the
        // mode before could satisfy the checks below without the button doing anything.
        race.player().setNitroState(XCarController::NosState::None, true);
        race.player().addNitro(100, Item::ItemType::NitroBlue, false);
        // AutoDrive has a single nitro button under another name than the one on the left in the
        // other two layouts.
        race.game.tap(layout + (mode == LocalDB::ControlMode::AutoDrive ? "/BtnNitro" : "/BtnNitroL"));
        EXPECT_NE(race.player().nitroState, XCarController::NosState::None);
        EXPECT_NE(ui.curNitroState, GameUI::NitroState::None);
    }
}

TEST(Display, EliminationCountsDownAndNamesWhoIsOut) {
    CareerRace race(MatchType::Elimination);
    race.start();
    const float since = 0.8f; // seconds from the release of the cars
    // This leads to 10.3 s after the release, just past the 10 s at which the timer starts. Steps
    // of 15 s from there land 0.3 s after each elimination: 25.3 s for the 6th, 40.3 s for the
    // 5th.
    race.game.run(10 - since + 0.3f);
    EXPECT_TRUE(isOn(GameUI::instance->eliminationObj));
    for (const char* place : {"6th", "5th", "4th", "3rd"}) {
        race.game.run(15);
        EXPECT_EQ(textOf(race.game, "BaseUI/EliminationTip/Tip/Lab"), std::string(place) + "  is out");
    }
}

TEST(Result, OnlyCareerRacesKeepTheirBests) {
    for (auto type : {XGlobal::GameType::Normal, XGlobal::GameType::Activity})
        inNewProcess([type] {
            CareerRace race;
            race.game.runUntil([&] { return race.game.isShown("Garage/Car"); }, 5, "the garage"); // its entry resets the type
            XGlobal::gameType = type;
            race.start();
            race.game.run(2);
            GameUI::instance->gameOver();
            race.game.runUntil([&] { return race.game.isShown("GameUI/RaceOverDlg"); }, 3, "the result");
            const bool career = type == XGlobal::GameType::Normal;
            // Time and rank are compared with the flag, so an activity must leave both unset; the
            // dialog then offers the way back instead of the next race.
            EXPECT_EQ(LocalDB::getLevelBestTime(0, 0) > 1, career);
            EXPECT_EQ(LocalDB::getLevelBestRank(0, 0) > 0, career);
            EXPECT_EQ(race.game.isShown("GameUI/RaceOverDlg/Frame/BtnNext"), career);
            EXPECT_EQ(race.game.isShown("GameUI/RaceOverDlg/Frame/BtnBack"), !career);
        });
}

TEST(Result, CarsWearOnlyAfterTheLessonOnRepairs) {
    CareerRace race;
    race.start();
    // The pending lesson has to be tried first: once a unit of wear is booked, the count could not
    // be 0 any more.
    for (const bool pending : {true, false}) {
        LocalDB::dynamicMaintainGuideState = pending;
        MsgFacade::sendMsg(MsgType::UpdateCarMaintainNum, 1.0f);
        EXPECT_EQ(LocalDB::getCarReducedMaintainNum("Golf"), pending ? 0 : 1);
    }
    // Rating the race costs five more on top of the one booked above, 1 + 5 = 6.
    RaceScene::playerResult()->rate();
    EXPECT_EQ(LocalDB::getCarReducedMaintainNum("Golf"), 6);
}

TEST(Result, AnEliminationIsARecordWhenItLastedLonger) {
    for (float before : {1.5f, 500.0f})
        inNewProcess([before] {
            CareerRace race(MatchType::Elimination);
            race.start();
            // Written after the start and before the end, so it is what the result is measured
            // against. The race lasts about 2.8 s: longer than 1.5 and a record, shorter than 500
            // and none.
            LocalDB::updateLevelBestTime(0, 0, before);
            race.game.run(2);
            GameUI::instance->gameOver();
            race.game.runUntil([&] { return race.game.isShown("GameUI/RaceOverDlg"); }, 3, "the result");
            EXPECT_EQ(RaceScene::playerResult()->newRecord, before < 2);
        });
}

TEST(Result, TimeTrialsGoByTheClock) {
    CareerRace race(MatchType::TimeTrail);
    struct Case {
        float time;
        int place;
        std::vector<float> limits;
    };
    race.start();
    // The place is 4 less the number of limits kept. 65 s keeps 80 and 70, so 4 - 2 = 2; 60 s
    // still keeps the limit of 60 and is first; 80.5 s keeps none. Without limits there is nothing
    // to keep, and even 10 s is fourth.
    for (const Case& c : {Case{59.9f, 1, {80, 70, 60}}, Case{60, 1, {80, 70, 60}}, Case{65, 2, {80, 70, 60}},
                          Case{80.5f, 4, {80, 70, 60}}, Case{10, 4, {}}}) {
        // The running race points at this very match, so new limits count at once without loading
        // again.
        race.match.timeStar = c.limits;
        race.player().totalRunTime = c.time;
        EXPECT_EQ(racePlace(race.player()), c.place) << c.time;
    }
}

TEST(Rating, StarsPayForWhatIsNew) {
    // The second number is the stars already held, the third those reached now. Three new ones pay
    // 270; with one held, 210 remain, so the first was worth 60. Nothing new pays nothing, and a
    // negative count is taken as none.
    EXPECT_EQ(RaceResult::getCareerReward(0, 0, 3), 270);
    EXPECT_EQ(RaceResult::getCareerReward(0, 3, 3), 0);
    EXPECT_EQ(RaceResult::getCareerReward(0, 1, 3), 210);
    EXPECT_EQ(RaceResult::getCareerReward(4, 0, 1), 100);
    EXPECT_EQ(RaceResult::getCareerReward(0, 0, -2), 0);
}

TEST(Display, FitsEveryScreen) {
    CareerRace race;
    race.start();
    race.game.run(3);
    // Each size gets one frame to lay itself out before it is searched. Faults are added up rather
    // than ending the test, so one run names them for every size. The last size stays set for the
    // steps between two looks.
    auto look = [&](const char* what) {
        for (Vec2 size : {Vec2(1280, 720), Vec2(1280, 800), Vec2(1024, 768)}) {
            Screen::setSize(static_cast<int>(size.x), static_cast<int>(size.y));
            race.game.frame();
            for (const std::string& fault : layoutFaults())
                ADD_FAILURE() << what << " " << size.x << "x" << size.y << ": " << fault;
        }
    };
    GameUI& ui = *GameUI::instance;
    // Five tips at once make a tall stack, and the guide post is added to it, so things that
    // overlap only together are found.
    for (Tip tip : {Tip::FlyTime, Tip::DriftDis, Tip::CityBreak, Tip::PerfectNitro, Tip::BarrelRoll}) ui.resetTip(tip, true);
    ui.setGuidePostTip(static_cast<int>(GuidePostType::S_BendL), true);
    look("driving");
    race.game.press(Key::Escape);
    look("pause");
    race.game.press(Key::Escape);
    race.player().rankIdx = 1;
    // Two digits in each count make the rows of the result wider than a usual race would.
    ui.knockDownCount = ui.perfectNitroCount = ui.cityBreakCount = ui.safeDriveCount = ui.flatSpinCount = ui.barrelRollCount = 12;
    ui.gameOver();
    race.game.run(2);
    look("result");
    race.game.press(Key::Enter);
    // The rating needs these seconds to play before its final layout stands.
    race.game.run(9);
    look("rating");
    race.game.press(Key::Enter);
    race.game.run(2);
    look("claimed");
}
