/*
 * Runs a calendar of seven cells. The stored login day picks the cell, and a claim pays that
 * cell's good, or its substitute if the player owns the good. The flag hasLoginReward in LocalDB
 * guards the payment: claim needs it set and clears it.
 */
#include "economy/LoginRewards.h"

#include <algorithm>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "economy/Granting.h"
#include "economy/Missions.h"
#include "engine/Describe.h"
#include "engine/io/Settings.h"

void LoginRewards::LoginRewardSet::describe(Describe& d) {
    d.field("baseReward", &LoginRewardSet::baseReward).field("baseReward_got", &LoginRewardSet::baseReward_got);
}

int LoginRewards::today() { return LocalDB::loginDay - 1; }

// After 7 claims with nothing waiting the cells still read 1 to 7. Once the next reward waits, the
// week moves on and they read 8 to 14.
int LoginRewards::dayNumber(int cell) {
    const int claimed = LocalDB::getLoginRewardGotCount();
    const int week = claimed / 7 - (claimed % 7 == 0 && !LocalDB::hasLoginReward ? 1 : 0);
    return std::max(0, week) * 7 + cell + 1;
}

std::optional<LoginRewards::Claim> LoginRewards::claim() {
    using Good = Goods::NewGoodsType;
    const int cell = today();
    if (!LocalDB::hasLoginReward || cell < 0 || cell >= static_cast<int>(rewardSet.size())) return {};
    const auto& [base, substitute] = rewardSet[static_cast<std::size_t>(cell)];
    const Goods::NewGoodsData good = Granting::goodOrSubstitute(base, substitute);
    {
        // The claim marks and the good belong to one group of writes.
        const Settings::Group together;
        LocalDB::updateLoginReward(false);
        LocalDB::updateLoginRewardGotCount(1);
        // Looks at the good after the substitution, so an owned car paid out as gold is not noted
        // as something special.
        LocalDB::updateLoginRewardCar(cell, good.newGoodsType != Good::Gold && good.newGoodsType != Good::Diamond);
        if (good.newGoodsType == Good::Car) {
            LocalDB::updateCurCarIdx(CarCatalogue::getCarIdxByName(good.goods_Value_Str, 0));
            Granting::claimNewGoods(good, Goods::GoodSource::DailyReward); // has a tip of its own
        } else
            Granting::giveGoods({Goods::GoodSource::DailyReward, {good}, {}});
    }
    MsgFacade::sendMsg(MsgType::UpdateNums);
    Missions::countMission(XGameConfigs::MissionType::CollectLoginReward);
    return Claim{cell, good};
}
