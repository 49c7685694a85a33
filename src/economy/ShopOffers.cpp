/*
 * Sells gold boxes and VIP levels for diamonds, and gives diamonds for videos. Purchases go
 * through Spending::DoBuy, whose action delivers the goods; videos go through
 * RewardVideos::showRewardAd, whose action pays later. Waits and limits are computed on request
 * from saved start times and counts, with fixed values when the remote configuration is absent.
 */
#include "economy/ShopOffers.h"

#include <algorithm>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/RemoteConfig.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/Missions.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "ui/NoticeManager.h"

using PriceType = XGameConfigs::PriceType;

namespace {

void countPurchase(ShopOffers::Shop shop) {
    // Only the garage's shop adds to the mission; the same purchase made elsewhere does not.
    if (shop == ShopOffers::Shop::Garage) Missions::countMission(XGameConfigs::MissionType::PurchaseInShop);
}

// Seconds of the pause that are left. A start that is still to come is of a clock that was set back: it would not end for days.
int waitAfter(std::int64_t start, int pause) {
    const std::int64_t passed = WallClock::since(start);
    // With a pause of 120 seconds started 50 seconds ago, 70 are left. From the 120th second on it
    // is 0.
    return passed < 0 || passed >= pause ? 0 : pause - static_cast<int>(passed);
}

} // namespace

bool ShopOffers::buyBox(const GoldBox& box, Shop shop) {
    bool bought = false;
    // The action captures locals by reference, so DoBuy has to run it before returning. If it does
    // not run, bought stays false and the caller learns that nothing was sold.
    Spending::DoBuy(PriceType::Diamond, box.diamonds, [&] {
        LocalDB::updateGold(static_cast<float>(box.gold));
        MsgFacade::sendMsg(MsgType::UpdateNums);
        AnalyticsState::TrackEvent_Spend_Diamonds(box.item, box.diamonds);
        AnalyticsState::TrackEvent_Earn_Gold(box.item, box.gold);
        countPurchase(shop);
        bought = true;
    });
    return bought;
}

bool ShopOffers::canBuyVip() { return LocalDB::vipLv <= 3; }
bool ShopOffers::buyVip() {
    bool bought = false;
    // The last purchase leads from level 3 to 4; after that this returns false without asking for
    // diamonds.
    if (canBuyVip())
        Spending::DoBuy(PriceType::Diamond, vipPrice, [&] {
            LocalDB::updateVipLevel(LocalDB::vipLv + 1);
            bought = true;
        });
    return bought;
}

int ShopOffers::freeGoldWait() { return waitAfter(LocalDB::getFreeCoinStartTime(), 120); }
int ShopOffers::freeDiamondWait() { return waitAfter(LocalDB::getFreeDiamondStartTime(), 240); }
bool ShopOffers::freeMoneyLeft() { return LocalDB::freeCoinCount <= 99998; }

int ShopOffers::videoDiamondsLeft() {
    const auto& offer = RemoteConfigState::garage_diamond_video_config;
    // Never below 0, even if the remote count drops under the videos already watched: 5 allowed
    // and 7 watched give 0, not -2.
    return std::max(0, (offer ? offer->count : 10) - LocalDB::rewardAdsFreeCoinCount);
}
int ShopOffers::videoDiamondWait() {
    const auto& offer = RemoteConfigState::garage_diamond_video_config;
    return waitAfter(LocalDB::getRewardAdsFreeCoinStartTime(), offer ? offer->cd : 120);
}
int ShopOffers::videoDiamonds() {
    const auto& offer = RemoteConfigState::garage_diamond_video_config;
    return offer ? offer->diamonds : 2;
}

void ShopOffers::watchForDiamonds(const Action& paid, Shop shop) {
    RewardVideos::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd()) {
        NoticeManager::SetNotice(UINoticeType::NetWorking);
        return AnalyticsState::TrackEvent_Pim("AD_Video", "Shop_Diamond", "Failed");
    }
    // Checked after the availability of a video, so a used-up offer ends without a notice or
    // report.
    if (videoDiamondsLeft() == 0) return;
    // paid is copied, because the caller's reference may be gone when the video ends.
    RewardVideos::showRewardAd([paid, shop] {
        // Asked for at the end of the video, so a configuration that arrived meanwhile decides the
        // amount.
        LocalDB::updateDiamond(static_cast<float>(videoDiamonds()));
        AnalyticsState::TrackEvent_Pim("AD_Video", "Shop_Diamond", "Success");
        LocalDB::startRewardAdsFreeCoinTime();
        MsgFacade::sendMsg(MsgType::UpdateNums);
        countPurchase(shop);
        callIfSet(paid);
    });
}
