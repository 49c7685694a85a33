#pragma once
// Battle pass, casino and activities. Used as XGlobal::eventType and so on.

#include <memory>
#include <vector>

#include "core/EventTypes.h"
#include "core/config/XGameConfigs.h"
#include "events/ActivityMatchData.h"
#include "events/PastRewards.h"
#include "events/RankRewards.h"
#include "events/SeasonState.h"

struct EventState : EventTypes, SeasonState, RankRewards, PastRewards {
    struct CasinoInfo {
        Goods::GoodsId casinoType = Goods::GoodsId::Gold;
        int allBetMoney = 0, playerBetMoney = 0; // what the winner gets, and the player's part of it
    };
    struct EventDayReward { // for a number of event races on one day
        static void describe(Describe& d);
        std::vector<Goods::GoodsData> reward;
    };
    static inline EventType eventType = EventType::None;
    static inline int curEventMatchIdx = 0, curCasinoIdx = 0;
    static inline std::shared_ptr<CasinoInfo> casinoInfo;               // null for none
    static inline std::shared_ptr<ActivityMatchData> activityMatchData; // null for none
    static inline std::vector<XGameConfigs::Match> casinoMatchList;
    static inline std::vector<std::vector<XGameConfigs::Match*>> allEventsMatchList;
    static inline bool eventCasinoRacerIsAI = false;

    static void ParseActivityMatch(const std::string& allData); // the ladder of matches; without one there is none
};
