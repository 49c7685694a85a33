#pragma once

#include "vehicle/DriverDisplay.h"

// What the player's car counts of its driver's feats, the tips that it shows for them, and the nitro that they earn.
struct CarFeats {
    static constexpr float kNitroForSafeDrive = 20, kNitroForTurn = 50, kNitroForFlight = 10; // the last for each second

    float safeDriveTime = 0;                            // seconds without an impact
    float curDriftDis = 0;                              // metres
    int spinAddNitroDelay = 0, barrelAddNitroDelay = 0; // physics steps since a turn of a stunt paid
    int updateUINitroTime = 0;                          // and since the gauge was drawn
    int trackEventDriftCount = 0;
    bool collisionVoicePlayed = false; // lately

    float showRankDelay = 5; // seconds from the start until places are announced
    int uiShowRankIdx = -1;
    float lastUpdateRankTime = 0;
    bool delayShowRankTipOver = false;

    static void countFeat(int& count, DriverDisplay::TipType tip); // one of DriveFeats

protected:
    bool droveSafely(); // one physics step more; true whenever 20 s are full
    void countDrift(float metres);
    static void showFlyTime(float before, float now);
    static void showNitro(float nitro, bool tween);
};
