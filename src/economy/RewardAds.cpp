// Videos that the player watches for a reward.

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/VornSdk.h"
#include "core/XGlobal.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

using Ad = VornSdk::AdEventType;

static int subscription = 0; // to the outcome of the running video; 0: none

// Harmless to repeat: the id goes back to 0, and a second call then removes nothing.
void EconomyState::removeAllRewardListener() {
    if (subscription) VornSdkListener::Instance()->OnAdEvent.remove(subscription);
    subscription = 0;
}

// Only the three final events end a video. Other events return at once and leave the listener and
// both actions in place.
static void onResult(Ad result, int, const std::string&, int) {
    if (result != Ad::RewardAdShowFinished && result != Ad::RewardAdShowFailed && result != Ad::RewardAdClosed) return;
    // Both actions are moved out before one runs, so a new video started by that action can store
    // its own pair without having it overwritten.
    const Action success = std::exchange(XGlobal::rewardAdSuccessAction, {}),
                 fail = std::exchange(XGlobal::rewardAdFailAction, {});
    // Must come before the actions: one that starts another video stores a new subscription, which
    // a later removal would drop.
    EconomyState::removeAllRewardListener();
    NoticeManager::SetNotice(UINoticeType::WaitMask, false);
    if (result != Ad::RewardAdShowFinished) return callIfSet(fail);
    callIfSet(success);
    XGlobal::countMission(XGameConfigs::MissionType::WatchRewardAd);
}

void EconomyState::showRewardAd(Action successAction, Action failAction) {
    removeAllRewardListener();
    if (VornSdk::HasRewardAd()) {
        LocalDB::updateRewardADCount();
        rewardAdSuccessAction = std::move(successAction);
        rewardAdFailAction = std::move(failAction);
        // Listener and actions are set before the video starts, so an outcome reported during
        // ShowRewardAd is not missed.
        subscription = VornSdkListener::Instance()->OnAdEvent.add(&onResult);
        NoticeManager::SetNotice(UINoticeType::WaitMask, true); // nothing else can be pressed meanwhile
        VornSdk::ShowRewardAd(100);
        return;
    }
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    // With a connection the notice is enough. Without one, the network window follows about a
    // second later.
    if (VornSdk::IsNetworkConnected()) return;
    DelayInvoke::DelayDo(
        [] {
            if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::NetworkError);
        },
        1.01f, true);
}

void EconomyState::watchVideoForMoney(XGameConfigs::PriceType money, Action paid) {
    statisticsRewardAdClick();
    const bool diamonds = money == XGameConfigs::PriceType::Diamond;
    if (!diamonds && money != XGameConfigs::PriceType::Gold) return;
    const char* label = diamonds ? "NoMoney_Diamond" : "NoMoney_Coin";
    // Tested here as well as in showRewardAd, so that a missing video is also reported as
    // "Failed".
    if (!VornSdk::HasRewardAd()) {
        NoticeManager::SetNotice(UINoticeType::NetWorking);
        return XGlobal::TrackEvent_Pim("AD_Video", label, "Failed");
    }
    // The lambda runs after this function has returned, so it holds copies. label points to a
    // string literal and stays valid.
    showRewardAd(
        [diamonds, label, paid = std::move(paid)] {
            if (diamonds)
                LocalDB::updateDiamond(static_cast<float>(XGlobal::nomoney_diamond_video_config), false);
            else
                LocalDB::updateGold(static_cast<float>(XGlobal::nomoney_gold_video_config), false);
            MsgFacade::sendMsg(MsgType::UpdateNums);
            XGlobal::TrackEvent_Pim("AD_Video", label, "Success");
            callIfSet(paid);
        },
        {});
}
