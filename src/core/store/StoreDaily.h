#pragma once
// Player store: day and week, daily counters, waiting times. Days are those of the player's clock; moments are its seconds.

#include <cstdint>
#include <string>

#include "engine/WallClock.h"

struct StoreDaily {
    static void SaveFirstOpenGameTime(); // once
    static WallClock::Date GetFirstOpenGameTime();
    static inline bool isNewDay = true;
    static inline bool isNewWeek = false; // until consumeNewWeek
    static void checkNewDay();
    // Until the next return to the garage begins another day or week: that is on Sunday and on 1 January. 0: the next one does.
    static int nightsLeft(bool ofWeek);
    static void consumeNewWeek() { isNewWeek = false; } // once the new week's tasks are made

    // Each adds and stops at 0.
    static void updateFreeCoinCount(int addNum);
    static void updateFreeRepairCount(int addNum);
    static void updateDoubleCoinTimes(int addNum);
    static void updateRewardAdsFreeCoinCount(int addCount);
    static void updateVideoMainWatchCount(int addCount);
    static void updateRewardADCount(); // one more
    static void resetRewardADCount();
    static inline int freeCoinCount = 0; // free gold and free diamonds together
    static inline int freeRepairCount = 0, curDoubleCoinTimes = 0, rewardAdsFreeCoinCount = 0, videoMainWatchCount = 0,
                      rewardADCount = 0;

    static void startFreeCoinTime();
    static void startFreeDiamondTime();
    static void startRewardAdsFreeCoinTime();
    static std::int64_t getFreeCoinStartTime();
    static std::int64_t getFreeDiamondStartTime();
    static std::int64_t getRewardAdsFreeCoinStartTime();
    static inline std::string freeCoinStartTime = "0", freeDiamondStartTime = "0", rewardAdsFreeCoinStartTime = "0";

    static inline bool hasLoginReward = false;
    static inline int loginDay = 0;                // 1..7; 8 from the seventh claim to the next start
    static void updateLoginReward(bool hasReward); // false: today's was claimed
    static int getLoginRewardGotCount();
    static void updateLoginRewardGotCount(int addCount);
    static void initLoginRewardGotProgress();

    static inline float onlineTime = 0; // seconds played today
    static inline bool hasOnlineReward = false;
    static void initOnlineRewardState();
    static void saveOnlineTime();
    static bool checkHasOnlineReward(int rewardIdx); // 0..3: still to be claimed
    static void updateOnlineRewardState(int rewardIdx, bool state);
    static void resetOnlineReward();

    static inline bool videoMainEnable = false;
    static inline std::int64_t nextCanWatchVideoMainTime = 0;
    static void updateVideoMainEnableState(bool state);
    static void updateNextCanWatchVideoMainTime(std::int64_t addTime); // seconds from now
    static std::int64_t getNextResetVideoMainChestTimeStamp();
    static void updateNextResetVideoMainChestTimeStamp(std::int64_t time);
    static bool getVideoMainChestRewardState(int rewardIdx); // 0..4: still to be claimed
    static void updateVideoMainChestRewardState(int rewardIdx, bool state);
    static void resetVideoMainChestRewardState();

    static std::int64_t getLeftSpFullTime(); // seconds from now, negative once passed

    static bool GetFirstPushNotificationState();
    static void UpdatFirstPushNotificationState(bool state);

    static std::string getLimitFreeCarData();
    static void updateLimitFreeCarData(const std::string& data);
    static int getLimitFreeCarGroupIdx(); // -1 for none
    static void updateLimitFreeCarGroupIdx(int idx);

    // Spare: nothing in the game calls these.
    static void updateSPFullTime(std::int64_t time); // moment when stamina is full
    static std::int64_t getLastPushLoginRewardNoticeTimeStamp();
    static void updateLastPushLoginRewardNoticeTimStamp(std::int64_t time);
    static int VideoGiftWatchCount();
    static void updateVideoGiftWatchCount(bool isReset); // to 0

protected:
    static void loadDaily(); // part of the first init
    static void checkLoginReward();
    static void resetDailyValues();
};
