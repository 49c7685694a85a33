#pragma once

#include <string>
#include <vector>

#include "garage/spare/UIMatchListItem.h"
#include "ui/BaseUI.h"

class Animator;
class Image;
class ScrollRect;
class Text;
class ToggleGroup;

// Another form of the career's map: one chapter at a time, and all about the selected race beside its list. The garage would show
// it as "SelectMatch" in place of UISelectLevel.
class UISelectMatch : public BaseUI {
public:
    static void describe(Describe& d);

    Ref<ScrollRect> uiMatchListScrollView;
    Ref<SceneObject> uiMatchItemRoot; // the cells' parent
    Ref<Text> uiLevelName, uiFieldName, modeInfo, bestTime, limitCarInfo;
    Ref<SceneObject> clockwiseObj, antiClockwiseObj;
    std::vector<Ref<SceneObject>> pageIcons; // one for each chapter
    int matchIndex = 0;                      // selected race
    Ref<ToggleGroup> matchListToggleGroup;
    Ref<UIMatchListItem> selectedItem;
    Ref<SceneObject> unlockPanel;
    Ref<Animator> panelAnim;
    bool tweening = false; // a page has just been turned

    void resetItems();
    void OnSelectChanged(bool select);
    void onLeftBtn() { turnPage(-1); }
    void onRightBtn() { turnPage(1); }
    void onClose();
    void onUnlock();
    void onRaceNow();

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;

private:
    void turnPage(int by);
    void showSelected();
    void endTurn() { tweening = false; }
    void setRaceButton(bool usable);
};
