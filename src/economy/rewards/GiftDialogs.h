#pragma once

#include "ui/BaseUI.h"

// Thanks for a new version of the game.
class VersionRewardDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClick(SceneObject* go); // "ReceiveBtn"
};

// For a player who was away for a while. Opened as the pop-up "ReturnGift".
class ReturnGiftDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> rewardPrefab; // "Coins", "Diamonds", "Text"; copied for each good
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClick(SceneObject* go); // "ClaimBtn"
};
