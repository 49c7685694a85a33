/*
 * Shows the player's gold and diamonds and passes on presses of the back button. From creation to
 * destruction it listens on the message bus: UpdateNums copies both amounts from LocalDB again,
 * and PlayCoinsAnimation sends coins or gems flying to their number. Going back is merely
 * announced as a message, for others to act on.
 */
#include "garage/TopBar.h"

#include "core/Amount.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "engine/Describe.h"
#include "engine/Ui.h"
#include "ui/CoinsAnimation.h"

REGISTER_COMPONENT(TopBar);

void TopBar::describe(Describe& d) {
    d.field("goldNum", &TopBar::goldNum)
        .field("diamondNum", &TopBar::diamondNum)
        .field("backBtn", &TopBar::backBtn)
        .handler("OnBack", &TopBar::OnBack);
}

void TopBar::created() {
    instance = this;
    MsgFacade::registorMediator(this);
}
void TopBar::destroyed() { MsgFacade::removeMediator(this); }
void TopBar::started() { updateNums(); }

void TopBar::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    if (msgId == MsgType::UpdateNums) updateNums();
    auto* flight = body.as<CoinsAnimationData>();
    if (msgId != MsgType::PlayCoinsAnimation || !flight) return;
    // A flight of another type, or one whose text is not set, has no counter and keeps the zero
    // target.
    const Text* counter = flight->type == fly_type::Coin ? goldNum : flight->type == fly_type::Gem ? diamondNum : nullptr;
    Vec3 target(0);
    if (counter) { // where its number begins
        const auto corners = counter->rect()->worldCorners();
        target = (corners[0] + corners[1]) * 0.5f;
    }
    CoinsAnimation::Play(flight->type, flight->source, target, flight->count, 15, flight->completeAction, true);
}

void TopBar::updateNums() {
    if (goldNum) goldNum->text = amount(LocalDB::gold);
    if (diamondNum) diamondNum->text = amount(LocalDB::diamond);
}

void TopBar::OnBack() {
    if (!backCD) return;
    backCD = false;
    // The lock closes before the message goes out and opens after 0.7 s. The bar may be destroyed
    // by then, so the callback tests its reference.
    DelayInvoke::DelayDo(
        [self = Ref<TopBar>(this)] {
            if (self) self->backCD = true;
        },
        0.7f, true);
    MsgFacade::sendMsg(MsgType::OnBack);
}

void TopBar::UpdateTopBarBackBtnState(bool state) {
    if (backBtn) backBtn->setActive(state);
}
