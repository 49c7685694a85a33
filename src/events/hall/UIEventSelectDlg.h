#pragma once

#include <string>

#include "core/MsgFacade.h"
#include "engine/Names.h"
#include "ui/BaseUI.h"

class RawImage;
class Text;

// The way into the events, the screen "EventSelect": the season's duels, the ladder of matches, and the hall with the rest.
class UIEventSelectDlg : public BaseUI, public MsgMediator {
public:
    static void describe(Describe& d);
    NESTED_ENUM(EventSelectState, Normal, ActivityInfo) // ActivityInfo: a panel tells how the ladder goes

    // The first two are the tiles themselves, with "Time_text"; that of the duels with "Network" too, that of the ladder with
    // "NoActivity" and "Title".
    Ref<SceneObject> battlepassEventContent, activityContent, hallContent;
    Ref<RawImage> activityImg;
    Ref<SceneObject> battlepassEndFlag, activityInfo, activityLock, newEffect;
    EventSelectState curState = EventSelectState::Normal;
    std::string endStr, seasonStr; // seasonStr with "{[VALUE]}"
    Ref<Text> activity_endTxt, battlepass_endTxt, battlepass_seasonTxt;
    Ref<SceneObject> battlepass_seasonImage; // a child for each season: "Season" and its version
    bool canCloseActivityInfo = true;        // by a press anywhere

    void Init();
    void SetState(EventSelectState state);
    void SetEventSyncState(bool synced);
    void RefreshEventSyncState();
    void UpdateBattlePassSeasonImage();
    void EnterBattlePassEvent();
    void OnClick(SceneObject* go);

    void created() override;
    void destroyed() override;
    void frame() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void Occupied(const std::string& uiName) override;
    void ReleaseOccupied() override;
    bool CanBack() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

private:
    void fillLadder();
    void fillSeason();
    void writeTimes();
};
