#pragma once

#include <string>

#include "engine/Names.h"
#include "engine/ui/Events.h"

// On a locked control: a press tells why it is locked.
class TipHelper : public Component, public PointerClickHandler {
public:
    NESTED_ENUM(LockType, None, Level1Lock, Level2Lock, BattlepassLock, LeaderboardLock)
    static void describe(Describe& d);
    bool enable = true; // false for a while after each press
    LockType lockType = LockType::None;
    int value = 0;    // the number that the texts of levels name
    std::string term; // in place of the lock's own text

    void OnPointerClick(PointerData& data) override;
};
