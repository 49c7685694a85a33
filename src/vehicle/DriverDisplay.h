#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Names.h"

// What gates the work of all cars. Used as GameUI::isReady and so on.
struct DriveGates {
    static inline bool gamePaused = false;
    static inline bool isReady = false;       // the cars are released
    static inline bool levelComplete = false; // the player's race is over
};

// What the player did in this race, whether or not anything shows it. Used as GameUI::knockDownCount and so on.
struct DriveFeats {
    static inline int knockDownCount = 0, perfectNitroCount = 0, safeDriveCount = 0, flatSpinCount = 0, barrelRollCount = 0;
    static inline int cityBreakCount = 0;                   // obstacles hit
    static inline int brushPastCount = 0, perfectDrift = 0; // nothing counts them yet
    static inline int trackEventNitroCount = 0;             // nitro uses in the first two chapters
    static inline float totalFlyTime = 0;                   // seconds
    static inline float totalDriftDis = 0;                  // metres
    static inline float reduceMaintainNum = 0;              // wear by impacts

    static void forgetFeats() {
        knockDownCount = perfectNitroCount = safeDriveCount = flatSpinCount = barrelRollCount = 0;
        cityBreakCount = brushPastCount = perfectDrift = trackEventNitroCount = 0;
        totalFlyTime = totalDriftDis = reduceMaintainNum = 0;
    }
};

// What the player's car shows its driver. The race's display is one; without any, cars drive all the same.
class DriverDisplay : public Component, public DriveGates, public DriveFeats {
public:
    NESTED_ENUM(TipType, FlyTime, DriftDis, CityBreak, SafeDrive, BrushPast, PerfectNitro, KnockDown, FlatSpin, BarrelRoll)

    static inline Ref<DriverDisplay> current; // null for none

    virtual void setUICamState(bool /*shown*/) {}
    virtual void updateNitroBar(float /*nitroNum*/, bool /*tween*/) {} // 0..100
    virtual void showNitro1Bg(bool /*show*/) {}
    virtual void showNitro2Bg(bool /*show*/) {}
    virtual void resetTip(TipType /*type*/, bool /*show*/) {} // shown for a second
    virtual void updateSafeCount(int /*count*/) {}
    virtual void updateFlyTime(float /*time*/) {}
    virtual void updateDriftDis(float /*dis*/) {}
    virtual void updateReverseState(bool /*show*/) {}
    virtual void updateRankIdx(int /*idx*/, bool /*showTip*/) {}
    virtual void showCompleteFx(const std::vector<SceneObject*>& /*completeFx*/) {}
};
