#pragma once

#include "core/Action.h"

// Buys a car in its own currency: the price goes and the car comes together. Nothing happens when the player owns it already.
void buyCar(int carIdx, int price, const Action& bought = {}, const Action& tooLittle = {});
