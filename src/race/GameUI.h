#pragma once
// The race's head-up display. Its flags gate the work of all cars.

#include <vector>

#include "engine/Component.h"
#include "engine/Names.h"

class InnerGameGuideManager;

class GameUI : public Component {
public:
    NESTED_ENUM(TipType, FlyTime, DriftDis, CityBreak, SafeDrive, BrushPast, PerfectNitro, KnockDown, FlatSpin, BarrelRoll)

    static inline Ref<GameUI> instance; // null outside races
    static inline bool gamePaused = false;
    static inline bool isReady = false;       // the cars are released
    static inline bool levelComplete = false; // the player's race is over

    int knockDownCount = 0, perfectNitroCount = 0, safeDriveCount = 0, flatSpinCount = 0, barrelRollCount = 0;
    float totalFlyTime = 0;  // seconds
    float totalDriftDis = 0; // metres
    float reduceMaintainNum = 0;
    InnerGameGuideManager* innerGuideManager = nullptr;

    // NOT BUILT YET: the display comes with the career race.
    void gameOver() {}
    void hideGuide() {}
    void resetTip(TipType, bool) {}
    void setUICamState(bool) {}
    void showCompleteFx(const std::vector<SceneObject*>&) {}
    void showNitro1Bg(bool) {}
    void showNitro2Bg(bool) {}
    void updateDriftDis(float) {}
    void updateFlyTime(float) {}
    void updateSafeCount(int) {}
    void updateLap(int) {}
    void updateNitroBar(float, bool) {}
    void updateRankIdx(int, bool) {}
    void updateReverseState(bool) {}
};
