/*
 * Acts as the hub for message and reward panels that other code opens through static calls.
 * started publishes the component as instance; showTip unpacks the loosely typed message bodies
 * and passes them to the setter for the mode, while hideTip and onBack close panels again. What is
 * open is not stored but read from the panels themselves, and setMaskBgShown derives the dark
 * background from that, so it has to run after each change. Calls that come before started has run
 * are dropped.
 */
#include "economy/rewards/TipManager.h"

#include <algorithm>
#include <stdexcept>

#include "core/Action.h"
#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/ui/Ui.h"
#include "ui/BaseUI.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(TipManager);

void TipManager::describe(Describe& d) {
    using T = TipManager;
    // maskBg and emptyMaskBtn are not listed, because started looks them up as children by name.
    d.field("getCarTip", &T::getCarTip)
        .field("ratePushTip", &T::ratePushTip)
        .field("suggestion", &T::suggestion)
        .field("notEnoughMoneyTip", &T::notEnoughMoneyTip)
        .field("netErrorTip", &T::netErrorTip)
        .field("netWorkErrorTip", &T::netWorkErrorTip)
        .field("cdkeyErrorTip", &T::cdkeyErrorTip)
        .field("eventClosedTip", &T::eventClosedTip)
        .field("fBFollowTip", &T::fBFollowTip)
        .field("licenseTip", &T::licenseTip)
        .field("upgradeTip", &T::upgradeTip)
        .field("getExpTip", &T::getExpTip)
        .field("nocarTip", &T::nocarTip)
        .field("eventServerCrashedTip", &T::eventServerCrashedTip)
        .field("quitGameTip", &T::quitGameTip)
        .field("needUpdateGameTip", &T::needUpdateGameTip)
        .field("seasonLimitedTip", &T::seasonLimitedTip)
        .field("downloadingCancelTip", &T::downloadingCancelTip)
        .field("notEnoughKeys", &T::notEnoughKeys)
        .field("claimRewardTip", &T::claimRewardTip)
        .field("freeDoubleRewardBtn", &T::freeDoubleRewardBtn)
        .field("rewardItem", &T::rewardItem)
        .field("getGoodTip", &T::getGoodTip)
        .field("getChestTip", &T::getChestTip)
        .field("videoGiftTip", &T::videoGiftTip)
        .field("snowStoreTip", &T::snowStoreTip)
        .field("downloadCarABDlg", &T::downloadCarABDlg)
        .field("feedbackTipDlg", &T::feedbackTipDlg)
        .handler("onGetCarTipOk", &T::onGetCarTipOk)
        .handler("onGetDoubleExpBtnClick", &T::onGetDoubleExpBtnClick)
        .handler("onRatePushTipClick", &T::onRatePushTipClick)
        .handler("submitSuggestion", &T::submitSuggestion)
        .handler("closeNoMoney", &T::closeNoMoney)
        .handler("gotoShopGetMoney", &T::gotoShopGetMoney)
        .handler("gotoShopGetGold", &T::gotoShopGetGold)
        .handler("gotoShopGetDiamond", &T::gotoShopGetDiamond)
        .handler("getFreeCoins", &T::getFreeCoins)
        .handler("getFreeDiamonds", &T::getFreeDiamonds)
        .handler("onNetWorkErrorClick", &T::onNetWorkErrorClick)
        .handler("onCloseCDKeyTip", &T::onCloseCDKeyTip)
        .handler("onCloseEventTip", &T::onCloseEventTip)
        .handler("onCloseEventServerCrashedTip", &T::onCloseEventServerCrashedTip)
        .handler("onFollowBtnClick", &T::onFollowBtnClick)
        .handler("onFBFollowExitClick", &T::onFBFollowExitClick)
        .handler("onLicenseTipClick", &T::onLicenseTipClick)
        .handler("onUpgradeTipClick", &T::onUpgradeTipClick)
        .handler("onNocarTipClick", &T::onNocarTipClick)
        .handler("onDownloadingCancelTipWait", &T::onDownloadingCancelTipWait)
        .handler("onDownloadingCancelTipContinue", &T::onDownloadingCancelTipContinue)
        .handler("onQuitTipBtnsClick", &T::onQuitTipBtnsClick)
        .handler("onNeedUpdateGameCommonClick", &T::onNeedUpdateGameCommonClick)
        .handler("onSeasonLimitedTipClick", &T::onSeasonLimitedTipClick)
        .handler("onNotEnoughKeysTipBtnClick", &T::onNotEnoughKeysTipBtnClick)
        .handler("onClaimReward", &T::onClaimReward)
        .handler("onClaimFreeDoubleReward", &T::onClaimFreeDoubleReward)
        .handler("onGetRewardTipCommonClick", &T::onGetRewardTipCommonClick)
        .handler("onGetChestClick", &T::onGetChestClick)
        .handler("onVideoGiftButtonClick", &T::onVideoGiftButtonClick)
        .handler("onCloseVideoGift", &T::onCloseVideoGift)
        .handler("onSnowStorePageClick", &T::onSnowStorePageClick)
        .handler("onSnowStoreCloseButtonClick", &T::onSnowStoreCloseButtonClick);
}

void TipManager::started() {
    // From here on showTip and hideTip have an effect. The masks are switched off below, so the
    // background starts out bright even if the scene was saved with them on.
    instance = this;
    maskBg = object()->child("MaskBg");
    emptyMaskBtn = object()->child("MaskBtn");
    if (maskBg) maskBg->setActive(false);
    if (emptyMaskBtn) emptyMaskBtn->setActive(false);
}

void TipManager::frame() {
    // Three calls are skipped and the fourth does the work, so at 60 frames a second the
    // count-down is looked at 15 times.
    if (++skipFlag <= 3) return;
    skipFlag = 0;
    updateVideoGiftCountDown();
}

// --- opening and closing

void TipManager::showTip(TipMode type, const MsgBody& obj, const MsgBody& obj2, const Action& action, const Action& action1,
                         const Action&) {
    TipManager* hub = instance;
    // This comes before the switch, so even a Normal notice, which needs no panel of the hub, is
    // dropped without one.
    if (!hub) return;
    // Null unless the body holds a string; NoCar below shows nothing in that case.
    const std::string* text = obj.as<std::string>();
    using enum TipMode;
    switch (type) {
    case None:
    case EventEnd:
        return;
    case Normal:
        return NoticeManager::SetNotice(UINoticeType::Normal, obj);
    case GetCar:
        // A missing or wrongly typed body gives way to a default instead of failing: car -1 and an
        // empty name here, Gold for NoMoney, 0 for GetExp.
        return hub->setGetCarTip(true, obj.valueOr(-1), obj2.valueOr(std::string()));
    case RatePush:
        return hub->setRatePushTip(true);
    case NoMoney:
        return hub->setNoMoneyTip(true, obj.valueOr(XGameConfigs::PriceType::Gold));
    case NetError:
        return hub->setNetErrorTip(true);
    case ClaimReward:
        // The goods go on as a pointer, which is null if the body holds another type. action
        // arrives as freeDoublAction and action1 as getNormalRewardCallback; both have the same
        // type, so the compiler won't notice if they are swapped.
        return hub->setClaimRewardTip(true, obj.as<std::vector<Goods::GoodsData>>(), obj2.valueOr(false), action, action1);
    case CDKeyError:
        return hub->setCDKeyErrorTip(true);
    case EventClosed:
        return hub->setEventClosedTip(true);
    case EventServerCrashed:
        return hub->setEventServerCrashedTip(true);
    case VideoGift:
        return hub->setVideoGiftTip(true);
    case SnowStore:
        return hub->setSnowStoreTip(true);
    case FBFollow:
        return hub->setFBFollow(true);
    case LicenseTip:
        return hub->setLicenseTipState(true);
    case RecommendTip: {
        auto* value = obj.as<RecommendTipValue>();
        // Stored for the button handlers before the panel opens. A body of the wrong type clears
        // it, so the actions of an earlier recommendation don't linger, and nothing is shown.
        hub->recommendTipValue = value ? std::optional(*value) : std::nullopt;
        if (!value) return;
        // With a goto button the report is labelled "BuyCar" if the player may also continue, and
        // "BuyCarOnly" if not. This must be set before the event below is sent.
        if (value->showGotoBtn) hub->pim_dottingEvent = value->showContinueBtn ? "BuyCar" : "BuyCarOnly";
        AnalyticsState::TrackEvent_Pim("RecommendTip", hub->pim_dottingEvent, "Show");
        return hub->setUpgradeTipState(true);
    }
    case GetExp:
        return hub->setGetExpState(obj.valueOr(0));
    case NoCar:
        if (text) hub->setNoCarTipState(true, *text);
        return;
    case DownloadCarAB:
        return hub->setDownloadCarABTip(true, {});
    case DownloadCancelTip:
        return hub->setDownloadingCancelTip(true);
    case QuitGame:
        return hub->setQuitTipState(true);
    case NeedUpdateGame:
        return hub->setNeedUpdateGameTipState(true, obj.valueOr(UpdateGameType::None));
    case FeedbackTip:
        return hub->setFeedbackTip(true);
    case GetGoods: {
        auto* goods = obj.as<std::vector<Goods::NewGoodsData>>();
        auto* actions = obj2.as<std::vector<Action>>();
        try {
            // Thrown to share the handler below: wrong bodies and standard exceptions from
            // setGetGoodTipState both end as a log entry and don't reach the caller.
            if (!goods || !actions) throw std::invalid_argument("it takes a list of goods and a list of actions");
            hub->setGetGoodTipState(true, *goods, *actions);
        } catch (const std::exception& failure) {
            Log::error(std::string("GetGoods Error") + failure.what());
        }
        return;
    }
    case NetWorkError:
        return hub->setNetWorkErrorTip(true);
    case GetChest:
        // Without a chest type nothing opens. obj2 is passed on unopened, since the source can be
        // of more than one type.
        if (auto* chest = obj.as<XGameConfigs::ChestType>()) hub->setGetChestTipState(true, *chest, obj2);
        return;
    case SeasonLimitedTip:
        return hub->setSeasonLimitedTipState(true);
    case NotEnoughKeys:
        return hub->setNotEnoughKeysTipState(true);
    }
}

void TipManager::hideTip(TipMode tipType, const MsgBody& data1, const MsgBody&, const Action&) {
    if (!instance) return;
    // Only these three modes can be closed from outside this way; others are ignored. data1
    // matters for DownloadCarAB alone, where true closes it without asking the dialog.
    if (tipType == TipMode::DownloadCarAB) instance->setDownloadCarABTip(false, data1);
    if (tipType == TipMode::DownloadCancelTip) instance->setDownloadingCancelTip(false);
    if (tipType == TipMode::FeedbackTip) instance->setFeedbackTip(false);
}

// More than a query: it also sets the background to match what is open.
bool TipManager::isActive() { return instance && instance->setMaskBgShown(); }

// A panel that the scene lacks counts as closed, so callers needn't test for it.
bool TipManager::isOpen(const Panel& panel) { return panel && panel->activeSelf(); }

void TipManager::setPanel(const Panel& panel, bool state, bool announce) {
    if (panel) {
        // Only a real change is announced. The comparison has to come before setActive, after
        // which both states would be equal and no message would go out.
        if (announce && panel->activeSelf() != state) MsgFacade::sendMsg(MsgType::UpdateTipsState, state);
        panel->setActive(state);
    }
    // Runs even for a missing panel, which keeps the background right in any case.
    setMaskBgShown();
}

bool TipManager::findTipShown() const {
    // A new panel has to be added here, or the background stays bright while it is open and onBack
    // doesn't notice it. Pointers are listed so that the Refs aren't copied.
    for (const Panel* panel : {&getCarTip,
                               &ratePushTip,
                               &suggestion,
                               &notEnoughMoneyTip,
                               &cdkeyErrorTip,
                               &eventClosedTip,
                               &eventServerCrashedTip,
                               &videoGiftTip,
                               &snowStoreTip,
                               &fBFollowTip,
                               &licenseTip,
                               &quitGameTip,
                               &upgradeTip,
                               &nocarTip,
                               &needUpdateGameTip,
                               &downloadingCancelTip,
                               &getGoodTip,
                               &getChestTip,
                               &netWorkErrorTip,
                               &seasonLimitedTip,
                               &notEnoughKeys})
        if (isOpen(*panel)) return true;
    // These two are dialogs of their own and are judged by isShow, not by whether an object is
    // active.
    return (downloadCarABDlg && downloadCarABDlg->isShow) || (feedbackTipDlg && feedbackTipDlg->isShow);
}

bool TipManager::setMaskBgShown() {
    // netErrorTip and claimRewardTip darken the background too but are kept out of findTipShown:
    // onBack handles the claim separately and has no call that closes the network error.
    bool shown = findTipShown() || isOpen(netErrorTip) || isOpen(claimRewardTip);
    if (maskBg) maskBg->setActive(shown);
    return shown;
}

bool TipManager::onBack() {
    if (isOpen(claimRewardTip)) { // lies over the others; nobody loses a reward by closing it
        // Claims instead of just hiding. The early return leaves the panels underneath open, so
        // they need another press.
        onClaimReward();
        return true;
    }
    // Has to be read before the calls below, which close the very panels it looks for.
    const bool wasOpen = findTipShown();
    setSnowStoreTip(false);
    setVideoGiftTip(false);
    setGetCarTip(false, -1, "");
    setRatePushTip(false);
    setNoMoneyTip(false, {});
    setCDKeyErrorTip(false);
    setEventClosedTip(false);
    setLicenseTipState(false);
    setUpgradeTipState(false);
    setNoCarTipState(false, "");
    setQuitTipState(false);
    setGetChestTipState(false);
    setGetGoodTipState(false);
    // One press closes one layer: while the question about cancelling is open only that goes, and
    // the download dialog stays for the next press.
    if (isOpen(downloadingCancelTip))
        setDownloadingCancelTip(false);
    else
        setDownloadCarABTip(false, {});
    setFeedbackTip(false);
    setNotEnoughKeysTipState(false);
    // Panels without a call above, such as needUpdateGameTip, stay open and still give true. The
    // second part covers netErrorTip, which findTipShown leaves out.
    return wasOpen || setMaskBgShown();
}

// --- windows that the hub opens beside the stacks

void TipManager::setFeedbackTip(bool show) {
    if (feedbackTipDlg) {
        UIManager* windows = UIManager::Instance();
        // Opened as a window it also has to leave the stack.
        bool stacked = windows && std::ranges::count(windows->tipStatck, feedbackTipDlg->uiName);
        if (show)
            feedbackTipDlg->show({}, {}, {});
        else if (stacked)
            windows->HideUI(UIType::Tip, feedbackTipDlg->uiName);
        else
            feedbackTipDlg->hide({});
    }
    // The dialog's isShow counts in findTipShown, so the background is worked out again once it
    // has been shown or hidden.
    setMaskBgShown();
}

// Spare: nothing in the game calls these.

void TipManager::setDownloadCarABTip(bool show, const MsgBody& data1) {
    // A true in data1 closes the dialog at once, and CanBack is then not called at all. The order
    // matters, because a CanBack can do more than answer: the one of SpinLotteryDlg closes its
    // dialog itself.
    if (!show && downloadCarABDlg && (data1.valueOr(false) || downloadCarABDlg->CanBack())) downloadCarABDlg->hide({});
    setMaskBgShown();
}
