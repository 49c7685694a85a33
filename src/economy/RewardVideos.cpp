/*
 * Plays reward videos and runs the caller's action when one ends. showRewardAd stores the two
 * actions and subscribes to the video events; showRewardAdResult takes the final event,
 * unsubscribes and runs the matching action. The ready-made rewards are thin wrappers that pass
 * their payment as the success action, so nothing is paid before the video has finished. One pair
 * of actions and one subscription exist, so one video can be pending at a time.
 */
#include "economy/RewardVideos.h"

#include <utility>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/io/Settings.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

using Ad = VornSdk::AdEventType;
using UpStateCar = StoreEnums::UpStateCar;

static int subscription = 0; // to the outcome of the running video; 0: none

void RewardVideos::removeAllRewardListener() {
    if (subscription) VornSdkListener::Instance()->OnAdEvent.remove(subscription);
    subscription = 0;
}

// The listener goes first: the action may play the next video.
void RewardVideos::showRewardAdResult(Ad result, int, const std::string&, int) {
    // Loading and other events that are not final must not use up the stored actions.
    if (result != Ad::RewardAdShowFinished && result != Ad::RewardAdShowFailed && result != Ad::RewardAdClosed) return;
    // Leaves both statics empty before an action runs, so a video started from inside it can store
    // its own pair.
    const Action success = std::exchange(rewardAdSuccessAction, {}), fail = std::exchange(rewardAdFailAction, {});
    removeAllRewardListener();
    NoticeManager::SetNotice(UINoticeType::WaitMask, false);
    // Closing the video before it finished counts as a failure: no reward and no mission progress.
    // An empty fail action is skipped.
    if (result != Ad::RewardAdShowFinished) return callIfSet(fail);
    // Stays open to the end of the function, so it spans the reward and the mission count.
    const Settings::Group together;
    callIfSet(success);
    XGlobal::countMission(XGameConfigs::MissionType::WatchRewardAd);
}

void RewardVideos::showRewardAd(Action successAction, Action failAction) {
    if (VornSdk::HasRewardAd()) {
        removeAllRewardListener(); // without another video, the running one still pays
        LocalDB::updateRewardADCount();
        rewardAdSuccessAction = std::move(successAction);
        rewardAdFailAction = std::move(failAction);
        // Subscribed before ShowRewardAd, so that an outcome reported during that call is heard.
        subscription = VornSdkListener::Instance()->OnAdEvent.add(&showRewardAdResult);
        NoticeManager::SetNotice(UINoticeType::WaitMask, true); // nothing else can be pressed meanwhile
        VornSdk::ShowRewardAd(100);
        return;
    }
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    if (VornSdk::IsNetworkConnected()) return;
    DelayInvoke::DelayDo(
        [] {
            // Looked up when the delay is over, as the manager may be gone by then.
            if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::NetworkError);
        },
        1.01f, true);
}

// --- ready-made rewards

void RewardVideos::getFreeGold() {
    // The balance changes before the messages go out, so that listeners read the new sum. The
    // other ready-made rewards keep this order too.
    showRewardAd([] {
        LocalDB::updateGold(1000);
        LocalDB::startFreeCoinTime();
        MsgFacade::sendMsg(MsgType::UpdateNums);
        MsgFacade::sendMsg(MsgType::GetFreeMoneySuccess);
    });
}

void RewardVideos::getFreeDiamond() {
    showRewardAd([] {
        LocalDB::updateDiamond(2);
        LocalDB::startFreeDiamondTime();
        MsgFacade::sendMsg(MsgType::UpdateNums);
        MsgFacade::sendMsg(MsgType::GetFreeMoneySuccess);
    });
}

// carIdx is copied into the action, which runs after this call has returned, and is passed on with
// the message.
void RewardVideos::getFreeRepair(int carIdx) {
    showRewardAd([carIdx] {
        LocalDB::updateDynamicMaintainGuideState(false);
        XGlobal::canFreeRepair = false;
        LocalDB::updateFreeRepairCount(1);
        MsgFacade::sendMsg(MsgType::MaintainCarComplete, carIdx);
    });
}

static std::string partName(int upState) { // in reports
    static constexpr const char* names[] = {"Color",   "Spoiler",    "Wheel", "Hood",    "BumpersF", "BumpersR",
                                            "Exhaust", "SideSkirts", "Decal", "NitroFx", "License"};
    // An index outside the table gives an empty name, so the report reads just "_Unlock".
    return upState >= 0 && upState < static_cast<int>(std::size(names)) ? names[upState] : "";
}

// Takes the same three ints as GetFreeMod but in another order, and the names differ only in case.
// The compiler cannot notice a mix-up.
void RewardVideos::getFreeMod(int carIdx, int saveKey, int upState) {
    showRewardAd([=] {
        LocalDB::updateCarStateUnlocked(XGlobal::getCarNameByIdx(carIdx), saveKey, true, static_cast<UpStateCar>(upState), false);
        MsgFacade::sendMsg(MsgType::GetFreeModSuccess);
        XGlobal::TrackEvent_Pim("AD_Video", partName(upState) + "_Unlock", "Success");
    });
}

void RewardVideos::GetFreeMod(int upState, int carIdx, int saveKey) {
    if (VornSdk::HasRewardAd()) {
        // A negative car or key ends the call silently: no video, no notice and no report.
        if (carIdx >= 0 && saveKey >= 0) getFreeMod(carIdx, saveKey, upState);
        return;
    }
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    XGlobal::TrackEvent_Pim("AD_Video", partName(upState) + "_Unlock", "Failed");
}

void RewardVideos::getFreeTrialCar(int carIdx) {
    // Grants nothing itself: whoever listens for the message has to hand over the trial car.
    showRewardAd([carIdx] { MsgFacade::sendMsg(MsgType::GetFreeTrialCarSuccess, carIdx); });
}

void RewardVideos::watchVideoForMoney(XGameConfigs::PriceType money, Action paid) {
    statisticsRewardAdClick();
    const bool diamonds = money == XGameConfigs::PriceType::Diamond;
    // Only gold and diamonds can be paid. Other price types leave here, after the click was
    // counted.
    if (!diamonds && money != XGameConfigs::PriceType::Gold) return;
    const char* label = diamonds ? "NoMoney_Diamond" : "NoMoney_Coin";
    if (!VornSdk::HasRewardAd()) {
        NoticeManager::SetNotice(UINoticeType::NetWorking);
        return XGlobal::TrackEvent_Pim("AD_Video", label, "Failed");
    }
    // The amounts are read from the configuration when the video ends, not when it starts. paid
    // runs last and finds the new balance.
    showRewardAd([diamonds, label, paid = std::move(paid)] {
        if (diamonds)
            LocalDB::updateDiamond(static_cast<float>(XGlobal::nomoney_diamond_video_config), false);
        else
            LocalDB::updateGold(static_cast<float>(XGlobal::nomoney_gold_video_config), false);
        MsgFacade::sendMsg(MsgType::UpdateNums);
        XGlobal::TrackEvent_Pim("AD_Video", label, "Success");
        callIfSet(paid);
    });
}

// --- full-screen adverts, which this game does not show

void RewardVideos::onAdResult(Ad type, int, const std::string&, int) {
    // Each flag follows its own pair of events and keeps its value on others, so a failed load
    // does not touch adShowing.
    if (type == Ad::FullAdLoadCompleted || type == Ad::FullAdLoadFailed) fullAdsLoadCompleted = type == Ad::FullAdLoadCompleted;
    if (type == Ad::FullAdShown || type == Ad::FullAdClosed) adShowing = type == Ad::FullAdShown;
}

// Spare: nothing in the game calls these.

void RewardVideos::onShowBackHomeAd() { XGlobal::TrackEvent_Firebase("inter_shown_home"); }
