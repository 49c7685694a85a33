#pragma once
// Today's and this week's tasks, the achievements, and the ladders of activity points. Used as XGlobal::updateTask and so on.
//
// All tasks of one mission type share a counter; daily and weekly tasks share the daily one.

#include <vector>

#include "core/MissionTypes.h"
#include "core/config/XGameConfigs.h"

struct Missions {
    static inline std::vector<int> dayTaskIdxes, weekTaskIdxes; // into dailyTasks, at most 10

    // What happened in the game. Reached targets are announced.
    static void updateTask(XGameConfigs::MissionType type, int addNum);
    static void updateAchieve(XGameConfigs::MissionType type, int addNum);
    static void countMission(XGameConfigs::MissionType type, int addNum = 1) { // for both
        updateTask(type, addNum);
        updateAchieve(type, addNum);
    }
    static void updateUpgradeCarMission() { countMission(XGameConfigs::MissionType::UpgradeCar); }

    // Results of the last checkMissionProgress, which also tells the screens.
    static inline int missionRewardNoGettedCount = 0; // all that can be claimed
    static inline int dayTaskRewardNoGettedCount = 0, weekTaskRewardNoGettedCount = 0, achieveRewardNoGettedCount = 0;
    static inline int curCompleteAchieveCount = 0, curCompleteTaskCount = 0;
    static inline int firstAchieveRewardNoGettedIdx = -1;
    static void checkMissionProgress();

    // For the missions screen. `id` is an index into dailyTasks, or into achievements.
    struct MissionState {
        const XGameConfigs::MissionSet* mission = nullptr; // null for an unknown one
        int progress = 0;
        bool completed = false, rewardGetted = false;
        bool canClaim() const { return completed && !rewardGetted; }
    };
    static MissionState missionState(MissionTypes::ContentType list, int id);
    static bool claimMissionReward(MissionTypes::ContentType list, int id); // false: nothing to claim

    struct LadderStep {
        int hotPoint = 0; // points needed
        bool reached = false, claimed = false;
        bool canClaim() const { return reached && !claimed; }
        std::vector<Goods::NewGoodsData> goods; // what this player gets: a higher licence gets more
    };
    static std::vector<LadderStep> hotPointLadder(MissionTypes::ContentType list); // of Task or WeekTask
    static bool claimHotPointReward(MissionTypes::ContentType list, int step);     // shows the goods; false: nothing to claim

    // False while a lesson has to come first, or without videos.
    static bool canBeDone(XGameConfigs::MissionType type);

    // Set-up
    static void InitTaskData(); // at each garage entry
    static void GenerateTaskData(MissionTypes::ContentType dataType);
    static void cloneAchievementDataPro(); // from the layout of old games
    static void setAchievementCondition(); // targets that follow the catalogue
    static int getActivatedCarCount(XGameConfigs::CarRange carRange);
    static int GetAchievementCompletedCount();

    // Spare: nothing in the game calls these.
    static int GetDailyTaskIdxByMissionType(XGameConfigs::MissionType missionType);
    static int getAchieveMissionTypeIdx(XGameConfigs::MissionType missionType);
};
