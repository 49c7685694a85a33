/*
 * Runs the garage's shop: a diamond page, a VIP page, gold boxes and free money for videos. show()
 * first draws the offers and the VIP state; then, if the data holds a ShopTabState, greet() adds
 * what depends on how the player came in: tracking, a notice, music and a timer. hide() ends the
 * music and the timer. frame() repeats the drawing of the free offers. commonClick() sorts presses
 * by the name of the offer, and the VIP paths all end in updateVipPage().
 */
#include "economy/shop/ShopDlg.h"

#include <algorithm>
#include <cmath>

#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "economy/shop/ShopButtons.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(ShopDlg);

void ShopDlg::VipDetail::describe(Describe& d) { d.field("details", &VipDetail::details); }

void ShopDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("diamondTg", &ShopDlg::diamondTg)
        .field("diamondContent", &ShopDlg::diamondContent)
        .field("vipContent", &ShopDlg::vipContent)
        .field("curVipLvTxt", &ShopDlg::curVipLvTxt)
        .field("cardVipLvTxt", &ShopDlg::cardVipLvTxt)
        .field("goldCountDownTxt", &ShopDlg::goldCountDownTxt)
        .field("diamondCountDownTxt", &ShopDlg::diamondCountDownTxt)
        .field("freeCoinBtn", &ShopDlg::freeCoinBtn)
        .field("vipDetails", &ShopDlg::vipDetails)
        .handler("commonClick", &ShopDlg::commonClick)
        .handler("onDiamondTab", &ShopDlg::onDiamondTab)
        .handler("onVipTab", &ShopDlg::onVipTab);
}

void ShopDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    checkRewardAdsFreeCoinState();
    updateFreeMoney();
    updateVipState();
    // Without a ShopTabState the shop opens silently: no tracking, no notice, and the music stays
    // as it was.
    if (auto* tab = data.as<ShopTabState>()) greet(*tab);
}

void ShopDlg::greet(ShopTabState tab) {
    AnalyticsState::TrackEvent_Pim("Shop", "EnterType", std::string(nameOf(tab)));
    if (tab == ShopTabState::NoGold) NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::金币不足));
    if (tab == ShopTabState::NoDiamond) NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::钻石不足));
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::shop)));
    // Tells hide() that there is garage music to bring back.
    playsMusic_ = true;
    // Only a player who came for gold or diamonds and stays 20 seconds raises the flag. The timer
    // belongs to this dialog, so hide() can cancel it.
    if (tab == ShopTabState::Gold || tab == ShopTabState::Diamond)
        tween::timer(this, 20, [] { RewardVideos::showOtherPageAD = true; });
}

void ShopDlg::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    // Drops the timer from greet(), so leaving after 15 seconds doesn't raise showOtherPageAD
    // later.
    tween::kill(this);
    AudioPlayer* player = AudioPlayer::Instance();
    // The exchange clears the flag, so a second hide() doesn't start the garage music again.
    if (std::exchange(playsMusic_, false) && player) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::xuanche)));
}

// A pause ends while the player looks on.
void ShopDlg::frame() {
    updateFreeMoney();
    if (rewardAdsFreeCoinCountingDown) checkRewardAdsFreeCoinState();
}

void ShopDlg::updateFreeMoney() {
    updateFreeCoinState(ShopOffers::freeGoldWait() == 0);
    updateFreeDiamondState(ShopOffers::freeDiamondWait() == 0);
}
void ShopDlg::updateFreeCoinState(bool ready) { shop::showFreeMoney(goldCountDownTxt, ready); }
void ShopDlg::updateFreeDiamondState(bool ready) { shop::showFreeMoney(diamondCountDownTxt, ready); }
void ShopDlg::checkRewardAdsFreeCoinState() { rewardAdsFreeCoinCountingDown = shop::showVideoDiamonds(freeCoinBtn); }

void ShopDlg::commonClick(SceneObject* btn) {
    const std::string_view name = shop::nameOfOffer(*btn);
    if (name == "Box Free 1")
        RewardVideos::getFreeGold();
    else if (name == "Box Free 2")
        RewardVideos::getFreeDiamond();
    else if (name == "FreeCoinBtn")
        ShopOffers::watchForDiamonds([this, btn = Ref<SceneObject>(btn)] {
            if (btn) shop::fly(fly_type::Gem, *btn, 3);
            checkRewardAdsFreeCoinState();
        });
    else if (name == "VipBuy") {
        // buyVip() is called only if canBuyVip() agrees, so a false from it is taken as a lack of
        // diamonds, and the diamond toggle is switched on. If there is nothing to buy, the player
        // stays on the page.
        const bool tooPoor = ShopOffers::canBuyVip() && !ShopOffers::buyVip();
        if (tooPoor && diamondTg) diamondTg->setIsOn(true);
        updateVipState();
    } else if (name == "Btn-ArrowR" || name == "Btn-ArrowL")
        updateVipPage(curVipPage + (name == "Btn-ArrowR" ? 1 : -1));
    else if (const ShopOffers::GoldBox* box = shop::boxOf(name)) {
        // Coins fly only for a purchase that went through; a refusal is reported as too few
        // diamonds.
        if (ShopOffers::buyBox(*box))
            shop::fly(fly_type::Coin, *btn, 10);
        else
            VornSdk::Toast(translate(LanguageTerm::钻石不足));
    }
}

// --- pages

void ShopDlg::onDiamondTab(bool state) {
    parts::show(diamondContent, state);
    updateFreeMoney();
}

void ShopDlg::onVipTab(bool state) {
    parts::show(vipContent, state);
    if (!state) return;
    // vipLv is below 0 for a player without VIP; the page then starts at the first row, so the
    // right arrow leads to the second.
    updateVipPage(std::max(LocalDB::vipLv, 0));
}

void ShopDlg::updateVipState() {
    updateVipPage(LocalDB::vipLv);
    parts::show(vipContent, "Btn/VipBuy", ShopOffers::canBuyVip());
}

void ShopDlg::updateVipPage(int page) {
    curVipPage = page;
    // Levels count from 0 inside and from 1 on screen: vipLv 0 reads "1". At -1 the text would be
    // "0", and curVipLvTxt is hidden below.
    const std::string level = std::to_string(LocalDB::vipLv + 1);
    parts::write(curVipLvTxt, level);
    parts::write(cardVipLvTxt, level);
    if (curVipLvTxt) parts::show(curVipLvTxt->object(), LocalDB::vipLv >= 0);
    // Only the highlighted row is clamped, not curVipPage: with five rows, page 6 marks row 4. The
    // inner max keeps the upper bound from being -1 when there are no rows, which std::clamp
    // doesn't allow.
    const int last = static_cast<int>(vipDetails.size()) - 1, row = std::clamp(page, 0, std::max(last, 0));
    for (int i = 0; i <= last; ++i)
        for (auto& text : vipDetails[static_cast<std::size_t>(i)].details) {
            if (!text) continue;
            text->color = *UiTheme::color(i == row ? "gold" : "text");
            // Rows past the fifth reuse entry 4 of vipSet. The sign is turned, so a carBuyOff of
            // -0.1 is written as 10, rounded to the nearest whole percent.
            const float share = -Spending::vipSet[static_cast<std::size_t>(std::min(i, 4))].carBuyOff;
            text->setParameter("VALUE", std::to_string(std::lround(share * 100)));
        }
}
