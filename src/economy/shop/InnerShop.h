#pragma once

#include "ui/BaseUI.h"

// The shop of a race's end: gold for diamonds. Data: the MsgType to send once it has closed.
class InnerShop : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> freeCoinBtn;
    bool rewardAdsFreeCoinCountingDown = false;
    MsgType hideMsg = MsgType::UpdateNums; // this one is not sent

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void HideAnimationEnd() override;
    void frame() override;
    void commonClick(SceneObject* btn);
    void checkRewardAdsFreeCoinState();
};
