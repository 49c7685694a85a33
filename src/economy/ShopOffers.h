#pragma once
// What the shops sell: ShopDlg in the garage, InnerShop in a race, FreeCoinDlg.

#include "core/Action.h"

struct ShopOffers {
    enum class Shop { Garage, Race }; // only purchases in the garage count for tasks

    struct GoldBox {
        int diamonds, gold;
        const char* item; // in reports
    };
    static constexpr GoldBox boxes[] = {{5, 2500, "ShopBuyCoin1"}, {50, 25000, "ShopBuyCoin2"}}; // "Box 1", "Box 5"
    static bool buyBox(const GoldBox& box, Shop shop = Shop::Garage);                            // false: too few diamonds

    static constexpr int vipPrice = 220; // diamonds for the next level
    static bool canBuyVip();             // the last level is not reached
    static bool buyVip();                // false: too few diamonds, or no level left

    // Gold and diamonds for a video, XGlobal::getFreeGold and getFreeDiamond: seconds until the next one, 0 when it is there.
    static int freeGoldWait();
    static int freeDiamondWait();
    static bool freeMoneyLeft(); // today

    // Diamonds for a video, some times a day.
    static int videoDiamondsLeft();                                             // times
    static int videoDiamondWait();                                              // seconds
    static int videoDiamonds();                                                 // for one video
    static void watchForDiamonds(const Action& paid, Shop shop = Shop::Garage); // plays the video
};
