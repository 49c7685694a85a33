#pragma once
// Clocks of free rewards. Used as XGlobal::initSP and so on. Moments are seconds of the player's clock.

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/Goods.h"

struct RewardTimers {
    // Stamina: points, and the time until all are back.
    static constexpr int SP_MAX_VALUE = 8;
    static constexpr float SP_RESUME_TIME = 300; // seconds per point
    static inline int SP = 0;
    static inline float SP_LeftResumeFullTime = 0;
    static void initSP();

    // Rewards for the time played today; see OnlineRewards.
    static void updateOnlineRewardState();
    static float getNextOnlineRewardTime(); // seconds; 0: one waits, or none is left

    // The video chest: five steps, opened in order, until all are there again.
    static inline double leftResetVideoMainChestTime = 0; // seconds: hours in a float would lose the length of a frame
    static inline int CurVideoMainChestIdx = 0;           // the next step; 999999 for none
    static inline std::vector<Goods::NewGoodsData> videoMainChestRewards;
    static void initVideoMainChestState();
    static void InitVideoMainChest();
    static bool claimVideoMainChest(int step); // after its video: shows the good; false: claimed already

    // The garage's offer of gold and diamonds for a video.
    static void getVideoMainReward(int& gold, int& diamond);
    static void claimVideoMainReward(); // after the video

    // A gift for watched videos that the server announces.
    struct VideoGift {
        std::string videoGiftId, videoGiftTitle, videoGiftContent, videoGiftStartTime, videoGiftEndTime;
        int totalCount = 0, watchCount = 0;
        std::string imgUrl;
        std::vector<Goods::GoodsData> goodsList;
        bool hasVideoGift = false; // not yet claimed
        bool isCoolDown = false;   // the next video may be watched now
        std::int64_t nextCanWatchTime = 0;
        void InitState();
        void updateState(bool gotReward);
    };
    static inline std::shared_ptr<VideoGift> videoGift; // null for none

    // Spare: nothing in the game calls these.
    static void updateSP(int spNum);
    static float getNextPointSPResumeTime(); // seconds
};
