#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "economy/LoginRewards.h"
#include "economy/LuckyWheel.h"
#include "economy/OnlineRewards.h"
#include "economy/Spending.h"

// data/PIMData/RewardConfig.json: rewards that belong to no task. apply() hands them to the rules.
class RewardConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<RewardConfig> load(const std::string& path);
    static void apply();

    std::array<Spending::VipSet, 5> vipSet;
    std::vector<Goods::NewGoodsData> videoMainChestRewards; // 5
    std::array<LoginRewards::LoginRewardSet, 7> loginRewards;
    std::array<OnlineRewards::OnlineReward, 4> onlineRewards;
    std::vector<LuckyWheel::SpinLotteryReward> luckyWheel; // 8 slots, their weights add up to 100
};
