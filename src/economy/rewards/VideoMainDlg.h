#pragma once

#include "ui/BaseUI.h"

class Text;

// Offers gold and diamonds for a video. Data: true to close by itself after 10 s.
class VideoMainDlg : public BasePopupUI {
public:
    static void describe(Describe& d);

    Ref<Text> diamondTxt, goldTxt, leftTimeTxt;
    Ref<SceneObject> leftTimeGo; // with the countdown
    bool autoHide = false;
    float autoHideTime = 0; // seconds left
    int goldNum = 0, diamondNum = 0;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void init();
    void onClick(SceneObject* go); // "VideoMainBg", "Btn-Close", "Btn_VideoWatch"
    void frame() override;
};
