/*
 * Registers the content and its items, reads an item's size once when it is created, and keeps its
 * selected state.
 */
#include "ui/spare/XScorllContent.h"

#include "engine/Describe.h"
#include "engine/motion/Tween.h"

REGISTER_COMPONENT(XScorllContent);
REGISTER_COMPONENT(XScorllContentItem);

void XScorllContent::describe(Describe& d) {
    d.field("beginDrag", &XScorllContent::beginDrag).field("endDrag", &XScorllContent::endDrag);
}

void XScorllContentItem::describe(Describe& d) {
    d.field("selectScale", &XScorllContentItem::selectScale).field("selectFlag", &XScorllContentItem::selectFlag);
}

void XScorllContentItem::created() {
    rectTrans = object()->get<RectTransform>();
    // Without a RectTransform the size stays 0.
    if (!rectTrans) return;
    width = rectTrans->width();
    height = rectTrans->height();
}

void XScorllContentItem::setSelectState(bool state) {
    // Setting the same state again leaves running tweens alone.
    if (state == selectState) return;
    selectState = state;
    tween::kill(object());
}
