#pragma once

#include "ui/BaseUI.h"

class Image;
class Text;

// A small window over the running repair of the current car: time left, and the ways to end it now.
class MaintainTimerDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    float passedTimeNew = 0, totalTimeNew = 0; // seconds
    Ref<SceneObject> finishBtn;
    Ref<Image> maintainProgressImage;
    Ref<Text> maintainTime, diamondNum;
    Ref<SceneObject> freeRepairBtn;
    bool repairing = false; // counts down
    float repairTime = 0;   // seconds left

    void created() override;
    void destroyed() override;
    void frame() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void repairComplete(int carIdx); // -1: the current car's
    void onDiamondRepair();
    void onVedioRepair();

private:
    void readClock();
    void showTime();
    int lifecycle_ = 0;
};
