#pragma once

#include <memory>

#include "core/XGlobal.h"
#include "ui/BaseUI.h"

// One race of the career: what it asks for and pays, and the cars that may enter.
// NOT BUILT YET: the screen itself; only its race button follows the current car.
class UIMatchDetail : public BaseUI {
public:
    static void describe(Describe& d);
    XGlobal::CarList canUseCars; // for this race
    Ref<SceneObject> raceBtn;
    std::shared_ptr<Sprite> raceBtn_green, raceBtn_yellow, raceBtn_red;
    Ref<SceneObject> btnPlayTxtObj, btnGotoTxtObj, btnUnlockTxtObj, btnMaintainTxtObj, btnMaintainingTxtObj, btnDailyTxtObj;

    void UpdateRaceBtnState(bool canUnlockState); // the player can pay for the selected car
    // How the current car compares with what the chosen race asks for; sets the strength of the opponents.
    static void judgeCurrentCar();
};
