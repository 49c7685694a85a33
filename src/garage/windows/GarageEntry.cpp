// What meets the player when the garage screen comes to the top: at most one of a lesson, a link from outside, the screen that a
// race came from, or a pop-up.

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "core/services/VornSdk.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/GarageScene.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/SmallTips.h"
#include "ui/UIManager.h"

using Guide = TutorialState::UIGuideType;

static int firstChapterMatches() {
    const auto& chapters = XGameConfigs::instance->matchLevels;
    return chapters.empty() ? 0 : static_cast<int>(chapters.front().matches.size());
}

// Counted over all chapters: also what was won before the game was last closed.
static int farthestRace() {
    // race runs on over the chapters while i starts again in each, because stars are stored by
    // chapter and place. With ten races in the first chapter, place 2 of the second is race 12.
    // The result counts from 0 and is at least lastLv, even without a star.
    int farthest = XGlobal::lastLv, race = 0;
    for (int chapter = 0; const auto& level : XGameConfigs::instance->matchLevels) {
        for (int i = 0; i < static_cast<int>(level.matches.size()); ++i, ++race)
            if (LocalDB::getSubLevelStar(chapter, i) > 0) farthest = std::max(farthest, race);
        ++chapter;
    }
    return farthest;
}

// The car is noted before the base class hears of the loss, and only while hasFocus is set, so a
// call without the focus cannot overwrite the car noted earlier.
void GarageScene::LoseFocus() {
    if (hasFocus && CarView::Instance()) carBelow_ = CarView::Instance()->curCarIdx;
    BaseUI::LoseFocus();
}

void GarageScene::GainFocus() {
    BaseUI::GainFocus();
    CarView* view = CarView::Instance(); // a car that a window offered leaves again unless the player has it now
    if (view && carBelow_ >= 0 && view->curCarIdx != carBelow_ && !XGlobal::mayRace(view->curCarIdx))
        view->updateCurCar(carBelow_, true, false, false);
    if (isTutoring()) return;
    // The order is the priority. The first that returns true ends the row, and what stands behind
    // it keeps its flags: a lesson leaves DeepLinkData untouched, so the link can still open at a
    // later gain of focus.
    if (CheckGuide() || CheckDeepLink() || AutoEnterEventOrActivity() || CheckBackToChapter()) return;
    CheckPopUp();
}

// --- lessons

bool GarageScene::startGuide(Guide type) {
    // The message goes out even without a tutor manager; handleMsg takes it and hands the type to
    // SetGuideUI. The result is true throughout, for CheckGuide to pass on.
    if (auto* tutor = Pim::UI_TutorManager::GetInstance()) tutor->RunTutorWithName(nameOf(type));
    MsgFacade::sendMsg(MsgType::OnGuideTriggered, type);
    return true;
}

bool GarageScene::CheckGuide() {
    if (LocalDB::buyCarGuideState) {
        // Gold is filled up to 500, not raised by 500: 120 becomes 500, and 700 stays.
        if (LocalDB::gold < 500) { // the price of the first car
            LocalDB::updateGold(500 - LocalDB::gold, false);
            MsgFacade::sendMsg(MsgType::UpdateNums);
        }
        LocalDB::updateBuyCarGuideState(false);
        // Who has car 0 already loses the flag without a lesson. This false leaves the whole
        // method, so the lessons below wait for the next gain of focus.
        if (LocalDB::isCarUnlocked(0, XGlobal::getCarNameByIdx(0))) return false;
        backToChapter = false; // else the first window that he closes would open the map
        return startGuide(Guide::BuyCar);
    }
    if (!XGlobal::ownsCurCar() || catalogue::carAt(LocalDB::curCarIdx)->standard.empty()) return false; // or it is to be fetched
    const int raced = farthestRace();
    // The third race asks for upgrades. Who drove it without needing any finds the way alone.
    if (LocalDB::upgradeGuideState && raced >= 2) {
        // No return here: SetGuideUI is called without a tutor run and the row goes on. As the
        // flag is now cleared, the event lesson below can start in the same pass.
        LocalDB::updateUpgradeGuideState(false);
        SetGuideUI(Guide::UpgradeCar);
    }
    // With ten races in the first chapter this needs race index 13, the fourth of the second
    // chapter. backToChapter is dropped, else the map could open when the player comes back from
    // the lesson.
    if (!LocalDB::upgradeGuideState && LocalDB::eventGuideState && raced >= firstChapterMatches() + 3) {
        backToChapter = false;
        startGuide(Guide::Event);
        LocalDB::updateEventGuideState(false);
        XGlobal::TrackGuideOnce("Event", "tutorial_first_pvp");
        return true;
    }
    if (LocalDB::dynamicMaintainGuideState && raced >= 3) {
        LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 100, false);
        MsgFacade::sendMsg(MsgType::RefreshCarMaintainState);
        LocalDB::updateDynamicMaintainGuideState(false);
        startGuide(Guide::RepairCar);
        XGlobal::TrackGuideOnce("Repair", "tutorial_repair_car");
        return true;
    }
    if (LocalDB::modGuideState && raced >= firstChapterMatches()) {
        startGuide(Guide::Mod);
        LocalDB::updateModGuideState(false);
        return true;
    }
    return false;
}

// --- back to where the player came from

bool GarageScene::CheckDeepLink() {
    // Taken out before the windows are tested, so a link is tried once and does not return at the
    // next gain of focus.
    const auto link = std::exchange(XGlobal::DeepLinkData, XGlobal::DeepLinkType::None);
    return UIManager::Instance() && openLink(link);
}

bool GarageScene::openLink(OnlineState::DeepLinkType link) {
    using Link = XGlobal::DeepLinkType;
    UIManager* windows = UIManager::Instance();
    if (link == Link::None) return false;
    if (link == Link::LoginReward || link == Link::Mail) {
        windows->ShowUI(link == Link::Mail ? UIPopup::Mail : UIPopup::LoginReward);
        return true;
    }
    if (LocalDB::eventGuideState) return false; // the link is lost
    // An activity link is judged by the activity's own state, an event link by season, time,
    // synced data, network, player and server. If that fails the player lands on the event
    // selection, and the link still counts as opened.
    const bool open = link == Link::ActivityMatch
                          ? XGlobal::activityMatchData && XGlobal::activityMatchData->enable &&
                                XGlobal::activityMatchData->IsActivityLevelUnLock()
                          : XGameConfigs::season() && XGlobal::eventBattlePassTimeIsLegal() && LocalDB::eventSyncSuccess &&
                                VornSdk::IsNetworkConnected() && XGlobal::myselfPlayer && !XGlobal::serverCrashed;
    windows->ShowUI(!open                         ? UIScreen::EventSelect
                    : link == Link::ActivityMatch ? UIScreen::ActivityMatch
                                                  : UIScreen::EventBattle);
    return true;
}

bool GarageScene::AutoEnterEventOrActivity() {
    if (!std::exchange(autoEnterEventOrActivityState, false)) return false;
    // Both marks of the last race are reset before the test below, so they do not linger when no
    // window can open.
    const bool event = std::exchange(XGlobal::eventRacing, false);
    const bool activity = std::exchange(XGlobal::gameType, XGlobal::GameType::Normal) == XGlobal::GameType::Activity;
    UIManager* windows = UIManager::Instance();
    if (!windows || (!event && !activity)) return false;
    if (event) backToChapter = false;
    if (event && XGlobal::eventType == XGlobal::EventType::Casino) { // the hall lies over the events
        windows->ShowUI(UIScreen::EventSelect);
        windows->ShowUI(UIType::Popup, "EventRacing");
    } else
        windows->ShowUI(event ? UIScreen::EventBattle : UIScreen::ActivityMatch);
    return true;
}

bool GarageScene::CheckBackToChapter() {
    if (!std::exchange(backToChapter, false)) return false;
    if (LocalDB::getTotalUnlockedCarCount() == 0) return false; // the first car is bought first
    UIManager* windows = UIManager::Instance();
    if (!windows) return false;
    // A car on offer keeps the map away, so that popUp can reach CheckCarSale.
    if (!XGlobal::back_2_chapter_first3levels || XGlobal::carSaleIdx >= 0) return false;
    // While the upgrade lesson is outstanding lastLv does not matter; after it, 4 stays in the
    // garage and 5 opens the map.
    if (!LocalDB::upgradeGuideState && XGlobal::lastLv < 5) return false;
    autoEnterEventOrActivityState = false;
    windows->ShowUI(UIScreen::SelectMatch);
    return true;
}

// --- pop-ups

void GarageScene::CheckPopUp() { run(popUps()); }

// Gains of focus and messages can each start one of these, so several may wait side by side. Hence
// the focus is tested after the waits, not before.
Task GarageScene::popUps() {
    co_await realSeconds(0.3f);
    co_await until([this] { return curGarageState == GarageState::Normal; }); // not over the free view
    if (hasFocus && !isTutoring()) popUp();                                   // else the player has opened something meanwhile
}

void GarageScene::popUp() {
    UIManager* windows = UIManager::Instance();
    if (!windows || LocalDB::getTotalUnlockedCarCount() == 0) return; // nothing lies over the first car's price
    if (LocalDB::hasVersionGift) return windows->ShowUI(UITip::VersionReward);
    // The flag is set only if the gift is there, as && stops at a false left side. A gift that
    // arrives later still gets its one showing. The update notice and the login reward work alike.
    if (XGlobal::returnGift && !std::exchange(returnGiftPushed, true)) return windows->ShowUI(UIType::Popup, "ReturnGift");
    const bool newVersion = XGlobal::hasNewApkVersion();
    if (newVersion && !std::exchange(newVersionApkTipPushed, true))
        return windows->ShowUI(UITip::UpdateApk, UpdateApkTip::UpdateApkType::Normal);
    if (!newVersion && !newVersionEventTipPushed && !XGlobal::eventBattlePassTimeIsLegal() && XGlobal::hasNewVersionEvent) {
        newVersionEventTipPushed = true;
        return windows->ShowUI(UITip::UpdateApk, UpdateApkTip::UpdateApkType::Season);
    }
    // Reached only when no notice above has opened, so goods are not claimed in a pass whose
    // window shows something else.
    if (const auto goods = XGlobal::claimPastRewards(); !goods.empty()) return windows->ShowUI(UITip::PastRewards, goods);
    if (CheckDriverLevelUpAnimation() || CheckCarSale()) return;
    if (LocalDB::hasLoginReward && !std::exchange(loginRewardPushed, true)) return windows->ShowUI(UIPopup::LoginReward);
    if (std::exchange(showRate, false)) {
        ratePushed = true;
        LocalDB::updatePlayerRatedPushed(XGlobal::lastLv, true);
        return windows->ShowUI(UITip::RateTip);
    }
    if (showVideoMainDlg && !std::exchange(videoMainPushed, true)) return windows->ShowUI(UITip::VideoMain, true);
    // The flag is set only when the mail opens, so without network or unread mail a later pass
    // tries again.
    if (!mailPushed && VornSdk::IsNetworkConnected() && XGlobal::checkHasUnreadMail()) {
        mailPushed = true;
        windows->ShowUI(UIPopup::Mail);
    }
}

bool GarageScene::CheckDriverLevelUpAnimation() {
    LocalDB::checkHasDriverLicenseUpgradeReward();
    if (!LocalDB::hasDrivingLicenseUpgradeReward) return false;
    UIManager::Instance()->ShowUI(UIPopup::DriverInfo);
    return true;
}

// After a test drive the car is offered for less.
bool GarageScene::CheckCarSale() {
    const int car = std::exchange(XGlobal::carSaleIdx, -1);
    if (car < 0 || LocalDB::isCarUnlocked(car, XGlobal::getCarNameByIdx(car))) return false;
    UIManager::Instance()->ShowUI(UIPopup::CarSale, car);
    return true;
}

void GarageScene::initRatePage() {
    using State = XGlobal::LastGameState;
    const int level = XGlobal::lastLv;
    const bool afterEvent = XGlobal::lastGameState == State::EventFaild || XGlobal::lastGameState == State::EventSuccess;
    // After an event race lastLv does not matter; otherwise it must be 4 or 9, the fifth or tenth
    // race counted from 0.
    showRate = !ratePushed && !LocalDB::getPlayerRated() && (afterEvent || level == 4 || level == 9) &&
               !LocalDB::getPlayerRatedPushed(level);
}

void GarageScene::initVideoMainDlgPopupState() {
    const auto& offer = XGlobal::video_main_config;
    if (!LocalDB::videoMainEnable && XGlobal::ConfigInited && offer && XGlobal::lastLv >= offer->startLevel)
        LocalDB::updateVideoMainEnableState(true);
    // A time still to come gives a positive wait. With a timeCD of 300, a wait of 200 holds the
    // offer back; 5000 cannot stem from that cooldown, so it is taken for a clock set back and
    // does not block.
    const std::int64_t wait = -WallClock::since(LocalDB::nextCanWatchVideoMainTime); // too long: set back
    // probability is a share: 0.3 becomes 30, so a draw of 29 passes and 30 does not. The draw
    // stands last and is made only if the other conditions hold.
    showVideoMainDlg = LocalDB::videoMainEnable && offer && !LocalDB::eventGuideState && VornSdk::HasRewardAd() &&
                       LocalDB::videoMainWatchCount < offer->count && (wait <= 0 || wait > offer->timeCD) && offer->enable &&
                       XGlobal::lastGameState != XGlobal::LastGameState::None &&
                       offer->probability * 100 > static_cast<float>(rng::range(0, 100));
}
