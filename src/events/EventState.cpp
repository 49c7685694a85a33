#include "events/EventState.h"

// NOT BUILT YET: seasons and activities.
void EventState::saveBattlePassRewardAchieve(XGameConfigs::EventLevelType, int, bool, const Goods::NewGoodsData*) {}
void EventState::setCurBattlePassData() {}
void EventState::setModConfigPrice_BattlePass() {}
void EventState::parseEventData(const std::string&) {}
void EventState::ParseActivityMatch(const std::string&) {}
