/*
 * Fills a player's card in two halves: updatePlayerUserInfo sets name, picture, brand and league,
 * while both updatePlayerEventInfo and updateMyCarProperty end in updateCarProperty, which draws
 * the car. created() gives the bars their maxima from the config, so the values set later are
 * plain figures and not fractions. The score text belongs to both halves, and whichever wrote last
 * is what is seen. reset() empties the card for its next player.
 */
#include "events/duels/UIEventPlayerInfo.h"

#include <fmt/format.h>

#include "core/XUser.h"
#include "core/config/CarCatalogue.h"
#include "core/helpers/Amount.h"
#include "engine/Describe.h"
#include "engine/ui/Graphics.h"
#include "events/season/LeagueBadge.h"
#include "garage/Upgrades.h"
#include "online/PlayerPicture.h"
#include "ui/Parts.h"
#include "ui/UIProgressBar.h"
#include "ui/UiState.h"
#include "vehicle/XCarController.h"

REGISTER_COMPONENT(UIEventPlayerInfo);

void UIEventPlayerInfo::describe(Describe& d) {
    using U = UIEventPlayerInfo;
    d.field("avatarImg", &U::avatarImg)
        .field("brandImg", &U::brandImg)
        .field("playerNameTxt", &U::playerNameTxt)
        .field("scoreTxt", &U::scoreTxt)
        .field("carNameTxt", &U::carNameTxt)
        .field("carRangeTxt", &U::carRangeTxt)
        .field("carRangeSp", &U::carRangeSp)
        .field("carPerformanceTxt", &U::carPerformanceTxt)
        .field("topSpdBar", &U::topSpdBar)
        .field("accBar", &U::accBar)
        .field("nosSpdBar", &U::nosSpdBar)
        .field("handleBar", &U::handleBar)
        .field("revengeImg", &U::revengeImg)
        .field("waitMask", &U::waitMask)
        .field("eventLevelIcon", &U::eventLevelIcon)
        .field("levelTxt", &U::levelTxt)
        .field("isMe", &U::isMe);
}

namespace {

void show(UIProgressBar* bar, float value) {
    if (!bar) return;
    // A bar that is switched on takes the value through setValue; one that is switched off gets it
    // through setValueNoTween, so no tween is asked of a hidden bar.
    bar->object()->isActive() ? bar->setValue(value) : bar->setValueNoTween(value);
}
// The effect is optional: a text without it is left as it is.
template <typename Effect> void wear(Text& text, bool on) {
    if (auto* effect = text.object()->get<Effect>()) effect->setEnabled(on);
}
// For None the icon is hidden, which is how reset() clears it; the sprite is set in both cases.
void showRange(Image* image, XGameConfigs::CarRange range) {
    if (!image) return;
    parts::show(image->object(), range != XGameConfigs::CarRange::None);
    image->sprite = UiState::getCarRangeIcon(range);
}

} // namespace

void UIEventPlayerInfo::created() {
    const XGameConfigs* config = XGameConfigs::instance;
    // Without the config the bars keep the maxima they already have.
    if (!config) return;
    for (auto [bar, most] : {std::pair{accBar, config->maxAcc},
                             {nosSpdBar, config->maxNosSpeed},
                             {topSpdBar, config->maxTopSpeed},
                             {handleBar, config->maxHandle}})
        if (bar) bar->setMaxValue(most);
}

void UIEventPlayerInfo::updatePlayerUserInfo(const std::string& playerName, const std::string& avatarUrl, int defAvatar,
                                             int brandIdx, int score, bool battlePassVip, bool subscribe) {
    if (playerNameTxt) {
        playerNameTxt->text = playerName;
        wear<TextBlend>(*playerNameTxt, battlePassVip);
        wear<TextGradient>(*playerNameTxt, battlePassVip);
        wear<TextOutline>(*playerNameTxt, battlePassVip);
    }
    if (avatarImg) parts::show(avatarImg->object(), "VipIcon", subscribe);
    // Also writes the score text, so the score needs no line of its own here.
    updateEventLevel(score);
    showPlayerPicture(*this, lastAvatarUrl, avatarImg, avatarUrl, defAvatar, isMe);
    if (brandImg) brandImg->sprite = UiState::getBrand(brandIdx);
}

void UIEventPlayerInfo::updateEventLevel(int score) {
    showLeague(eventLevelIcon, levelTxt, score);
    parts::write(scoreTxt, amount(score));
}

void UIEventPlayerInfo::updatePlayerEventInfo(int score, const std::string& carName, int accLv, int nosSpdLv, int topSpdLv,
                                              int handleLv, bool revengeState, const std::string& realCarName) {
    parts::show(revengeImg, revengeState);
    // Only the number changes; the league icon and its level stay as updateEventLevel left them.
    parts::write(scoreTxt, amount(score));
    updateCarProperty(carName, accLv, nosSpdLv, topSpdLv, handleLv, realCarName);
}

void UIEventPlayerInfo::updateMyCarProperty(const std::string& carName) {
    parts::show(revengeImg, false);
    if (!XUser::instance) return;
    // A reference, not a copy: the levels passed on below are read from the same record after its
    // updateCarProperty has run, so that call must stay ahead of them.
    XUser::CarData& car = XUser::instance->GetCarData(CarCatalogue::getCarIdxByName(carName, 0));
    car.updateCarProperty();
    // The empty last name makes the performance figure count for carName itself.
    updateCarProperty(carName, car.realAccLevel, car.realNosSpeedLevel, car.realTopSpeedLevel, car.realHandleLevel, "");
}

void UIEventPlayerInfo::updateCarProperty(const std::string& carName, int accLv, int nosSpdLv, int topSpdLv, int handleLv,
                                          const std::string& realCarName) {
    // Comes before the car is looked up, so the waiting ends even for a car the config does not
    // know; the texts and bars then keep their old values.
    parts::show(waitMask, false);
    const int carIdx = CarCatalogue::getCarIdxByName(carName, 0);
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    if (!car) return;
    const XGameConfigs& config = *XGameConfigs::instance;
    // Linear in the level: level 0 gives the car's base figure.
    auto raised = [](float base, float perLevel, int level) { return base + perLevel * static_cast<float>(level); };
    const float secondsTo100 = raised(car->acc, config.accPerLevel, accLv);
    // acc is a time, where less is better, so the bar gets a speed divided by it. With a base of 4
    // and -0.1 per level, level 5 gives 3.5 seconds and the bar kHundred / 3.5. A time of zero or
    // below counts as 0.1, which keeps the division finite and the bar positive.
    show(accBar, XCarController::kHundred / (secondsTo100 > 0 ? secondsTo100 : 0.1f));
    show(nosSpdBar, raised(car->nosSpeed, config.nosSpeedPerLevel, nosSpdLv));
    show(topSpdBar, raised(car->topSpeed, config.topSpeedPerLevel, topSpdLv));
    show(handleBar, raised(car->handle, config.handlePerLevel, handleLv));
    parts::write(carRangeTxt, fmt::format("[ {} ]", nameOf(car->carRangeId)));
    showRange(carRangeSp, car->carRangeId);
    parts::write(carNameTxt, XGameConfigs::carShowName(car->name));
    // Name, range and bars above come from carName; only the performance figure follows
    // realCarName when one is given, with the same four levels.
    const int shown = realCarName.empty() ? carIdx : CarCatalogue::getCarIdxByName(realCarName, 0);
    parts::write(carPerformanceTxt,
                 upgrades::figure(CarCatalogue::calcCarPerformance(shown, accLv, nosSpdLv, topSpdLv, handleLv, false)));
}

void UIEventPlayerInfo::reset() {
    // Forgets the last picture's address together with the picture, since the default one is put
    // in its place below.
    lastAvatarUrl.clear();
    if (eventLevelIcon) eventLevelIcon->sprite = UiState::getEventLevelIcon_Big(XGameConfigs::EventLevelType::Branze);
    parts::write(levelTxt, "00");
    parts::write(scoreTxt, "0");
    parts::show(waitMask, false);
    if (avatarImg) avatarImg->sprite = UiState::getDefAvatar(0);
    // Goes through show() like any other value, so the bars that are switched off drop to 0
    // without a tween.
    for (UIProgressBar* bar : {accBar.get(), nosSpdBar.get(), topSpdBar.get(), handleBar.get()}) show(bar, 0);
    for (Text* text : {carPerformanceTxt.get(), carNameTxt.get(), carRangeTxt.get(), playerNameTxt.get()}) parts::write(text, "");
    showRange(carRangeSp, XGameConfigs::CarRange::None);
    // The brand, the "VipIcon" and the effects on the name are not touched here; they hold until
    // the next updatePlayerUserInfo.
    parts::show(revengeImg, false);
}
