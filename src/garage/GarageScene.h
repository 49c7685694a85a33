#pragma once

#include "ui/BaseUI.h"

// The garage's main screen. NOT BUILT YET: choice of the car, its figures, upgrades, shop and events.
class GarageScene : public BaseUI {
public:
    static void describe(Describe& d);
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void GainFocus() override;
    void OnClick(SceneObject* go); // "BtnRace"
};
