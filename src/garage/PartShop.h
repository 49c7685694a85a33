#pragma once
// What the player may do with the parts of his cars: buy them, and put them on.

#include "core/Action.h"
#include "core/config/XGameConfigs.h"

namespace partShop {

using Kind = StoreEnums::UpStateCar;
using Part = XGameConfigs::ModConfig;

bool isForSale(const Part& part); // for money or a video; others are rewards
// Pays, owns and fits the part; the store shows all of it or nothing. Nothing happens for a part that is owned already or not for
// money, nor for a car that is not the player's. `tooLittle`: he cannot pay.
void buy(int carIdx, Kind kind, const Part& part, const Action& bought, const Action& tooLittle);
void fit(const std::string& carName, Kind kind, int saveKey);

} // namespace partShop
