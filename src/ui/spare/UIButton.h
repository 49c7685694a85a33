#pragma once
// A click source that carries a value, typically the number of the item it stands for.

#include "engine/ui/Events.h"
#include "ui/XVariant.h"

class UIDataCart : public Component {
public:
    static void describe(Describe& d);
    VariantTypes::XVariant bindData;
};

class UIButton : public UIDataCart, public PointerClickHandler {
public:
    static void describe(Describe& d);
    UiEvent<UIButton*> onClick; // with the button that was clicked
    void OnPointerClick(PointerData&) override { onClick.call(object(), this); }
};
