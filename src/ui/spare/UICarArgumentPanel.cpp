/*
 * Registers the panel and makes its four bars assignable by name; it sets no values on them.
 */
#include "ui/spare/UICarArgumentPanel.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(UICarArgumentPanel);

void UICarArgumentPanel::describe(Describe& d) {
    d.field("topSpd", &UICarArgumentPanel::topSpd)
        .field("acc", &UICarArgumentPanel::acc)
        .field("nosSpd", &UICarArgumentPanel::nosSpd)
        .field("handle", &UICarArgumentPanel::handle);
}
