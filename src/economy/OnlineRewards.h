#pragma once
// Rewards for the time played today. A base of OnlineRewardDlg.

#include <array>
#include <vector>

#include "core/Goods.h"

struct OnlineRewards {
    struct OnlineReward {
        static void describe(Describe& d);
        std::vector<Goods::GoodsData> onlineReward; // money only
    };
    static inline std::array<OnlineReward, 4> onlineRewards;
    static constexpr std::array<float, 4> thresholds = {300, 900, 1800, 3600}; // seconds

    static bool isReached(int step);
    static bool canClaim(int step);

    struct Claim {
        std::vector<int> steps; // that were paid now
        int gold = 0, diamonds = 0;
    };
    static Claim claim(); // all that can be claimed
};
