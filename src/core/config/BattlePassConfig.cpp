/*
 * Reads the battle-pass data and turns its authored seasons into a calendar of monthly ones.
 * GetData hands out the shared record, and GetCloneData builds the seasons from it without
 * changing it. Copying a season copies its races, which drops their traffic and reward sets.
 */
#include "core/config/BattlePassConfig.h"

#include <fmt/format.h>

#include "core/config/ConfigAsset.h"
#include "core/helpers/Tools.h"
#include "engine/WallClock.h"

void BattlePassConfig::describe(Describe& d) {
    d.field("battlePassEventDataConfig", &BattlePassConfig::battlePassEventDataConfig)
        .field("firstMonth", &BattlePassConfig::firstMonth)
        .field("casinoMatches", &BattlePassConfig::casinoMatches);
}
std::shared_ptr<BattlePassConfig> BattlePassConfig::load(const std::string& path) { return readAsset<BattlePassConfig>(path); }
std::shared_ptr<BattlePassConfig> BattlePassConfig::GetData() {
    return sharedAsset<BattlePassConfig>("PIMData/Battlepass", "Load Battlepass Fail!!!");
}

std::vector<MatchRecords::BattlePassEvent> BattlePassConfig::GetCloneData() const {
    if (firstMonth.empty() || battlePassEventDataConfig.empty()) return battlePassEventDataConfig;
    constexpr int ahead = 36;
    // Months are counted from year 0 so that year ends need no special case: 2026-12 is 24323, and
    // the next number, 24324, turns back into 2027-1.
    auto monthOf = [](const WallClock::Date& date) { return date.year * 12 + date.month - 1; };
    auto begin = [](int month) { return fmt::format("{}-{}-1-0-0-0", month / 12, month % 12 + 1); };
    const int first = monthOf(Tools::convertDateTimeToDateTime(firstMonth));
    std::vector<MatchRecords::BattlePassEvent> seasons;
    // Both ends are included: with a start of 2026-1 and today in 2026-3, versions 0 to 38 run up
    // to 2029-3. A start in the future still gives 37 seasons.
    for (int month = first; month <= std::max(first, monthOf(WallClock::local())) + ahead; ++month) {
        // Counted from firstMonth, so moving firstMonth renumbers the seasons and changes which
        // authored one each month repeats. With four authored seasons, version 5 takes entry 1.
        const int version = month - first;
        auto& season =
            seasons.emplace_back(battlePassEventDataConfig[static_cast<std::size_t>(version) % battlePassEventDataConfig.size()]);
        season.eventInfo.enable = true;
        season.eventInfo.version = version;
        season.eventInfo.eventTag = fmt::format("m{}{:02}", month / 12, month % 12 + 1);
        season.eventInfo.startTime = begin(month);
        season.eventInfo.finishTime = begin(month + 1); // whoever races in that second is in the new one
    }
    return seasons;
}
