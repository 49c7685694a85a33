/*
 * Gives the remote-configuration calls fixed answers: each SetConfig ignores its text and returns
 * false, the requests return at once, and no field is changed by any of them.
 */
#include "core/XGlobal.h"

// NOT BUILT YET: the values are never read.
bool RemoteConfigState::RemoteConfig_1Value::SetConfig(const std::string&) { return false; }
bool RemoteConfigState::RemoteConfigRewardAD::SetConfig(const std::string&) { return false; }
bool RemoteConfigState::RemoteConfigVideoMain::SetConfig(const std::string&) { return false; }
bool RemoteConfigState::RemoteConfigTaskRewardRate::SetConfig(const std::string&) { return false; }
bool RemoteConfigState::AiAdjustArugmentCountInfo::SetConfig(const std::string&) { return false; }
bool RemoteConfigState::AiAdjustArgumentIntervalInfo::SetConfig(const std::string&) { return false; }
void RemoteConfigState::requestRemoteConfig() {}
void RemoteConfigState::RequestCarPrice_Firebase(const std::string&) {}
void RemoteConfigState::SetMatchLevelRoadConfig() {}
// With false here, a caller that branches on a newer version takes the path for an up-to-date
// game.
bool RemoteConfigState::hasNewApkVersion() { return false; }
