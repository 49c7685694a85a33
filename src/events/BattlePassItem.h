#pragma once

#include "core/BattlePassPlace.h"

// A reward of the battle pass.
struct BattlePassItem {
    using BattlePassItemData = BattlePassPlace;
};
