#pragma once

#include "engine/ui/Controls.h"

// On the content of a list: tells when the player begins and ends to pull it.
class XScorllContent : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler {
public:
    static void describe(Describe& d);
    UiEvent<SceneObject*> beginDrag, endDrag;

    void OnBeginDrag(PointerData&) override { beginDrag.call(object(), object()); }
    void OnDrag(PointerData&) override {}
    void OnEndDrag(PointerData&) override { endDrag.call(object(), object()); }
    bool passesOn() const override { return true; }
};

class XScorllContentItem : public Component {
public:
    static void describe(Describe& d);
    float selectScale = 1.15f;
    float width = 0, height = 0; // units, as it came up
    Ref<RectTransform> rectTrans;
    bool selectState = false;
    Ref<SceneObject> selectFlag;

    void setSelectState(bool state); // a change ends the tweens on its object
    void created() override;
};
