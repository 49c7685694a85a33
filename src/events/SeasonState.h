#pragma once
// The season of the battle pass: which one runs, the player's league in it, the cars that may race, and its rewards. Without a
// season everything answers 0, Branze or false. Scores are season points.

#include <optional>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

#include "core/Action.h"
#include "core/Goods.h"
#include "core/config/XGameConfigs.h"

struct SeasonState {
    using EventLevelType = XGameConfigs::EventLevelType;
    using CarRange = XGameConfigs::CarRange;

    static inline bool hasNewVersionEvent = false; // a season runs that this build does not have
    static inline bool hasCanReceiveBattlePassReward = false;

    // --- which season: chosen when the services' data arrives, and kept until it arrives again
    static void parseEventData(const std::string& extraData); // without "BattlePass" in it nothing changes
    static void setBattlePass(const nlohmann::ordered_json& eventData);
    static void setCurBattlePassData();
    static void setModConfigPrice_BattlePass(); // seasons' cars and parts can be won, bought or not yet seen
    static void setBattlePassGuide();
    static bool hasEventBattlePass();
    static bool eventBattlePassTimeIsLegal();                // races may be started
    static std::string foreignDate(const std::string& date); // a date from outside; "" for one that cannot be read

    // --- leagues and their steps. The total level counts the steps of all leagues from 1; with `calcAllLevel` it goes on
    // beyond the last one.
    static std::string seasonTag(); // "E9172_" and the tag: names the leaderboard and the stored score
    static int seasonScore();       // the player's, as stored
    static int getEventAddScore(bool eventWin, int) { return eventWin ? 5 : 0; }
    static EventLevelType getEventLevelType(int score);
    static int getEventTotalLevel(int score, bool calcAllLevel);
    static int getNextEventLevelNeedScore(int score, bool calcAllLevel);    // points still missing
    static int getNextEventLevelNeedAllScore(int score, bool calcAllLevel); // points from the present step to the next
    static EventLevelType getEventLevelTypeByTotalLevel(int level);
    static bool checkNextLevelIsGrandChampion(int score);
    static std::string getEventLevelDescription(EventLevelType eventLevel);

    // --- cars
    static CarRange getEventCanUseMaxLevelCarRange(EventLevelType eventLevel);
    static EventLevelType getLowestEventLevelUseCar(CarRange carRange);

    // --- rewards: two tracks, each with at most one good for every step
    static bool checkHasCanReceiveBattlePassReward();
    static void updateHasCanReceiveBattlePassRewardState();
    static bool isBattlePassRewardOpen(EventLevelType level, const XGameConfigs::EventLowLevel& step,
                                       bool isVip);                                                        // to be claimed
    static const Goods::NewGoodsData& battlePassGood(const XGameConfigs::EventLowLevel& step, bool isVip); // for this player
    // Marks the reward and gives it, both or neither, and shows it. False: there is nothing to claim.
    static bool claimBattlePassReward(EventLevelType level, const XGameConfigs::EventLowLevel& step, bool isVip);
    // What a chest gave. `season`: the tag of one that is over.
    static void saveBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip, const Goods::NewGoodsData* data,
                                            const std::string& season = {});
    static std::optional<Goods::NewGoodsData> getBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip);
    static void queryEventReward() {} // asked for with the server's time; ranks bring no rewards

    // Spare: nothing in the game calls these.
    static int getEventLevel(int score);                     // step within the league, from 0
    static int getEventLevelBaseScore(int totallevel);       // points that the step asks for
    static bool checkPlayerCanUseThisCarInEvent(int carIdx); // by league and licence, owned or not
    static std::vector<XGameConfigs::Car*> getEventCanUseCarList(EventLevelType eventLevel);
    static XGameConfigs::PriceType GetBattlepassCarUnlockPriceType(CarRange carRange); // the keys that buy a past season's car
    // One reward's good, and the action that marks and grants it without showing it. Both lists begin anew.
    static void getCanReveiveBattlePassGoods(EventLevelType firstGetRewardLevel,
                                             const XGameConfigs::EventLowLevel& firstGetLowLevel, bool isVip,
                                             std::vector<Goods::NewGoodsData>& goods, std::vector<Action>& actions);
};
