/*
 * Raises an element by giving its canvas a sorting order of its own, and puts things back
 * afterwards. Create either raises at once or leaves that to onEnabled; Destroy undoes only what
 * was really done.
 */
#include "ui/HightLightUIItem.h"

#include "engine/Describe.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(HightLightUIItem);

void HightLightUIItem::Create(int layer) {
    layer_ = layer;
    waiting_ = !object()->isActive();
    if (!waiting_) raise();
}

void HightLightUIItem::onEnabled() {
    if (std::exchange(waiting_, false)) raise();
}

void HightLightUIItem::raise() {
    auto* canvas = object()->get<Canvas>();
    // The earlier state is saved on the first raise only; a second Create would otherwise save the
    // raised values as the original ones.
    if (!raised_) {
        ownCanvas_ = canvas;
        ownTester_ = object()->get<HitTester>();
        if (canvas) {
            orderBefore_ = canvas->sortingOrder;
            overrodeBefore_ = canvas->overrideSorting;
            sortingLayerBefore_ = canvas->sortingLayer;
        }
    }
    raised_ = true;
    if (!canvas) canvas = object()->add<Canvas>();
    canvas->overrideSorting = true;
    canvas->sortingOrder = layer_;
    canvas->sortingLayer = "UI";
    object()->getOrAdd<HitTester>();
}

void HightLightUIItem::Destroy() {
    // A tester or canvas that the element had before is kept; one added here is removed.
    if (raised_ && !ownTester_) destroyNow(object()->get<HitTester>());
    if (auto* canvas = object()->get<Canvas>(); canvas && raised_) {
        if (ownCanvas_) {
            canvas->sortingOrder = orderBefore_;
            canvas->overrideSorting = overrodeBefore_;
            canvas->sortingLayer = sortingLayerBefore_;
        } else
            destroyNow(canvas);
    }
    // Must stay last, as no member may be used once the component is gone.
    destroyNow(this);
}
