#pragma once

#include "engine/Component.h"

class Button;
class RewardAdBtn;
class Text;

// The cover of a button that offers a video: shown while none can play. Its object is a child of the button.
class RewardAdBtnMask : public Component {
public:
    static void describe(Describe& d);

    Ref<RewardAdBtn> rewardAdBtn;
    Ref<SceneObject> videoMask, networkMask; // optional: no video is ready, no network
    Ref<SceneObject> otherMaskCtrl;          // optional: while it is active, the button stays locked
    Ref<Text> timeLeft;                      // optional: tells when the next video is ready
    bool networkEnabled = false, rewardAdEnabled = false;
    double lastCheckedTime = 0; // real seconds

    void updateMaskActive();
    void updateBtnActiveState(bool state); // true: asks the services first
    void updateUIState(bool networkState, bool rewardAdState);

    void created() override;
    void onEnabled() override;
    void frame() override;

    // Spare: nothing in the game calls these.
    bool getRewardAdState() const { return rewardAdEnabled; }

private:
    void showTimeLeft();
    int shownSeconds_ = -1;
};

class RewardAdBtn : public Component {
public:
    static void describe(Describe& d);

    Ref<Button> btn;                      // else the one on this object
    Ref<RewardAdBtnMask> rewardAdBtnMask; // else the first below this object; null for none

    void updateBtnInteractable(bool state);

    void created() override;
    void onEnabled() override;
    void onDisabled() override;

    // Spare: nothing in the game calls these.
    RewardAdBtnMask* getRewardAdBtnMask() const { return rewardAdBtnMask; }
};
