#pragma once

#include "economy/shop/ShopDlg.h"
#include "ui/BaseUI.h"

class Button;

// Gold and diamonds for videos, with a pause after each. Nothing opens it yet: ShowUI(UIType::Popup, "FreeCoin").
class FreeCoinDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> diamondContent;
    Ref<Button> freeCoinBtn, freeDiamondBtn; // each with "Text" and "Time"

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void frame() override;
    void commonClick(SceneObject* btn); // "WatchGold_ADS", "WatchDia"
    void onDiamondTab(bool state);
    void updateFreeCoinState(bool ready); // its pause is over
    void updateFreeDiamondState(bool ready);

    // Spare: nothing in the game calls these.
    void getFreeMoneySuccess() { onDiamondTab(true); }
    void setShopTab(ShopDlg::ShopTabState) {}
    void onVipTab(bool) {}
    void onCarGiftTab(bool) {}
    void updateVipPage(int) {}
    void checkCarGiftState() {}

private:
    void update();
};
