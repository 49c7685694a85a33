#pragma once
// The race's head-up display. Its flags gate the work of all cars.

#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "engine/Component.h"
#include "engine/Names.h"

class InnerGameGuideManager;
class RenderTexture;

class GameUI : public Component {
public:
    NESTED_ENUM(TipType, FlyTime, DriftDis, CityBreak, SafeDrive, BrushPast, PerfectNitro, KnockDown, FlatSpin, BarrelRoll)

    static inline Ref<GameUI> instance; // null outside races
    static inline bool gamePaused = false;
    static inline bool isReady = false;       // the cars are released
    static inline bool levelComplete = false; // the player's race is over

    int knockDownCount = 0, perfectNitroCount = 0, safeDriveCount = 0, flatSpinCount = 0, barrelRollCount = 0;
    int cityBreakCount = 0;  // obstacles hit
    float totalFlyTime = 0;  // seconds
    float totalDriftDis = 0; // metres
    float reduceMaintainNum = 0;
    InnerGameGuideManager* innerGuideManager = nullptr;
    std::shared_ptr<RenderTexture> miniMapRenderTexture; // what the map camera draws into

    // Elimination: seconds until the timer shows (-1: it does), and until the last car is out.
    float readyEliminateTime = 10, eliminationTime = 15;

    static void describe(Describe& d);
    void created() override;
    void started() override;
    void frame() override;
    void destroyed() override;

    // --- the race's course
    void startCountDown(Action countDownComplete);
    void ReadyGo(); // the countdown leaves the screen
    void pauseGame(float timeScale, bool pauseAudio);
    void resumeGame();
    void gameOver(); // the player's race ends, once
    void updateCarCtrl();

    // NOT BUILT YET: everything that shows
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
    void resetFrontCar(bool, const std::string&, float, float, float, int) {}
    void updateFrontCarTip(float, float, float, int) {}
    void updateEventPlayerCarTip(float, float, float) {}

private:
    Task countDown(Action countDownComplete);
    Task finish();
    void runEliminationTimer();
};
