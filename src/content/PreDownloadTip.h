#pragma once

#include "ui/BaseUI.h"

class Image;
class Text;

// What arrives in the background, and the buttons that pause it and let it go on.
class PreDownloadTip : public BaseUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> startBtn, pauseBtn, wifiState, dataState, noWifiTip;
    Ref<Image> progressBar;
    Ref<Text> speedTxt;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void frame() override;
    void UpdateNetworkState();
    void OnStartClick();
    void OnPauseClick();

private:
    void swap(bool started); // the other button rests for a moment
    void release();
    float checkWifiTimer = 0, checkDownlaodProgressTimer = 0;
};
