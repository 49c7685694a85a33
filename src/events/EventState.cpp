#include "events/EventState.h"

#include "engine/Describe.h"

void EventState::EventDayReward::describe(Describe& d) { d.field("reward", &EventDayReward::reward); }

// NOT BUILT YET: seasons and activities.
void SeasonState::saveBattlePassRewardAchieve(EventLevelType, int, bool, const Goods::NewGoodsData*) {}
void SeasonState::setCurBattlePassData() {}
void SeasonState::setModConfigPrice_BattlePass() {}
void SeasonState::parseEventData(const std::string&) {}
void EventState::ParseActivityMatch(const std::string&) {}
