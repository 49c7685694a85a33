#pragma once
// Small windows that tell the player something about a car. Their buttons call OnClick or commonClick, which go by the button's
// name.

#include <deque>
#include <string>

#include "ui/BaseUI.h"

class Image;
class Text;
class UIProgressBar;

// The current car is worn: repair it?
class TipMaintainDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<UIProgressBar> maintainProgress; // 0..100
    Ref<Text> goldNumTxt, maintainTimeTxt;
    Ref<SceneObject> normalRepairBtn, subscriptionRepairBtn; // for gold and with time; at once
    bool isRepairing = false;

    void created() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void commonClick(SceneObject* pressed); // "BtnNot", "Btn-Subs_Repair", "Btn-Repair"

private:
    Task fillUp();
};

// A car was won or bought. Data: its name. Of several that come at once each is shown, one after the other.
class GetCarTip : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<Image> carRangeImg, carImg;
    Ref<Text> expAddTxt, carNameTxt;
    std::string curCar;

    static void tellOf(const std::string& carName);
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void UpdateUI(const std::string& carName);
    void OnClcik(SceneObject* pressed); // "BtnGet", "BtnDouble"
    void GetCarOver();
    void GetDoubleExp(); // the car's experience once more, for a video
    bool CanBack() override { return !showNext(); }

private:
    bool showNext();
    std::deque<std::string> next_;
};

class LicenseTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject* pressed); // "CloseBtn"
};

// Spare: nothing in the game calls these.

// The cars that are free this week.
class LimitFreeCarDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> limitCarNamePanel, limitCarPicPanel; // their children are "Group1", "Group2", ...

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void updateLimitCarState();
    void onClose() { onBack(); }
};
