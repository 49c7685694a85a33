/*
 * Carries out the single steps of a tour. Each step sets something up in OnBeginTutor and then
 * waits for a timer, a fade or a tap. When that comes, advance() asks the manager for the next
 * step, while the closing step calls EndCurrentTutor() instead. Fades and tap relays are kept in
 * the step's running state, so that later callbacks and OnEndTutor can reach them. For steps that
 * need a tap on a control or on the presenter, canGoOn() tells whether that target can still take
 * it.
 */
#include "tutorial/UI_TutorSteps.h"

#include "core/MsgFacade.h"
#include "core/helpers/Singleton.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "tutorial/UI_TutorLayer.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/HighlightMasks.h"
#include "ui/UIManager.h"

using Pim::UI_TutorAtomBaseDataManager;
using Pim::UI_TutorLayer;
using Pim::UI_TutorManager;

// Looks the manager up when it is called, not when it is stored, because it serves as a callback
// for timers and clicks that fire later.
static void advance() {
    if (auto* runner = UI_TutorManager::GetInstance()) runner->GoNextTutor();
}

// A negative state leaves the animator as it is, so -1 writes nothing, while 0 is a real state and
// is written.
static void setState(Animator* presenter, int state) {
    if (presenter && state >= 0) presenter->setInteger("State", state);
}

// Searches anew on each call. An empty path gives null and is not looked up.
static SceneObject* findControl(const std::string& path) {
    const UIManager* windows = UIManager::Instance();
    return windows && !path.empty() ? windows->GetUIRoot()->child(path) : nullptr;
}

static SceneObject* touchArea(const Animator* presenter) { return presenter ? presenter->object()->child("TouchArea") : nullptr; }

// An element without a Selectable is usable as long as it is active; one with a Selectable must
// also accept input. Null is never usable.
static bool isUsable(const SceneObject* element) {
    const auto* control = element ? element->get<Selectable>() : nullptr;
    return element && element->isActive() && (!control || control->isUsable());
}

static void rest(float seconds) {
    if (UIManager* windows = UIManager::Instance()) windows->DisableUIInteractable(seconds);
}

template <typename Step> void Pim::TutorStep<Step>::read(const DataNode& node) {
    // The cast gives the reader the concrete step, so the fields from its own describe() are
    // filled. "step" is passed separately because no describe() here lists it as a field.
    Describe::of<Step>().read(static_cast<Step*>(this), node, {}, {"step"});
}

UI_TutorAtomBaseDataManager* UI_TutorAtomBaseDataManager::GetInstance() {
    // The lambda runs once, on the first call, and the registry is never deleted. A new kind of
    // step needs a line here before it can be created by name.
    static UI_TutorAtomBaseDataManager* instance = [] {
        auto* kinds = new UI_TutorAtomBaseDataManager;
        kinds->RegistTutorAtomBaseData("UI_TutorStart", &UI_TutorStart::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorShowTips", &UI_TutorShowTips::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorTouchUIObjet", &UI_TutorTouchUIObjet::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorDelayTime", &UI_TutorDelayTime::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorEnd", &UI_TutorEnd::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorAnimation", &UI_TutorAnimation::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorPanelView", &UI_TutorPanelView::Create);
        kinds->RegistTutorAtomBaseData("UI_TutorShowPanel", &UI_TutorShowPanel::Create);
        return kinds;
    }();
    return instance;
}

namespace Pim {

// --- the mask

void UI_TutorStart::describe(Describe& d) {
    using T = UI_TutorStart;
    d.field("FadeInTime_", &T::FadeInTime_)
        .field("KeepStartAlpha_", &T::KeepStartAlpha_)
        .field("StartAlpha_", &T::StartAlpha_)
        .field("EndAlpha_", &T::EndAlpha_)
        .field("GoNextTutorTime_", &T::GoNextTutorTime_);
}
std::optional<std::string> UI_TutorStart::fault() const {
    if (FadeInTime_ < 0 || GoNextTutorTime_ < 0) return "a time below 0";
    return {};
}
// The wait after the fade starts only when the fade is complete: with FadeInTime_ 0.5 and
// GoNextTutorTime_ 1 the next step comes after 1.5 seconds. Without a mask a plain timer of at
// least 0.01 seconds stands in for the fade, so the tour still moves on.
void UI_TutorStart::OnBeginTutor(UI_TutorLayer* l, Animator*) {
    auto faded = [this] { after(GoNextTutorTime_, advance); };
    Image* mask = l ? l->MaskLayer_.get() : nullptr;
    if (l) l->object()->setActive(true);
    if (!mask) return after(std::max(FadeInTime_, 0.01f), faded);
    if (!KeepStartAlpha_) mask->color.a = StartAlpha_;
    // Takes over the mask's own red, green and blue, so only the alpha glides.
    running.timers.push_back(tween::to(mask, &Image::color, Color(Vec3(mask->color), EndAlpha_), FadeInTime_).onComplete(faded));
}

void UI_TutorEnd::describe(Describe& d) {
    d.field("FadeInTime_", &UI_TutorEnd::FadeInTime_).field("EndAlpha_", &UI_TutorEnd::EndAlpha_);
}
std::optional<std::string> UI_TutorEnd::fault() const {
    if (FadeInTime_ < 0) return "遮挡层渐隐时间不能为负数!";
    return {};
}
// The mask glides to black at EndAlpha_, and only then is the whole layer switched off and the
// tour ended.
void UI_TutorEnd::OnBeginTutor(UI_TutorLayer* l, Animator*) {
    // Holds the layer by Ref, as it may be gone when the fade is over; the tour is ended even
    // then.
    auto faded = [layer = Ref<UI_TutorLayer>(l)] {
        if (layer) layer->object()->setActive(false);
        if (auto* runner = UI_TutorManager::GetInstance()) runner->EndCurrentTutor();
    };
    Image* mask = l ? l->MaskLayer_.get() : nullptr;
    if (!mask) return after(0.01f, faded);
    running.timers.push_back(tween::to(mask, &Image::color, Color(0, 0, 0, EndAlpha_), FadeInTime_).onComplete(faded));
}

// --- waiting

void UI_TutorShowTips::describe(Describe& d) {
    using T = UI_TutorShowTips;
    d.field("AutoGoNextTutorTime", &T::AutoGoNextTutorTime)
        .field("CanTouchGoNextTutor", &T::CanTouchGoNextTutor)
        .field("TouchGoNextTutorDelayTime", &T::TouchGoNextTutorDelayTime);
}
std::optional<std::string> UI_TutorShowTips::fault() const {
    if (AutoGoNextTutorTime < 0) return "时间不能为负数!";
    return {};
}
// Timer and tap run side by side, and the first to come ends the step. With AutoGoNextTutorTime 3
// and TouchGoNextTutorDelayTime 1, taps count from second 1 and the step ends by itself at second
// 3.
void UI_TutorShowTips::OnBeginTutor(UI_TutorLayer* l, Animator*) {
    if (AutoGoNextTutorTime > 0) after(AutoGoNextTutorTime, advance);
    if (!CanTouchGoNextTutor) return;
    // The relay is put on the mask only after the delay, so earlier taps do not advance. The mask
    // is checked again then, since it may have gone in the meantime.
    after(TouchGoNextTutorDelayTime, [this, mask = Ref<Image>(l ? l->MaskLayer_.get() : nullptr)] {
        if (!mask) return;
        running.relay = UI_TutorClick::of(*mask->object());
        running.relay->OnClick.emplace_back(advance);
        running.relay->setEnable(true);
    });
}
void UI_TutorShowTips::OnEndTutor(UI_TutorLayer*) { removeRelay(); }

void UI_TutorDelayTime::describe(Describe& d) { d.field("DelayTime_", &UI_TutorDelayTime::DelayTime_); }
std::optional<std::string> UI_TutorDelayTime::fault() const {
    if (DelayTime_ < 0) return "延迟时间不能为负数!";
    return {};
}
// A DelayTime_ of 0 still waits 0.01 seconds.
void UI_TutorDelayTime::OnBeginTutor(UI_TutorLayer*, Animator*) { after(std::max(DelayTime_, 0.01f), advance); }

// --- a control

void UI_TutorTouchUIObjet::describe(Describe& d) {
    using T = UI_TutorTouchUIObjet;
    d.field("ControlName_", &T::ControlName_).field("controlDelay", &T::controlDelay).field("animatorState", &T::animatorState);
}
std::optional<std::string> UI_TutorTouchUIObjet::fault() const {
    // Only an empty path is caught here; whether the control exists shows when the step begins.
    if (ControlName_.empty()) return "控件名称非法";
    return {};
}
void UI_TutorTouchUIObjet::OnBeginTutor(UI_TutorLayer*, Animator* animator) {
    setState(animator, animatorState);
    SceneObject* control = findControl(ControlName_);
    // Stored even when null, since canGoOn() judges by it and then returns false.
    found_.control = control;
    if (!control) return; // the runner goes on by itself
    running.relay = UI_TutorClick::of(*control);
    // Assigning replaces whatever handlers the relay had, so one tap does not advance twice.
    running.relay->OnClick = {advance, [] { rest(0.3f); }};
    running.relay->setEnable(true);
    // Reads the stored Ref when the timer fires; a raw pointer taken now could dangle by then.
    after(controlDelay, [this] { MsgFacade::sendMsg(MsgType::SetTutorHighLight, found_.control.get()); });
}
// The end of the highlight is sent even if the tap came before the control was lifted.
void UI_TutorTouchUIObjet::OnEndTutor(UI_TutorLayer* l) {
    MsgFacade::sendMsg(MsgType::EndTutorHighLight, found_.control.get());
    if (l && l->UI_RayIgnore_) l->UI_RayIgnore_->SetEnable(false);
    removeRelay();
}
bool UI_TutorTouchUIObjet::canGoOn() const { return isUsable(found_.control); }

} // namespace Pim

// --- presenter, panels, windows

void UI_TutorAnimation::describe(Describe& d) { d.field("animatorState", &UI_TutorAnimation::animatorState); }
// Without a TouchArea no relay is made, and canGoOn() stays false.
void UI_TutorAnimation::OnBeginTutor(UI_TutorLayer*, Animator* animator) {
    setState(animator, animatorState);
    SceneObject* area = touchArea(animator);
    if (!area) return;
    running.relay = UI_TutorClick::of(*area);
    running.relay->OnClick = {advance};
    running.relay->setEnable(true);
}
bool UI_TutorAnimation::canGoOn() const { return running.relay && running.relay->object()->isActive(); }

void UI_TutorPanelView::describe(Describe& d) {
    using T = UI_TutorPanelView;
    d.field("PanelName", &T::PanelName)
        .field("panelDelay", &T::panelDelay)
        .field("controlName", &T::controlName)
        .field("animatorState", &T::animatorState);
}
// Unlike the step for a single control, this one keeps its relay off until panelDelay has passed:
// with a delay of 0.5 a tap at 0.2 seconds does not advance. An empty controlName means the
// presenter's TouchArea takes the tap.
void UI_TutorPanelView::OnBeginTutor(UI_TutorLayer*, Animator* animator) {
    if (!UIManager::Instance()) return Log::error("Cant Get UI Root!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!");
    setState(animator, animatorState);
    SceneObject* element = controlName.empty() ? touchArea(animator) : findControl(controlName);
    if (!element) return;
    running.relay = UI_TutorClick::of(*element);
    running.relay->OnClick.clear();
    running.relay->setEnable(false);
    // The panel is looked up now, when the step begins, not when the delay is over. If there is
    // none, the tap still works and only the highlight is left out.
    after(panelDelay, [this, panel = Ref<SceneObject>(findControl(PanelName))] {
        if (!running.relay) return;
        running.relay->setEnable(true);
        if (panel) MsgFacade::sendMsg(MsgType::SetTutorHighLight, panel.get());
        running.relay->OnClick = {advance, [] { rest(0.75f); }};
    });
}
void UI_TutorPanelView::OnEndTutor(UI_TutorLayer*) {
    MsgFacade::sendMsg(MsgType::EndTutorHighLight);
    removeRelay();
}
// A panel that cannot be found does not hold the step up, but one that is found and inactive does.
bool UI_TutorPanelView::canGoOn() const {
    const SceneObject* panel = findControl(PanelName); // closed when its window refused to open
    return running.relay && isUsable(running.relay->object()) && (!panel || panel->isActive());
}

void UI_TutorShowPanel::describe(Describe& d) {
    using T = UI_TutorShowPanel;
    d.field("uiType", &T::uiType)
        .field("PanelName", &T::PanelName)
        .field("delayTime", &T::delayTime)
        .field("animatorState", &T::animatorState);
}
// Goes on after delayTime, at least 0.01 seconds, without asking whether the window has opened.
void UI_TutorShowPanel::OnBeginTutor(UI_TutorLayer*, Animator* animator) {
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(uiType, PanelName);
    after(std::max(delayTime, 0.01f), advance);
    setState(animator, animatorState);
}
