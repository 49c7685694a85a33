/*
 * Loads three sets of game data: the cars, the chests, and the tasks with their achievements and
 * rewards. Each class names its data keys in describe, reads a file of the caller's choice through
 * load, and fetches its fixed asset from Resources in GetData.
 */
#include "core/ConfigAssets.h"

#include "core/ConfigAsset.h"
#include "engine/Log.h"

void CarDataConfig::describe(Describe& d) { d.field("cars", &CarDataConfig::cars); }
std::shared_ptr<CarDataConfig> CarDataConfig::load(const std::string& path) { return readAsset<CarDataConfig>(path); }
std::shared_ptr<CarDataConfig> CarDataConfig::GetData() {
    auto data = Resources::load<CarDataConfig>("PIMData/CarDataConfig");
    // A failed load is only logged and the null pointer still goes back, so callers must test it
    // before use. The other two GetData methods do the same.
    if (!data) Log::error("Get CarDataConfig  Fail!!!");
    return data;
}

void ChestDataConfig::describe(Describe& d) { d.field("chestConfig", &ChestDataConfig::chestConfig); }
std::shared_ptr<ChestDataConfig> ChestDataConfig::load(const std::string& path) { return readAsset<ChestDataConfig>(path); }
std::shared_ptr<ChestDataConfig> ChestDataConfig::GetData() {
    auto data = Resources::load<ChestDataConfig>("PIMData/ChestConfig");
    if (!data) Log::error("Get ChestDataConfig Fail!!!");
    return data;
}

void TaskAndAchievementConfig::describe(Describe& d) {
    using T = TaskAndAchievementConfig;
    // The strings are the keys in the data; renaming a member must leave its string alone.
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
    auto data = Resources::load<TaskAndAchievementConfig>("PIMData/TaskAndAchievementConfig");
    if (!data) Log::error("Get TaskAndAchievementConfig Fail!!!");
    return data;
}
