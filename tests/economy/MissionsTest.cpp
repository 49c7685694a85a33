/*
 * Plays days and weeks through the rules for daily tasks, weekly tasks and achievements, with no
 * window involved. A test reports play through updateTask or countMission, claims through XGlobal
 * and reads the outcome from LocalDB and the counters of waiting rewards. The clock starts on a
 * Wednesday; passDays moves it and restarts the store, so what is found afterwards has gone
 * through Settings. A changed drawing rule shows only in a draw made later, on a new day or by
 * GenerateTaskData.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <unistd.h>

#include "core/GoodsTypes.h"
#include "core/services/VornSdk.h"
#include "economy/Player.h"

namespace {

using Type = Goods::NewGoodsType;
using MissionType = XGameConfigs::MissionType;
using enum MissionTypes::ContentType;

struct Missions_ : testing::Test, Player {
    XGameConfigs& config = *XGameConfigs::instance;
    // Gives the first task of this kind in today's draw, or -1. The kind has to be drawn where the
    // result is used as an index, since -1 turns into a huge number there.
    int firstOf(MissionType type) {
        for (int id : XGlobal::dayTaskIdxes)
            if (config.dailyTasks[static_cast<std::size_t>(id)].type == type) return id;
        return -1;
    }
};

// Entering the garage again, as after each race, must not cost progress or make a claim possible again.
TEST_F(Missions_, TheDrawsLastForTheirDayAndWeek) {
    const std::vector<int> day = XGlobal::dayTaskIdxes, week = XGlobal::weekTaskIdxes;
    EXPECT_GE(day.size(), 6u);
    EXPECT_GE(week.size(), 6u);
    EXPECT_EQ(LocalDB::GetMissionHotPointScore(WeekTask), 0);

    XGlobal::claimNewGoods({.newGoodsType = Type::HotPoint, .goods_Value_Int = 50}, Goods::GoodSource::WeekTask);
    XGlobal::updateTask(MissionType::TotalMatch, 4);
    const int task = firstOf(MissionType::TotalMatch);
    ASSERT_TRUE(XGlobal::claimMissionReward(Task, task));
    ASSERT_TRUE(XGlobal::claimHotPointReward(WeekTask, 0));
    auto isKept = [&] {
        EXPECT_EQ(XGlobal::weekTaskIdxes, week);
        EXPECT_EQ(LocalDB::GetMissionHotPointScore(WeekTask), 50);
        EXPECT_FALSE(XGlobal::claimHotPointReward(WeekTask, 0));
    };
    // Rounds 0 and 1 enter the garage again in the same run. Round 2 starts with Settings closed
    // and the progress map emptied, so it passes only if draw, progress and claims were stored.
    for (int entry = 0; entry < 3; ++entry) {
        entry < 2 ? enterGarage() : start();
        EXPECT_EQ(XGlobal::dayTaskIdxes, day);
        EXPECT_EQ(LocalDB::getMissionProgress(MissionType::TotalMatch, Task), 4);
        EXPECT_FALSE(XGlobal::claimMissionReward(Task, task));
        isKept();
    }
    passDays(1);
    EXPECT_EQ(LocalDB::getMissionProgress(MissionType::TotalMatch, Task), 0);
    isKept();
    // Wednesday plus one and three days is Sunday, 8 March: the week turns there and its 50 points
    // go.
    passDays(3); // Sunday
    EXPECT_EQ(LocalDB::GetMissionHotPointScore(WeekTask), 0);
}

TEST_F(Missions_, AWeeklyTaskThatWasDoneWaitsUntilTheWeeksEnd) {
    auto weekly = [&](MissionType type) {
        return *std::ranges::find_if(XGlobal::weekTaskIdxes, [&](int id) { return config.dailyTasks.at(id).type == type; });
    };
    const int races = weekly(MissionType::TotalMatch), wins = weekly(MissionType::Rank1st);
    XGlobal::updateTask(MissionType::TotalMatch, 8);
    XGlobal::updateTask(MissionType::Rank1st, 5);
    XGlobal::updateTask(MissionType::DriftDistance, 100);
    passDays(1);
    // Races and wins reached their goals the day before and still wait, which makes two. The
    // unfinished drift task begins the new day at 0: a weekly goal has to be reached within one
    // day, and only its reward lasts until the week ends.
    EXPECT_EQ(XGlobal::weekTaskRewardNoGettedCount, 2);
    EXPECT_EQ(XGlobal::missionState(WeekTask, weekly(MissionType::DriftDistance)).progress, 0);
    EXPECT_TRUE(XGlobal::claimMissionReward(WeekTask, races));
    EXPECT_FALSE(XGlobal::claimMissionReward(WeekTask, races));
    passDays(3); // Sunday
    EXPECT_FALSE(XGlobal::claimMissionReward(WeekTask, wins));
    EXPECT_EQ(XGlobal::weekTaskRewardNoGettedCount, 0);
}

TEST_F(Missions_, RewardsAreForReachedMissionsAndOnce) {
    const int task = firstOf(MissionType::Rank1st);
    const auto& mission = config.dailyTasks[static_cast<std::size_t>(task)];
    ASSERT_EQ(mission.newGoods.newGoodsType, Type::Gold);
    const float before = LocalDB::gold;
    EXPECT_FALSE(XGlobal::claimMissionReward(Task, task));
    XGlobal::countMission(MissionType::Rank1st, 5);
    const int waiting = XGlobal::dayTaskRewardNoGettedCount;
    EXPECT_TRUE(XGlobal::claimMissionReward(Task, task));
    EXPECT_FALSE(XGlobal::claimMissionReward(Task, task));
    EXPECT_EQ(LocalDB::gold, before + static_cast<float>(mission.newGoods.goods_Value_Int));
    // Other tasks may wait as well, so this compares with the count before. It falls by one after
    // two claims: the refused one must not subtract.
    EXPECT_EQ(XGlobal::dayTaskRewardNoGettedCount, waiting - 1);
    for (int id = 0; id < static_cast<int>(config.dailyTasks.size()); ++id) // of the same kind, but not drawn
        if (id != task && config.dailyTasks[static_cast<std::size_t>(id)].type == MissionType::Rank1st) {
            // Progress counts by kind, so the five wins count for these tasks too; they are
            // refused because today's draw lacks them.
            EXPECT_FALSE(XGlobal::claimMissionReward(Task, id)) << id;
        }
    EXPECT_FALSE(XGlobal::claimMissionReward(Task, 999));

    EXPECT_GT(XGlobal::achieveRewardNoGettedCount, 0); // five wins
    const int achievement = XGlobal::firstAchieveRewardNoGettedIdx;
    EXPECT_TRUE(XGlobal::claimMissionReward(Achieve, achievement));
    EXPECT_NE(XGlobal::firstAchieveRewardNoGettedIdx, achievement);
}

// Higher licences get more of what can be counted; a part must stay the part that it is.
TEST_F(Missions_, TheLadderPaysByLicence) {
    config.dayTaskPointRewardList = {
        {10, {{.newGoodsType = Type::Gold, .goods_Value_Int = 100}, {.newGoodsType = Type::Wheel, .goods_Value_Int = 2}}}};
    XGlobal::taskRewardRateConfig = {true, 1, 2, 3, 4, 5};
    XGlobal::curDrivingLicense = DrivingLicense::B;
    const float before = LocalDB::gold;
    EXPECT_FALSE(XGlobal::claimHotPointReward(Task, 0));
    XGlobal::claimNewGoods({.newGoodsType = Type::HotPoint, .goods_Value_Int = 10}, Goods::GoodSource::DayTask);
    EXPECT_TRUE(XGlobal::claimHotPointReward(Task, 0));
    EXPECT_FALSE(XGlobal::claimHotPointReward(Task, 0));
    EXPECT_EQ(LocalDB::gold, before + 300);
    // Licence B takes the third rate, 3, and 100 gold became 300. The wheel's 2 names a part;
    // multiplied, it would unlock part 6 instead.
    EXPECT_TRUE(LocalDB::isCarStateUnlocked("", 2, LocalDB::UpStateCar::WHEEL));
    EXPECT_FALSE(LocalDB::isCarStateUnlocked("", 6, LocalDB::UpStateCar::WHEEL));
    // The rate works on a copy: applied in place, the configured 100 would grow with each claim.
    EXPECT_EQ(config.dayTaskPointRewardList[0].goods[0].goods_Value_Int, 100);
}

TEST_F(Missions_, OnlyWhatCanBeDoneIsDrawn) {
    auto drawnIn = [&](int days) {
        std::set<MissionType> types;
        for (int day = 0; day < days; ++day) {
            passDays(1);
            for (int id : XGlobal::dayTaskIdxes) types.insert(config.dailyTasks[static_cast<std::size_t>(id)].type);
        }
        return types;
    };
    const std::set taught{MissionType::UpgradeCar, MissionType::PaintCar, MissionType::RefitCar};
    VornSdk::use(R"({"rewardVideos": false})");
    for (MissionType type : drawnIn(20)) // the garage's lessons still wait
        EXPECT_FALSE(taught.contains(type) || type == MissionType::WatchRewardAd) << nameOf(type);
    LocalDB::updateUpgradeGuideState(false);
    LocalDB::updateModGuideState(false);
    VornSdk::use(R"({"rewardVideos": true})");
    const std::set<MissionType> all = drawnIn(60);
    // std::ranges::includes needs both sides sorted the same way, which std::set gives.
    EXPECT_TRUE(std::ranges::includes(all, taught));
    EXPECT_TRUE(all.contains(MissionType::WatchRewardAd) && all.contains(MissionType::CollectLoginReward));
}

// Whatever is drawn, all tasks together reach the last step of their ladder.
TEST_F(Missions_, EachDrawReachesTheLastStep) {
    LocalDB::serverTime = WallClock::localSeconds();
    XGlobal::setCurBattlePassData();
    std::set<std::string> drawn;
    for (const bool taught : {false, true}) { // the events, too
        LocalDB::updateEventGuideState(!taught);
        for (int draw = 0; draw < 60; ++draw)
            for (const auto list : {Task, WeekTask}) {
                // Draws directly, without a new day. Points are summed over the tasks that pay
                // HotPoint, and the sum must cover the ladder's last step: a smaller one would
                // leave a step that nobody can reach, even with all tasks done.
                XGlobal::GenerateTaskData(list);
                int points = 0;
                for (int id : list == Task ? XGlobal::dayTaskIdxes : XGlobal::weekTaskIdxes) {
                    const auto& task = config.dailyTasks.at(static_cast<std::size_t>(id));
                    if (task.newGoods.newGoodsType == Type::HotPoint) points += task.newGoods.goods_Value_Int;
                    drawn.insert(task.missionName);
                }
                ASSERT_GE(points, XGlobal::hotPointLadder(list).back().hotPoint) << nameOf(list);
            }
    }
    EXPECT_TRUE(drawn.contains("TotalEvent1") && drawn.contains("TotalCareer1"));
}

TEST_F(Missions_, AShortDrawIsADraw) {
    // A fixed list with task 4 alone replaces the usual six or more. A day must pass first, since
    // today's draw stays as it is.
    config.fixedDayTaskList = {{1, {{{4}}}}};
    passDays(1);
    EXPECT_EQ(XGlobal::dayTaskIdxes, std::vector{4});
    XGlobal::updateTask(config.dailyTasks[4].type, 1000);
    EXPECT_TRUE(XGlobal::claimMissionReward(Task, 4));
    EXPECT_EQ(XGlobal::dayTaskRewardNoGettedCount, 0); // nothing that no row could clear
    start();
    EXPECT_EQ(XGlobal::dayTaskIdxes, std::vector{4});
    EXPECT_FALSE(XGlobal::claimMissionReward(Task, 4));
}

// What weekly tasks count starts anew each day, so a new week begins with none of them done.
TEST_F(Missions_, ANewWeekBeginsAtNothing) {
    for (int week = 0; week < 20; ++week) {
        for (MissionType type : allValues<MissionType>()) XGlobal::updateTask(type, 100000);
        // Seven days from a Wednesday cross a Sunday in each round. Had the huge counts survived,
        // the newly drawn tasks would be done at once.
        passDays(7);
        for (int id : XGlobal::weekTaskIdxes) EXPECT_FALSE(XGlobal::missionState(WeekTask, id).completed) << id;
    }
}

} // namespace
