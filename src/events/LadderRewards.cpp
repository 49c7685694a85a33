/*
 * Pays the levels won on a match ladder and charges for going on after losses. A reward is due
 * while its level lies below the win count and is still marked unclaimed. claimReward clears the
 * mark and gives the goods within one Settings::Group, then saves; buyReplay follows the same
 * pattern with diamonds, while rejoin changes only the series and leaves the saving to its caller.
 */
#include "events/LadderRewards.h"

#include "core/LocalDB.h"
#include "core/services/Analytics.h"
#include "economy/Spending.h"
#include "engine/io/Settings.h"
#include "events/ActivityMatchData.h"

namespace ladder {

// Levels count from 0: after 3 wins, levels 0, 1 and 2 are won and level 3 is not.
bool isWon(const ActivityMatchData& series, int level) { return level < series.GetWinCount(); }
bool isUnclaimed(const ActivityMatchData& series, int level) { return LocalDB::getActivityMatchRewardState(series.tag, level); }

Granting::GetGoodTipDataPack take(const ActivityMatchData& series, int level) {
    LocalDB::updateActivityMatchRewardState(series.tag, level, false);
    // The index is not checked here, so the level must exist; claimReward tests that before it
    // calls.
    return {Goods::GoodSource::Activity, {series.activityLevels[static_cast<std::size_t>(level)].reward}, {}};
}

bool claimReward(const ActivityMatchData& series, int level) {
    const bool exists = level >= 0 && level < static_cast<int>(series.activityLevels.size());
    if (!exists || !isWon(series, level) || !isUnclaimed(series, level)) return false;
    {
        const Settings::Group together;
        Granting::giveGoods(take(series, level));
    }
    LocalDB::save();
    return true;
}

void rejoin(ActivityMatchData& series) {
    if (series.CheckFreePlayState())
        series.UpdateFreePlayState(false);
    else if (series.CheckNeedBuyReplay())
        series.ResetFailedCount();
}

bool buyReplay(ActivityMatchData& series) {
    // Nothing to buy counts as success, and no diamonds are taken.
    if (!series.CheckNeedBuyReplay()) return true;
    if (LocalDB::diamond < static_cast<float>(series.replayDiamond)) return false;
    Spending::restButton();
    {
        const Settings::Group together;
        LocalDB::updateDiamond(static_cast<float>(-series.replayDiamond));
        series.ResetFailedCount();
    }
    LocalDB::save();
    AnalyticsState::TrackEvent_Spend_Diamonds("ReplayActivity", series.replayDiamond);
    return true;
}

} // namespace ladder
