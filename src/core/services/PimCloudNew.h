#pragma once

#include <string>

#include "core/Action.h"

// The statistics server. Its answers are not read; the listener hears "" when there is none.
class PimCloudNew {
public:
    static void TrackEvent(const std::string& event1, const std::string& event2, const std::string& event3, int pubchase,
                           int num_count, const TextAction& listener);
    static void TrackLevel_Start(const std::string& level_id, const std::string& level_name, const TextAction& listener);
    static void TrackLevel_Success(const std::string& level_id, const TextAction& listener);
    static void TrackLevel_Failed(const std::string& level_id, const TextAction& listener);
    static void TrackLevel_Failed_LevelScoreHighLow(const std::string& level_id, int scoreType, const TextAction& listener);
};
