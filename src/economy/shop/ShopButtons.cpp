/*
 * Helpers for the windows that sell: they turn a pressed button into the offer it stands for,
 * start the coin flight, and redraw buttons that pay for a video. The redrawing keeps no state of
 * its own; each call reads ShopOffers and VornSdk afresh, so callers repeat it while a pause runs.
 */
#include "economy/shop/ShopButtons.h"

#include <cmath>

#include "core/MsgFacade.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"

// The view doesn't own its text: use it while the pressed object and its parent exist.
std::string_view shop::nameOfOffer(const SceneObject& pressed) {
    return pressed.name == "BuyBtn" && pressed.parent() ? pressed.parent()->name : pressed.name;
}

const ShopOffers::GoldBox* shop::boxOf(std::string_view name) {
    // The number in the name is no index: "Box 5" is the second entry.
    return name == "Box 1" ? &ShopOffers::boxes[0] : name == "Box 5" ? &ShopOffers::boxes[1] : nullptr;
}

void shop::fly(fly_type type, const SceneObject& from, int count) {
    MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{type, from.position(), count, {}});
}

void shop::showFreeMoney(Text* label, bool ready, std::string_view readyTerm) {
    SceneObject* button = label ? label->object()->parent() : nullptr;
    if (!button) return;
    parts::show(button->parent(), VornSdk::OffersRewardAds());
    const bool today = ShopOffers::freeMoneyLeft(), video = VornSdk::HasRewardAd();
    // The label takes the first that fits: the time to the next video, readyTerm if a video is
    // there, else "Shop_Loading". Rounding up turns 0.4 into 1, so no zero shows while a wait
    // remains.
    if (const float wait = VornSdk::NextRewardAd(); wait > 0) { // minutes: "loading" would promise too much
        label->term.clear();
        label->text = Tools::convertToMinuteTime_NoH(static_cast<int>(std::ceil(wait)));
    } else
        label->setTerm(std::string(video ? readyTerm : "Shop_Loading"));
    parts::show(label->object(), today);
    parts::show(button, "Rests", !today || !ready); // keeps a cover from freeing the button
    // All three must hold: an offer left today, its pause over, and a video at hand.
    if (auto* control = button->get<Button>()) control->interactable = today && ready && video;
}

bool shop::showVideoDiamonds(SceneObject* button) {
    if (!button) return false;
    const int left = ShopOffers::videoDiamondsLeft(), wait = ShopOffers::videoDiamondWait();
    // With 2 left and a wait of 90, time and mask replace the text. With 0 left nothing counts
    // down, whatever the wait.
    const bool waits = left > 0 && wait > 0;
    parts::show(button, "FreeCoinTime", waits);
    parts::show(button, "VideoMask", waits);
    parts::show(button, "TextFree", !waits);
    parts::write(button, "FreeCoinTime", Tools::convertToHourTimeBySeconds(wait));
    parts::write(button, "FreeDiamond/bg/num", "+" + std::to_string(ShopOffers::videoDiamonds()));
    parts::write(button, "New/FreeCoinCount", std::to_string(left));
    if (auto* control = button->get<Button>()) control->interactable = left > 0 && !waits;
    button->setActive(false);
    return waits;
}
