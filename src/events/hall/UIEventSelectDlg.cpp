/*
 * Fills and runs the screen from which the player enters the season's duels, the ladder of matches
 * and the pop-up with the other events. show() fills the tiles from EventState, XGameConfigs and
 * LocalDB; later, server messages refresh them while the screen is shown, and frame() rewrites the
 * remaining times. curState decides what a press means: in Normal the buttons lead on, in
 * ActivityInfo a press only closes the explaining panel. The way into the duels goes through
 * EnterBattlePassEvent(), which checks login, sync, network and season time before it opens the
 * screen.
 */
#include "events/hall/UIEventSelectDlg.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/helpers/LogUtil.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/duels/UIEventBattle.h"
#include "online/AsyncImageDownload.h"
#include "online/LateServer.h"
#include "online/OnlineState.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UIEventSelectDlg);

static constexpr const char* kHall = "EventRacing"; // the pop-up with the remaining events

void UIEventSelectDlg::describe(Describe& d) {
    using S = UIEventSelectDlg;
    BaseUI::describe(d);
    d.field("battlepassEventContent", &S::battlepassEventContent)
        .field("activityContent", &S::activityContent)
        .field("hallContent", &S::hallContent)
        .field("activityImg", &S::activityImg)
        .field("battlepassEndFlag", &S::battlepassEndFlag)
        .field("activityInfo", &S::activityInfo)
        .field("activityLock", &S::activityLock)
        .field("newEffect", &S::newEffect)
        .field("activity_endTxt", &S::activity_endTxt)
        .field("battlepass_endTxt", &S::battlepass_endTxt)
        .field("battlepass_seasonTxt", &S::battlepass_seasonTxt)
        .field("battlepass_seasonImage", &S::battlepass_seasonImage)
        .handler("OnClick", &S::OnClick);
}

// Registers this object itself, so destroyed() has to take it back; otherwise messages would go to
// a component that is gone.
void UIEventSelectDlg::created() { MsgFacade::registorMediator(this); }
void UIEventSelectDlg::destroyed() { MsgFacade::removeMediator(this); }

void UIEventSelectDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    Init();
    // Goes through SetState() so that a panel left open by the last showing, and its timer, are
    // cleared too.
    SetState(EventSelectState::Normal);
    LogUtil::LogStep(fmt::format("LocalDB.eventSyncSuccess:{0} myselfPlayer:{1}", LocalDB::eventSyncSuccess,
                                 OnlineState::myselfPlayer != nullptr));
    RefreshEventSyncState();
    AnalyticsState::TrackEvent_Firebase("pvp_2ndPage_BPevents");
    UpdateBattlePassSeasonImage();
    LocalDB::requestTimeServer(0); // another season may have begun since the garage was shown
}

void UIEventSelectDlg::Occupied(const std::string& name) {
    BaseUI::Occupied(name);
    object()->setActive(false);
}
void UIEventSelectDlg::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    // Asks isShow instead of simply switching on, so that a screen closed in the meantime does not
    // come back.
    object()->setActive(isShow);
}

// Messages that arrive while the screen is not shown can be dropped, because show() runs both
// Init() and RefreshEventSyncState() itself.
void UIEventSelectDlg::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::GetExtraDataSuccess && isShow) Init();
    if (msgId == MsgType::SyncServerSuccess && isShow) RefreshEventSyncState();
}

// --- the tiles

void UIEventSelectDlg::Init() {
    // Both texts have to be read before fillSeason(), which puts the season's number into
    // seasonStr.
    endStr = translate(LanguageTerm::结束);
    seasonStr = translate(LanguageTerm::赛季);
    parts::write(activity_endTxt, endStr);
    parts::write(battlepass_endTxt, endStr);
    fillLadder();
    fillSeason();
    writeTimes();
    const UIManager* windows = UIManager::Instance();
    // The tile appears only if the manager finds the pop-up, so that it does not lead nowhere.
    parts::show(hallContent, windows && windows->GetUI(kHall));
}

// Two answers steer the tile. Running means enabled and within its time; unlocked means enabled
// and past the level check. Running but locked shows the lock over a dead button; not running
// shows "NoActivity" and takes away time, title and lock, whatever the level.
void UIEventSelectDlg::fillLadder() {
    const auto ladder = EventState::activityMatchData;
    const bool unlocked = ladder && ladder->enable && ladder->IsActivityLevelUnLock();
    const bool running = ladder && ladder->enable && ladder->CheckActivityTimeIsLegal();
    parts::show(activityContent, "NoActivity", !running);
    parts::show(activityContent, "Time_text", running);
    parts::show(activityContent, "Title", running);
    if (activity_endTxt) parts::show(activity_endTxt->object()->parent(), running); // the strip under the time
    if (auto* button = activityContent ? activityContent->get<Button>() : nullptr) button->interactable = running && unlocked;
    // The mark goes away once the tile was pressed, as OnClick() clears the new state, and it also
    // stays hidden while the unlock effect is set.
    parts::show(newEffect, running && unlocked && LocalDB::getActivityNewState() && !LocalDB::getBigLevelUnLockEffect(2));
    parts::show(activityLock, running && !unlocked);
    // Past this line ladder cannot be null, since running requires it.
    if (!running) return;
    parts::write(activityContent, "Title", ladder->title);
    if (ladder->imgUrl.empty() || !activityImg) return;
    AsyncImageDownload& loader = AsyncImageDownload::Instance();
    // The picture may arrive much later, so the callback keeps its own reference to the image
    // instead of using this, and tests it. A null picture leaves the old texture in place.
    loader.run(loader.downloadImage(
        ladder->imgUrl,
        [image = activityImg](const std::string&, std::shared_ptr<Texture> picture) {
            if (image && picture) image->texture = std::move(picture);
        },
        128, 128, 10));
}

// Without a season left is 0, which keeps the end flag off, as that needs a time below zero. The
// number shown counts from one: version 4 reads as season 5.
void UIEventSelectDlg::fillSeason() {
    const auto* season = XGameConfigs::season();
    const std::int64_t left = season ? season->eventInfo.getLeftTime() : 0;
    parts::show(battlepassEndFlag, left < 0);
    parts::write(battlepass_seasonTxt,
                 text::replace(seasonStr, "{[VALUE]}", season ? std::to_string(season->eventInfo.version + 1) : "?"));
}

void UIEventSelectDlg::writeTimes() {
    auto write = [](SceneObject* tile, std::int64_t left) {
        // An event that is over reads as zero, not as a negative time.
        parts::write(tile, "Time_text", Tools::convertSecondToDHMTime(std::max<std::int64_t>(left, 0)));
    };
    const auto* season = XGameConfigs::season();
    const auto ladder = EventState::activityMatchData;
    write(battlepassEventContent, season ? season->eventInfo.getLeftTime() : 0);
    // Measured against the server's time, not the device's clock. With a finish at second 10000
    // and a server time of 6400, 3600 seconds are left, one hour.
    if (ladder) write(activityContent, Tools::convertDateTimeToSecond(ladder->finishTime) - LocalDB::serverTime);
}

// Shows one picture and hides the others. If there is no season, or no child for its version, the
// first picture serves instead: version 4 with only "Season1" to "Season3" shows whichever of them
// stands first.
void UIEventSelectDlg::UpdateBattlePassSeasonImage() {
    if (!battlepass_seasonImage) return LogUtil::LogStep("UpdateBattlePassSeasonImage Error");
    const auto& pictures = battlepass_seasonImage->children();
    LogUtil::LogStep(fmt::format("UpdateBattlePassSeasonImage {0}", pictures.size()));
    const auto* season = XGameConfigs::season();
    SceneObject* its = season ? battlepass_seasonImage->child("Season" + std::to_string(season->eventInfo.version)) : nullptr;
    if (!its && !pictures.empty()) its = pictures.front();
    for (SceneObject* picture : pictures) picture->setActive(picture == its);
}

void UIEventSelectDlg::SetEventSyncState(bool synced) { parts::show(battlepassEventContent, "Network", !synced); }
// The "Network" sign stays on the tile until the events are synced and the player's own record is
// there.
void UIEventSelectDlg::RefreshEventSyncState() { SetEventSyncState(LocalDB::eventSyncSuccess && OnlineState::myselfPlayer); }

// --- what the ladder is

void UIEventSelectDlg::SetState(EventSelectState state) {
    curState = state;
    const bool open = state == EventSelectState::ActivityInfo;
    parts::show(activityInfo, open);
    // A timer left from an earlier opening would allow closing too soon in the next one.
    tween::kill(this);
    if (!open) return;
    // For 0.7 seconds presses are ignored, otherwise the very press that opened the panel could be
    // seen by frame() and close it at once.
    canCloseActivityInfo = false;
    tween::timer(this, 0.7f, [this] { canCloseActivityInfo = true; });
}

void UIEventSelectDlg::frame() {
    lookForServer();
    // At 60 frames a second this is about twice a second, which saves formatting the times in each
    // frame.
    if (isShow && Clock::frame() % 31 == 0) writeTimes();
    if (curState != EventSelectState::ActivityInfo || !canCloseActivityInfo) return;
    if (Input::mousePressed(0) || Input::mousePressed(1) || Input::anyTouch()) SetState(EventSelectState::Normal);
}

// With the panel open the key closes only the panel, and false keeps the screen. Unlike a press,
// the key does not wait for the 0.7 seconds.
bool UIEventSelectDlg::CanBack() {
    if (curState == EventSelectState::Normal) return true;
    SetState(EventSelectState::Normal);
    return false;
}

// --- buttons

void UIEventSelectDlg::OnClick(SceneObject* go) {
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    if (curState == EventSelectState::ActivityInfo) { // the panel's own button, by keys
        if (canCloseActivityInfo) SetState(EventSelectState::Normal);
        // Returns even if the panel may not close yet, so the tiles do not react while it is open.
        return;
    }
    if (go->name == "BattlepassEvent") {
        AnalyticsState::TrackEvent_Firebase("pvp_2ndPage_BP_click");
        UIEventBattle::loadingEventTracked = false;
        EnterBattlePassEvent();
    } else if (go->name == "Activity") {
        AnalyticsState::TrackEvent_Firebase("pvp_2ndPage_Activity_click");
        LocalDB::updateActivityNewState(false);
        windows->ShowUI(UIScreen::ActivityMatch);
    } else if (go->name == "Info")
        SetState(EventSelectState::ActivityInfo);
    else if (go->name == "ActivityLock") {
        // An enabled ladder tells the player to unlock the level; a missing or disabled one is
        // reported as ended.
        const bool closed = EventState::activityMatchData && EventState::activityMatchData->enable;
        NoticeManager::SetNotice(UINoticeType::Normal, translate(closed ? LanguageTerm::解锁活动关卡 : LanguageTerm::活动已结束));
    } else if (go->name == "Hall")
        windows->ShowUI(UIType::Popup, kHall);
}

void UIEventSelectDlg::EnterBattlePassEvent() {
    UIManager* windows = UIManager::Instance();
    // Without a login the tip comes up and a new login is started, so a later press can get
    // through.
    if (OnlineState::serverCrashed || !OnlineState::myselfPlayer) {
        AnalyticsState::TrackEvent_Firebase(OnlineState::serverCrashed ? "pvp_2ndPage_BP_click_serveroverload"
                                                                       : "pvp_2ndPage_BP_click_notloginserver");
        windows->ShowUI(UITip::ServerCrash);
        return OnlineState::loginZubCloud();
    }
    const bool reachable = LocalDB::eventSyncSuccess && VornSdk::IsNetworkConnected();
    if (reachable && EventState::eventBattlePassTimeIsLegal()) return windows->ShowUI(UIScreen::EventBattle);
    // Either the connection or the season's time has failed here. If the server is reachable it
    // must be the time, hence the end pop-up; if not, the time check still chooses between the tip
    // about the server and the one about the closed event.
    AnalyticsState::TrackEvent_Firebase("pvp_2ndPage_BP_click_BPended");
    if (reachable)
        windows->ShowUI(UIPopup::BattlePassEnd);
    else
        windows->ShowUI(EventState::eventBattlePassTimeIsLegal() ? UITip::ServerCrash : UITip::EventClose);
}
