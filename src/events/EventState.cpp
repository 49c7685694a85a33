#include "events/EventState.h"

#include "core/ConfigAsset.h"
#include "events/BattlePassConfig.h"

void BattlePassConfig::describe(Describe& d) {
    d.field("battlePassEventDataConfig", &BattlePassConfig::battlePassEventDataConfig);
}
std::shared_ptr<BattlePassConfig> BattlePassConfig::load(const std::string& path) { return readAsset<BattlePassConfig>(path); }
std::shared_ptr<BattlePassConfig> BattlePassConfig::GetData() {
    return sharedAsset<BattlePassConfig>("PIMData/Battlepass", "Load Battlepass Fail!!!");
}

// NOT BUILT YET: seasons and activities.
void EventState::saveBattlePassRewardAchieve(XGameConfigs::EventLevelType, int, bool, const Goods::NewGoodsData*) {}
void EventState::setCurBattlePassData() {}
void EventState::setModConfigPrice_BattlePass() {}
void EventState::parseEventData(const std::string&) {}
void EventState::ParseActivityMatch(const std::string&) {}
