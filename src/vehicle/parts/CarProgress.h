#pragma once

#include <vector>

// How far a car has come in the race.
struct CarProgress {
    std::vector<int> curLapDetectList, totalLapDetectList; // path nodes passed
    int curTargetIdx = 0, startPathNodeIdx = 0;
    int tempDetectedPointIdx = 0, totalPathNodeCount = 0;
    int curLap = 0;
    bool lapUpdating = false; // a lap was counted within the last second
    int rankIdx = 6;
    float totalRunTime = 0;
    bool eliminated = false; // its place and its time are final

    int lastNode() const; // that it passed; 0 before the first
    void removeDetectedPoint(int idx);

    // Spare: nothing in the game calls these.
    int getCurLap() const { return curLap; }
};
