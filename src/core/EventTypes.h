#pragma once

#include "engine/Names.h"

// Used as XGlobal::EventType and so on.
struct EventTypes {
    NESTED_ENUM(EventType, None, BattlePassEvent, Casino)
    NESTED_ENUM(EventRewardType, FirstPos, Finish, Weak) // names are parts of stored keys
};
