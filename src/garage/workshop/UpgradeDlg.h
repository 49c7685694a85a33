#pragma once

#include "garage/workshop/UpgradePage.h"

class UIProgressBar;

// The garage's pop-up "Upgrade". Data: the car's index; without it, the chosen car.
class UpgradeDlg : public UpgradePage {
public:
    static void describe(Describe& d);
    Ref<Image> upgradeNextTopSpdFill, upgradeNextAccFill, upgradeNextNosSpdFill, upgradeNextHandleFill; // after the next level
    Ref<Image> upgradeTopSpdFill, upgradeAccFill, upgradeNosSpdFill, upgradeHandleFill;

    static inline bool fromRecommend = false; // opened by the tip that the car is too weak; for reports
    int curCarIdx = 0;
    UpgradeType curUpgradeLabIndex = UpgradeType::TopSpeed;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void changeCurUpgradeLab(int labIndex);
    void chooseStat(int index) override { changeCurUpgradeLab(index); }
    void refresh() override { updateUpgradeLabs(); }
    void OnClick(SceneObject* pressed); // "UpgradeBtn", "VideoUpgradeBtn"
    void onUpgradeCar(UpgradeType stat, bool watchVideoUpgrade);
    void updateUpgradeLabs();
    void updateCarProperty();

    // Spare: nothing in the game calls these.
    void onUpgradeFull();

protected:
    Bars bars(UpgradeType stat) override;
    SceneObject* row(UpgradeType stat) override;

private:
    void upgraded(SceneObject* source, int icons);
    int chosenStat() const override { return static_cast<int>(curUpgradeLabIndex); }
};
