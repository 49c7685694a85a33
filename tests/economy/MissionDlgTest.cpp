// The missions as a player uses them.

#include <fstream>
#include <map>

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/store/StoreKeys.h"
#include "economy/InGarage.h"
#include "economy/rewards/MissionDlg.h"
#include "economy/rewards/MissionItem.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace {

using ContentType = MissionTypes::ContentType;
using Mission = XGameConfigs::MissionType;

const std::string kBody = "Mission/Dialog/Frame/Body/";

void openMissions(GameRun& game) {
    UIManager::Instance()->ShowUI(UIPopup::Mission);
    game.run(0.3f);
}
// All that today's tasks ask for.
void doTodaysTasks() {
    // The state is read anew for each task, because updateTask goes by mission type and an earlier
    // step may already have moved this one. Only what is still missing is added.
    for (int id : XGlobal::dayTaskIdxes) {
        const auto state = XGlobal::missionState(ContentType::Task, id);
        XGlobal::updateTask(state.mission->type, state.mission->completeNum - state.progress);
    }
}

// A new week begins with a new year, too, and a day may be an hour longer.
TEST(Missions, TheirCountdownsEndWhenNewTasksCome) {
    // On the Tuesday, 4 hours of the day and two more days lead to 1 January, 52 in all, though
    // the next Sunday is further off. From that Friday at 1:00 it is 47 hours to Sunday, when the
    // ordinary week turns. The Sunday in New York has 25 hours because the clocks go back, so its
    // week has 7 * 24 + 1 = 169.
    struct {
        const char* zone;
        double moment;
        const char *day, *week;
    } cases[] = {
        {"UTC", 1798574400, "04:00:00", "52:00:00"},               // Tuesday, 29 December 2026, 20:00
        {"Asia/Kathmandu", 1798744500, "23:00:00", "47:00:00"},    // Friday, 1 January 2027, 1:00
        {"America/New_York", 1793505600, "25:00:00", "169:00:00"}, // Sunday, 1 November 2026, 0:00
    };
    GameRun game;
    enterGarage(game);
    openMissions(game);
    const auto expectLeft = [&](const char* day, const char* week, const char* when) {
        // Both tabs share one text for the time, so it has to be read after each tap.
        for (const auto& [tab, left] : {std::pair("Day", day), std::pair("Week", week)}) {
            game.tap(kBody + "Tabs/" + tab);
            EXPECT_EQ(game.find("Mission/Dialog/Frame/Time/Text")->get<Text>()->text, left) << when;
        }
    };
    for (const auto& [zone, moment, day, week] : cases) {
        WallClock::setTimeZone(zone);
        WallClock::set(moment);
        store::write(keys::lastDay, ""); // whatever day it is as the test runs
        LocalDB::checkNewDay();          // the player comes back to the garage
        expectLeft(day, week, zone);
    }
    // Exactly the long Sunday passes: the day is used up and the week has 169 - 25 = 144 hours
    // left. Nobody calls checkNewDay from here on, so the countdowns must stop at zero and not
    // start over.
    WallClock::advance(25 * 3600);
    expectLeft("00:00:00", "144:00:00", "the next return brings new ones, and none of yesterday's can be claimed then");
    WallClock::advance(6 * 86400);
    expectLeft("00:00:00", "00:00:00", "nor of last week's");
}

TEST(Missions, EnterAloneClaimsTasksLaddersAndChestsAndTheyAreKept) {
    // The two processes share nothing but this folder. What the second one finds must therefore
    // have been saved and cannot linger in memory.
    const std::string store = newStore();
    const std::string result = store + "/result";
    // Sums up gold, diamonds, unclaimed rewards and the score of the day in one line, to be
    // compared across the processes.
    auto owned = [] {
        return std::to_string(LocalDB::gold) + " " + std::to_string(LocalDB::diamond) + " " +
               std::to_string(XGlobal::dayTaskRewardNoGettedCount) + " " +
               std::to_string(LocalDB::GetMissionHotPointScore(ContentType::Task));
    };
    inNewProcess([&] {
        GameRun game({.store = store});
        enterGarage(game);
        LocalDB::updateLevelBestTime(0, 0, 60, false); // opens the tasks
        // The garage is loaded again so that it starts with the tasks already open.
        World::load("Garage");
        enterGarage(game);
        game.run(3);
        doTodaysTasks();
        const float gold = LocalDB::gold;
        // Puts the focus on the button for the missions; from here on Enter does everything up to
        // the last claim.
        EventSystem::current()->showFocus(game.find("TopBar/Bar/Right/Mission"));
        game.press(Key::Enter);
        game.run(0.5f);
        EXPECT_TRUE(game.isShown(kBody + "Tabs/Day/New"));
        bool sawChest = false;
        // Goes on while a reward is unclaimed or the window with new goods is still open. The
        // limit of 60 presses turns a claim that gets stuck into a failed check instead of an
        // endless loop.
        for (int press = 0; press < 60 && XGlobal::dayTaskRewardNoGettedCount + game.isShown("GetNewGoods") > 0; ++press) {
            game.press(Key::Enter);
            game.run(0.3f);
            if (!game.isShown("GetNewGoods/Chest/Boxes/D_Chest") || sawChest) continue;
            sawChest = true;
            // Only the first chest is left to open in peace, 0.3 + 2.7 seconds, to see that its
            // reward gets a name. Enter hurries through the later ones.
            game.run(2.7f);
            EXPECT_NE(game.find("GetNewGoods/Chest/Boxes/D_Chest/RewardName")->get<Text>()->text, "");
        }
        EXPECT_TRUE(sawChest);
        EXPECT_EQ(XGlobal::dayTaskRewardNoGettedCount, 0);
        EXPECT_FALSE(game.isShown(kBody + "Tabs/Day/New"));
        EXPECT_GE(LocalDB::gold, gold + 500); // of the ladder alone
        game.press(Key::Escape);
        game.run(0.1f);
        EXPECT_FALSE(game.isShown("Mission"));
        // Saved before the result is written, so both describe the same state.
        LocalDB::save();
        std::ofstream(result) << owned();
    });
    inNewProcess([&] {
        GameRun game({.store = store});
        enterGarage(game);
        std::string before;
        std::getline(std::ifstream(result), before);
        EXPECT_EQ(owned(), before);
    });
}

TEST(Missions, EnterClaimsOnTheTabThatWasClicked) {
    GameRun game;
    enterGarage(game);
    // Completes every achievement, so that several rewards wait and a single Enter can be seen to
    // claim just one.
    for (const auto& goal : XGameConfigs::instance->achievements) XGlobal::updateAchieve(goal.type, goal.completeNum);
    openMissions(game);
    game.tap(kBody + "Tabs/Achieve");
    // Leaves the list time to glide to the first reward and the focus time to follow, since Enter
    // acts on what has the focus.
    game.run(1);
    const int waiting = XGlobal::achieveRewardNoGettedCount;
    game.press(Key::Enter);
    game.run(0.3f);
    EXPECT_EQ(XGlobal::achieveRewardNoGettedCount, waiting - 1);
}

TEST(Missions, GoLeadsSomewhereForEveryTaskThatCanBeDrawn) {
    GameRun game;
    enterGarage(game);
    const XGameConfigs& config = *XGameConfigs::instance;
    // Keeps one task for each type of mission, from the daily and weekly sets alike; a later id
    // replaces an earlier one of the same type.
    std::map<Mission, int> tasks;
    for (const auto* sets : {&config.fixedDayTaskList, &config.fixedWeekTaskList})
        for (const auto& set : *sets)
            for (const auto& list : set.taskIdxListRandomList)
                for (int id : list.taskIdxList) tasks[config.dailyTasks.at(id).type] = id;
    tasks.erase(Mission::Login); // done as it is drawn
    // Without this an empty config would let the loop below pass without testing anything.
    ASSERT_GT(tasks.size(), 10u);

    UIManager& windows = *UIManager::Instance();
    // The garage counts as reached only with the Garage screen in place and no popup or tip over
    // it.
    auto inGarage = [&] {
        return windows.PeekUI(UIType::Screen) == "Garage" && windows.PeekUI(UIType::Popup).empty() &&
               windows.PeekUI(UIType::Tip).empty();
    };
    for (const auto& [type, id] : tasks) {
        ASSERT_TRUE(inGarage()) << "before " << nameOf(type);
        openMissions(game);
        // Any row will do: it is given the task with no progress, so the task need not be among
        // those drawn today.
        auto* row = game.find("Mission")->getInChildren<MissionItem>();
        row->updateState(id, 0, ContentType::Task);
        row->onGoto();
        game.run(1);
        EXPECT_FALSE(inGarage()) << nameOf(type);
        // Destinations can lie several windows deep, so Escape is pressed up to five times. If
        // that is not enough, the check at the start of the next round stops the test.
        for (int press = 0; press < 5 && !inGarage(); ++press) {
            game.press(Key::Escape);
            game.run(1);
        }
    }
}

TEST(Missions, AStepOfTheLadderTellsWhatItPays) {
    GameRun game;
    enterGarage(game);
    openMissions(game);
    const std::string step = kBody + "DayPage/Ladder/Way/1";
    // The step is not reached yet, so a tap opens a panel with its contents instead of paying.
    game.tap(step);
    game.run(0.1f);
    EXPECT_TRUE(game.isShown(step + "/Content"));
    EXPECT_EQ(game.find(step + "/Content/Goods")->child(1)->get<Text>("Num")->text, "100");
    game.press(Key::Escape); // the panel first
    EXPECT_FALSE(game.isShown(step + "/Content"));
    EXPECT_TRUE(game.isShown("Mission"));
    game.tap(step);
    // Enter closes the panel just as Escape does, and nothing is claimed.
    game.press(Key::Enter);
    EXPECT_FALSE(game.isShown(step + "/Content"));

    // The amount is worked out as the panel opens, so the new license shows at the next tap: 500
    // instead of 100.
    XGlobal::curDrivingLicense = DrivingLicense::S; // gets more
    game.tap(step);
    EXPECT_EQ(game.find(step + "/Content/Goods")->child(1)->get<Text>("Num")->text, "500");
    game.press(Key::Escape);

    // These points reach the first step. The open dialog is told by the message that follows, and
    // then the same tap pays the 500 that the panel promised.
    LocalDB::UpdateMissionHotPointScore(ContentType::Task, 20);
    MsgFacade::sendMsg(MsgType::OnHotPointValueChange);
    const float gold = LocalDB::gold;
    game.tap(step);
    game.run(0.1f);
    EXPECT_TRUE(game.isShown("GetNewGoods"));
    EXPECT_EQ(LocalDB::gold, gold + 500);
}

TEST(Missions, EachTabShowsItsOwnAndFits) {
    GameRun game;
    enterGarage(game);
    // Completes an achievement that lies outside the first view, so the list has to scroll to
    // reach it.
    XGlobal::updateAchieve(Mission::FlyTime, 60); // far down the list
    openMissions(game);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    const std::string time = game.find("Mission/Dialog/Frame/Time/Text")->get<Text>()->text;
    // Eight characters are hh:mm:ss; the text is there as soon as the dialog opens.
    EXPECT_EQ(time.size(), 8u) << time;
    game.tap(kBody + "Tabs/Week");
    game.run(0.2f);
    EXPECT_TRUE(game.isShown(kBody + "WeekPage/Ladder"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap(kBody + "Tabs/Achieve");
    // Waits for the start of the movement first; otherwise the wait for its end below could be
    // over before it began.
    game.runUntil([] { return MissionDlg::autoScrolling; }, 1, "the way to the reward");
    const ScrollRect& list = *game.find(kBody + "AchievePage/List")->get<ScrollRect>();
    game.run(0.2f);
    EXPECT_LT(list.verticalNormalizedPosition(), 0.99f) << "it glides there";
    game.runUntil([] { return !MissionDlg::autoScrolling; }, 1, "its end");
    game.frame();
    // The focus sits on an element inside the row, so the row itself is its parent. Heights count
    // upwards, which makes y + height the upper edge; it has to meet that of the view within one
    // pixel.
    const Rect row = EventSystem::current()->focus()->parent()->get<RectTransform>()->screenRect();
    EXPECT_NEAR(row.y + row.height, list.viewRect().y + list.viewRect().height, 1) << "to the top";
    // The scroll bar has to follow when the list moves by itself, not only when it is dragged.
    EXPECT_NEAR(list.bar->value(), list.verticalNormalizedPosition(), 0.001f);
    EXPECT_FALSE(game.isShown("Mission/Dialog/Frame/Time"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // One Enter claims exactly one reward, which proves that the focus arrived together with the
    // list.
    const int waiting = XGlobal::achieveRewardNoGettedCount;
    game.press(Key::Enter); // the focus went there
    EXPECT_EQ(XGlobal::achieveRewardNoGettedCount, waiting - 1);
}

} // namespace
