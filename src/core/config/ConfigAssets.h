/*
 * Holds the cars, the chests and the tasks as read from their files, one class for each file. Cars
 * and chests can be taken as copies, which their owner may change without touching the shared
 * record.
 */
#pragma once
// What the configuration object takes its records from.

#include <memory>
#include <string>
#include <vector>

#include "core/config/MatchRecords.h"

// data/PIMData/CarDataConfig.json
class CarDataConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<CarDataConfig> load(const std::string& path);
    static std::shared_ptr<CarDataConfig> GetData();
    // The copied cars have new addresses, so CarCatalogue::getCarIdx knows them only if they make
    // up the catalogue itself.
    std::vector<MatchRecords::Car> GetCloneData() const { return cars; }
    std::vector<MatchRecords::Car> cars;
};

// data/PIMData/ChestConfig.json
class ChestDataConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<ChestDataConfig> load(const std::string& path);
    static std::shared_ptr<ChestDataConfig> GetData();
    // Carries the totals as they stand at the moment of the call; a later SetAllPercent does not
    // reach copies already taken.
    std::vector<MatchRecords::ChestConfig> GetCloneData() const { return chestConfig; }
    std::vector<MatchRecords::ChestConfig> chestConfig;
};

// data/PIMData/TaskAndAchievementConfig.json
class TaskAndAchievementConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<TaskAndAchievementConfig> load(const std::string& path);
    static std::shared_ptr<TaskAndAchievementConfig> GetData();
    // Add new daily tasks at the end: inserting or removing one shifts the positions that the
    // fixed sets refer to.
    std::vector<MatchRecords::MissionSet> dailyTasks, achievements;
    std::vector<MatchRecords::TaskSet> fixedDayTasks, fixedWeekTasks; // indices into dailyTasks, both
    std::vector<MatchRecords::HotPointReward> dayHotPointRewards, weekHotPointRewards;
};
