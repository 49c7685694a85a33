/*
 * Shows one opponent in the list and reports the choice of him to the battle screen.
 * updatePlayerData has to come before show(), which reads the player and his index. Index 0 is
 * switched on through its toggle, so onToggleValueChange fills it; the others are filled directly
 * by updateEventObjInfo. Resets of the toggle use the silent setter, so they never count as a
 * choice.
 */
#include "events/duels/UIEventPlayerItem.h"

#include "core/config/CarCatalogue.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "events/EventCar.h"
#include "events/duels/UIEventBattle.h"
#include "garage/Upgrades.h"
#include "garage/showroom/CarRenderHelper.h"
#include "online/ParsePlayer.h"
#include "online/PlayerPicture.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIEventPlayerItem);

void UIEventPlayerItem::describe(Describe& d) {
    using U = UIEventPlayerItem;
    BaseUI::describe(d);
    d.field("eventBattle", &U::eventBattle)
        .field("toggleBtn", &U::toggleBtn)
        .field("avatarImg", &U::avatarImg)
        .field("carImg", &U::carImg)
        .field("scoreTxt", &U::scoreTxt)
        .field("waitMask", &U::waitMask)
        .handler("onToggleValueChange", &U::onToggleValueChange);
}

void UIEventPlayerItem::created() {
    // A screen set in the layout wins; the search through the parents is only the fallback.
    if (!eventBattle) eventBattle = object()->getInParents<UIEventBattle>();
    if (toggleBtn) toggleBtn->onValueChanged.add(this, &UIEventPlayerItem::onToggleValueChange);
}

void UIEventPlayerItem::updatePlayerData(std::shared_ptr<ParsePlayer> newPlayer, int index) {
    player = std::move(newPlayer);
    itemIdx = index;
    // A null player is stored too, which turns the later updates into no-ops; text and toggle stay
    // as they were.
    if (!player) return;
    parts::write(scoreTxt, "0");
    if (toggleBtn) toggleBtn->setIsOnWithoutNotify(false);
}

void UIEventPlayerItem::resetState() {
    // From here on a toggle change, the car update and the picture do nothing until
    // updatePlayerData brings a new player.
    player = nullptr;
    if (carImg) parts::show(carImg->object(), false);
    if (toggleBtn) toggleBtn->interactable = false;
    parts::show(waitMask, false);
}

void UIEventPlayerItem::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Starts from off, so that switching item 0 on below is a real change and reaches
    // onToggleValueChange.
    if (toggleBtn) toggleBtn->setIsOnWithoutNotify(false);
    if (itemIdx != 0)
        updateEventObjInfo();
    else if (toggleBtn)
        toggleBtn->setIsOn(true); // chooses him
    loadAvatarSprite();
}

void UIEventPlayerItem::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    object()->setActive(isShow = false); // also while its screen is closed
    if (toggleBtn) toggleBtn->setIsOnWithoutNotify(false);
}

void UIEventPlayerItem::onToggleValueChange(bool state) {
    // Switching off, as when another opponent is chosen, needs no answer.
    if (!state || !player) return;
    // The screen gets who he is first; his car and score follow at the end of updateEventObjInfo.
    if (eventBattle) eventBattle->updateSelectPlayerUserInfo(player);
    updateEventObjInfo();
}

void UIEventPlayerItem::updateEventObjInfo() {
    if (!player) return;
    const ZubEventTable& record = player->event();
    const int carIdx = CarCatalogue::getCarIdxByName(record.carName, 0);
    if (carImg) {
        parts::show(carImg->object(), true);
        carImg->sprite = UiState::getCarImg(carIdx);
    }
    if (auto* drawn = object()->get<CarRenderHelper>()) drawn->renderingCar(carIdx, eventParts(*player));
    // Undoes the lock of resetState(), now that there is a car to show.
    if (toggleBtn) toggleBtn->interactable = true;
    parts::show(waitMask, false);
    parts::write(scoreTxt, upgrades::figure(record.performance()));
    // Reached from show() as well as from a press, so the screen hears of items that were not
    // chosen too.
    if (eventBattle) eventBattle->updateSelectPlayerEventInfo(player);
}

void UIEventPlayerItem::loadAvatarSprite() {
    if (player)
        showPlayerPicture(*this, lastAvatarUrl, avatarImg, player->user().avatarUrl, player->user().defAvatar, player->isMe);
}
