#pragma once
// Pop-ups that sell one car.

#include "core/config/XGameConfigs.h"
#include "ui/BaseUI.h"

class Image;
class Text;

// After a test drive: the car just driven, for four fifths of its price. Data: its index.
class CarSaleDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> testDrivePanel; // "IconDiamond", "IconGold", "PriceBefore", "PriceAfter"
    Ref<Text> goldTxt, diamondTxt;
    int curCarIdx = 0, carPriceNum = 0;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void commonClick(SceneObject* btn); // "Btn-NotBuy"; "OnlyCar", "TestCar" and "RandomTestCar" buy
    void updateNums();
    void updateContent(int carIdx);

    // Spare: nothing in the game calls these.
    void onGetFreeTrialCar();
};

// Spare: nothing in the game calls these.

// What the two windows of a locked car are opened with.
struct DataStruct {
    int intAttr = 0;          // the car's index
    bool boolAttr = false;    // offer a test drive for a video
    Action successActionAttr; // after a purchase or a test drive
    Action failedActionAttr;
};

// A car that the player cannot use now: how to get it, or its repair. Data: a DataStruct.
class LockedCarTipDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<Image> carImg;
    Ref<SceneObject> videoBtn, buyCarBtn, dailyCarBtn, maintainBtn, coinIcon, diamondIcon;
    Ref<Text> carNameTxt, priceTxt; // the price's parent is its row
    int priceNum = 0;
    const XGameConfigs::Car* carData = nullptr;
    Action successAction;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClose() { onBack(); }
    void onBuyCar();
    void goMaintain();
    void watchVideoTestDrive();
};

// The price of one car, to confirm. Who opens it sells the car. Data: its index.
class LockedCarTipBuyDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> goldObj, diamondObj;
    Ref<Text> priceTxt;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClose() { onBack(); }
    void onBuyCar() { onBack(); }
};

// Before a race with a locked car: a test drive for a video, the purchase, or back to the former car. Data: the car's index.
class TestDriveDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<Image> carImg;
    Ref<Text> carNameText, priceText;
    Ref<SceneObject> carRangeParent; // one child for each class, by its letter
    Ref<SceneObject> diamondsIcon, goldsIcon;
    int priceNum = 0;
    const XGameConfigs::Car* carData = nullptr;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void commomClick(SceneObject* pressed); // "CloseBtn", "TestBtn", "BuyBtn"
    void doBuy();
    void watchVideoTestDrive();
    void onClose() { onBack(); }

private:
    void report(const char* what) const;
};
