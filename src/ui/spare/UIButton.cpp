/*
 * Registers the two components and lists the fields that can be set on them, including each form
 * of the carried value.
 */
#include "ui/spare/UIButton.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(UIDataCart);
REGISTER_COMPONENT(UIButton);

void VariantTypes::XVariant::describe(Describe& d) {
    d.field("boolValue", &XVariant::boolValue)
        .field("intValue", &XVariant::intValue)
        .field("floatValue", &XVariant::floatValue)
        .field("stringValue", &XVariant::stringValue);
}

void UIDataCart::describe(Describe& d) { d.field("bindData", &UIDataCart::bindData); }

void UIButton::describe(Describe& d) {
    // Named explicitly, because this static method hides the base's one and bindData would be left
    // out.
    UIDataCart::describe(d);
    d.field("onClick", &UIButton::onClick);
}
