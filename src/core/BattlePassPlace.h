#pragma once

#include "core/Enums.h"

// Where a reward of the battle pass stands: its league, the points that reach it, and which of the two tracks.
struct BattlePassPlace {
    ConfigEnums::EventLevelType level = ConfigEnums::EventLevelType::Branze;
    int score = 0;
    bool isVip = false;
};
