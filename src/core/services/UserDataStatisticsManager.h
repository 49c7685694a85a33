#pragma once

#include <map>
#include <string>

#include "core/Action.h"
#include "core/services/StatisticsDataType.h"

// The player's statistics on the server. The game keeps them on the device: its two calls send nothing and answer nothing.
class UserDataStatisticsManager {
public:
    static UserDataStatisticsManager& Instance() {
        static UserDataStatisticsManager manager;
        return manager;
    }
    void UploadSingleStatistics(StatisticsDataType, int, const BoolAction&) {}
    void UploadAllStatistics(const std::map<std::string, int>&, const BoolAction&) {}

    // Spare: nothing in the game calls these.
    static constexpr const char* UserStatisticsTable = "Statistics_9172";
    // What would send them. Hears whether the server has them; nothing before the first login.
    void Upload(const std::map<std::string, int>& dataDic, BoolAction callBackAction);
};
