#pragma once

#include "ui/BaseUI.h"

class UIEventCasino;

// The event hall, the pop-up "EventRacing": one open panel beside the closed ones, and the rewards of the day. It leads to the
// season's windows and holds the betting duel.
class EventRacingDlg : public BasePopupUI {
public:
    static constexpr int kCasino = 10001; // the panels of the season are 0 to 2
    static void describe(Describe& d);
    static inline int lastPanelIdx = kCasino; // the open panel, -1 for none; stays open while the program runs

    // --- set in the layout; each may be missing
    Ref<SceneObject> racingListPanel;
    Ref<SceneObject> racingPanel1, racingPanel2, racingPanel3, racingCasino; // the "State" of their animators: 1 open, 2 closed
    Ref<SceneObject> scrollContent;
    Ref<UIEventCasino> uiCasino;
    Ref<SceneObject> asyncMyDataWaitMask; // until the player is known online
    Ref<SceneObject> mailBtn;             // with "New", "Unread" and "Read"

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    bool CanBack() override; // not out of a duel
    void frame() override;

    void showEventList();
    void updateEventMailState();
    void checkMyselfWaitState();
    void openRacingPanel(int panelIdx) { lastPanelIdx = panelIdx; }
    void setRacingPanelOpen(int panelIdx); // the others close
    void enterRacingPanel(int panelIdx);
    void commonClick(SceneObject* go);

    // The season's windows stand beside the hall, not in it: it closes for them. Missing ones are skipped.
    void showUIEventBattle();
    void showUIEventBattleRank();
    void showUIBattlePass();
    void showUIEventEndDlg();
    void showUICasino();
    void hideUICasino();

    // Spare: nothing in the game calls these.
    void closeRacingPanel(int panelIdx);
    void resetScrollContent();
    void setScrollRectPivot(bool isLeft);
    void showEventDetail(SceneObject* panel) { setDetail(panel, true); } // what can be won there
    void hideEventDetail(SceneObject* panel) { setDetail(panel, false); }
    void shoBattlePassLevelUp();
    void showUIEventBattleReward(const MsgBody& rankTag);
    void hideUIEventBattleReward();
    void hideUIEventBattle();
    void hideUIEventBattleRank();
    void hideBattlePass();
    void hideBattlePassLevelUp();
    void hideUIEventEndDlg();

private:
    SceneObject* panel(int panelIdx) const;
    void setDetail(SceneObject* panel, bool shown);
    void setState(int panelIdx, int state);
    void onPanel(SceneObject* go);
    void onDetail(SceneObject* go);
    int indexOf(const SceneObject* part) const; // of the panel that holds it; -1 for none
    void leaveFor(UIType kind, std::string_view window, const MsgBody& data = {});
};
