/*
 * Loads the reward table and copies each part into the static field of the class that uses it.
 * Those classes read only their own field, so until apply() has run their lists are empty.
 */
#include "economy/RewardConfig.h"

#include "core/config/ConfigAsset.h"
#include "economy/RewardTimers.h"

void RewardConfig::describe(Describe& d) {
    d.field("vipSet", &RewardConfig::vipSet)
        .field("videoMainChestRewards", &RewardConfig::videoMainChestRewards)
        .field("loginRewards", &RewardConfig::loginRewards)
        .field("onlineRewards", &RewardConfig::onlineRewards)
        .field("luckyWheel", &RewardConfig::luckyWheel);
}
std::shared_ptr<RewardConfig> RewardConfig::load(const std::string& path) { return readAsset<RewardConfig>(path); }

void RewardConfig::apply() {
    const auto config = sharedAsset<RewardConfig>("PIMData/RewardConfig", "Get RewardConfig Fail!!!");
    // A failed load leaves the rules with the values they had.
    if (!config) return;
    Spending::vipSet = config->vipSet;
    RewardTimers::videoMainChestRewards = config->videoMainChestRewards;
    LoginRewards::rewardSet = config->loginRewards;
    OnlineRewards::onlineRewards = config->onlineRewards;
    LuckyWheel::rewards = config->luckyWheel;
}
