/*
 * Holds the seasons in one list, which describe ties to its data key.
 */
#pragma once

#include <memory>
#include <vector>

#include "core/MatchRecords.h"

// The battle-pass seasons: data/PIMData/Battlepass.json.
class BattlePassConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<BattlePassConfig> load(const std::string& path);
    static std::shared_ptr<BattlePassConfig> GetData();
    // Copies the whole list on each call, so adding or removing entries leaves
    // battlePassEventDataConfig alone.
    std::vector<MatchRecords::BattlePassEvent> GetCloneData() const { return battlePassEventDataConfig; }

    std::vector<MatchRecords::BattlePassEvent> battlePassEventDataConfig;
};
