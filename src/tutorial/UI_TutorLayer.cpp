/*
 * Lets a tour wait for one tap on an element of the interface. A step gets the relay through
 * UI_TutorClick::of(), adds its listeners and arms it with setEnable(); a pointer click or a key
 * in frame() then leads to tap(), which disarms it and calls them. TutorTouchArea lets the pointer
 * hit its object only while the relay there is armed.
 */
#include "tutorial/UI_TutorLayer.h"

#include <utility>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/ui/Ui.h"
#include "ui/HighlightMasks.h"

using Pim::UI_TutorLayer;
REGISTER_COMPONENT(UI_TutorLayer);
REGISTER_COMPONENT(UI_TutorClick);
REGISTER_COMPONENT(TutorTouchArea);

void UI_TutorLayer::describe(Describe& d) { d.field("MaskLayer_", &UI_TutorLayer::MaskLayer_); }
void UI_TutorLayer::created() {
    if (MaskLayer_) UI_RayIgnore_ = MaskLayer_->object()->get<UI_RayIgnore>();
}

UI_TutorClick* UI_TutorClick::of(SceneObject& element) {
    // A relay that is being removed stays on the element until the frame ends. It is passed over,
    // so a step that begins in the same frame gets a live one.
    for (Component* component : element.components())
        if (auto* relay = dynamic_cast<UI_TutorClick*>(component); relay && !relay->ending_) return relay;
    return element.add<UI_TutorClick>();
}

void UI_TutorClick::setEnable(bool enable) {
    enable_ = enable;
    armedFrame_ = Clock::frame();
}

void UI_TutorClick::remove() {
    enable_ = false;
    ending_ = true;
    OnClick.clear();
    destroy(this);
}

void UI_TutorClick::tap() {
    if (!std::exchange(enable_, false)) return;
    // Both the flag and the list are cleared before the calls, so a listener may arm the relay
    // again or add listeners for the next step without these being lost or called now.
    for (const auto& listener : std::exchange(OnClick, {})) listener();
}

void UI_TutorClick::OnPointerClick(PointerData&) { tap(); }

void UI_TutorClick::frame() {
    EventSystem* events = EventSystem::current();
    if (!enable_ || !events || armedFrame_ == Clock::frame()) return;
    // An element with a Selectable only gets the focus here, while it is usable. The keys are read
    // directly just for elements without one.
    if (const auto* control = object()->get<Selectable>()) { // its own press taps
        if (control->isUsable()) Focus::guide(object());
    } else if (Input::wasPressed(Key::Enter) || Input::wasPressed(Key::Space))
        tap();
}

bool TutorTouchArea::IsRaycastLocationValid(Vec2, Camera*) {
    const auto* relay = object()->get<UI_TutorClick>();
    return relay && relay->Enable();
}
