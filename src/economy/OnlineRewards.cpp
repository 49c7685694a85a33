/*
 * Pays the rewards for time played today. A step can be claimed once the played time reaches its
 * threshold while its saved flag is still set. claim() takes such steps in one go, clears their
 * flags and pays one sum of gold and one of diamonds. The amounts come from onlineRewards, which
 * RewardConfig::apply fills, so that must run first.
 */
#include "economy/OnlineRewards.h"

#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/io/Settings.h"

void OnlineRewards::OnlineReward::describe(Describe& d) { d.field("onlineReward", &OnlineReward::onlineReward); }

// No range check: step must be 0 to 3. The exact second counts, so 900 seconds reach step 1.
bool OnlineRewards::isReached(int step) { return LocalDB::onlineTime >= thresholds[static_cast<std::size_t>(step)]; }
bool OnlineRewards::canClaim(int step) { return isReached(step) && LocalDB::checkHasOnlineReward(step); }

OnlineRewards::Claim OnlineRewards::claim() {
    Claim paid;
    {
        const Settings::Group together;
        for (int step = 0; step < static_cast<int>(thresholds.size()); ++step) {
            if (!canClaim(step)) continue;
            AnalyticsState::TrackEvent_Pim("OnlineRewardDlg", "Garage", "Receive" + std::to_string(step + 1));
            LocalDB::updateOnlineRewardState(step, false);
            paid.steps.push_back(step);
            // Money with an id other than Gold is added to the diamonds.
            for (const Goods::GoodsData& good : onlineRewards[static_cast<std::size_t>(step)].onlineReward)
                if (good.goodsType == Goods::GoodsType::Money)
                    (good.goodsId == Goods::GoodsId::Gold ? paid.gold : paid.diamonds) += good.goodsNum;
        }
        LocalDB::updateGold(static_cast<float>(paid.gold));
        LocalDB::updateDiamond(static_cast<float>(paid.diamonds));
    }
    if (paid.gold > 0) AnalyticsState::TrackEvent_Earn_Gold("OnlineReward", paid.gold);
    if (paid.diamonds > 0) AnalyticsState::TrackEvent_Earn_Diamonds("OnlineReward", paid.diamonds);
    MsgFacade::sendMsg(MsgType::UpdateNums);
    // Cleared before the message, so that listeners read the new state.
    LocalDB::hasOnlineReward = false;
    MsgFacade::sendMsg(MsgType::UpdateHasOnlineRewardState);
    return paid;
}
