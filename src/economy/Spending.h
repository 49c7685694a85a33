#pragma once
// Prices and VIP levels. Used as XGlobal::DoBuy and so on.

#include <array>

#include "core/Action.h"
#include "core/config/XGameConfigs.h"

struct VipTypes {
    // What a VIP level brings, as shares of the usual value. Only carBuyOff is applied.
    struct VipSet {
        static void describe(Describe& d);
        float levelReward = 0.4f, upgradeFeeOff = -0.2f, carBuyOff = -0.1f, carDamageOff = -0.2f, taskReward = 0;
        bool paintForFree = false;
        float achievementReward = 0, price = 3;
        int extraGetDiamond = 50;
    };
};

struct Spending : VipTypes {
    static inline std::array<VipSet, 5> vipSet; // by VIP level

    // Takes the price, then calls buySuccess, which gives what was bought: both reach the disk together. buyFailed when the
    // player has too little, and for a currency that is no balance.
    static void DoBuy(XGameConfigs::PriceType priceType, int price, const Action& buySuccess, const Action& buyFailed = {});
    static void restButton(); // the one that has just spent something, so that a double click buys once; DoBuy calls it
    static bool canAfford(XGameConfigs::PriceType priceType, int price);
    static bool canBuyThisCarByGoldOrDiamonds(const XGameConfigs::Car& car);
    static int priceForPlayer(float configured);        // of a car or an upgrade, after the VIP level's discount
    static float exactPriceForPlayer(float configured); // not yet rounded
};
