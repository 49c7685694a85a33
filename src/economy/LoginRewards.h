#pragma once
// The login calendar: one reward for each day on which the player starts the game, seven in a row. A base of LoginRewardDlg.

#include <array>
#include <optional>

#include "core/Goods.h"

struct LoginRewards {
    struct LoginRewardSet {
        static void describe(Describe& d);
        Goods::NewGoodsData baseReward, baseReward_got; // the second when the player owns the first already
    };
    static inline std::array<LoginRewardSet, 7> rewardSet;

    static int today();             // cell 0 to 6 that waits; 7 after the last claim, until the next start
    static int dayNumber(int cell); // as shown: counts on over the weeks

    struct Claim {
        int cell = 0;
        Goods::NewGoodsData good;
    };
    // Pays today's reward, all but a car in the goods tip. None when there is nothing to claim, however often it is pressed.
    static std::optional<Claim> claim();
};
