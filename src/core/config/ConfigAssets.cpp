/*
 * Connects three configuration records to their files. load reads a fresh record through describe
 * and returns null when the file is absent; GetData returns the shared one and, in that case, logs
 * the message and throws, so its callers need no null check. Paths are given without the .json
 * ending.
 */
#include "core/config/ConfigAssets.h"

#include "core/config/ConfigAsset.h"

void CarDataConfig::describe(Describe& d) { d.field("cars", &CarDataConfig::cars); }
std::shared_ptr<CarDataConfig> CarDataConfig::load(const std::string& path) { return readAsset<CarDataConfig>(path); }
std::shared_ptr<CarDataConfig> CarDataConfig::GetData() {
    return sharedAsset<CarDataConfig>("PIMData/CarDataConfig", "Get CarDataConfig  Fail!!!");
}

void ChestDataConfig::describe(Describe& d) { d.field("chestConfig", &ChestDataConfig::chestConfig); }
std::shared_ptr<ChestDataConfig> ChestDataConfig::load(const std::string& path) { return readAsset<ChestDataConfig>(path); }
// ChestConfig::SetAllPercent writes its totals into this shared record, so everyone holding it
// sees them.
std::shared_ptr<ChestDataConfig> ChestDataConfig::GetData() {
    return sharedAsset<ChestDataConfig>("PIMData/ChestConfig", "Get ChestDataConfig Fail!!!");
}

void TaskAndAchievementConfig::describe(Describe& d) {
    using T = TaskAndAchievementConfig;
    // The fixed sets refer to dailyTasks by position, so all these lists have to come from the
    // same file.
    d.field("dailyTasks", &T::dailyTasks)
        .field("achievements", &T::achievements)
        .field("fixedDayTasks", &T::fixedDayTasks)
        .field("fixedWeekTasks", &T::fixedWeekTasks)
        .field("dayHotPointRewards", &T::dayHotPointRewards)
        .field("weekHotPointRewards", &T::weekHotPointRewards);
}
std::shared_ptr<TaskAndAchievementConfig> TaskAndAchievementConfig::load(const std::string& path) {
    return readAsset<TaskAndAchievementConfig>(path);
}
std::shared_ptr<TaskAndAchievementConfig> TaskAndAchievementConfig::GetData() {
    return sharedAsset<TaskAndAchievementConfig>("PIMData/TaskAndAchievementConfig", "Get TaskAndAchievementConfig Fail!!!");
}
