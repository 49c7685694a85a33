/*
 * A press starts a countdown that runs down frame by frame, and its end raises the long press
 * event. Release and leaving the object both end the press and raise the cancel event. A click is
 * handled apart from that timing and can be handed on to an object behind this one. Drag calls go
 * straight to the scroll rect, when one is set.
 */
#include "ui/spare/PointerEvent.h"

#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(PointerEvent);

void PointerEvent::describe(Describe& d) {
    d.field("passEvent", &PointerEvent::passEvent)
        .field("longPressTime", &PointerEvent::longPressTime)
        .field("longPressEvent", &PointerEvent::longPressEvent)
        .field("cancelLongPressEvent", &PointerEvent::cancelLongPressEvent)
        .field("clickEvent", &PointerEvent::clickEvent)
        .field("scrollRect", &PointerEvent::scrollRect);
}

void PointerEvent::frame() {
    // Once tipEnable is set the countdown rests, so one press gives one timed long press.
    if (!pressDowning || tipEnable) return;
    timer -= Clock::delta();
    if (timer <= 0) enterPressState();
}

void PointerEvent::enterPressState() {
    tipEnable = true;
    longPressEvent.call(object(), object());
}

// Release and exit both come here untested, so listeners can hear a cancel without a long press
// before it.
void PointerEvent::cancelPreeState() {
    pressDowning = tipEnable = false;
    cancelLongPressEvent.call(object(), object());
}

void PointerEvent::OnPointerDown(PointerData&) {
    pressDowning = true;
    timer = longPressTime;
}

void PointerEvent::OnPointerClick(PointerData& data) {
    // A listener may destroy this component, so the reference is tested before passEvent is read.
    Ref<PointerEvent> self = this;
    clickEvent.call(object(), object());
    if (self && passEvent) PassEvent(data, PointerEventKind::Click);
}

void PointerEvent::PassEvent(PointerData& data, PointerEventKind kind) {
    const EventSystem* events = EventSystem::current();
    if (!events) return;
    SceneObject* below = nullptr; // the first one behind the last part of this object
    // With hits X, a part of this object, Y, Z: X is noted, dropped at the part, then Y is kept.
    for (const UiHit& hit : events->hits(data.position)) {
        if (hit.object->isChildOf(object()))
            below = nullptr;
        else if (!below && hit.object != data.pointerEnter.get())
            below = hit.object;
    }
    if (below) EventSystem::send(below, kind, data);
}

void PointerEvent::OnInitializePotentialDrag(PointerData& data) {
    if (scrollRect) scrollRect->OnInitializePotentialDrag(data);
}
void PointerEvent::OnBeginDrag(PointerData& data) {
    if (!scrollRect) return;
    data.eligibleForClick = false; // the list is pulled, the item not meant
    scrollRect->OnBeginDrag(data);
}
void PointerEvent::OnDrag(PointerData& data) {
    if (scrollRect) scrollRect->OnDrag(data);
}
void PointerEvent::OnEndDrag(PointerData& data) {
    if (scrollRect) scrollRect->OnEndDrag(data);
}
