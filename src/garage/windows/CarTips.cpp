/*
 * Fills four small windows about a car from the tables and the player's saved state, and acts on
 * their buttons by the pressed object's name. The repair window looks up the current car again at
 * each show and click. New cars arrive through tellOf: the first opens the tip and later ones wait
 * in a queue. Both the collect button and CanBack take the next waiting car first, and the tip may
 * close only when none is left.
 */
#include "garage/windows/CarTips.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/Repairs.h"
#include "race/GameUI.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(TipMaintainDlg);
REGISTER_COMPONENT(GetCarTip);
REGISTER_COMPONENT(LicenseTip);
REGISTER_COMPONENT(LimitFreeCarDlg);

// --- a worn car

void TipMaintainDlg::describe(Describe& d) {
    using T = TipMaintainDlg;
    BasePopupUI::describe(d);
    d.field("maintainProgress", &T::maintainProgress)
        .field("goldNumTxt", &T::goldNumTxt)
        .field("maintainTimeTxt", &T::maintainTimeTxt)
        .field("normalRepairBtn", &T::normalRepairBtn)
        .field("subscriptionRepairBtn", &T::subscriptionRepairBtn)
        .handler("commonClick", &T::commonClick);
}
void TipMaintainDlg::created() {
    if (maintainProgress) maintainProgress->setMaxValue(100);
}

void TipMaintainDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    isRepairing = false; // closed in the middle of it
    const int car = LocalDB::curCarIdx;
    // The bar shows what is left, not the wear: a wear of 30 puts it at 70.
    if (maintainProgress) maintainProgress->setValueNoTween(100 - repairs::wear(car));
    parts::write(goldNumTxt, amount(repairs::gold(car)));
    parts::write(maintainTimeTxt, repairs::clockText(repairs::duration(car)));
    parts::show(subscriptionRepairBtn, true);
    parts::show(normalRepairBtn, false);
}

void TipMaintainDlg::commonClick(SceneObject* pressed) {
    const int car = LocalDB::curCarIdx;
    if (pressed->name == "BtnNot")
        onBack();
    else if (pressed->name == "Btn-Subs_Repair" && !isRepairing) {
        // The repair is done and announced before the bar starts to move, so closing the window
        // during the filling loses nothing.
        repairs::finish(car);
        MsgFacade::sendMsg(MsgType::RefreshCarMaintainState);
        run(fillUp());
    } else if (pressed->name == "Btn-Repair") {
        // When the gold does not suffice the window stays open; the shop opens on top only while
        // no GameUI exists.
        if (repairs::payGold(car))
            onBack();
        else if (!GameUI::instance)
            UIManager::Instance()->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoGold);
    }
}

Task TipMaintainDlg::fillUp() {
    isRepairing = true;
    // From 70 the bar takes six steps, 70 to 95, in about 0.12 seconds, and the line after the
    // loop sets the full 100. Without a bar the value starts at 100, so the body, which uses the
    // pointer unchecked, is skipped.
    for (float value = maintainProgress ? maintainProgress->Value() : 100; value < 100; value += 5) {
        maintainProgress->setValueNoTween(value);
        co_await realSeconds(0.02f);
    }
    if (maintainProgress) maintainProgress->setValueNoTween(100);
    isRepairing = false;
    onBack();
}

// --- a new car

void GetCarTip::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("carRangeImg", &GetCarTip::carRangeImg)
        .field("carImg", &GetCarTip::carImg)
        .field("expAddTxt", &GetCarTip::expAddTxt)
        .field("carNameTxt", &GetCarTip::carNameTxt)
        .handler("OnClcik", &GetCarTip::OnClcik);
}

// If the window can't be found the name is dropped and no tip appears.
void GetCarTip::tellOf(const std::string& carName) {
    UIManager* windows = UIManager::Instance();
    auto* tip = windows ? dynamic_cast<GetCarTip*>(windows->GetUI(std::string(nameOf(UITip::GetCarTip)))) : nullptr;
    if (!tip) return;
    if (tip->isShow)
        tip->next_.push_back(carName);
    else
        windows->ShowUI(UITip::GetCarTip, carName);
}

// Asking has an effect: true means that the tip has already moved on to the next car and must stay
// open.
bool GetCarTip::showNext() {
    if (next_.empty()) return false;
    UpdateUI(next_.front());
    next_.pop_front();
    return true;
}

void GetCarTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    // Opened without a name, the tip shows the car it showed last.
    UpdateUI(data.valueOr(curCar));
    parts::show(object(), "Frame/BtnDouble", RewardVideos::hasRewardVideos());
}

// Gives both the number on the tip and the amount paid for the video, so the two agree.
static int experienceOf(const std::string& carName) {
    const int car = CarCatalogue::getCarIdxByName(carName, 0);
    return GarageState::getCarExp(catalogue::nearestCar(car)->carRangeId, car);
}

void GetCarTip::UpdateUI(const std::string& carName) {
    curCar = carName;
    const int car = CarCatalogue::getCarIdxByName(carName, 0);
    if (!catalogue::carAt(car)) return;
    if (carRangeImg) carRangeImg->sprite = UiState::getCarRangeIcon(catalogue::carAt(car)->carRangeId);
    if (carImg) carImg->sprite = UiState::getCarImg(car);
    if (expAddTxt) expAddTxt->setParameter("VALUE", amount(experienceOf(carName)));
    parts::write(carNameTxt, XGameConfigs::carShowName(car));
}

void GetCarTip::OnClcik(SceneObject* pressed) {
    if (pressed->name == "BtnGet") GetCarOver();
    if (pressed->name == "BtnDouble") GetDoubleExp();
}
void GetCarTip::GetCarOver() {
    UIManager* windows = UIManager::Instance();
    if (!showNext() && windows) windows->HideUI(UITip::GetCarTip);
}

void GetCarTip::GetDoubleExp() {
    // Without a video the failure is only tracked, and the tip stays open for "BtnGet".
    if (!VornSdk::HasRewardAd()) return AnalyticsState::TrackEvent_Pim("AD_Video", "CarUnlockXP", "Failed");
    // The name is copied at the press, because curCar can change before the video ends. The reward
    // is paid whether or not the tip still exists; only moving on to the next car needs it.
    RewardVideos::showRewardAd([self = Ref<GetCarTip>(this), name = curCar] {
        LocalDB::UpdateExtraExp(experienceOf(name));
        GarageState::calculateAllGotExp(false, false);
        AnalyticsState::TrackEvent_Pim("AD_Video", "CarUnlockXP", "Success");
        AnalyticsState::TrackEvent_Firebase("video_double_XP");
        if (self) self->GetCarOver();
    });
}

// --- the licence

void LicenseTip::describe(Describe& d) {
    BaseTip::describe(d);
    d.handler("OnClick", &LicenseTip::OnClick);
}
void LicenseTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "CloseBtn") onBack();
}

// Spare: nothing in the game calls these.

void LimitFreeCarDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("limitCarNamePanel", &LimitFreeCarDlg::limitCarNamePanel)
        .field("limitCarPicPanel", &LimitFreeCarDlg::limitCarPicPanel)
        .handler("onClose", &LimitFreeCarDlg::onClose);
}

void LimitFreeCarDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    updateLimitCarState();
}

void LimitFreeCarDlg::updateLimitCarState() {
    // The saved index counts from 0 and the children from 1, so index 0 shows "Group1" in both
    // panels and switches their other children off.
    const std::string group = "Group" + std::to_string(LocalDB::getLimitFreeCarGroupIdx() + 1);
    for (SceneObject* panel : {limitCarNamePanel.get(), limitCarPicPanel.get()})
        if (panel)
            for (SceneObject* child : panel->children()) child->setActive(child->name == group);
}
