#pragma once

#include "garage/workshop/UpgradePage.h"

class UIProgressBar;

// After a race: upgrades for the car just raced, the offer to buy it when it was only lent for the week, and the ways on.
class UpgradeCarDlg : public UpgradePage {
public:
    using PriceType = XGameConfigs::PriceType;
    static void describe(Describe& d);
    Ref<SceneObject> topSpeedPanel, accPanel, nosSpeedPanel, handlePanel; // rows
    Ref<SceneObject> fullBtn, freeCoinBtn, upgradeBtn, videoUpgradeBtn, limitFreeCarPanel, buyCarBtn;
    Ref<Image> uiTopSpdFill, uiAccFill, uiNosSpdFill, uiHandleFill;
    Ref<Image> uiNextTopSpdFill, uiNextAccFill, uiNextNosSpdFill, uiNextHandleFill;
    int curUpgradeLabIdx = -1;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void changeUpgradeLab(int index);
    void chooseStat(int index) override { changeUpgradeLab(index); }
    void refresh() override { updateLabs(); }
    void onClick(SceneObject* pressed); // "UpgradeBtn", "VideoBtn", "MaxLevelBtn"
    void onUpgrade(UpgradeType stat, bool watchVideoUpgrade);
    void onFullUpgrade();
    // Takes the price after the player's discount, cut to a whole number.
    void doBuy(PriceType priceType, float price, const Action& success, const Action& failure = {});
    void updateLabs();
    void updateProperty();

    void updateLimitCarState();
    void onBuyCar();
    void onFreeGold();
    bool CanBack() override; // after a race the way leads on
    void onNext();
    void onReplay();

protected:
    Bars bars(UpgradeType stat) override;
    SceneObject* row(UpgradeType stat) override;
    int chosenStat() const override { return curUpgradeLabIdx; }

private:
    void showWays();
    void shopFor(PriceType money);
};
