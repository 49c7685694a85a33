#pragma once

#include "economy/OnlineRewards.h"
#include "ui/BaseUI.h"

class Text;
class UIProgressBar;

// The time played today and its four rewards. Opened as the pop-up "OnlineReward".
class OnlineRewardDlg : public BasePopupUI, public OnlineRewards {
public:
    static void describe(Describe& d);

    Ref<SceneObject> panel; // "Reward5min", ...: each "Select" and "Recevied"
    Ref<UIProgressBar> fillBar;
    Ref<Text> onlineText;
    float totalTime = 3600; // seconds of the whole bar
    int temp = 0;           // frames, for the refresh

    void created() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void frame() override;
    void onGetReward();

private:
    void writeTime();
    void refresh();
};
