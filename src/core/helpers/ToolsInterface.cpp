// Copies of interface elements.
#include "core/helpers/Tools.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Transform.h"

// Clones through the component, so the result is the RectTransform of the copy. Scale and anchored
// position are replaced, the rest stays as cloned; null when there is no copy.
RectTransform* Tools::InstantiateRectTransform(const RectTransform* rTrans, SceneObject* parent, Vec2 anchorPos,
                                               Vec3 localScale) {
    RectTransform* copy = clone(rTrans, parent);
    if (!copy) return nullptr;
    copy->object()->setLocalScale(localScale);
    copy->setAnchoredPosition(anchorPos);
    return copy;
}

// Spare: nothing in the game calls these.

RectTransform* Tools::instantiateGuideUI(const RectTransform* uiElement, SceneObject* parent, bool active) {
    RectTransform* copy = clone(uiElement, parent);
    if (!copy) return nullptr;
    SceneObject* object = copy->object();
    const SceneObject* original = uiElement->object();
    object->name = original->name;
    object->setLocalScale(original->localScale());
    object->setLocalRotation(original->localRotation());
    // Both components go before the placement is copied below, so that neither can move or resize
    // the copy afterwards.
    destroyNow(object->get<Animator>());
    destroyNow(object->get<LayoutElement>());
    object->setLocalPosition(original->localPosition());
    copy->setAnchors(uiElement->anchorMin(), uiElement->anchorMax());
    copy->setPivot(uiElement->pivot());
    copy->setSizeDelta(uiElement->sizeDelta());
    // Set after the anchors and pivot that it refers to. These values are relative to the parent,
    // so the copy matches the element only under a parent with the same placement and size.
    copy->setAnchoredPosition(uiElement->anchoredPosition());
    object->setActive(active);
    return copy;
}
