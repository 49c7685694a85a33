/*
 * Runs the event hall: it remembers the open panel, drives the panels' animators and sends the
 * player on to the chosen event. Presses arrive as scene objects, and indexOf finds the panel
 * around them; onPanel opens a panel, commonClick enters it. The season's windows replace the hall
 * through leaveFor, while the casino runs inside it and hides the list until it closes. Mail and
 * connection are polled each frame.
 */
#include "events/hall/EventRacingDlg.h"

#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/config/RemoteConfig.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/hall/UIEventCasino.h"
#include "garage/GarageState.h"
#include "online/LateServer.h"
#include "online/OnlineState.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(EventRacingDlg);

void EventRacingDlg::describe(Describe& d) {
    using E = EventRacingDlg;
    BasePopupUI::describe(d);
    d.field("racingListPanel", &E::racingListPanel)
        .field("racingPanel1", &E::racingPanel1)
        .field("racingPanel2", &E::racingPanel2)
        .field("racingPanel3", &E::racingPanel3)
        .field("racingCasino", &E::racingCasino)
        .field("scrollContent", &E::scrollContent)
        .field("uiCasino", &E::uiCasino)
        .field("asyncMyDataWaitMask", &E::asyncMyDataWaitMask)
        .field("mailBtn", &E::mailBtn)
        .handler("onPanel", &E::onPanel)
        .handler("onDetail", &E::onDetail)
        .handler("commonClick", &E::commonClick);
}

// --- opening and closing

void EventRacingDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // With bets switched off the casino panel stays in the hall, but locked and not to be pressed.
    const bool bets = RemoteConfigState::event_casino_enable_config;
    if (auto* button = racingCasino ? racingCasino->get<Button>() : nullptr) button->interactable = bets;
    parts::show(racingCasino, "Lock", !bets);
    if (auto* rules = racingCasino ? racingCasino->get<Text>("Open/BgRace") : nullptr)
        rules->setParameter("VALUE", amount(RemoteConfigState::event_casino_base_gold_config));
    // The remembered panel starts as the casino and outlives the dialog, so a locked casino has to
    // be dropped before the panels are set; -1 then leaves them all closed.
    if (!bets && lastPanelIdx == kCasino) lastPanelIdx = -1;
    setRacingPanelOpen(lastPanelIdx);
    showEventList();
}

void EventRacingDlg::hide(const Action& hideCompleteEvent) {
    // The casino lies inside the hall and is closed ahead of it.
    hideUICasino();
    BasePopupUI::hide(hideCompleteEvent);
}

// While the casino is open it decides about going back; otherwise the hall can always be left.
bool EventRacingDlg::CanBack() { return !uiCasino || !uiCasino->isShow || uiCasino->CanBack(); }

void EventRacingDlg::frame() {
    checkMyselfWaitState();
    // Polled, so mail that arrives or is read while the hall is open shows without any event.
    updateEventMailState();
}

void EventRacingDlg::showEventList() {
    // Also runs when the casino closes, which brings the hall's music back.
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::xuanguan)));
    parts::show(racingListPanel, true);
    LocalDB::requestTimeServer(0);
}

void EventRacingDlg::updateEventMailState() {
    const bool unread = OnlineState::checkHasUnreadMail();
    parts::show(mailBtn, "New", unread);
    parts::show(mailBtn, "Unread", unread);
    parts::show(mailBtn, "Read", !unread);
}

void EventRacingDlg::checkMyselfWaitState() {
    lookForServer();
    // The same missing player makes enterRacingPanel refuse, so the mask covers the time in which
    // a press would only give a notice.
    parts::show(asyncMyDataWaitMask, !OnlineState::myselfPlayer);
}

// --- the panels

SceneObject* EventRacingDlg::panel(int panelIdx) const {
    switch (panelIdx) {
    case 0:
        return racingPanel1;
    case 1:
        return racingPanel2;
    case 2:
        return racingPanel3;
    case kCasino:
        return racingCasino;
    // An index such as -1 has no panel; setState and setRacingPanelOpen rely on the null to skip
    // it.
    default:
        return nullptr;
    }
}

void EventRacingDlg::setState(int panelIdx, int state) {
    SceneObject* shown = panel(panelIdx);
    if (auto* animator = shown ? shown->get<Animator>() : nullptr) animator->setInteger("State", state);
}

void EventRacingDlg::setRacingPanelOpen(int panelIdx) {
    // Every panel gets a state, not just the two that change: for index 1, panel 1 gets 1 while 0,
    // 2 and the casino get 2. For -1 all four get 2.
    for (int other : {0, 1, 2, kCasino}) setState(other, other == panelIdx ? 1 : 2);
    if (SceneObject* open = panel(panelIdx))
        Focus::main(panelIdx == kCasino ? open : open->child("Open/BtnRace")); // nobody sits down by accident
}

// The two groups are exact opposites: either the rewards with the cancel button, or the race
// picture with the race button.
void EventRacingDlg::setDetail(SceneObject* panel, bool shown) {
    for (const char* part : {"EventRewards", "BtnCancel"}) parts::show(panel, part, shown);
    for (const char* part : {"BgRace", "BtnRace"}) parts::show(panel, part, !shown);
}

int EventRacingDlg::indexOf(const SceneObject* part) const {
    // Climbs from the pressed part to the root and compares every step with the four panels, so a
    // button at any depth finds its panel. The part is never null in here, so a panel missing from
    // the layout cannot match.
    for (; part; part = part->parent())
        for (int i : {0, 1, 2, kCasino})
            if (part == panel(i)) return i;
    return -1;
}

void EventRacingDlg::onPanel(SceneObject* go) {
    const int pressed = indexOf(go);
    // A press on the panel that is already open only moves the focus to its race button; no
    // animator is touched.
    if (pressed == lastPanelIdx) return Focus::lead(panel(pressed)->child("Open/BtnRace"));
    // Only records the index; the next call moves the animators. Both are needed, as show() and
    // the return from the casino restore the panel from the record.
    openRacingPanel(pressed);
    setRacingPanelOpen(pressed);
}

// One handler serves both buttons: "BtnCancel" closes the details, any other name opens them. The
// button has to be a direct child of what setDetail changes.
void EventRacingDlg::onDetail(SceneObject* go) { setDetail(go->parent(), go->name != "BtnCancel"); }

void EventRacingDlg::commonClick(SceneObject* go) {
    // Told by its name, before any panel is looked for.
    if (go->name == "BtnMail") return leaveFor(UIType::Popup, nameOf(UIPopup::Mail));
    // Presses outside the panels give -1 and are ignored.
    if (const int pressed = indexOf(go); pressed >= 0) enterRacingPanel(pressed);
}

void EventRacingDlg::enterRacingPanel(int panelIdx) {
    // Stands before all the events, so none is entered, or counted in the analytics, without a
    // known player and a network.
    if (!OnlineState::myselfPlayer || !VornSdk::IsNetworkConnected()) return NoticeManager::SetNotice(UINoticeType::NetWorking);
    if (panelIdx == kCasino) {
        // Having exactly the base stake is enough: with a stake of 500, 499 gold leads to the shop
        // and 500 goes on.
        if (LocalDB::gold < static_cast<float>(RemoteConfigState::event_casino_base_gold_config))
            return leaveFor(UIType::Popup, nameOf(UIPopup::Shop), ShopDlg::ShopTabState::NoGold);
        // Nobody bets with a car that cannot race afterwards.
        if (!GarageState::ownsCurCar()) return leaveFor(UIType::Screen, nameOf(UIScreen::Garage));
        // Asked only once the car is known to be owned; a car that cannot be used leads to its
        // maintenance.
        if (!GarageState::CheckCarCanUse_Maintain(LocalDB::curCarIdx)) return leaveFor(UIType::Popup, nameOf(UIPopup::Maintain));
        // Counted only after every check has passed, so a detour to the shop or garage is no
        // entry.
        AnalyticsState::TrackEvent_Pim("event", "event_Casino", "InEvent");
        return showUICasino();
    }
    // The names count from 1: panel 0 is tracked as "event_1".
    AnalyticsState::TrackEvent_Pim("event", "event_" + std::to_string(panelIdx + 1), "InEvent");
    panelIdx == 0 ? showUIEventBattle() : panelIdx == 1 ? showUIEventBattleRank() : showUIBattlePass();
}

// --- the other windows

void EventRacingDlg::leaveFor(UIType kind, std::string_view window, const MsgBody& data) {
    UIManager* windows = UIManager::Instance();
    const std::string name(window);
    // Checked before the hall is hidden: if the window does not exist, the hall stays open and the
    // player is not left with nothing.
    if (!windows || !windows->GetUI(name)) return;
    windows->HideUI(uIType, uiName);
    windows->ShowUI(kind, name, data);
}

void EventRacingDlg::showUIEventBattle() {
    // Outside the time of the pass the pop-up about its end takes the place of the battle.
    EventState::eventBattlePassTimeIsLegal() ? leaveFor(UIType::Screen, nameOf(UIScreen::EventBattle)) : showUIEventEndDlg();
}
void EventRacingDlg::showUIEventBattleRank() { leaveFor(UIType::Screen, nameOf(UIScreen::EventRank)); }
void EventRacingDlg::showUIBattlePass() { leaveFor(UIType::Screen, nameOf(UIScreen::EventBattlePass)); }
void EventRacingDlg::showUIEventEndDlg() { leaveFor(UIType::Popup, nameOf(UIPopup::BattlePassEnd)); }

void EventRacingDlg::showUICasino() {
    if (!uiCasino) return;
    parts::show(racingListPanel, false);
    // The second action runs once the casino has closed and brings the list back.
    uiCasino->show({},
                   [self = Ref<EventRacingDlg>(this)] {
                       // By then the hall may be gone, closed or closing; bringing the list back
                       // would start its music again behind another window.
                       if (!self || !self->isShow || self->isHiding()) return;
                       self->showEventList();
                       self->setRacingPanelOpen(self->lastPanelIdx); // hidden panels forget which one was open
                   },
                   {});
}
void EventRacingDlg::hideUICasino() {
    // Asked first because hide() calls this every time, casino open or not.
    if (uiCasino && uiCasino->isShow) uiCasino->hide({});
}

// Spare: nothing in the game calls these.

void EventRacingDlg::closeRacingPanel(int panelIdx) { setState(panelIdx, 2); }

void EventRacingDlg::resetScrollContent() {
    if (auto* content = scrollContent ? scrollContent->get<RectTransform>() : nullptr) content->setSizeDelta({-9.5f, 350});
}

void EventRacingDlg::setScrollRectPivot(bool isLeft) {
    // 0 pins the content at its left edge and 1 at its right; 0.5 keeps it centred in height.
    if (auto* content = scrollContent ? scrollContent->get<RectTransform>() : nullptr)
        content->setPivot({isLeft ? 0.0f : 1.0f, 0.5f});
}

void EventRacingDlg::shoBattlePassLevelUp() { leaveFor(UIType::Popup, nameOf(UIPopup::BattlePassLevelUp)); }

void EventRacingDlg::showUIEventBattleReward(const MsgBody& rankTag) { leaveFor(UIType::Popup, "EventReward", rankTag); }

// Closes a window without touching the hall, unlike leaveFor; one that does not exist or is not
// shown is left alone.
static void closeBesideHall(UIType kind, std::string_view window) {
    UIManager* windows = UIManager::Instance();
    const std::string name(window);
    if (const BaseUI* shown = windows ? windows->GetUI(name) : nullptr; shown && shown->isShow) windows->HideUI(kind, name);
}
void EventRacingDlg::hideUIEventBattleReward() { closeBesideHall(UIType::Popup, "EventReward"); }
void EventRacingDlg::hideUIEventBattle() { closeBesideHall(UIType::Screen, nameOf(UIScreen::EventBattle)); }
void EventRacingDlg::hideUIEventBattleRank() { closeBesideHall(UIType::Screen, nameOf(UIScreen::EventRank)); }
void EventRacingDlg::hideBattlePass() { closeBesideHall(UIType::Screen, nameOf(UIScreen::EventBattlePass)); }
void EventRacingDlg::hideBattlePassLevelUp() { closeBesideHall(UIType::Popup, nameOf(UIPopup::BattlePassLevelUp)); }
void EventRacingDlg::hideUIEventEndDlg() { closeBesideHall(UIType::Popup, nameOf(UIPopup::BattlePassEnd)); }
