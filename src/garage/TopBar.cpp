#include "garage/TopBar.h"

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "engine/Describe.h"
#include "engine/Ui.h"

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

void TopBar::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::UpdateNums) updateNums();
}

void TopBar::updateNums() {
    if (goldNum) goldNum->text = std::to_string(maths::truncToInt(LocalDB::gold));
    if (diamondNum) diamondNum->text = std::to_string(maths::truncToInt(LocalDB::diamond));
}

void TopBar::OnBack() {
    if (!backCD) return;
    backCD = false;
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
