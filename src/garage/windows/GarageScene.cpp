/*
 * Turns presses, messages and timers into changes of the shown car, the windows above it and the
 * panels around it. created() registers for messages and starts a short timer, after which
 * initLater() sets the flags that the pop-ups read. Car actions ask shownCar(), since the player
 * may be looking at a car that is not his current one. The free view is entered and left through
 * setOtherState(), which hides or restores the controls and locks input for a moment. Purchases
 * and videos finish in callbacks that may outlive the screen, so these hold it by Ref and test it
 * before drawing.
 */
#include "garage/windows/GarageScene.h"

#include <cmath>

#include <fmt/format.h>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "economy/ShopOffers.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "garage/CarPurchase.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/TopBar.h"
#include "garage/workshop/UpgradeDlg.h"
#include "ui/CoinsAnimation.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"

REGISTER_COMPONENT(GarageScene);
REGISTER_COMPONENT(GarageBackBtnAnimatorHelper);

// The strings are the names by which the layout reaches fields and handlers: a member can be
// renamed freely, its string only together with the layout. What the layout leaves out stays null,
// hence the tests before use.
void GarageScene::describe(Describe& d) {
    using S = GarageScene;
    BaseUI::describe(d);
    d.field("operateCarTrans", &S::operateCarTrans)
        .field("carChangeLeft", &S::carChangeLeft)
        .field("carChangeRight", &S::carChangeRight)
        .field("Maincamera", &S::Maincamera)
        .field("carLockContent", &S::carLockContent)
        .field("iconLock", &S::iconLock)
        .field("testDrive", &S::testDrive)
        .field("menuList", &S::menuList)
        .field("gameBtnParent", &S::gameBtnParent)
        .field("upgradeNew", &S::upgradeNew)
        .field("maintainNew", &S::maintainNew)
        .field("modNew", &S::modNew)
        .field("needMaintain", &S::needMaintain)
        .field("careerBtn_", &S::careerBtn_)
        .field("eventBtn_", &S::eventBtn_)
        .field("battlePassBtn", &S::battlePassBtn)
        .field("battlepassBar", &S::battlepassBar)
        .field("showCarLayer", &S::showCarLayer)
        .field("colorBtn", &S::colorBtn)
        .field("upgradeBtn", &S::upgradeBtn)
        .field("maintainBtn", &S::maintainBtn)
        .field("freeCoinBtn", &S::freeCoinBtn)
        .field("videoMainChestBtn", &S::videoMainChestBtn)
        .field("videoMainChestResetTimeTxt", &S::videoMainChestResetTimeTxt)
        .field("videoMainChestMask", &S::videoMainChestMask)
        .field("onlineRewardBtn", &S::onlineRewardBtn)
        .field("updateBtn", &S::updateBtn)
        .handler("OnClick", &S::OnClick)
        .handler("OnBuyCar", &S::OnBuyCar)
        .handler("onTestDriveClick", &S::onTestDriveClick)
        .handler("onFreeView", &S::onFreeView);
}

static CarView* view() { return CarView::Instance(); }
// Without a CarView the current car stands in, so callers get an index in either case.
static int shownCar() { return view() ? view()->curCarIdx : LocalDB::curCarIdx; }

// --- coming up

void GarageScene::created() {
    MsgFacade::registorMediator(this);
    tween::timer(this, 0.3f, [this] { initLater(); }); // after a race the map lies over it by then
}
void GarageScene::destroyed() { MsgFacade::removeMediator(this); }

void GarageScene::started() {
    if (!Maincamera) Maincamera = Camera::main();
    XGlobal::InitVideoMainChest();
    if (freeCoinBtn) rewardAdsFreeCoinTimeTxt = freeCoinBtn->get<Text>("FreeCoinTime");
    if (eventBtn_) {
        const UIManager* windows = UIManager::Instance();
        // The button depends on the event window being known to UIManager. The lock is shown only
        // together with the button, while the event lesson is still outstanding.
        const bool hasEvents = windows && windows->GetUI(std::string(nameOf(UIScreen::EventSelect)));
        eventBtn_->object()->setActive(hasEvents);
        parts::show(eventBtn_->object()->parent(), "Btn-Event-Lock", hasEvents && LocalDB::eventGuideState);
    }
}

// initRatePage and initVideoMainDlgPopupState leave showRate and showVideoMainDlg for popUp to use
// up; they open nothing themselves.
void GarageScene::initLater() {
    InitBattlepassBtnUI();
    initRatePage();
    initVideoMainDlgPopupState();
    parts::show(updateBtn, XGlobal::hasNewApkVersion());
}

void GarageScene::setCarPanels(bool state) {
    MsgFacade::sendMsg(MsgType::SetCarRangeUIActive, state);
    MsgFacade::sendMsg(MsgType::SetCarArgumentActive, state);
    // Sent only when showing: SetAllUIState may have left the argument panel in FadeOut, and being
    // active alone would not undo that.
    if (state) MsgFacade::sendMsg(MsgType::SetCarArgumentState, CarView::CarArgumentState::Normal);
    MsgFacade::sendMsg(MsgType::SetCarABPanelActive, state);
}

void GarageScene::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    XGlobal::checkMissionProgress();
    if (TopBar::instance) TopBar::instance->SetTopBarKeyState(true);
    setCarPanels(true);
    // Forgotten before the new car is set, else the next GainFocus could put back a car from an
    // earlier showing. data names the car to show; without it the current one is taken.
    carBelow_ = -1;
    if (view()) view()->updateCurCar(data.valueOr(LocalDB::curCarIdx), true, false, false);
    RefreshBattlepassBtnState();
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(XGlobal::GarageMusic::xuanche)));
    LocalDB::requestTimeServer(0);
    InitBattlepassBtnUI();
    XGlobal::CheckPreDownload();
}

void GarageScene::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    setCarPanels(false);
}
// ReleaseOccupied undoes exactly these steps; whatever is hidden here has to be shown again there.
void GarageScene::Occupied(const std::string& uiName) {
    BaseUI::Occupied(uiName);
    parts::show(operateCarTrans, false);
    setCarPanels(false);
}
void GarageScene::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    parts::show(operateCarTrans, true);
    setCarPanels(true);
}
// In the free view the back press is used up by leaving that view; the next one may leave the
// screen.
bool GarageScene::CanBack() {
    if (curGarageState == GarageState::Normal) return true;
    setOtherState(GarageState::Normal, {});
    return false;
}

void GarageScene::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    switch (msgId) {
    case MsgType::RefreshCarMaintainState:
        // The maintenance state is worked out before the details are drawn, and for the shown car,
        // which need not be the current one.
        checkCarMaintainState(shownCar());
        return UpdateCarDetail();
    case MsgType::CarViewCarChange:
    case MsgType::RefreshCarDetail:
    case MsgType::OnLanguageChange:
        return UpdateCarDetail();
    case MsgType::OnGuideTriggered:
        if (auto* type = body.as<XGlobal::UIGuideType>()) SetGuideUI(*type);
        return;
    case MsgType::ShowTipMaintain:
        if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIType::Popup, "TipMaintainDlg");
        return;
    case MsgType::ShowChangeNameDlg:
        if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::ChangeName);
        return;
    case MsgType::ShowReturnGiftDlg: // at once, or when the player comes back here
        // The flag is static and may be set from an earlier showing in this run. Without the reset
        // popUp would pass over the gift.
        returnGiftPushed = false;
        return CheckPopUp();
    case MsgType::GetExtraDataSuccess: // the server's time has arrived: another month may have begun
        return CheckPopUp();
    case MsgType::RefreshGiftState:
        return RefreshBattlepassBtnState();
    case MsgType::UpdateHasOnlineRewardState:
        return showTimePlayed();
    case MsgType::OnUIShow: // what the player has opened himself does not come up once more
        // |= keeps a flag that is already set when another window's name arrives. The first two
        // flags are static and hold for the whole run, mailPushed only as long as this screen
        // object.
        if (auto* name = body.as<std::string>()) {
            loginRewardPushed |= *name == nameOf(UIPopup::LoginReward);
            videoMainPushed |= *name == nameOf(UITip::VideoMain);
            mailPushed |= *name == nameOf(UIPopup::Mail);
        }
        return;
    default:
        return;
    }
}

// --- buttons

void GarageScene::OnClick(SceneObject* go) {
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    // The pressed object's name picks the action, so these strings must match the names in the
    // layout; an unknown name does nothing.
    const std::string& name = go->name;
    if (name == "Btn-Career") {
        windows->ShowUI(UIScreen::SelectMatch);
        XGlobal::TrackGuideOnce("FirstCareerClick", "tutorial_career_race_click");
    } else if (name == "Btn-Event") {
        // Dropped so that closing the event screen leaves the player in the garage instead of
        // opening the map.
        backToChapter = false;
        XGlobal::TrackEvent_Firebase("pvp_btn_click");
        windows->ShowUI(UIScreen::EventSelect);
    } else if (name == "Btn-BattlePass")
        openBattlePass();
    else if (name == "Btn-BattlePassLimited")
        windows->ShowUI(UITip::SeasonLimited);
    else if (name == "BtnSubscription")
        windows->ShowUI(UIScreen::EventBattlePass);
    else if (name == "Btn-Mod") {
        backToChapter = false;
        windows->ShowUI(UIPopup::ModShop);
    } else if (name == "Btn-Upgrade") {
        // Set before the window opens, as the field is static and could still hold the value of
        // another way in.
        UpgradeDlg::fromRecommend = false;
        windows->ShowUI(UIPopup::Upgrade);
    } else if (name == "Btn-Maintain")
        windows->ShowUI(UIPopup::Maintain);
    else if (name == "Btn-DrivingLicense")
        windows->ShowUI(UITip::LicenseTip);
    else if (name == "VideoMainBtn")
        windows->ShowUI(UITip::VideoMain);
    else if (name == "VideoMainChestBtn")
        windows->ShowUI(UITip::VideoMainChest);
    else if (name == "OnlineRewardBtn")
        windows->ShowUI(UIType::Popup, "OnlineReward");
    else if (name == "Btn-ArrowL" || name == "Btn-ArrowR")
        changeCar(name == "Btn-ArrowL");
    else if (name == "FreeCoinBtn")
        watchForDiamonds(go);
    else if (name == "UpdateBtn")
        VornSdk::GetApp(VornSdk::GetConfig(10));
    else if (name == "Promotion")
        VornSdk::openWebPage(LocalDB::promotionUrl);
}

void GarageScene::changeCar(bool left) {
    if (!view()) return;
    view()->updateCurCar(view()->curCarIdx + (left ? -1 : 1), false, left, true);
    // The arrows rest for 0.3 seconds, so quick taps do not start the next change while this one
    // has just begun.
    SetChangeCarInteractable(false);
    tween::timer(this, 0.3f, [this] { SetChangeCarInteractable(true); }); // also when another screen covers this one meanwhile
}
void GarageScene::SetChangeCarInteractable(bool state) {
    if (carChangeLeft) carChangeLeft->interactable = state;
    if (carChangeRight) carChangeRight->interactable = state;
}

void GarageScene::openBattlePass() {
    if (LocalDB::battlePassGuideState || LocalDB::eventGuideState)
        return NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::尚未达到解锁条件));
    const auto* season = XGameConfigs::season();
    const XGameConfigs::Car* car = catalogue::carAt(shownCar());
    // With a season version of 3, a car of season 2 leads to the notice and a car of season 3 to
    // the pass. If season or car is unknown, the pass opens.
    if (season && car && season->eventInfo.version != car->season)
        UIManager::Instance()->ShowUI(UITip::SeasonLimited);
    else
        UIManager::Instance()->ShowUI(UIScreen::EventBattlePass);
}

void GarageScene::OnBuyCar() {
    XGlobal::TrackGuideOnce("BuyGT86", "tutorial_unlock_GT86");
    // The purchase may finish after the screen is gone, so the callback tests its Ref before it
    // draws.
    buyCarOrShowWay(shownCar(), [self = Ref<GarageScene>(this)] {
        if (self) self->UpdateCarDetail();
    });
}

void GarageScene::onTestDriveClick(SceneObject* go) {
    const int carIdx = shownCar();
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car) return;
    // One handler serves two buttons: VideoBtn earns a test drive by a video, the other one takes
    // the car for good once enough videos have been watched.
    if (go->name == "VideoBtn") {
        const std::string label = fmt::format("TestDrive_{}_{}", carIdx, car->name);
        if (!VornSdk::HasRewardAd()) return XGlobal::TrackEvent_Pim("AD_Video", label, "Failed");
        // The test drive is stored whether or not the screen still exists; only the drawing needs
        // self.
        XGlobal::showRewardAd([self = Ref<GarageScene>(this), car, label] {
            LocalDB::updateCarCanFreePlayState(car->name, true);
            if (self) self->UpdateCarDetail();
            XGlobal::TrackEvent_Pim("AD_Video", label, "Success");
        });
        return;
    }
    const auto& free = car->freeCarCnfig;
    // With a videoCount of 5, four videos leave the press without effect and the fifth lets it
    // unlock the car. A car already owned is not unlocked or tracked again.
    if (LocalDB::isCarUnlocked(carIdx, car->name) || !free.canFreeUnlock ||
        LocalDB::getCarWatchVideoCount(car->name) < free.videoCount)
        return;
    LocalDB::updateCarUnlocked(carIdx, car->name, true, true);
    UpdateCarDetail();
    XGlobal::TrackEvent_Car(carIdx, car->name, "Unlock_Video", 1);
}

// --- diamonds for a video

void GarageScene::watchForDiamonds(SceneObject* pressed) {
    // Counted before the tests, so presses without a video at hand are in the statistics too.
    XGlobal::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd()) {
        NoticeManager::SetNotice(UINoticeType::NetWorking);
        return XGlobal::TrackEvent_Pim("AD_Video", "Garage_Diamond", "Failed");
    }
    const auto& offer = XGlobal::garage_diamond_video_config;
    if (!offer || LocalDB::rewardAdsFreeCoinCount >= offer->count) return;
    // Position and amount are copied at the press, because the button may be gone when the video
    // ends.
    XGlobal::showRewardAd([self = Ref<GarageScene>(this), from = pressed->position(), diamonds = offer->diamonds] {
        MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData(fly_type::Gem, from, 3, {}));
        LocalDB::updateDiamond(static_cast<float>(diamonds), false);
        XGlobal::TrackEvent_Pim("AD_Video", "Garage_Diamond", "Success");
        // The wait is started before checkRewardAdsFreeCoinState runs, since that method works out
        // the countdown afresh from the remaining wait.
        LocalDB::startRewardAdsFreeCoinTime();
        if (self) {
            self->rewardAdsFreeCoinCountingDown = true;
            self->checkRewardAdsFreeCoinState();
        }
        MsgFacade::sendMsg(MsgType::UpdateNums);
    });
}

void GarageScene::checkRewardAdsFreeCoinState() {
    const auto& offer = XGlobal::garage_diamond_video_config;
    if (!offer) return;
    // max keeps the number shown from going below 0 when more videos were used than the offer now
    // allows: 3 allowed and 5 used gives 0.
    const int left = std::max(0, offer->count - LocalDB::rewardAdsFreeCoinCount);
    rewardAdsFreeCoinCountingDown = left > 0 && ShopOffers::videoDiamondWait() > 0;
    if (freeCoinBtn) {
        freeCoinBtn->setActive(false);
        parts::show(freeCoinBtn, "FreeDiamond", true);
        parts::write(freeCoinBtn, "New/FreeCoinCount", std::to_string(left));
        if (auto* button = freeCoinBtn->get<Button>()) button->interactable = left > 0 && !rewardAdsFreeCoinCountingDown;
    }
    if (rewardAdsFreeCoinTimeTxt) rewardAdsFreeCoinTimeTxt->object()->setActive(rewardAdsFreeCoinCountingDown);
}

// --- the free view

void GarageScene::onFreeView() {
    if (garageInteractable && isShow && !isOccupied) setOtherState(GarageState::FreePerspective, {});
}

// The old state is undone before the new one is entered, so the controls are back before they may
// be hidden again. Input rests for 0.75 seconds meanwhile. Asking for the state already held does
// nothing, not even lock.
void GarageScene::setOtherState(GarageState state, const MsgBody& data) {
    if (state == curGarageState) return;
    if (UIManager* windows = UIManager::Instance()) windows->DisableUIInteractable(0.75f);
    DisableGarageInteractable(0.75f);
    if (curGarageState == GarageState::FreePerspective) {
        if (view()) view()->SetCarFreePerspectiveState(false, false);
        SetAllUIState(true);
    }
    curGarageState = state;
    if (state == GarageState::FreePerspective) {
        SetAllUIState(false);
        // false in data enters the free view at once; true or no value enters it after 0.1
        // seconds. The timer looks CarView up again, as it may have gone by then.
        if (!data.valueOr(true)) {
            if (view()) view()->SetCarFreePerspectiveState(true, false);
        } else
            tween::timer(this, 0.1f, [] {
                if (view()) view()->SetCarFreePerspectiveState(true, true);
            });
    } else if (view())
        view()->SetCamera(CarView::CameraSetType::Normal, 0.5f);
    if (TopBar::instance) TopBar::instance->UpdateTopBarBackBtnState(state == GarageState::FreePerspective);
}

void GarageScene::SetAllUIState(bool state) {
    if (TopBar* bar = TopBar::instance) {
        bar->SetTopBarActive(state);
        // The star state is only ever switched off here; showing the bar again does not bring it
        // back.
        if (!state) bar->SetTopBarStarState(false);
    }
    parts::show(operateCarTrans, state);
    MsgFacade::sendMsg(MsgType::SetCarArgumentState,
                       state ? CarView::CarArgumentState::Normal : CarView::CarArgumentState::FadeOut);
    MsgFacade::sendMsg(MsgType::SetCarRangeUIActive, state);
}

void GarageScene::DisableGarageInteractable(float seconds) {
    garageInteractable = false;
    tween::timer(this, seconds, [this] { garageInteractable = true; });
}

// A touch of the car itself opens the free view.
void GarageScene::checkEnterRotateState() {
    if (!garageInteractable || !isShow || isOccupied || curGarageState != GarageState::Normal) return;
    Vec2 at;
    // One finger counts only in the moment it comes down, so holding it does not trigger again.
    // Two fingers do nothing. The mouse is asked only without touches, because a touch can also be
    // reported as a mouse press.
    const auto& touches = Input::touches();
    if (touches.size() == 1 && touches.front().phase == Touch::Phase::Began)
        at = touches.front().position;
    else if (touches.empty() && Input::mousePressed())
        at = Input::pointerPosition();
    else
        return;
    const EventSystem* events = EventSystem::current();
    // Whatever part of the interface lies under the pointer has precedence: a press on a button
    // must not open the free view as well.
    if (!events || !events->hits(at).empty() || !Maincamera) return;
    const Ray ray = Maincamera->screenToRay(at);
    // Only layers in showCarLayer can be hit, up to 100 units away, so the rest of the room is
    // ignored.
    if (Physics::rayCast(ray.origin, ray.direction, 100, showCarLayer.bits)) setOtherState(GarageState::FreePerspective, {});
}

// --- every frame

void GarageScene::frame() {
    // Runs on the 31st frame and then starts again, about twice a second at 60 frames per second.
    if (++skipFlag > 30) {
        skipFlag = 0;
        updateVideoMainChestState();
    }
    if (rewardAdsFreeCoinCountingDown) {
        const int left = ShopOffers::videoDiamondWait();
        parts::write(rewardAdsFreeCoinTimeTxt, Tools::convertToHourTimeBySeconds(left));
        // At the end of the wait the check runs once more, which frees the button and hides the
        // time.
        if (left == 0) {
            rewardAdsFreeCoinCountingDown = false;
            checkRewardAdsFreeCoinState();
        }
    }
    checkEnterRotateState();
}

void GarageScene::updateVideoMainChestState() {
    if (!XGlobal::ConfigInited || !XGlobal::video_main_chest_config || !videoMainChestBtn) return;
    const bool enabled = XGlobal::video_main_chest_config->enable && XGlobal::hasRewardVideos();
    videoMainChestBtn->object()->setActive(enabled);
    if (!enabled) return;
    // An index of 998 shows the label; 999 or more shows the mask and the time until the reset
    // instead.
    videoMainChest_coolDownOver = XGlobal::CurVideoMainChestIdx < 999;
    parts::show(videoMainChestMask, !videoMainChest_coolDownOver);
    parts::show(videoMainChestBtn->object(), "Label", videoMainChest_coolDownOver);
    if (!videoMainChestResetTimeTxt) return;
    videoMainChestResetTimeTxt->object()->setActive(!videoMainChest_coolDownOver);
    videoMainChestResetTimeTxt->text =
        Tools::convertSecondToHMSTime(static_cast<std::int64_t>(XGlobal::leftResetVideoMainChestTime));
}

// In minutes: a clock that ticks would have the calm garage drawn anew each second.
static std::string waitText(int seconds) {
    if (seconds <= 0) return Localization::translate("Garage_AllTaken");
    if (seconds <= 60) return Tools::convertToMinuteTime_NoH(seconds);
    // Minutes are rounded up, so the text does not promise less than the real wait: 61 seconds
    // give 2, 120 also give 2, and 121 give 3.
    return text::replace(Localization::translate("Garage_Minutes"), "{tmp}", std::to_string((seconds + 59) / 60));
}

void GarageScene::showTimePlayed() {
    const bool waits = LocalDB::hasOnlineReward;
    // Rounded up as well: 0.4 seconds left count as 1, so the mask and the text for an empty list
    // do not appear before the time has really run out.
    const int left = static_cast<int>(std::ceil(XGlobal::getNextOnlineRewardTime()));
    parts::show(onlineRewardBtn, "New", waits);
    parts::show(onlineRewardBtn, "Label", waits);
    parts::show(onlineRewardBtn, "Time", !waits);
    // The mask means that nothing waits and nothing more is coming; while a reward waits it stays
    // off even at 0.
    parts::show(onlineRewardBtn, "Mask", !waits && left == 0);
    parts::write(onlineRewardBtn, "Time", waitText(left));
}

// --- the season

// The bar towards the season's next reward.
void GarageScene::InitBattlepassBtnUI() {
    if (!battlepassBar || !XGameConfigs::season()) return;
    // step is the full score of the current level, and taking off what is still needed gives what
    // has been gained. With a step of 100 and 30 still needed, got is 70 and the bar stands at
    // 0.7. A step of 0 gives an empty bar instead of a division by zero.
    const int score = XGlobal::seasonScore(), step = XGlobal::getNextEventLevelNeedAllScore(score, true),
              got = step - XGlobal::getNextEventLevelNeedScore(score, true);
    battlepassBar->setValueNoTween(step > 0 ? static_cast<float>(got) / static_cast<float>(step) : 0);
    parts::write(battlepassBar->object(), "PointNum", text::padded(got, 2) + "/" + text::padded(step, 2));
}

void GarageScene::RefreshBattlepassBtnState() {
    if (!battlePassBtn) return;
    // A reward is not announced while the battle pass lesson is outstanding, as openBattlePass
    // would answer with a notice then.
    const bool waits = XGlobal::hasCanReceiveBattlePassReward && !LocalDB::battlePassGuideState;
    parts::show(battlePassBtn, "CanReceive", waits);
    parts::show(battlePassBtn, "CanReceiveBtn", waits);
    if (waits && LocalDB::isBattlePassBtnFirstShow()) {
        // Stored as used up, so the animation for the first waiting reward is not started again at
        // later refreshes.
        LocalDB::updateBattlePassBtnFirstState(false);
        if (auto* animator = battlePassBtn->get<Animator>()) animator->setBool("state", true);
    }
    battlePassBtn->setActive(!LocalDB::eventGuideState && !LocalDB::battlePassGuideState && XGlobal::hasEventBattlePass());
    parts::show(battlePassBtn, "FX_BattlePass", true);
}

// --- the back button of the top bar

void GarageBackBtnAnimatorHelper::describe(Describe& d) {
    d.field("backBtnAnimator", &GarageBackBtnAnimatorHelper::backBtnAnimator);
}
void GarageBackBtnAnimatorHelper::SetState(bool state) {
    // Kept even while the object is inactive, when the animator is not told. onEnabled then passes
    // on the last value, so of several calls made while hidden only the latest counts.
    btnState = state;
    if (object()->isActive() && backBtnAnimator) backBtnAnimator->setBool("in", state);
}
void GarageBackBtnAnimatorHelper::onEnabled() {
    if (backBtnAnimator) backBtnAnimator->setBool("in", btnState);
}
