// The rewards of the season's steps. Each is claimed once.

#include "events/SeasonRewards.h"

#include <fmt/format.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "economy/EconomyState.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Settings.h"
#include "events/SeasonState.h"

using League = XGameConfigs::EventLevelType;
using LowLevel = XGameConfigs::EventLowLevel;
using Good = Goods::NewGoodsData;

// Stops at the first reward on either track that can be claimed, so it runs through all steps only
// when none, or a late one, is open.
bool SeasonState::checkHasCanReceiveBattlePassReward() {
    const auto* season = XGameConfigs::season();
    if (!season) return false;
    for (const auto& league : season->eventLevels)
        for (const LowLevel& step : league.lowLevels)
            for (bool isVip : {false, true})
                if (isBattlePassRewardOpen(league.levelType, step, isVip)) return true;
    return false;
}

// The flag is a copy and does not follow the score or the database by itself.
// claimBattlePassReward and setBattlePass call this at their end, after they have changed what it
// rests on.
void SeasonState::updateHasCanReceiveBattlePassRewardState() {
    hasCanReceiveBattlePassReward = checkHasCanReceiveBattlePassReward();
}

bool SeasonState::isBattlePassRewardOpen(League level, const LowLevel& step, bool isVip) {
    // hasBattlePassReward is true as long as the reward is unclaimed; take sets it to false. With
    // a score of 12 the steps at 5 and 10 pass the test of points, one at 15 does not.
    return seasonRewards::exists(step, isVip) && step.score <= seasonScore() &&
           LocalDB::hasBattlePassReward(level, step.score, isVip);
}

const Good& SeasonState::battlePassGood(const LowLevel& step, bool isVip) {
    // A substitute of kind None means that the step names none, and the reward stands as it is.
    // Otherwise EconomyState picks one of the two.
    const Good &reward = seasonRewards::of(step, isVip), &substitute = isVip ? step.advancedReward_got : step.baseReward_got;
    return substitute.newGoodsType == Goods::NewGoodsType::None ? reward : EconomyState::goodOrSubstitute(reward, substitute);
}

// Does not ask whether the reward is open: the caller has to do that before, as
// claimBattlePassReward does. The step names the good and the place names the mark, so both must
// speak of the same score.
Granting::GetGoodTipDataPack seasonRewards::take(const LowLevel& step, const BattlePassPlace& place) {
    // A copy, as battlePassGood returns a reference and the good has to outlive this call.
    const Good good = SeasonState::battlePassGood(step, place.isVip);
    LocalDB::updateBattlePassRewardState(place.level, place.score, false, place.isVip, place.season);
    const bool isChest = good.chestType != XGameConfigs::ChestType::None; // its content is noted there
    return {Goods::GoodSource::BattlePass, {good}, isChest ? MsgBody(place) : MsgBody()};
}

bool SeasonState::claimBattlePassReward(League level, const LowLevel& step, bool isVip) {
    if (!isBattlePassRewardOpen(level, step, isVip)) return false;
    {
        // Lives to the end of the block, so that the mark and the goods are written as one. The
        // save comes after it has closed.
        const Settings::Group together;
        EconomyState::giveGoods(seasonRewards::take(step, {.level = level, .score = step.score, .isVip = isVip}));
    }
    LocalDB::save();
    // Before the message, so that whoever hears it finds the flag up to date.
    updateHasCanReceiveBattlePassRewardState();
    MsgFacade::sendMsg(MsgType::UpdateBattlePassItemCanReveiveState);
    return true;
}

// Kept as KIND|NUMBER|TEXT.
void SeasonState::saveBattlePassRewardAchieve(League levelType, int score, bool isVip, const Good* data,
                                              const std::string& season) {
    // An empty tag means the running season, so there must be one. With the tag of a past season
    // none has to run.
    if (season.empty() && !XGameConfigs::season()) return Log::error("saveBattlePassRewardAchieve battlePassEvent is null!!!");
    if (!data) return Log::error("saveBattlePassRewardAchieve data is null!!!");
    // Only kind, number and text are kept: kind 3 with the number 500 and the text "a" becomes
    // "3|500|a".
    LocalDB::updateBattlePassRewardAchieve(
        levelType, score, isVip,
        fmt::format("{}|{}|{}", static_cast<int>(data->newGoodsType), data->goods_Value_Int, data->goods_Value_Str), season);
}

std::optional<Good> SeasonState::getBattlePassRewardAchieve(League levelType, int score, bool isVip) {
    const std::string kept = LocalDB::getBattlePassRewardAchieve(levelType, score, isVip);
    const std::vector<std::string> parts = text::split(kept, "|");
    // Nothing noted yet also ends here and is no error, hence no log entry as there is below.
    if (parts.size() < 3) return std::nullopt;
    const std::optional<int> kind = text::parseInt(parts[0]), number = text::parseInt(parts[1]);
    if (kind && number)
        return Good{
            .newGoodsType = static_cast<Goods::NewGoodsType>(*kind), .goods_Value_Int = *number, .goods_Value_Str = parts[2]};
    Log::error(fmt::format("getBattlePassRewardAchieve error!!!!!data:::{}{}{}------{}", nameOf(levelType), score, isVip, kept));
    return std::nullopt;
}

// Spare: nothing in the game calls these.

XGameConfigs::PriceType SeasonState::GetBattlepassCarUnlockPriceType(CarRange carRange) {
    // A range outside D to S counts as 0, which gives DKey. The sum relies on the price types from
    // DKey on lying in the order of the car ranges.
    const int range = carRange >= CarRange::D && carRange <= CarRange::S ? static_cast<int>(carRange) : 0;
    return static_cast<XGameConfigs::PriceType>(static_cast<int>(XGameConfigs::PriceType::DKey) + range);
}

void SeasonState::getCanReveiveBattlePassGoods(League firstGetRewardLevel, const LowLevel& firstGetLowLevel, bool isVip,
                                               std::vector<Good>& goods, std::vector<Action>& actions) {
    goods = {battlePassGood(firstGetLowLevel, isVip)};
    // Takes copies of the league, the score and the good, not the step itself, so that it can run
    // later without the references it was made from.
    actions = {[level = firstGetRewardLevel, score = firstGetLowLevel.score, isVip, good = goods.front()] {
        if (!LocalDB::hasBattlePassReward(level, score, isVip)) return; // claimed meanwhile
        {
            const Settings::Group together;
            LocalDB::updateBattlePassRewardState(level, score, false, isVip);
            EconomyState::claimNewGoods(good, Goods::GoodSource::BattlePass);
        }
        MsgFacade::sendMsg(MsgType::UpdateBattlePassItemCanReveiveState);
    }};
}
