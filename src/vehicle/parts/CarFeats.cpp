/*
 * Adds up safe driving, drift and other feats, and passes each new figure to the driver's display.
 * Counting goes on without a display; only the showing is skipped. The car keeps its current
 * values itself, while the running totals go to DriveFeats.
 */
#include "vehicle/parts/CarFeats.h"

#include "engine/Clock.h"

void CarFeats::countFeat(int& count, DriverDisplay::TipType tip) {
    ++count;
    if (DriverDisplay::current) DriverDisplay::current->resetTip(tip, true);
}

bool CarFeats::droveSafely() {
    safeDriveTime += Clock::kStep;
    if (safeDriveTime <= 20) return false;
    safeDriveTime = 0;
    countFeat(DriveFeats::safeDriveCount, DriverDisplay::TipType::SafeDrive);
    if (DriverDisplay::current) DriverDisplay::current->updateSafeCount(DriveFeats::safeDriveCount);
    return true;
}

void CarFeats::countDrift(float metres) {
    curDriftDis += metres;
    DriveFeats::totalDriftDis += metres;
    if (DriverDisplay::current) DriverDisplay::current->updateDriftDis(curDriftDis);
}

// A bump, or a car that was put back on the road, is no flight yet.
void CarFeats::showFlyTime(float before, float now) {
    constexpr float kFlight = 0.25f;
    DriverDisplay* display = DriverDisplay::current;
    if (!display || now < kFlight) return;
    // Only the call that crosses 0.25 s resets the tip: 0.24 to 0.26 does, 0.26 to 0.28 just
    // updates the time.
    if (before < kFlight) display->resetTip(DriverDisplay::TipType::FlyTime, true);
    display->updateFlyTime(now);
}

void CarFeats::showNitro(float nitro, bool tween) {
    if (DriverDisplay::current) DriverDisplay::current->updateNitroBar(nitro, tween);
}
