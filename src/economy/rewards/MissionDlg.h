#pragma once

#include <vector>

#include "core/MissionTypes.h"
#include "core/MsgFacade.h"
#include "ui/BaseUI.h"

class HotPointLadder;
class MissionItem;
class ScrollRect;
class Text;
class Toggle;

// Today's and this week's tasks with their ladders of activity points, and the achievements. A tab's page has the list "List",
// whose rows are copies of "Item", and perhaps a "Ladder".
class MissionDlg : public BasePopupUI, public MsgMediator, public MissionTypes {
public:
    static void describe(Describe& d);

    static inline bool autoScrolling = false;        // an achievement rolls into view: nothing can be claimed
    bool isTutoring = false;                         // a menu tutorial runs: the lists stand still
    Ref<Toggle> dayTaskBtn, weekTaskBtn, achieveBtn; // each with a marker "New"
    Ref<SceneObject> taskRefreshTimePanel;
    Ref<Text> taskRefreshTimeTxt; // until new tasks come

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    bool CanBack() override; // closes the panel of a ladder's step first
    void GainFocus() override;
    void OnTab();
    void OnStep(SceneObject* step);    // of the ladder that shows
    void OnGetHotPointReward(int idx); // claims it, or shows what it pays
    void UpdateHotPointUI();
    void nameWaiting(); // what can be claimed next is the main control

    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
    void frame() override;
    void destroyed() override { MsgFacade::removeMediator(this); }

private:
    struct List {
        ContentType type = ContentType::None;
        Ref<Toggle> tab;
        Ref<ScrollRect> scroll;
        Ref<HotPointLadder> ladder;
        std::vector<Ref<MissionItem>> items;
    };
    std::vector<List> lists_; // in the order of the tabs
    List* openList();
    void makeLists();
    void teachTasks();
    void refreshRows();
    void refreshMarkers();
    Task scrollToReward();
};
