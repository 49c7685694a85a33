#pragma once

#include <string>

#include "core/Enums.h"

// Where a reward of the battle pass stands: its league, the points that reach it, which of the two tracks, and the season.
struct BattlePassPlace {
    ConfigEnums::EventLevelType level = ConfigEnums::EventLevelType::Branze;
    int score = 0;
    bool isVip = false;
    std::string season = {}; // its tag; "" for the present one
};
