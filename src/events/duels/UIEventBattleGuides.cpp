// The battle pass on the duels' screen, what a newcomer is shown, and the buttons that lead on.

#include <algorithm>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "core/services/Analytics.h"
#include "economy/EconomyState.h"
#include "economy/rewards/TipManager.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/duels/UIEventBattle.h"
#include "garage/CarPurchase.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/CarABPanel.h"
#include "tutorial/TutorialState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"

using Guide = TutorialState::UIGuideType;

namespace {

// Beside a button that a newcomer may not press yet stands its lock.
void lock(Selectable* control, const char* name, bool locked) {
    if (!control) return;
    // The lock is a child of the control's parent, so it is looked up there by name.
    parts::show(control->object()->parent(), name, locked);
    // Only locking touches the control. Whoever lifts a lock must enable the control himself, as
    // checkEventGuide does for the rank button.
    if (locked) control->interactable = false;
}

bool startTour(Guide tour) {
    // The result tells whether there was a manager to ask, not how the tour went.
    auto* tours = Pim::UI_TutorManager::GetInstance();
    if (tours) tours->RunTutorWithName(nameOf(tour));
    return tours != nullptr;
}

} // namespace

// --- the battle pass

void UIEventBattle::initBattlepassBtnUI() {
    if (!EventState::hasEventBattlePass() || !battlePassBtn) return;
    // While the newcomer's state is set, the button is dead, its lock shows and waiting rewards
    // are not announced.
    const bool closed = LocalDB::battlePassGuideState;
    if (auto* button = battlePassBtn->get<Button>()) button->interactable = !closed;
    parts::show(battlePassBtn->parent(), "BattlePassBtnLock", closed);
    const bool waits = !closed && EventState::hasCanReceiveBattlePassReward;
    for (const char* part : {"CanReceive", "CanReceiveBtn"}) parts::show(battlePassBtn, part, waits);
    const int score = EventState::seasonScore(), whole = EventState::getNextEventLevelNeedAllScore(score, true);
    // The points gained are the whole minus what is still needed: with 40 in all and 10 to go, the
    // bar stands at 0.75 and the text reads "30/40". A whole of 0 gives a full bar and avoids the
    // division.
    const int done = whole - EventState::getNextEventLevelNeedScore(score, true);
    if (!battlePassBar) return;
    battlePassBar->setValueNoTween(whole > 0 ? static_cast<float>(done) / static_cast<float>(whole) : 1);
    parts::write(battlePassBar->object(), "PointNum", fmt::format("{:02}/{:02}", done, whole));
}

void UIEventBattle::initBattlePassLevelUpState() {
    // Cleared first, so every early return below leaves nothing to announce.
    battlePassLevelUpNewState = false;
    if (!EventState::eventBattlePassTimeIsLegal()) return;
    const int level = EventState::getEventTotalLevel(EventState::seasonScore(), false);
    const std::string key = EventState::seasonTag();
    // For a newcomer the level is stored but not announced. For others a stored 3 and a reached 4
    // raise the flag and store 4; calling this again at 4 returns here with the flag down, so
    // showLevelUp has to come in between.
    if (!LocalDB::battlePassGuideState && LocalDB::getEventLevel_Show(key) >= level) return;
    battlePassLevelUpNewState = !LocalDB::battlePassGuideState;
    LocalDB::updateEventLevel_Show(key, level);
}

void UIEventBattle::showLevelUp() {
    // The exchange lowers the flag as it reads it, so a level is announced once. While the
    // newcomer's state is set, the flag is not touched.
    if (LocalDB::battlePassGuideState || !std::exchange(battlePassLevelUpNewState, false)) return;
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::BattlePassLevelUp);
}

// --- newcomers

bool UIEventBattle::runBattlePassGuide() {
    const int score = EventState::seasonScore();
    // Below 5 points the guide waits. From 5 to 15 the tour may run, and above 15 the pass is
    // unlocked without one.
    if (!LocalDB::battlePassGuideState || score < 5) return false;
    if (score > 15) {
        endBattlePassGuide();
        // Storing the present level keeps the levels gained so far from being announced as new.
        LocalDB::updateEventLevel_Show(EventState::seasonTag(), EventState::getEventTotalLevel(score, false));
        return false;
    }
    // The newcomer's state stays set here, so the guide can still come at a later call.
    if (!EventState::eventBattlePassTimeIsLegal()) return false;
    // Unlocks the button before the tour begins.
    endBattlePassGuide();
    startTour(Guide::EventBattlePass);
    AnalyticsState::TrackGuideOnce("Battlepass", "tutorial_first_battlepass");
    return true;
}

void UIEventBattle::endBattlePassGuide() {
    // The state must change first, because the refresh below reads it to decide on the lock.
    LocalDB::updateBattlePassGuideState(false);
    initBattlepassBtnUI();
}

void UIEventBattle::initGuideUI() {
    lock(rankBtn, "LeaderboardLock", LocalDB::eventLeaderboardGuideState);
    lock(revengeToggleBtn, "RevengeLock", LocalDB::eventRevengeGuideState);
}

void UIEventBattle::checkEventGuide() {
    // Waits until no other tour runs, the screen shows and at least one event has been entered.
    // The state is cleared next, so this happens once.
    if (isTutoring() || !isShow || !LocalDB::eventLeaderboardGuideState || LocalDB::enterEventCount <= 0) return;
    LocalDB::updateEventLeaderboardGuideState(false);
    initGuideUI();
    if (rankBtn) {
        // initGuideUI has only hidden the lock; the button itself stays disabled without this
        // line.
        rankBtn->interactable = true;
        parts::show(rankBtn->object(), true);
    }
    startTour(Guide::EventLeaderboard);
    AnalyticsState::TrackGuideOnce("Rank", "tutorial_first_pvp_rank");
}

void UIEventBattle::animateFigure() {
    if (!figureTrans) return;
    parts::show(figureTrans, "Idle", false);
    parts::show(figureTrans, "In", true);
    // The entrance gets 1.5 seconds before the idle figure replaces it.
    after(1.5f, &UIEventBattle::figureIsIdle);
}
void UIEventBattle::figureIsIdle() {
    parts::show(figureTrans, "In", false);
    parts::show(figureTrans, "Idle", true);
}

// --- buttons

void UIEventBattle::updateVideoGiftState() {
    parts::show(videoGiftBtn, EconomyState::videoGift && EconomyState::videoGift->hasVideoGift);
}

void UIEventBattle::commonClick(SceneObject* button) {
    UIManager* windows = UIManager::Instance();
    const std::string& name = button->name;
    if (name == "Btn-Refresh") {
        if (!hasNetwork(1.01f)) return;
        // The argument means something different per tab: challenge drops the opponents now shown,
        // revenge moves on to the next page.
        if (challengeToggleBtn && challengeToggleBtn->isOn())
            checkChallengeData(true);
        else
            checkRevengeData(true);
    } else if (name == "Btn-ArrowL" || name == "Btn-ArrowR") {
        // updateMyCar checks this as well, but chooseCar below must not run for a press that
        // changed nothing.
        if (carChanging) return;
        const bool left = name == "Btn-ArrowL";
        updateMyCar(curCarListIdx + (left ? -1 : 1), left, false);
        chooseCar(LocalDB::curCarIdx);
    } else if (name == "Btn-Leaderboard") {
        windows->ShowUI(UIScreen::EventRank);
        AnalyticsState::TrackEvent_Pim("event", "event_1", "OpenLeaderboard");
    } else if (name == "Btn-BattlePass") {
        windows->ShowUI(UIScreen::EventBattlePass);
        AnalyticsState::TrackEvent_Pim("event", "event_1", "OpenBattlePass");
    } else if (name == "Btn-VideoBtn")
        TipManager::showTip(TipManager::TipMode::VideoGift);
    else if (name == "Btn-SnowStore")
        TipManager::showTip(TipManager::TipMode::SnowStore);
}

void UIEventBattle::onClick(SceneObject* button) {
    const XGameConfigs::Car* car = catalogue::carAt(shownCarIdx());
    // The offer is for the car now shown; without one the press does nothing.
    if (button->name == "StartDownload" && car) CarABPanel::offerDownload(*car);
}
