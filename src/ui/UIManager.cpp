/*
 * Keeps one stack of window names for each kind and turns requests by name into show, hide and
 * focus calls on the windows in mAllUI. An opening runs from ShowUI through find to the method of
 * its kind, which closes or covers what is open, pushes the name, shows the window and leaves the
 * focus to settle. HideUI goes the other way and wakes what comes to lie on top. Callbacks of
 * windows can lead back into this class, so a name is pushed before its show() and removed, where
 * it is to go, before its hide().
 */
#include "ui/UIManager.h"

#include <algorithm>

#include "core/RoomCalls.h"
#include "core/helpers/Singleton.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Focus.h"
#include "engine/ui/Ui.h"
#include "ui/BaseUI.h"
#include "ui/NoticeManager.h"

REGISTER_COMPONENT(UIManager);

namespace {
constexpr int kMostClosed = 5; // windows that open one another while they close would otherwise go on for ever
}

void UIManager::describe(Describe& d) {
    d.field("stateUIParent", &UIManager::stateUIParent)
        .field("popupUIParent", &UIManager::popupUIParent)
        .field("tipUIParent", &UIManager::tipUIParent)
        .field("uicamera", &UIManager::uicamera);
}

UIManager* UIManager::Instance() {
    if (!mInstance) {
        mInstance = World::first<UIManager>();
        if (mInstance) mInstance->registerWindows();
    }
    return mInstance;
}

void UIManager::created() {
    MsgFacade::registorMediator(this);
    mInstance = this;
    registerWindows();
}

void UIManager::destroyed() { MsgFacade::removeMediator(this); }

// Runs at creation, or earlier when another object of the scene asks for the manager first.
void UIManager::registerWindows() {
    if (hasInit) return;
    // Set before the loop, so that a call that comes from a window's registered() returns at once
    // instead of starting over.
    hasInit = true;
    for (SceneObject* layer : {stateUIParent.get(), popupUIParent.get(), tipUIParent.get()}) {
        if (!layer) continue;
        for (SceneObject* child : layer->children())
            if (auto* window = child->get<BaseUI>()) {
                // Entered before registered() runs, so a window can already be found by its name
                // there, while those further on in the loop cannot. Of two windows with the same
                // uiName the later one replaces the earlier.
                mAllUI[window->uiName] = window;
                window->registered();
            }
    }
    if (!uicamera)
        if (SceneObject* camera = World::find("UICamera")) uicamera = camera->get<Camera>();
}

// --- stacks

std::vector<std::string>* UIManager::GetStack(UIType uIType) {
    switch (uIType) {
    case UIType::Screen:
        return &stateStack;
    case UIType::Popup:
        return &popupStack;
    case UIType::Tip:
        return &tipStatck;
    default:
        return nullptr;
    }
}

UIType UIManager::GetTopUIType() const {
    // The layer decides, not the order of opening: a tip that was opened before a pop-up still
    // counts as the top.
    return !tipStatck.empty()    ? UIType::Tip
           : !popupStack.empty() ? UIType::Popup
           : !stateStack.empty() ? UIType::Screen
                                 : UIType::None;
}

std::string UIManager::GetTopUIName() const { return PeekUI(GetTopUIType()); }

std::string UIManager::PeekUI(UIType uIType) const {
    const auto* stack = GetStack(uIType);
    return stack && !stack->empty() ? stack->back() : "";
}

void UIManager::PushUI(UIType uIType, const std::string& uiName) {
    auto* stack = GetStack(uIType);
    if (!stack) return;
    // A name stands in its stack once. Pushing MainMenu on [MainMenu, Garage] gives [Garage,
    // MainMenu], so going back cannot meet it twice.
    std::erase(*stack, uiName);
    stack->push_back(uiName);
}

std::string UIManager::PopUI(UIType uIType) {
    std::string top = PeekUI(uIType);
    // A name that is not empty proves that the kind has a stack and the stack an entry, so neither
    // is tested again.
    if (!top.empty()) GetStack(uIType)->pop_back();
    return top;
}

BaseUI* UIManager::GetUI(const std::string& uiName) const {
    auto found = mAllUI.find(uiName);
    return found == mAllUI.end() ? nullptr : found->second.get();
}

// --- opening

BaseUI* UIManager::find(UIType kind, const std::string& uiName) const {
    // The kind is compared as well, since a name on the wrong stack would be covered and closed by
    // the rules of another layer.
    BaseUI* window = GetUI(uiName);
    if (!window)
        Log::error("Cant Get UI gameobject name:" + uiName);
    else if (window->uIType != kind)
        Log::error("This UI Is not " + std::string(nameOf(kind)) + ",name:" + uiName);
    else
        return window;
    return nullptr;
}

void UIManager::ShowUI(UIType uIType, const std::string& uiName, const MsgBody& data, const Action& showAction,
                       const Action& hideAction) {
    // The comparison is with the top of its own kind. A pop-up that lies under a tip counts as
    // open, and asking for it again changes nothing.
    if (uIType == UIType::None || PeekUI(uIType) == uiName) return;
    if (BaseUI* target = find(uIType, uiName)) {
        // Holds references to the arguments, so it must not be kept beyond this call.
        Opening how{data, showAction, hideAction};
        if (uIType == UIType::Screen)
            openScreen(*target, how);
        else if (uIType == UIType::Popup)
            openPopup(*target, how);
        else
            openTip(*target, how);
    }
    CheckBackBtn();
}

// Callbacks of windows that close here may open further windows: these are closed as well, or count as the ones on top.
void UIManager::openScreen(BaseUI& target, const Opening& how) {
    std::string hidden;
    // Ends when the top screen is the one just hidden. If hiding Garage opens EventSelect, the
    // second round hides that too and the third check stops. The names stay on the stack, because
    // HideUI later returns to them.
    for (int i = 0; i < kMostClosed && GetTopScreenName() != hidden; ++i) {
        hidden = GetTopScreenName();
        BaseUI* old = GetUI(hidden);
        if (!old) break;
        // Under a pop-up or tip the screen lost its focus when it was covered.
        if (GetTopUIType() == UIType::Screen) old->LoseFocus();
        old->hide({});
    }
    // The pop-up or tip that stays open above the new screen, or null when no such window lies
    // there.
    BaseUI* cover = GetTopUIType() == UIType::Screen ? nullptr : GetUI(GetTopUIName());
    PushUI(UIType::Screen, target.uiName);
    target.show(how.showAction, how.hideAction, how.data);
    settle(target, cover);
}

// After a window was shown. What its own callback opened over it has set its state already.
void UIManager::settle(BaseUI& opened, const BaseUI* cover) {
    std::string top = GetTopUIName();
    bool isScreen = opened.uIType == UIType::Screen, isTop = top == opened.uiName;
    // Neither the opened window nor its former cover is on top, so a callback has opened something
    // else, and that call has settled the states.
    if (!isTop && !(cover && top == cover->uiName)) return;
    // cover is not null here: with another window on top, the check above lets only a matching
    // cover through.
    if (!isTop && isScreen && cover->monopolistic)
        opened.Occupied(cover->uiName);
    else if (isScreen || opened.isOccupied)
        opened.ReleaseOccupied();
    if (isTop) opened.GainFocus();
}

void UIManager::openPopup(BaseUI& target, const Opening& how) {
    // Each name is popped before its window hides, so a pop-up opened by the callback is the next
    // one found here and closes as well.
    for (int i = 0; i < kMostClosed && !popupStack.empty(); ++i) {
        BaseUI* old = GetUI(PopUI(UIType::Popup));
        if (!old) continue;
        old->LoseFocus();
        old->hide({});
    }
    BaseUI* below = GetUI(GetTopUIName());
    BaseUI* screen = GetUI(GetTopScreenName()); // perhaps below the tip that led here and will close
    if (screen && target.monopolistic) screen->Occupied(target.uiName);
    if (screen && screen == below) {
        // The pop-ups above were hidden directly, without the release that HideUI does, so the
        // screen may still be occupied by one of them.
        if (!target.monopolistic) screen->ReleaseOccupied();
        screen->LoseFocus();
    }
    PushUI(UIType::Popup, target.uiName);
    target.show(how.showAction, how.hideAction, how.data);
    settle(target, below);
}

void UIManager::openTip(BaseUI& target, const Opening& how) {
    BaseUI* below = GetUI(GetTopUIName());
    // Other tips stay open. The window underneath, of whatever kind, loses the focus and is
    // occupied or released as the new tip demands.
    if (below) {
        below->LoseFocus();
        if (target.monopolistic)
            below->Occupied(target.uiName);
        else
            below->ReleaseOccupied();
    }
    PushUI(UIType::Tip, target.uiName);
    target.show(how.showAction, how.hideAction, how.data);
    settle(target, below);
}

// --- closing

void UIManager::HideUI(UIType uiType, const std::string& uiName, const Action& hideAction) {
    // Must be read before the name is erased. A window that was not on top of its kind closes
    // without waking another.
    bool wasTop = !uiName.empty() && PeekUI(uiType) == uiName;
    if (auto* stack = GetStack(uiType)) std::erase(*stack, uiName);
    // The top over all kinds, now that the name is gone: closing Mail over Garage gives Garage,
    // but with a tip still open it gives the tip.
    std::string below = wasTop ? GetTopUIName() : "";
    BaseUI* window = GetUI(uiName);
    if (!window) {
        Log::error("Cant Get UI gameobject name: " + uiName);
        return;
    }
    window->hide(hideAction);
    const auto* stack = GetStack(uiType);
    if (!stack || std::ranges::find(*stack, uiName) == stack->end()) window->LoseFocus(); // a callback may have opened it anew

    BaseUI* next = GetUI(below);
    if (next && GetTopUIName() == below) { // else a callback has covered it
        const Focus::Asking comesBack(false);
        Focus::returned(*next->object());
        // A screen was hidden when another replaced it and has to be shown again, here without
        // data or actions. One that merely lay under a pop-up is still visible and skips this.
        if (!next->isShow || next->isHiding()) next->show({}, {}, {});
        if (next->isOccupied) next->ReleaseOccupied();
        // show() or the release may have brought the focus back already, so it is not given twice.
        if (!next->hasFocus) next->GainFocus();
    }
    CheckBackBtn();
}

bool UIManager::ClearUIStack(UIType uIType) {
    if (uIType != UIType::Popup && uIType != UIType::Tip) return true;
    // A copy, because HideUI erases from the stack and callbacks may add to it during the loop.
    std::vector<std::string> open = *GetStack(uIType);
    for (std::size_t i = open.size(); i-- > 0;) {
        BaseUI* window = GetUI(open[i]);
        // Windows above the one that refuses are closed by now and stay closed.
        if (window && !window->CanBack()) return false;
        HideUI(uIType, open[i]);
    }
    // False as well when a callback opened a new window of this kind meanwhile.
    return GetStack(uIType)->empty();
}

// --- back requests and input

void UIManager::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    // A message without a value counts as a click on the button, not as the key.
    if (msgId == MsgType::OnBack) OnBack(body.valueOr(true));
}

void UIManager::OnBack(bool isClickBtn) {
    if (!canBack || NoticeManager::isWaiting()) return;
    if (!isClickBtn && RoomCalls::touring && RoomCalls::touring()) return;
    // Asked only while no tip is open, since a tip lies on top and has to go first.
    if (tipStatck.empty() && RoomCalls::closePanel && RoomCalls::closePanel()) return;
    std::string top = GetTopUIName();
    UIType kind = GetTopUIType();
    BaseUI* window = GetUI(top);
    if (!window || !window->CanBack()) return;
    // Garage is where going back ends, so the request goes to the SDK's exit. MainMenu ignores it,
    // and any other window that agrees is closed.
    if (kind == UIType::Screen && top == nameOf(UIScreen::Garage))
        VornSdk::OnExit();
    else if (kind != UIType::Screen || top != nameOf(UIScreen::MainMenu))
        HideUI(kind, top);
}

void UIManager::CheckBackBtn() {
    // Garage alone gives false, Garage with a pop-up true, and any open tip false again.
    RoomCalls::wayBack(tipStatck.empty() && (!popupStack.empty() || GetTopScreenName() != nameOf(UIScreen::Garage)));
}

EventSystem* UIManager::input() {
    if (!eventSystem) eventSystem = EventSystem::current();
    return eventSystem;
}

void UIManager::DisableUIInteractable(float resumeTime) {
    // input() also fills eventSystem, which the lines below use directly.
    if (!input()) return;
    // An older timer would end the new pause early: 2 seconds, followed one second later by 3
    // more, would resume after 2 instead of 4.
    UIInteractableTween.kill();
    eventSystem->object()->setActive(false);
    canBack = false;
    UIInteractableTween = tween::timer(this, resumeTime, [this] {
        canBack = true;
        // Tested again, as the event system may have gone while the timer ran.
        if (eventSystem) eventSystem->object()->setActive(true);
    });
}

// --- places in the scene

namespace {
Canvas* canvasOf(const Ref<SceneObject>& layer) { return layer ? layer->get<Canvas>() : nullptr; }
} // namespace

SceneObject* UIManager::GetTutorAnimatorRoot() {
    if (!tutorialAnimRoot) tutorialAnimRoot = object()->child("TutorCanvas/Tutor");
    return tutorialAnimRoot;
}

// Spare: nothing in the game calls these.

void UIManager::SetUIInteractable(bool state) {
    // Set even when there is no event system, because back requests also arrive as messages.
    canBack = state;
    if (!input()) return;
    UIInteractableTween.kill();
    eventSystem->object()->setActive(state);
}

Canvas* UIManager::GetScreenCanvas() const { return canvasOf(stateUIParent); }

Canvas* UIManager::GetPopupCanvas() const { return canvasOf(popupUIParent); }

Canvas* UIManager::GetTipCanvas() const { return canvasOf(tipUIParent); }
