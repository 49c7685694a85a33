#pragma once

#include <string>

#include "ui/BaseUI.h"

class Animator;
class Button;

// The pop-up "EventReward", for what a finished event pays by rank; the data names the event. The seasons pay by points, so at
// present no such reward waits, and nothing opens it: ShowUI(UIType::Popup, "EventReward", tag).
class UIEventBattleReward : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<Animator> rewardAnim; // optional; "State": 1 comes, 2 goes
    Ref<Button> claimBtn;     // optional
    std::string curShowRankTag;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void onClaimReward();
};
