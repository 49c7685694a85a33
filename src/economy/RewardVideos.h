#pragma once
// Videos that the player watches for a reward. Used as XGlobal::showRewardAd and so on.

#include <string>

#include "core/Action.h"
#include "core/config/XGameConfigs.h"
#include "core/services/VornSdk.h"
#include "engine/Component.h"

struct RewardVideos {
    // Whether the game has such videos at all. Without them, hide what only a video pays for.
    static bool hasRewardVideos() { return VornSdk::OffersRewardAds(); }

    // Plays a video. One of the two actions runs when it ends; without a video neither does, and the player is told.
    static void showRewardAd(Action successAction, Action failAction = {});
    static void showRewardAdResult(VornSdk::AdEventType result, int rewardId, const std::string& tag, int adType);
    static void removeAllRewardListener();
    static void statisticsRewardAdClick() {}
    static inline Action rewardAdSuccessAction, rewardAdFailAction;
    static inline bool watchRewardADSuccess = true; // this race's wheel had its video

    // Ready-made rewards. Each plays a video.
    static void getFreeGold();
    static void getFreeDiamond();
    static void getFreeRepair(int carIdx);
    static void getFreeMod(int carIdx, int saveKey, int upState);
    static void GetFreeMod(int upState, int carIdx, int saveKey); // the part shop's button
    static void getFreeTrialCar(int carIdx);
    // Pays some gold or diamonds to a player who has too little of them; `paid` follows.
    static void watchVideoForMoney(XGameConfigs::PriceType money, Action paid = {});

    // The game shows no other adverts: these stand for their callers and do nothing.
    static inline bool fullAdsLoadCompleted = false, adShowing = false, showOtherPageAD = false;
    static void onAdResult(VornSdk::AdEventType type, int placeId, const std::string& tag, int adType);

    // Spare: nothing in the game calls these.
    static void showAd(const std::string& /*tag*/, const std::string& /*dotPosName*/, bool /*showSkippedVideoFirst*/ = false,
                       bool /*forcePlayAD*/ = false) {}
    static void onShowBackHomeAd(); // reports an advert that greeted the player on his return
    static void showLevelRaceAd() {}
    static void showModUpMaintAd() {}
};
