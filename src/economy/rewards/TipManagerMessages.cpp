// The hub's messages.

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Amount.h"
#include "core/services/VornSdk.h"
#include "economy/rewards/TipManager.h"
#include "economy/shop/ShopDlg.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "ui/ButtonEx.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

using PriceType = XGameConfigs::PriceType;
using parts::write;

// Spare: nothing in the game calls these.

namespace {

// Both ways out of the new car tip end here: the OK button and a watched video for double
// experience. The message goes out only while curUIForceGuideIdx is below zero; at zero or above
// the call does nothing.
void checkLicense() {
    if (LocalDB::curUIForceGuideIdx < 0) MsgFacade::sendMsg(MsgType::CheckDrivingLicenseLevelUpAnima);
}

} // namespace

// --- those that only open and close

void TipManager::setRatePushTip(bool show) { setPanel(ratePushTip, show); }
void TipManager::submitSuggestion() { setPanel(suggestion, false); }
void TipManager::setCDKeyErrorTip(bool show) { setPanel(cdkeyErrorTip, show); }
void TipManager::onCloseCDKeyTip() { setCDKeyErrorTip(false); }
void TipManager::setEventClosedTip(bool show) { setPanel(eventClosedTip, show); }
void TipManager::onCloseEventTip() { setEventClosedTip(false); }
void TipManager::setEventServerCrashedTip(bool show) { setPanel(eventServerCrashedTip, show, true); }
void TipManager::onCloseEventServerCrashedTip() { setEventServerCrashedTip(false); }
void TipManager::setFBFollow(bool show) { setPanel(fBFollowTip, show); }
void TipManager::onFBFollowExitClick() { setFBFollow(false); }
// The tip opens nothing by itself: it closes and leaves the rest to whatever handles
// FBFollowClick.
void TipManager::onFollowBtnClick() {
    setFBFollow(false);
    MsgFacade::sendMsg(MsgType::FBFollowClick);
}
void TipManager::setLicenseTipState(bool show) { setPanel(licenseTip, show); }
// Handlers that take the pressed object tell the buttons apart by object name and ignore a name
// they don't know. The names differ between panels ("CloseBtn" here, "BtnClose" in the network
// tip), so renaming a button in a scene silently disables it.
void TipManager::onLicenseTipClick(SceneObject* btn) {
    if (btn->name == "CloseBtn") setLicenseTipState(false);
}
void TipManager::setNetWorkErrorTip(bool show) { setPanel(netWorkErrorTip, show); }
void TipManager::onNetWorkErrorClick(SceneObject* btn) {
    if (btn->name == "BtnClose") setNetWorkErrorTip(false);
}
void TipManager::setDownloadingCancelTip(bool show) { setPanel(downloadingCancelTip, show); }
void TipManager::setSeasonLimitedTipState(bool state) { setPanel(seasonLimitedTip, state); }
void TipManager::onSeasonLimitedTipClick(SceneObject* btn) {
    if (btn->name == "BtnClose") setSeasonLimitedTipState(false);
}
void TipManager::setNotEnoughKeysTipState(bool state) { setPanel(notEnoughKeys, state); }
void TipManager::onNotEnoughKeysTipBtnClick(SceneObject* btn) {
    if (btn->name == "Confirm") setNotEnoughKeysTipState(false);
}
void TipManager::setQuitTipState(bool state) { setPanel(quitGameTip, state); }
// "NoBtn" closes the tip, while "YesBtn" goes straight to ForceQuit without closing it first.
void TipManager::onQuitTipBtnsClick(SceneObject* btn) {
    if (btn->name == "NoBtn") setQuitTipState(false);
    if (btn->name == "YesBtn") VornSdk::ForceQuit();
}

void TipManager::setNetErrorTip(bool show) {
    setPanel(netErrorTip, show, true);
    // The closing call made by the timer below comes through here too, and this return keeps it
    // from starting another timer.
    if (!show || !netErrorTip) return;
    // The tip closes itself after a delay of 1. The lambda holds a Ref and tests it, because the
    // manager may be destroyed before the delay is over.
    DelayInvoke::DelayDo(
        [self = Ref<TipManager>(this)] {
            if (self) self->setNetErrorTip(false);
        },
        1, true);
}

void TipManager::setNoCarTipState(bool state, const std::string& carName) {
    setPanel(nocarTip, state);
    // The name is written only on opening and only if there is one; with an empty name the panel
    // keeps the text it had.
    if (state && nocarTip && !carName.empty()) write(nocarTip, "Bg/Content2", carName);
}
void TipManager::onNocarTipClick(SceneObject* btn) {
    if (btn->name == "CloseBtn") setNoCarTipState(false, "");
}

void TipManager::setNeedUpdateGameTipState(bool state, UpdateGameType type) {
    setPanel(needUpdateGameTip, state, true);
    if (!needUpdateGameTip) return;
    // Exactly one of the two texts shows for BattlePass or APK. UpdateGameType::None, which the
    // buttons pass on closing, hides both.
    parts::show(needUpdateGameTip, "Bg/TextSeason", type == UpdateGameType::BattlePass);
    parts::show(needUpdateGameTip, "Bg/TextNormal", type == UpdateGameType::APK);
}
void TipManager::onNeedUpdateGameCommonClick(SceneObject* btn) {
    const bool update = btn->name == "BtnUpdate";
    // Three buttons close the tip, and the update button goes on to open this app's own page,
    // found by its configured package name. Any other name leaves the tip as it is.
    if (update || btn->name == "CloseBtn" || btn->name == "BtnLater") setNeedUpdateGameTipState(false, UpdateGameType::None);
    if (update) VornSdk::GetApp(VornSdk::GetConfig(VornSdk::CONFIG_KEY_PACKAGE_NAME));
}

// --- a new car and its experience

void TipManager::setGetCarTip(bool show, int carIdx, const std::string& carName) {
    setPanel(getCarTip, show, true);
    // Closing and opening send a matching pair of messages, so the free coin button hidden on
    // opening comes back only if the tip is closed through this method.
    if (!show) return MsgFacade::sendMsg(MsgType::ShowFullAdFreeCoinBtn);
    MsgFacade::sendMsg(MsgType::HideFullAdFreeCoinBtn);
    // Kept after the call, because onGetDoubleExpBtnClick works out the car from it. A tip opened
    // with an index and no name therefore has a double experience button that does nothing.
    curGetCarName = carName;
    // A name takes precedence over the index: carIdx counts only when carName is empty.
    if (!carName.empty()) carIdx = XGlobal::getCarIdxByName(carName, 0);
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    if (!getCarTip || !car) return;
    if (auto* level = getCarTip->get<Image>("carkey/levels")) level->sprite = XGlobal::getCarRangeIcon(car->carRangeId);
    if (auto* xp = getCarTip->get<Text>("carkey/XP"))
        xp->setParameter("VALUE", amount(XGlobal::getCarExp(car->carRangeId, carIdx)));
    write(getCarTip, "Title/Text", XGameConfigs::carShowName(carIdx));
}

void TipManager::onGetCarTipOk() {
    // The index and the name are placeholders: a closing call returns before it reads either.
    setGetCarTip(false, -1, "");
    checkLicense();
}

void TipManager::onGetDoubleExpBtnClick() {
    if (curGetCarName.empty()) return;
    if (!VornSdk::HasRewardAd()) return XGlobal::TrackEvent_Pim("AD_Video", "CarUnlockXP", "Failed");
    // The car is looked up now and captured as an index, since another car tip may replace
    // curGetCarName while the video plays.
    XGlobal::showRewardAd(
        [self = Ref<TipManager>(this), car = XGlobal::getCarIdxByName(curGetCarName, 0)] {
            // The car's experience is stored once more as extra, which makes the reward double.
            // This and the recount below don't depend on the manager, so the player gets the
            // experience even if the hub has gone by then; only closing the tip needs self.
            LocalDB::UpdateExtraExp(
                XGlobal::getCarExp(XGameConfigs::instance->cars.at(static_cast<std::size_t>(car)).carRangeId, car));
            XGlobal::calculateAllGotExp(false, false);
            if (self) self->setGetCarTip(false, -1, "");
            XGlobal::TrackEvent_Pim("AD_Video", "CarUnlockXP", "Success");
            XGlobal::TrackEvent_Firebase("video_double_XP");
            checkLicense();
        },
        {});
}

void TipManager::setGetExpState(int exp) {
    // At license S no experience tip is shown.
    if (!getExpTip || XGlobal::curDrivingLicense == DrivingLicense::S) return;
    // Drops the timer of an earlier call. Without this, a second gain 1.5 seconds after the first
    // would be hidden after half a second instead of the full 2.
    tween::kill(getExpTip);
    write(getExpTip, "Text", "+" + amount(exp));
    getExpTip->setActive(true);
    // Captures the panel and not the manager, as hiding the panel is all that is left to do.
    tween::timer(getExpTip, 2, [panel = getExpTip] {
        if (panel) panel->setActive(false);
    });
}

// --- rating

void TipManager::onRatePushTipClick(SceneObject* btn) {
    if (!btn) return;
    if (btn->name == "ButtonClose" || btn->name == "LatterBtn") setRatePushTip(false);
    if (btn->name != "SubmitBtn") return;
    // The player counts as rated as soon as the form is submitted, whatever the number of stars
    // and before it is known which way the choice below goes.
    LocalDB::updatePlayerRated(true);
    setRatePushTip(false);
    // Three stars or more lead to the rating call of the SDK; two, one or none lead to the
    // feedback tip instead.
    if (selectedRateStarCount > 2)
        VornSdk::Rate();
    else
        showTip(TipMode::FeedbackTip);
}

// --- too little money

void TipManager::setNoMoneyTip(bool show, PriceType type) {
    setPanel(notEnoughMoneyTip, show);
    if (!show || !notEnoughMoneyTip) return;
    // Each row holds the name of the child to show, the price type it belongs to and the amount
    // its video pays.
    const std::tuple<const char*, PriceType, int> kinds[] = {
        {"DiamondsLow", PriceType::Diamond, XGlobal::nomoney_diamond_video_config},
        {"CoinsLow", PriceType::Gold, XGlobal::nomoney_gold_video_config}};
    for (auto [name, kind, amount] : kinds) {
        SceneObject* part = notEnoughMoneyTip->child(name);
        if (!part) continue;
        // Of the two parts only the one for the missing currency stays visible. A type that is
        // neither Diamond nor Gold hides both.
        part->setActive(kind == type);
        SceneObject* video = part->child("VideoBtn");
        if (kind != type || !video) continue;
        // Two separate questions: the button is visible if reward videos are offered at all, but
        // can be pressed only if one is ready now.
        video->setActive(VornSdk::OffersRewardAds());
        // The loop variable amount hides the formatting function of the same name, hence the
        // leading colons.
        write(video, "Rbg/Bg/Text", "+" + ::amount(amount));
        if (auto* button = video->get<Button>()) button->interactable = VornSdk::HasRewardAd();
        // Comes after interactable is set, so that the look is refreshed from the new state.
        if (auto* look = video->get<ButtonEx>()) look->updateBtnInteractiveState();
    }
}

// The type is irrelevant here, since a closing call returns before it is used.
void TipManager::closeNoMoney() { setNoMoneyTip(false, {}); }

// Does nothing if there is no UIManager. The three callers below differ only in the tab they ask
// for, and each closes the money tip first so that it doesn't stay open along with the shop.
static void openShop(ShopDlg::ShopTabState tab) {
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::Shop, tab);
}
void TipManager::gotoShopGetMoney() {
    closeNoMoney();
    openShop(ShopDlg::ShopTabState::NoDiamond);
}
void TipManager::gotoShopGetGold() {
    closeNoMoney();
    openShop(ShopDlg::ShopTabState::NoGold);
}
void TipManager::gotoShopGetDiamond() {
    closeNoMoney();
    openShop(ShopDlg::ShopTabState::Diamond);
}

void TipManager::getFreeCoins() {
    closeNoMoney();
    XGlobal::watchVideoForMoney(PriceType::Gold);
}
void TipManager::getFreeDiamonds() {
    closeNoMoney();
    XGlobal::watchVideoForMoney(PriceType::Diamond);
}

// --- a recommendation before a race

void TipManager::setUpgradeTipState(bool state) {
    setPanel(upgradeTip, state);
    // recommendTipValue has to be filled before the tip is opened; without it the panel appears
    // with its parts as they were last set.
    if (!state || !upgradeTip || !recommendTipValue) return;
    const RecommendTipValue& value = *recommendTipValue;
    // The flags choose buttons, title and text together. With showGotoBtn set and showContinueBtn
    // not, the player sees BtnGoto, the NoCar title and Content3; with both set, Content2 takes
    // the place of Content3.
    parts::show(upgradeTip, "Bg/BtnGroup/BtnContinue", value.showContinueBtn);
    parts::show(upgradeTip, "Bg/Content1", value.showUpgradeBtn);
    parts::show(upgradeTip, "Bg/BtnGroup/BtnUpgrade", value.showUpgradeBtn);
    parts::show(upgradeTip, "Bg/Content2", value.showGotoBtn && value.showContinueBtn);
    parts::show(upgradeTip, "Bg/Content3", !value.showContinueBtn);
    parts::show(upgradeTip, "Bg/BtnGroup/BtnGoto", value.showGotoBtn);
    parts::show(upgradeTip, "Bg/Title/NoCar", value.showGotoBtn);
    parts::show(upgradeTip, "Bg/Title/RankSeemsLow", !value.showGotoBtn);
    // Content3 is visible only without the continue button, so its text is needed only then. It
    // comes from the current career match, and without one it stays unchanged.
    if (value.showContinueBtn) return;
    if (const XGameConfigs::Match* match = XGlobal::careerMatch())
        parts::write(upgradeTip, "Bg/Content3", XGlobal::getMatchLimitCarInfo(*match));
}

// Runs the action stored for the pressed button, closes the tip and tracks the choice. An unknown
// button name returns before closing or tracking anything.
void TipManager::onUpgradeTipClick(SceneObject* btn) {
    const RecommendTipValue value = recommendTipValue.value_or(RecommendTipValue{}); // an action may open another one
    // Copied for the same reason as the value above: the event is sent after the actions have run,
    // and should carry the label this tip was opened with.
    const std::string label = pim_dottingEvent;
    const char* event = nullptr;
    if (btn->name == "BtnContinue") {
        callIfSet(value.continueAction);
        // Closed here, ahead of StartRace, so the tip is already shut when the race is asked for.
        // The shared closing at the end then has nothing more to do for this button.
        setUpgradeTipState(false);
        MsgFacade::sendMsg(MsgType::StartRace);
        event = "ContinueClick";
    } else if (btn->name == "BtnUpgrade") {
        callIfSet(value.upgradeContinue);
        setUpgradeTipState(false);
        MsgFacade::sendMsg(MsgType::ShowUpgrade);
        if (LocalDB::upgradeGuideState) MsgFacade::sendMsg(MsgType::SetGuideUI, XGlobal::UIGuideType::Upgrade);
        // This branch has closed the tip itself before asking for the upgrade screen, so it tracks
        // its event and skips the shared ending.
        return XGlobal::TrackEvent_Pim("RecommendTip", label, "UpgradeClick");
    } else if (btn->name == "BtnGoto") {
        callIfSet(value.gotoAction);
        event = "BuyCarClick";
    } else if (btn->name == "CloseBtn") {
        callIfSet(value.closeAction);
        event = "Close";
    } else
        return;
    setUpgradeTipState(false);
    XGlobal::TrackEvent_Pim("RecommendTip", label, event);
}
