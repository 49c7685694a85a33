#pragma once

#include "core/Enums.h"

// A reward of the battle pass.
struct BattlePassItem {
    struct BattlePassItemData {
        ConfigEnums::EventLevelType level = ConfigEnums::EventLevelType::Branze;
        int score = 0;
        bool isVip = false;
    };
};
