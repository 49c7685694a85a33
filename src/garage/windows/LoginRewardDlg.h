#pragma once

#include "economy/LoginRewards.h"
#include "ui/BaseUI.h"

class Image;

// The login calendar: seven days, today's waits to be claimed.
class LoginRewardDlg : public BasePopupUI, public LoginRewards {
public:
    static void describe(Describe& d);

    Ref<SceneObject> days; // "Day1" to "Day7"
    Ref<SceneObject> claimBtn, vipPanel, comeBack;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void updateRewardState();
    void getNormalReward();
    void commonClick(SceneObject* btn);
    void onDay(SceneObject* cell); // today's is claimed; a car of another day can be looked at
    void OnCarInfoClick(const std::string& carName);

    // Spare: nothing in the game calls these.
    static void SetGreyState(Image* targetImage, bool state);
    void scrollToCurDay(); // for a layout whose days do not fit side by side, but lie in a list "Scroll"

private:
    void scrollNow();
    SceneObject* cellOf(int day) const;
    void claimAsVip();
};
