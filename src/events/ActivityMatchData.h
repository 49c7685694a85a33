#pragma once

// A ladder of matches that the server announces. NOT BUILT YET
class ActivityMatchData {
public:
    void AddTotalCount(int) {}
    void AddWinCount(int) {}
    int GetActivityProgressIdx() const { return 0; } // wins
};
