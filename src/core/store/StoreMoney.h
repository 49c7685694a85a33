#pragma once
// Player store: the currencies, and counters over the player's whole time.

#include <cstdint>

struct StoreMoney {
    static inline float gold = 0, diamond = 0, dKey = 0, cKey = 0, bKey = 0, aKey = 0, sKey = 0;
    static inline float snowBall = 0;
    static void updateUnclaimedGold(int gold); // of a result that still shows
    static void payUnclaimedGold();            // when the game ended before it was claimed

    // Positive earns, negative spends; a balance stops at 0.
    static void updateGold(float addNum, bool uploadStatistics = true);
    static void updateDiamond(float addNum, bool uploadStatistics = true);
    static void updateDKey(float addNum, bool uploadStatistics = true);
    static void updateCKey(float addNum, bool uploadStatistics = true);
    static void updateBKey(float addNum, bool uploadStatistics = true);
    static void updateAKey(float addNum, bool uploadStatistics = true);
    static void updateSKey(float addNum, bool uploadStatistics = true);
    static void updateSnowBall(int count); // may go below 0

    static inline int thisEventGotSnowBall = 0; // not stored

    // Gain and spend of one currency share a counter: it holds gained minus spent.
    static void updateStatisticsGainGoldCount(int addNum, bool uploadData);
    static void updateStatisticsSpendGoldCount(int addNum, bool uploadData);
    static void updateStatisticsGainDiamondCount(int addNum, bool uploadData);
    static void updateStatisticsSpendDiamondCount(int addNum, bool uploadData);
    static void updateStatisticsGainDKeyCount(int addNum, bool uploadData);
    static void updateStatisticsSpendDKeyCount(int addNum, bool uploadData);
    static void updateStatisticsGainCKeyCount(int addNum, bool uploadData);
    static void updateStatisticsSpendCKeyCount(int addNum, bool uploadData);
    static void updateStatisticsGainBKeyCount(int addNum, bool uploadData);
    static void updateStatisticsSpendBKeyCount(int addNum, bool uploadData);
    static void updateStatisticsGainAKeyCount(int addNum, bool uploadData);
    static void updateStatisticsSpendAKeyCount(int addNum, bool uploadData);
    static void updateStatisticsGainSKeyCount(int addNum, bool uploadData);
    static void updateStatisticsSpendSKeyCount(int addNum, bool uploadData);
    static void updateStatisticsMatchLevelCount(int addNum, bool uploadData); // career races with a best time
    static int getStatisticsMatchLevelCount();
    static void updateStatisticsUpgradeCarCount(int addNum, bool uploadData);  // stat upgrades bought
    static void updateStatisticsModPartCount(int addNum, bool uploadData);     // parts owned
    static void updateStatisticsCarDamageCount(int addNum, bool uploadData);   // times that a car was worn out
    static void updateStatisticsCarMaintainCount(int addNum, bool uploadData); // repairs started

    static inline int curStatisticsVersion = 1;
    static bool statisticsDataHasInit();
    static void initStatisticsData(); // counts anew from the saved game

    static inline std::int64_t drvingTime = 0; // seconds driven
    static void updateDrivingTime(std::int64_t seconds);
    static inline int get1stCount = 0; // first places
    static void updateGet1stCount(int count);

    // Spare: nothing in the game calls these.
    static void updateThisEventGotSnowBall(int count);
    static void resetCurrentEventSnowBall();
    static int getStatisticsGainGoldCount();
    static int getStatisticsSpendGoldCount();
    static int getStatisticsGainDiamondCount();
    static int getStatisticsSpendDiamondCount();
    static int getStatisticsGainDKeyCount();
    static int getStatisticsSpendDKeyCount();
    static int getStatisticsGainCKeyCount();
    static int getStatisticsSpendCKeyCount();
    static int getStatisticsGainBKeyCount();
    static int getStatisticsSpendBKeyCount();
    static int getStatisticsGainAKeyCount();
    static int getStatisticsSpendAKeyCount();
    static int getStatisticsGainSKeyCount();
    static int getStatisticsSpendSKeyCount();
    static int getStatisticsUpgradeCarCount();
    static int getStatisticsModPartCount();
    static int getStatisticsCarDamageCount();
    static int getStatisticsCarMaintainCount();

protected:
    static void loadMoney(); // part of the first init
};
