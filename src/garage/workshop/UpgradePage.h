#pragma once

#include "garage/Upgrades.h"
#include "ui/BaseUI.h"

class Animator;
class Image;

NAMED_ENUM(UpgradeState, None, Idle, In, Shine) // the figure behind the level's number

// What the upgrade pages of the garage and of a race's end have in common: four rows, one chosen, and the chosen one's next
// level.
class UpgradePage : public BasePopupUI, public UpgradeTypes {
public:
    static void describe(Describe& d);
    Ref<Animator> uiUpgradeLevelNumAnimator; // its flag "state" lets the level's number jump

    void setUpgradeState(UpgradeState state);
    void playUpgradeLevelUpAnimation();
    virtual void chooseStat(int index) = 0;
    virtual void refresh() = 0;   // from the store
    void onTab(SceneObject* row); // the rows stand in the order of UpgradeType

protected:
    bool onTheHouse = false; // the next upgrade costs nothing

    using Car = XGameConfigs::Car;
    struct Bars {
        Image *now, *next;
    };
    virtual Bars bars(UpgradeType stat) = 0;
    virtual SceneObject* row(UpgradeType stat) = 0;
    virtual int chosenStat() const = 0;

    void open(); // the figure comes in
    void showRows(const Car& car, UpgradeType chosen);
    void showChosen(const Car& car, UpgradeType chosen); // its level, and what the next one brings and costs
    void showFullUpgrade(const Car& car, SceneObject* button, const char* pricePath, const char* expPath, int price);
    void celebrate(SceneObject* source, int icons); // a purchase; what it brought shows at the end
    void pauseButton(SceneObject* button);          // rests while its purchase is celebrated
    const Car* carOf(int carIdx) const;

private:
    Task shine();
    Task comeIn();
    TaskHandle figure_;
};
