#pragma once
// Battle pass, casino and activities. Used as XGlobal::eventRacing and so on.

#include <memory>
#include <vector>

#include "core/EventTypes.h"
#include "core/XGameConfigs.h"
#include "events/ActivityMatchData.h"

struct EventState : EventTypes {
    struct CasinoInfo {
        Goods::GoodsId casinoType = Goods::GoodsId::Gold;
        int playerBetMoney = 0;
    };
    static inline EventType eventType = EventType::None;
    static inline int curEventMatchIdx = 0, curCasinoIdx = 0;
    static inline std::shared_ptr<CasinoInfo> casinoInfo;               // null for none
    static inline std::shared_ptr<ActivityMatchData> activityMatchData; // null for none
    static inline std::vector<XGameConfigs::Match> casinoMatchList;
    static inline std::vector<std::vector<XGameConfigs::Match*>> allEventsMatchList;
    static inline bool eventCasinoRacerIsAI = false, hasNewVersionEvent = false;

    // NOT BUILT YET: the running season.
    static inline bool hasEventBattlePass = false, hasCanReceiveBattlePassReward = false;
    static bool eventBattlePassTimeIsLegal() { return false; }

    static void queryEventReward() {}
    static void saveBattlePassRewardAchieve(XGameConfigs::EventLevelType levelType, int score, bool isVip,
                                            const Goods::NewGoodsData* data);
    static void setCurBattlePassData();
    static void setModConfigPrice_BattlePass();
    static void parseEventData(const std::string& extraData);
    static void ParseActivityMatch(const std::string& extraData);
};
