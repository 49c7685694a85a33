/*
 * Binds a reward's gold and diamond labels to the names in the layout.
 */
#include "events/season/UIEventRewardItem.h"

#include "engine/Describe.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(UIEventRewardItem);

void UIEventRewardItem::describe(Describe& d) {
    d.field("goldTxt", &UIEventRewardItem::goldTxt).field("diamondTxt", &UIEventRewardItem::diamondTxt);
}
