#pragma once

#include "ui/BaseUI.h"

class Image;
class Text;

// The pop-up "BattlePassEnd", between two seasons: how far the player came.
class UIEventEndDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<Image> eventLevelImg; // with "Text": the steps climbed
    Ref<Text> finalEventLevelTxt;
    Ref<SceneObject> waitEventTip, updateGameBtn; // whether this build has the next season
    Ref<Text> seasonLocalizationParams;           // "VALUE": the next season's number

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void init();
    void onClick(SceneObject* control); // "Btn-Leaderboard", "Btn-BattlePass", "BtnUpdate"
};
