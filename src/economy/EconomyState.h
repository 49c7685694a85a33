#pragma once
// Goods, tasks, stamina, rewarded videos. Used as XGlobal::claimNewGoods and so on.

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "core/Goods.h"
#include "core/MissionTypes.h"
#include "core/XGameConfigs.h"

// What a VIP level brings, as shares of the usual value. Used as XGlobal::VipSet.
struct VipTypes {
    struct VipSet {
        static void describe(Describe& d);
        float levelReward = 0.4f, upgradeFeeOff = -0.2f, carBuyOff = -0.1f, carDamageOff = -0.2f, taskReward = 0;
        bool paintForFree = false;
        float achievementReward = 0, price = 3;
        int extraGetDiamond = 50;
    };
};

struct EconomyState : Goods, VipTypes {
    // Stamina: points, and the time until all are back.
    static constexpr int SP_MAX_VALUE = 8;
    static constexpr float SP_RESUME_TIME = 300; // seconds per point
    static inline int SP = 0;
    static inline float SP_LeftResumeFullTime = 0;
    static void initSP();

    static inline std::array<VipSet, 5> vipSet; // by VIP level

    static inline int missionRewardNoGettedCount = 0, dayTaskRewardNoGettedCount = 0, weekTaskRewardNoGettedCount = 0,
                      achieveRewardNoGettedCount = 0, curCompleteAchieveCount = 0, curCompleteTaskCount = 0;
    static inline int firstAchieveRewardNoGettedIdx = -1;
    static void InitTaskData();
    static void updateTask(XGameConfigs::MissionType type, int addNum);
    static void updateAchieve(XGameConfigs::MissionType type, int addNum);
    static void countMission(XGameConfigs::MissionType type, int addNum = 1) { // for tasks and achievements
        updateTask(type, addNum);
        updateAchieve(type, addNum);
    }
    static void checkMissionProgress();
    static void cloneAchievementDataPro();
    static int GetAchievementCompletedCount();

    static inline float leftResetVideoMainChestTime = 0; // seconds
    static void initVideoMainChestState();
    static void updateOnlineRewardState();

    static inline bool watchRewardADSuccess = true;
    static inline Action rewardAdSuccessAction, rewardAdFailAction;
    // Plays a video. One of the two actions runs when it ends; without a video neither does, and the player is told.
    static void showRewardAd(Action successAction, Action failAction);
    // Pays some gold or diamonds to a player who has too little of them; `paid` follows.
    static void watchVideoForMoney(XGameConfigs::PriceType money, Action paid = {});
    static void removeAllRewardListener();
    static void statisticsRewardAdClick() {}

    static GoodsId getGoodsIdByName(const std::string& name);     // "1", "2"
    static GoodsType getGoodsTypeByName(const std::string& name); // "1", "2"
    static void claimGoodsReward(const std::vector<GoodsData>& goodsList, bool doubleReward);
    static void claimNewGoods(const NewGoodsData& newGoods, GoodSource goodSource);
    static NewGoodsData openChest(XGameConfigs::ChestType chestType);
    static void setGoodModConfig(const NewGoodsData& newGoods, int version);
    static const XGameConfigs::ModConfig* getModConfgByGood(NewGoodsType type, const std::string& good_Value_Str,
                                                            int good_Value_Int);

    // A gift for watched videos that the server announces.
    struct VideoGift {
        std::string videoGiftId, videoGiftStartTime, videoGiftEndTime;
        int totalCount = 0, watchCount = 0;
        std::string imgUrl;
        std::vector<GoodsData> goodsList;
        bool hasVideoGift = false;         // not yet claimed
        bool isCoolDown = false;           // the next video may be watched now
        std::int64_t nextCanWatchTime = 0; // seconds of the player's clock
        void InitState();
        void updateState(bool gotReward);
    };
    static inline std::shared_ptr<VideoGift> videoGift; // null for none
};
