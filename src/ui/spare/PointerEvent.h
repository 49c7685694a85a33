#pragma once

#include "core/Action.h"
#include "engine/ui/Events.h"
#include "engine/ui/ScrollView.h"

// Turns the pointer on an interface object into a click and a long press. Drags go on to the list it lies in.
class PointerEvent : public Component,
                     public PointerDownHandler,
                     public PointerUpHandler,
                     public PointerExitHandler,
                     public PointerClickHandler,
                     public InitializePotentialDragHandler,
                     public BeginDragHandler,
                     public DragHandler,
                     public EndDragHandler {
public:
    static void describe(Describe& d);

    bool passEvent = false; // a click also reaches what lies below
    float longPressTime = 0.3f;
    UiEvent<SceneObject*> longPressEvent, cancelLongPressEvent, clickEvent;
    Ref<ScrollRect> scrollRect;

    bool pressDowning = false; // a press is being timed
    float timer = 0;           // seconds left to the long press
    bool tipEnable = false;    // the long press has come

    void enterPressState(); // the long press, at once
    void cancelPreeState(); // as if let go
    void PassEvent(PointerData& data, PointerEventKind kind);

    void frame() override;
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData&) override { cancelPreeState(); }
    void OnPointerExit(PointerData&) override { cancelPreeState(); }
    void OnPointerClick(PointerData& data) override;
    void OnInitializePotentialDrag(PointerData& data) override;
    void OnBeginDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;
};
