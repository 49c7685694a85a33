#pragma once

#include "core/XGameConfigs.h"

// A ladder of matches that the server announces. NOT BUILT YET
class ActivityMatchData {
public:
    bool enable = false;
    bool IsActivityLevelUnLock() const { return false; }
    XGameConfigs::Match* GetCurMatch() const { return nullptr; }
    void AddTotalCount(int) {}
    void AddWinCount(int) {}
    int GetActivityProgressIdx() const { return 0; } // wins
};
