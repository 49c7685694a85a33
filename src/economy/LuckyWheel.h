#pragma once
// The wheel's rewards and its draw. A base of SpinLotteryDlg.

#include <vector>

#include "core/Goods.h"

struct LuckyWheel {
    struct SpinLotteryReward {
        static void describe(Describe& d);
        float probabilityValue = 0; // percent
        Goods::GoodsData reward;    // only money is paid
    };
    static inline std::vector<SpinLotteryReward> rewards; // by slot

    static int draw(); // a slot by its weight; pays nothing
    // Draws a slot and pays its reward at once: closing the game loses nothing. Balances on screen change with the message
    // UpdateNums, which the window sends when the wheel has stopped.
    static int spin();

    // Steps of the highlight from slot 0 until it rests on the drawn slot.
    static int stepsTo(int slot) { return slot + 32; }
};
