#pragma once

#include <string>

#include "core/Enums.h"

// One part as the inventory lists it.
struct SingleModData {
    std::string carName; // "" for parts that all cars share
    int modIdx = 0;      // position in its list
    std::string modName;
    int saveKey = -1;
    StoreEnums::UpStateCar UpState = StoreEnums::UpStateCar::COLOR;
    bool unlocked = false, isNormal = false;

    bool checkNewState() const; // owned, and not yet looked at
};

// Spare: nothing in the game calls these.

// The body parts of one car that share a position.
struct ModData {
    std::string carName;
    int modIdx = 0;
    SingleModData hood, bumperF, bumperR, exhaust, sideSkirts, spoiler;

    int getUnlockedModCount() const;
    bool checkNewState() const { return getNewStateCount() > 0; }
    int getNewStateCount() const;
};
