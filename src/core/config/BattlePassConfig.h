#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/config/MatchRecords.h"

// The battle-pass seasons and the casino's matches: data/PIMData/Battlepass.json.
class BattlePassConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<BattlePassConfig> load(const std::string& path);
    static std::shared_ptr<BattlePassConfig> GetData();
    std::vector<MatchRecords::BattlePassEvent> GetCloneData() const;

    std::vector<MatchRecords::BattlePassEvent> battlePassEventDataConfig;
    // "2026-1": from then on each month has a season. They are the authored ones in turn, with dates and a tag of their own, and
    // reach three years ahead of today. "": the seasons are as they stand.
    std::string firstMonth;
    std::vector<MatchRecords::Match> casinoMatches;
};
