#pragma once
// Races, tasks, chests and seasons. Used as XGameConfigs::Match and so on.
// Moments are texts of six numbers in local time: "2026-12-31-23-59-59" (Tools::convertDateTimeToSecond).

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "core/Goods.h"
#include "core/config/CarRecords.h"

struct MatchKind;

struct MatchRecords : CarRecords {
    struct Racer {
        static void describe(Describe& d);
        std::string uid, name;
        int carIndex = 0;
        std::string carName; // decides the car
        int carColorIdx = 0;
        float performance = 0; // above 0: every stat gets the level that reaches this performance
        int topSpdLevel = 0, accLevel = 0, nosSpdLevel = 0, handleLevel = 0; // else these
    };

    struct ObstacleAiCarSet {
        static void describe(Describe& d);
        bool clockwise = true; // drives along the track's path
        bool detectable = true;
    };

    struct ABSceneConfig {
        static void describe(Describe& d);
        std::string abName, sceneName;
    };

    struct Reward {
        int gold = 0, diamond = 0;
    };
    struct EventReward {
        Reward firstPosReward, finishReward, top10Reward, top50Reward, top100Reward;
    };
    struct EventBattleRewardSet { // by rank
        Reward reward1_3, reward4_10, reward11_50, reward51_100, reward101_500, reward501_1000, reward1000More;
    };

    struct MatchSetUp {
        MatchKind kind() const; // core/MatchKind.h
        MatchType type = MatchType::Classic;
        std::string scene;                               // of the race
        std::string newShowSceneName, lastShowSceneName; // name of the track as shown; the second of the previous event match
        int playerStartIdx = 0;                          // starting point of the player
        int unlockStarNum = 0;
        int lap = 1;
        std::string needCarName; // turned into needCarIdx at start
        int needCarIdx = -1;
        CarRange needCarRange = CarRange::None;
        std::vector<int> needCarsIdx; // allowed cars when neither a car nor a class is asked for
        std::vector<Racer> racers;
        int needPerformance = -999;           // 0 and less: from the chapter's score table
        std::vector<float> timeStar{0, 0, 0}; // time trial, seconds for places 3, 2, 1
        std::string roadNameSuffix;           // variant of the track; "s" is the short one
        std::string newMatchImgUrl, lastMatchImgUrl;
        std::string startTime, finishTime;
        std::string lastRankTag, newRankTag; // leaderboards
        int myNewRank = -1;
        bool antiClockwise = true; // against the order of the path's nodes
        bool rainEffect = false;
        int endPathNodeIdx = -1; // path node where the race ends; -1: full laps
    };
    // One race. A copy has neither traffic nor reward sets.
    struct Match : MatchSetUp {
        static void describe(Describe& d);
        Match() = default;
        Match(const Match& other);
        Match(Match&&) noexcept = default;
        Match& operator=(const Match& other) { return *this = Match(other); }
        Match& operator=(Match&&) noexcept = default;
        std::vector<ObstacleAiCarSet> obstacleAiCars; // traffic
        EventBattleRewardSet lastRewardSet, newRewardSet;
    };

    struct MatchLevel {
        static void describe(Describe& d);
        std::string name;
        int unlockStarNum = 0;
        std::string saleCarName; // offered after a test drive in this chapter
        int saleCarLevelIdx = 0;
        float saleCarOldPrice = 0, saleCarNewPrice = 0;
        CarPrice unlockPrice; // of opening the chapter before it has enough stars
        std::vector<Match> matches;
    };

    struct MissionSet {
        static void describe(Describe& d);
        std::string describeText; // "describe" in data, for authors
        MissionType type = MissionType::TotalMatch;
        int completeNum = 0;
        std::string missionName;
        Goods::NewGoodsData newGoods;
        int saveKey = 0;
    };

    struct TaskIdxList {
        static void describe(Describe& d);
        std::vector<int> taskIdxList; // into dailyTasks
    };
    struct TaskSet {
        static void describe(Describe& d);
        int spawnListCount = 1; // how many of the lists are drawn
        std::vector<TaskIdxList> taskIdxListRandomList;
    };
    struct HotPointReward {
        static void describe(Describe& d);
        int hotPoint = 0; // activity points needed
        std::vector<Goods::NewGoodsData> goods;
    };

    struct ChestGoodData {
        static void describe(Describe& d);
        float percent = 0; // weight within the chest's total
        Goods::NewGoodsData newGoods;
    };
    struct ChestConfig {
        static void describe(Describe& d);
        static void SetAllPercent(); // sets the totalPercent of every chest in the chests' file
        ChestType chestType = ChestType::None;
        std::vector<ChestGoodData> chestGoods_Mod, chestGoods_Decal, chestGoods_NitroFx, chestGoods_License, chestGoods_Wheel;
        float totalPercent = 0;
    };

    struct EventInfo {
        static void describe(Describe& d);
        std::int64_t getLeftTime() const; // seconds by the server's clock; negative after the end
        bool enable = false;
        int version = 0;
        std::string eventTag; // of the leaderboard, and in keys of the player store
        std::string startTime, finishTime, imgUrl;
    };
    struct EventLowLevel {
        static void describe(Describe& d);
        int score = 0;
        Goods::NewGoodsData baseReward, baseReward_got;         // the second when the player owns the first already
        Goods::NewGoodsData advancedReward, advancedReward_got; // premium track
    };
    struct EventLevel {
        static void describe(Describe& d);
        EventLevelType levelType = EventLevelType::Branze;
        std::vector<EventLowLevel> lowLevels;
    };
    struct BattlePassImgs {
        static void describe(Describe& d);
        std::string champion_freeCarImg, champion_vipCarImg;
    };
    struct BattlePassEvent {
        static void describe(Describe& d);
        void OnEventMatchDataChange(); // its races count for its leaderboard
        EventInfo eventInfo;
        std::vector<Match> eventMatches;
        std::vector<EventLevel> eventLevels;
        BattlePassImgs battlePassImgs;
    };
};
