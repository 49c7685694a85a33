#pragma once

// A ladder of matches that the server announces. NOT BUILT YET
class ActivityMatchData {
public:
    bool enable = false;
    bool IsActivityLevelUnLock() const { return false; }
    void AddTotalCount(int) {}
    void AddWinCount(int) {}
    int GetActivityProgressIdx() const { return 0; } // wins
};
