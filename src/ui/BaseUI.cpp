/*
 * Opens and closes windows in two halves, so that an animation can run in between. show and hide
 * set the state and start an animation hook; ShowAnimationEnd and HideAnimationEnd complete the
 * step and call the stored callback, which in BaseUI happens at once for an active object. Pop-ups
 * and tips wrap both calls with their masks and blur. Callbacks can open or close the same window
 * again, so the state is read anew after each call that may run one.
 */
#include "ui/BaseUI.h"

#include <algorithm>

#include <utility>

#include "core/DelayInvoke.h"
#include "engine/Describe.h"
#include "engine/World.h"
#include "engine/ui/Focus.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(BaseUI);
REGISTER_COMPONENT(BasePopupUI);
REGISTER_COMPONENT(BaseTip);

void BaseUI::describe(Describe& d) {
    d.field("uiName", &BaseUI::uiName)
        .field("uIType", &BaseUI::uIType)
        .field("monopolistic", &BaseUI::monopolistic)
        .handler("onBack", &BaseUI::onBack)
        .handler("ShowAnimationEnd", &BaseUI::ShowAnimationEnd)
        .handler("HideAnimationEnd", &BaseUI::HideAnimationEnd);
}

void BaseUI::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody&) {
    // Cleared first, so that the end of a closing animation still under way finds false and does
    // not switch the reopened window off.
    hiding_ = false;
    Focus::opened(*object());
    object()->setActive(true);
    isShow = true;
    if (showCompleteEvent) showEvent = showCompleteEvent;
    if (hideCompleteEvent) hideEvent = hideCompleteEvent;
    if (!trans) trans = object();
    PlayShowAnimation();
    MsgFacade::sendMsg(MsgType::OnUIShow, uiName);
}

void BaseUI::PlayShowAnimation() {
    // When the object is not active, showEvent stays stored and runs with a later opening.
    if (object()->isActive()) ShowAnimationEnd();
}

// The slot is emptied before the call: a callback that shows the window again can store a new one,
// and a second call does nothing.
void BaseUI::ShowAnimationEnd() { callIfSet(std::exchange(showEvent, {})); }

void BaseUI::hide(const Action& hideCompleteEvent) {
    const Focus::Asking follows(false);
    // A screen that only gives way to another one keeps its place in the stack.
    const UIManager* windows = UIManager::Instance();
    // Left out in one case: a screen whose name is still on top of the manager's stack.
    if (uIType != UIType::Screen || !windows || windows->PeekUI(uIType) != uiName) Focus::closed(*object());
    if (hideCompleteEvent) hideEvent = hideCompleteEvent;
    // Set before the hook, which may end the closing at once. For a window that is already
    // inactive it is false, so nothing is called and the callback stays stored.
    hiding_ = object()->isActive();
    PlayHideAnimation();
    MsgFacade::sendMsg(MsgType::OnUIHide, uiName);
}

void BaseUI::PlayHideAnimation() {
    if (object()->isActive()) HideAnimationEnd();
}

void BaseUI::HideAnimationEnd() {
    if (!hiding_) return;
    hiding_ = false;
    // Switched off before the callback, so that a callback that reopens the window has the last
    // word.
    object()->setActive(false);
    callIfSet(std::exchange(hideEvent, {}));
    if (!object()->activeSelf()) isShow = false; // else the callback opened it again
}

void BaseUI::onBack() {
    if (UIManager* manager = UIManager::Instance()) manager->HideUI(uIType, uiName);
}

void BasePopupUI::describe(Describe& d) {
    BaseUI::describe(d);
    d.field("enableGarageBlur", &BasePopupUI::enableGarageBlur)
        .field("maskBg", &BasePopupUI::maskBg)
        .field("maskButton", &BasePopupUI::maskButton);
}

void BasePopupUI::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (!isShow) return; // a callback closed it
    if (maskBg) maskBg->setActive(true);
    if (maskButton) maskButton->setActive(true);
    if (!enableGarageBlur) return;
    MsgFacade::sendMsg(MsgType::SetGarageBlurState, true);
    // The Ref notices a pop-up destroyed within the 0.1 seconds, and the state is checked again
    // because it may have closed by then.
    DelayInvoke::DelayDo( // again, for a top bar that has only just come up
        [self = Ref<BasePopupUI>(this)] {
            if (self && self->isShow && !self->isHiding()) MsgFacade::sendMsg(MsgType::SetGarageBlurState, true);
        },
        0.1f, true);
}

void BasePopupUI::hide(const Action& hideCompleteEvent) {
    if (maskBg) maskBg->setActive(false);
    if (maskButton) maskButton->setActive(false);
    BaseUI::hide(hideCompleteEvent);
    // If a callback reopened the pop-up during the call above, it is shown and not hiding, and the
    // blur stays.
    if (enableGarageBlur && (!isShow || isHiding())) MsgFacade::sendMsg(MsgType::SetGarageBlurState, false);
}

void BaseTip::describe(Describe& d) {
    BaseUI::describe(d);
    d.field("mask", &BaseTip::mask);
}

void BaseTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (!mask && object()->parent()) mask = object()->parent()->child("Mask");
    if (mask && isShow) mask->setActive(true);
}

void BaseTip::hide(const Action& hideCompleteEvent) {
    // True for another open tip with the same mask. If tips A and B are open and A closes, B keeps
    // the mask on; if B is already closing, it goes off.
    const auto needsMask = [this](const BaseTip* tip) {
        return tip != this && tip->mask.get() == mask.get() && tip->isShow && !tip->isHiding();
    };
    if (mask) mask->setActive(std::ranges::any_of(World::all<BaseTip>(), needsMask)); // before a callback opens the next tip
    BaseUI::hide(hideCompleteEvent);
}
