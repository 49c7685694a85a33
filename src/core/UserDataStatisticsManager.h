#pragma once

#include <map>
#include <string>

#include "core/Action.h"
#include "core/StatisticsDataType.h"

// The player's statistics on the server. Nothing is sent and no callback is called: there is no such service.
class UserDataStatisticsManager {
public:
    static UserDataStatisticsManager& Instance() {
        static UserDataStatisticsManager manager;
        return manager;
    }
    void UploadSingleStatistics(StatisticsDataType, int, const BoolAction&) {}
    void UploadAllStatistics(const std::map<std::string, int>&, const BoolAction&) {}
};
