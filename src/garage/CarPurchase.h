#pragma once

#include "core/Action.h"

// Buys a car in its own currency: the price goes and the car comes together. Nothing happens when the player owns it already.
void buyCar(int carIdx, int price, const Action& bought = {}, const Action& tooLittle = {});

// For the player's price. Who has too little, or cannot buy this one, comes to where he gets it: calendar, shop, keys.
void buyCarOrShowWay(int carIdx, const Action& bought);
