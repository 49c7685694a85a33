#pragma once

#include "ui/BaseUI.h"

class Text;

// Five rewards, each for a video, in order; all are there again after a while. Opens over everything, as a tip.
class VideoMainChestDlg : public BasePopupUI {
public:
    static void describe(Describe& d);

    Ref<SceneObject> panel;                 // all but the dark ground
    Ref<Text> leftTimeTxt;                  // until all are there again
    Ref<SceneObject> rewardContent;         // a cell for each step: "Received", "Lock", "Select"
    Ref<SceneObject> watchBtn, loaddingBtn; // the next step's video; nothing is left
    int curRewardIdx = 0;                   // the step to open next; 999999 for none

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void PlayHideAnimation() override; // flies back to its button in the garage
    void init();
    void updateTime();
    void reveiveReward();          // plays the video
    void onClick(SceneObject* go); // "ReceivedBtn", "Close"
    void frame() override;

private:
    Task flyBack();
    TaskHandle firstVideo_;
};
