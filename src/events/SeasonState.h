#pragma once
// The season of the battle pass: which one runs, the player's league in it, the cars that may race, and its rewards. Without a
// season everything answers 0, Branze or false. Scores are season points.

#include <string>

#include "core/Goods.h"
#include "core/XGameConfigs.h"

struct SeasonState {
    using EventLevelType = XGameConfigs::EventLevelType;
    using CarRange = XGameConfigs::CarRange;

    static inline bool hasNewVersionEvent = false; // a season runs that this build does not have
    static inline bool hasCanReceiveBattlePassReward = false;

    // NOT BUILT YET: from here on
    static void parseEventData(const std::string& extraData);
    static void setCurBattlePassData();
    static void setModConfigPrice_BattlePass();
    static void setBattlePassGuide() {}
    static bool hasEventBattlePass() { return false; }
    static bool eventBattlePassTimeIsLegal() { return false; } // races may be started

    static std::string seasonTag() { return {}; } // "E9172_" and the tag: names the leaderboard and the stored score
    static int seasonScore() { return 0; }        // the player's, as stored
    static int getEventAddScore(bool eventWin, int) { return eventWin ? 5 : 0; }
    static EventLevelType getEventLevelType(int) { return EventLevelType::Branze; }
    static int getEventTotalLevel(int, bool) { return 0; }
    static int getNextEventLevelNeedScore(int, bool) { return 0; }
    static int getNextEventLevelNeedAllScore(int, bool) { return 0; }
    static int getEventLevel(int) { return 0; }
    static int getEventLevelBaseScore(int) { return 0; }
    static EventLevelType getEventLevelTypeByTotalLevel(int) { return EventLevelType::Branze; }
    static bool checkNextLevelIsGrandChampion(int) { return false; }
    static std::string getEventLevelDescription(EventLevelType) { return "Null"; }

    static bool checkPlayerCanUseThisCarInEvent(int) { return false; }
    static CarRange getEventCanUseMaxLevelCarRange(EventLevelType) { return CarRange::D; }
    static EventLevelType getLowestEventLevelUseCar(CarRange) { return EventLevelType::Branze; }

    static bool checkHasCanReceiveBattlePassReward() { return false; }
    static void updateHasCanReceiveBattlePassRewardState() {}
    static void saveBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip, const Goods::NewGoodsData* data);
    static void queryEventReward() {}
};
