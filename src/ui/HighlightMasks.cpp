/*
 * Shows which elements of the interface may be pressed while the rest is covered. GlobalMask and
 * TutorMask listen for messages and put a HightLightUIItem on the element they are told to lift;
 * the end message destroys that item, which lowers the element again. GlobalMask switches its
 * cover on and off and runs an action when the cover is pressed, while TutorMask collects several
 * elements and moves a pointer to the last one each frame. UI_RayIgnore works apart from both and
 * opens a hole for presses.
 */
#include "ui/HighlightMasks.h"

#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Ui.h"
#include "ui/HightLightUIItem.h"

REGISTER_COMPONENT(GlobalMask);
REGISTER_COMPONENT(TutorMask);
REGISTER_COMPONENT(UI_RayIgnore);

static HightLightUIItem* raise(SceneObject* element, int order) {
    auto* item = element->add<HightLightUIItem>();
    // Order 1000 is used for a panel and 1001 for tutorial elements, so a tutorial element lies
    // above an open panel.
    item->Create(order);
    return item;
}

// --- one panel

void GlobalMask::describe(Describe& d) { d.field("mask", &GlobalMask::mask).handler("OnSideClick", &GlobalMask::OnSideClick); }
void GlobalMask::created() { MsgFacade::registorMediator(this); }
void GlobalMask::destroyed() { MsgFacade::removeMediator(this); }

void GlobalMask::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    if (msgId == MsgType::EndUIHightLight) EndHightLight();
    if (msgId != MsgType::SetUIHightLight) return;
    if (auto* data = body.as<HighlightUIData>()) HandleHightLight(*data);
}

void GlobalMask::HandleHightLight(const HighlightUIData& data) {
    // Without a target nothing changes, so the screen is not darkened with nothing to press.
    if (!data.targetUI) return;
    if (mask) mask->setActive(true);
    highlightUIData = data;
    hightLightUI = raise(data.targetUI->object(), 1000);
}

void GlobalMask::EndHightLight() {
    if (mask) mask->setActive(false);
    if (hightLightUI) hightLightUI->Destroy();
    hightLightUI = nullptr;
}

void GlobalMask::OnSideClick() {
    // The data is taken out before the action runs. The action therefore runs once, and data that
    // a new SetUIHightLight stores meanwhile is not wiped out.
    if (auto data = std::exchange(highlightUIData, std::nullopt)) callIfSet(data->clickSideAction);
}

// --- tutorials

void TutorMask::describe(Describe& d) { d.field("pointer", &TutorMask::pointer); }
void TutorMask::created() { MsgFacade::registorMediator(this); }
void TutorMask::destroyed() { MsgFacade::removeMediator(this); }

void TutorMask::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    if (msgId == MsgType::SetTutorHighLight) HandleHightLight(body.valueOr<SceneObject*>(nullptr));
    if (msgId == MsgType::EndTutorHighLight) EndHightLight();
}

void TutorMask::HandleHightLight(SceneObject* element) {
    if (element) hightLightUIList.push_back(raise(element, 1001));
}

void TutorMask::EndHightLight() {
    // Last in, first out matters when one element was lifted twice: the second item saved the
    // raised order 1001, the first the original. Undone in this order, the original is what
    // remains. A reference that has become null is just dropped.
    for (; !hightLightUIList.empty(); hightLightUIList.pop_back())
        if (HightLightUIItem* item = hightLightUIList.back()) item->Destroy();
}

void TutorMask::lateFrame() {
    if (!pointer) return;
    const HightLightUIItem* item = hightLightUIList.empty() ? nullptr : hightLightUIList.back().get();
    // The pointer shows only for an active element that has a Selectable. This is checked every
    // frame, so it follows an element that moves, hides or comes back.
    const bool isControl = item && item->object()->isActive() && item->object()->get<Selectable>();
    pointer->object()->setActive(isControl);
    if (!isControl) return;
    const Rect at = item->object()->get<RectTransform>()->screenRect();
    // The gap grows with the canvas: at scale 2 it is 100 pixels.
    const float room = 50 * Canvas::scaleAt(object());
    if (at.height > static_cast<float>(Screen::height()) / 2) { // a whole card: from the side that has more room
        const bool right = at.center().x < static_cast<float>(Screen::width()) / 2;
        pointer->object()->setPosition({right ? at.x + at.width + room : at.x - room, at.center().y, 0});
        return pointer->object()->setLocalEuler({0, 0, right ? -90.0f : 90.0f});
    }
    // Two gaps must fit over the element. On a screen 1080 high with a gap of 50, a top edge at
    // 900 puts the pointer above, at 950; a top edge at 1000 puts it below the element, turned
    // round.
    const bool above = at.y + at.height + 2 * room < static_cast<float>(Screen::height());
    pointer->object()->setPosition({at.center().x, above ? at.y + at.height + room : at.y - room, 0});
    pointer->object()->setLocalEuler({0, 0, above ? 0.0f : 180.0f});
}

// --- the hole

bool UI_RayIgnore::IsRaycastLocationValid(Vec2 sp, Camera*) {
    // False lets a press through. Inside the open rectangle the graphic is not hit; outside it, or
    // while enable is false, it catches presses as usual.
    return !(enable && left < sp.x && sp.x < right && bottom < sp.y && sp.y < top);
}

// Spare: nothing in the game calls these.

void UI_RayIgnore::SetNotIgnoreScreenZone(float l, float r, float t, float b) {
    // Mind the order of the arguments: top comes before bottom. Setting the rectangle also
    // switches it on.
    left = l, right = r, top = t, bottom = b;
    enable = true;
}
