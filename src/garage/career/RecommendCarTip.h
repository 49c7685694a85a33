#pragma once

#include "core/config/XGameConfigs.h"
#include "ui/BaseUI.h"

class Text;

// Before a race: the car is too weak, or not admitted. Offers an upgrade or another car.
class RecommendCarTip : public BaseUI {
public:
    NESTED_ENUM(RecommendCarType, None, PerformanceLow, CarNotSuitable)
    struct RecommendCarTipData {
        RecommendCarType type = RecommendCarType::None;
        int recomendCar = -1;  // -1: none
        Action continueAction; // empty: the race is closed to this car
        const XGameConfigs::Match* match = nullptr;
        float strength = 0, strengthAsked = 0;
    };
    static void describe(Describe& d);
    Ref<SceneObject> performanceTipLowTitle, nocarTitle, continueBtn, goBuyBtn, upgradeBtn, upgradeContent, buyCarContent;
    Ref<Text> carLimitContent;
    RecommendCarTipData tipData;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void UpdateUI();
    void OnClick(SceneObject* pressed); // "BtnGoto", "BtnUpgrade", "BtnContinue", "CloseBtn"

private:
    void teachUpgrades();
};
