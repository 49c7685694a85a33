/*
 * Pays what was reached but left unclaimed in one finished season and one finished ladder, looking
 * through the configured seasons from the back. claimSeason and claimLadder take each reward that
 * is due and pass it to Granting::grantPack together with the queue that becomes the result. All
 * of this happens inside one Settings::Group and one QuietGrant, and the save comes after both
 * have ended.
 */
#include "events/PastRewards.h"

#include <algorithm>
#include <ranges>

#include "core/LocalDB.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "economy/QuietGrant.h"
#include "engine/io/Settings.h"
#include "events/ActivityMatchData.h"
#include "events/LadderRewards.h"
#include "events/SeasonRewards.h"
#include "online/ZubEventTable.h"

namespace {

using Season = XGameConfigs::BattlePassEvent;

// The finishing second still belongs to the event, as the starting one does: with start 100 and
// finish 200 it runs from 100 to 200 and is over at 201.
bool isOver(const std::string& finishTime) { return Tools::convertDateTimeToSecond(finishTime) < LocalDB::serverTime; }
bool hasBegun(const Season& season) { return Tools::convertDateTimeToSecond(season.eventInfo.startTime) <= LocalDB::serverTime; }
int scoreIn(const Season& season) { return LocalDB::getEventScore(ZubEventTable::dataKey(season.eventInfo.eventTag)); }

// One after the other: what the player owns by now is replaced.
void claimSeason(const Season& season, std::deque<Goods::NewGoodsData>& given) {
    const std::string& tag = season.eventInfo.eventTag;
    const int score = scoreIn(season);
    // A step is due once the score equals or exceeds its own, and within a step the reward without
    // VIP goes first.
    for (const auto& league : season.eventLevels)
        for (const auto& step : league.lowLevels)
            for (const bool isVip : {false, true})
                if (step.score <= score && seasonRewards::exists(step, isVip) &&
                    LocalDB::hasBattlePassReward(league.levelType, step.score, isVip, tag))
                    Granting::grantPack(seasonRewards::take(step, {league.levelType, step.score, isVip, tag}), given);
}

void claimLadder(const ActivityMatchData& series, std::deque<Goods::NewGoodsData>& given) {
    for (int level = 0; level < static_cast<int>(series.activityLevels.size()); ++level)
        if (ladder::isWon(series, level) && ladder::isUnclaimed(series, level))
            Granting::grantPack(ladder::take(series, level), given);
}

} // namespace

std::deque<Goods::NewGoodsData> PastRewards::claimPastRewards() {
    std::deque<Goods::NewGoodsData> given;
    if (!XGameConfigs::season()) return given; // nobody has said yet which one runs
    const auto latestFirst = std::views::reverse(XGameConfigs::instance->battlePassEventDataConfig);
    const auto runs = [](const Season& season) { return hasBegun(season) && !isOver(season.eventInfo.finishTime); };
    // While another season already runs, the chosen one is out of date. Paying now would judge the
    // past by the wrong season, since the search below leaves out whichever is chosen.
    if (!runs(*XGameConfigs::season()) && std::ranges::any_of(latestFirst, runs))
        return given; // the new one is chosen in a moment
    {
        const Settings::Group together;
        const QuietGrant quiet(true);
        // Between two seasons the last one can still be opened.
        const auto season = std::ranges::find_if(latestFirst, [](const Season& past) {
            // Compared by address: the view yields the configured entries themselves, so the
            // parameter must stay a reference.
            return &past != XGameConfigs::season() && isOver(past.eventInfo.finishTime) && scoreIn(past) > 0;
        });
        if (season != latestFirst.end()) claimSeason(*season, given);

        for (const Season& month : latestFirst) { // each had its ladder
            if (!hasBegun(month)) continue;
            const auto series =
                ActivityMatchData::read(VornSdk::GetExtraData(Tools::convertDateTimeToDateTime(month.eventInfo.startTime)));
            // A ladder that is missing, still open or without a win sends the search on to an
            // earlier month.
            if (!series || !isOver(series->finishTime) || series->GetWinCount() == 0) continue;
            claimLadder(*series, given);
            // The first finished ladder with a win ends the search, even if all its rewards had
            // been claimed.
            break;
        }
    }
    if (!given.empty()) LocalDB::save();
    return given;
}
