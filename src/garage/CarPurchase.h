#pragma once

#include "core/Action.h"
#include "core/config/XGameConfigs.h"

inline bool isKey(XGameConfigs::PriceType money) {
    return money >= XGameConfigs::PriceType::DKey && money <= XGameConfigs::PriceType::SKey;
}

// The player has the licence and the money for it. What is given away costs nothing; rewards of the battle pass cannot be bought.
bool canBuyCar(const XGameConfigs::Car& car);

// The player's car from now on, or until its race when it was granted for one. One that he may not race is only looked at.
void chooseCar(int carIdx);

// Buys a car in its own currency: the price goes and the car comes together. Nothing happens when the player owns it already.
void buyCar(int carIdx, int price, const Action& bought = {}, const Action& tooLittle = {});

// For the player's price. Who has too little, or cannot buy this one, comes to where he gets it: calendar, shop, keys.
void buyCarOrShowWay(int carIdx, const Action& bought);
