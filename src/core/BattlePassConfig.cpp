/*
 * Binds the battle-pass seasons to their data key and gives two ways in: a read from a path the
 * caller picks, or the shared asset.
 */
#include "core/BattlePassConfig.h"

#include "core/ConfigAsset.h"

void BattlePassConfig::describe(Describe& d) {
    d.field("battlePassEventDataConfig", &BattlePassConfig::battlePassEventDataConfig);
}
std::shared_ptr<BattlePassConfig> BattlePassConfig::load(const std::string& path) { return readAsset<BattlePassConfig>(path); }
std::shared_ptr<BattlePassConfig> BattlePassConfig::GetData() {
    return sharedAsset<BattlePassConfig>("PIMData/Battlepass", "Load Battlepass Fail!!!");
}
