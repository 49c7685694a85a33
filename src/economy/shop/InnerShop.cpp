/*
 * Runs a small shop that sells gold boxes, and can send a message once it has closed. show() keeps
 * that message in hideMsg, and HideAnimationEnd() sends it, not hide(), so the receiver acts after
 * the closing animation. commonClick() passes purchases to ShopOffers as Shop::Race. frame()
 * redraws the button for video diamonds only while its countdown runs.
 */
#include "economy/shop/InnerShop.h"

#include <utility>

#include "core/LocalDB.h"
#include "economy/shop/ShopButtons.h"
#include "engine/Describe.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(InnerShop);

void InnerShop::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("freeCoinBtn", &InnerShop::freeCoinBtn).handler("commonClick", &InnerShop::commonClick);
}

void InnerShop::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Empty data sets UpdateNums, so a message from an earlier show can't linger.
    hideMsg = data.empty() ? MsgType::UpdateNums : data.valueOr(hideMsg);
    checkRewardAdsFreeCoinState();
    MsgFacade::sendMsg(MsgType::SetMainitainCarState, false); // the repair dialog's car would stand in front
}

void InnerShop::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    MsgFacade::sendMsg(MsgType::SetMainitainCarState, false);
}

void InnerShop::HideAnimationEnd() {
    // Read before the base class runs, as its work at the animation's end may change the answer.
    const bool closes = isHiding();
    BasePopupUI::HideAnimationEnd();
    if (!closes) return;
    // Reset before sending, so that a show() set off by the message can store its own.
    const MsgType next = std::exchange(hideMsg, MsgType::UpdateNums);
    if (next != MsgType::UpdateNums) MsgFacade::sendMsg(next);
}

void InnerShop::frame() {
    if (rewardAdsFreeCoinCountingDown) checkRewardAdsFreeCoinState();
}

void InnerShop::checkRewardAdsFreeCoinState() { rewardAdsFreeCoinCountingDown = shop::showVideoDiamonds(freeCoinBtn); }

void InnerShop::commonClick(SceneObject* btn) {
    // "FreeCoinBtn" does nothing while curUIForceGuideIdx is 0 or more.
    const std::string_view name = shop::nameOfOffer(*btn);
    if (name == "BtnClose")
        hide({});
    else if (const ShopOffers::GoldBox* box = shop::boxOf(name))
        ShopOffers::buyBox(*box, ShopOffers::Shop::Race);
    else if (name == "FreeCoinBtn" && LocalDB::curUIForceGuideIdx < 0)
        ShopOffers::watchForDiamonds(
            [this, btn = Ref<SceneObject>(btn)] {
                if (btn) shop::fly(fly_type::Gem, *btn, 3);
                checkRewardAdsFreeCoinState();
            },
            ShopOffers::Shop::Race);
}
