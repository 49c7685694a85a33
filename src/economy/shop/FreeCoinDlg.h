#pragma once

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

private:
    void update();
};
