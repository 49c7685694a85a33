/*
 * Shows two buttons that pay gold or diamonds for a video, and keeps their labels up to date.
 * update() runs in each frame, asks ShopOffers for both waits and takes a wait of 0 as ready.
 * showFreeOffer() then draws the button as ready, counting down or used up for today.
 * commonClick() only hands the press to RewardVideos; a changed wait shows at the next frame.
 */
#include "economy/shop/FreeCoinDlg.h"

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "core/helpers/Tools.h"
#include "economy/RewardVideos.h"
#include "economy/shop/ShopButtons.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(FreeCoinDlg);

void FreeCoinDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("diamondContent", &FreeCoinDlg::diamondContent)
        .field("freeCoinBtn", &FreeCoinDlg::freeCoinBtn)
        .field("freeDiamondBtn", &FreeCoinDlg::freeDiamondBtn)
        .handler("commonClick", &FreeCoinDlg::commonClick);
}

void FreeCoinDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    onDiamondTab(true);
}

void FreeCoinDlg::onDiamondTab(bool state) {
    parts::show(diamondContent, state);
    update();
}

void FreeCoinDlg::frame() { update(); }

void FreeCoinDlg::update() {
    updateFreeCoinState(ShopOffers::freeGoldWait() == 0);
    updateFreeDiamondState(ShopOffers::freeDiamondWait() == 0);
}

// shop::showFreeMoney() must go first, since it sets the visibility of "Text" itself. During a
// pause with offers left, "Time" then takes the place of "Text"; with none left today, neither is
// shown.
static void showFreeOffer(const Button* button, bool ready, int wait) {
    if (!button) return;
    SceneObject* object = button->object();
    shop::showFreeMoney(object->get<Text>("Text"), ready, "Shop_Get");
    const bool waits = !ready && ShopOffers::freeMoneyLeft();
    if (waits) parts::show(object, "Text", false);
    parts::show(object, "Time", waits);
    parts::write(object, "Time", Tools::convertToHourTimeBySeconds(wait));
}
void FreeCoinDlg::updateFreeCoinState(bool ready) { showFreeOffer(freeCoinBtn, ready, ShopOffers::freeGoldWait()); }
void FreeCoinDlg::updateFreeDiamondState(bool ready) { showFreeOffer(freeDiamondBtn, ready, ShopOffers::freeDiamondWait()); }

void FreeCoinDlg::commonClick(SceneObject* btn) {
    if (btn->name == "WatchGold_ADS") RewardVideos::getFreeGold();
    if (btn->name == "WatchDia") RewardVideos::getFreeDiamond();
}
