#pragma once

#include "core/MsgFacade.h"
#include "garage/windows/CarFigures.h"
#include "ui/BaseUI.h"

class CarRenderHelper;
class Text;
class UIProgressBar;

// Repairs the current car: the garage's pop-up "Maintain", and a dialog at a race's end. It hears the bus while it is closed,
// too: so repairs end whose time is up.
class MaintainDlg : public BasePopupUI, public CarFigures, public MsgMediator {
public:
    static void describe(Describe& d);
    int needDiamond = 0;                                     // to end the running repair
    Ref<SceneObject> repairBtn, instantRepairBtn, finishBtn; // one that takes time; at once; ends the running one
    Ref<UIProgressBar> uiProgressBar;                        // condition of the car, or progress of the repair
    Ref<Text> maintainTime, diamondTxt;
    Ref<SceneObject> gold, diamond; // prices, each with a text "Num"
    Ref<SceneObject> freeRepairBtn; // ends it for a video
    Ref<SceneObject> showGirlObj;
    Ref<SceneObject> needRepairFlag, notNeedRepairFlag, repairingFlag;
    Ref<CarRenderHelper> carRenderHelper; // where the car itself is not to be seen
    Ref<SceneObject> carGo, smoke;        // in a race: a copy of the player's car before the display's camera

    bool repairing = false;                                      // counts down
    float repairTime = 1, totalTime = 0, curFillAmountValue = 0; // seconds left, of all; 0..1

    void registered() override;
    void created() override;
    void destroyed() override;
    void frame() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    void repairComplete(int carIdx); // -1: the current car's
    void updateCarProperty();

    void onInstantRepair();
    void onGoldRepair();
    void onDiamondRepair();
    void onVedioRepair();
    bool CanBack() override; // after a race the way leads on
    void onNext();
    void OnReplay();

    // Spare: nothing in the game calls these.
    void generateCarForMaintain();
    void checkState();
    void onGoUpgradeClick();

private:
    static bool inRace();
    void showIdle();
    void showRunning();
    void showDone();
    void showMarks(bool needs, bool repairing, bool sound);
    void showVideo();
    void countDown();
    void startGoldRepair();
    void finishNow() { repairComplete(-1); }
    void nameMain();
    void moveBar();
    void refreshMarks();
    void shopForGold();
    void shopForDiamonds();
    void showCarCopy(bool state);
    int lifecycle_ = 0;
};
