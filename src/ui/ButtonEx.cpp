/*
 * Writes colours straight into the listed texts and pictures on two separate triggers. Pointer
 * down and up choose between pressed and normal; updateBtnInteractiveState chooses by the button's
 * interactable flag and runs when its owner calls it. No state is kept between calls, so for a
 * graphic listed in both groups the last call decides the colour.
 */
#include "ui/ButtonEx.h"

#include "engine/Describe.h"
#include "engine/ui/Controls.h"

REGISTER_COMPONENT(ButtonEx);

void ButtonEx::BtnStateTxt::describe(Describe& d) {
    d.field("txt", &BtnStateTxt::txt)
        .field("normalColor", &BtnStateTxt::normalColor)
        .field("btnPressColor", &BtnStateTxt::btnPressColor);
}
void ButtonEx::BtnStateImg::describe(Describe& d) {
    d.field("img", &BtnStateImg::img)
        .field("normalColor", &BtnStateImg::normalColor)
        .field("btnPressColor", &BtnStateImg::btnPressColor);
}
void ButtonEx::BtnInteractableTxt::describe(Describe& d) {
    d.field("txt", &BtnInteractableTxt::txt)
        .field("interactableColor", &BtnInteractableTxt::interactableColor)
        .field("nonInteractiveColor", &BtnInteractableTxt::nonInteractiveColor);
}
void ButtonEx::BtnInteractableImg::describe(Describe& d) {
    d.field("img", &BtnInteractableImg::img)
        .field("interactableColor", &BtnInteractableImg::interactableColor)
        .field("nonInteractiveColor", &BtnInteractableImg::nonInteractiveColor);
}
void ButtonEx::describe(Describe& d) {
    d.field("btn", &ButtonEx::btn)
        .field("useStateTxt", &ButtonEx::useStateTxt)
        .field("stateTxts", &ButtonEx::stateTxts)
        .field("interactableTxts", &ButtonEx::interactableTxts)
        .field("stateImgs", &ButtonEx::stateImgs)
        .field("interactableImgs", &ButtonEx::interactableImgs);
}

void ButtonEx::OnPointerDown(PointerData&) { showPressed(true); }
// Goes back to normalColor, not to whatever colour the graphic had before the press.
void ButtonEx::OnPointerUp(PointerData&) { showPressed(false); }

void ButtonEx::showPressed(bool pressed) {
    // The switch covers pictures as well as texts, despite its name.
    if (!btn || !useStateTxt) return;
    // An entry without a target is skipped and the rest are still coloured.
    for (BtnStateTxt& entry : stateTxts)
        if (entry.txt) entry.txt->color = pressed ? entry.btnPressColor : entry.normalColor;
    for (BtnStateImg& entry : stateImgs)
        if (entry.img) entry.img->color = pressed ? entry.btnPressColor : entry.normalColor;
}

// Reads the flag at the moment of the call and recolours everything, so repeated calls give the
// same result.
void ButtonEx::updateBtnInteractiveState() {
    if (!btn || !useStateTxt) return;
    for (BtnInteractableTxt& entry : interactableTxts)
        if (entry.txt) entry.txt->color = btn->interactable ? entry.interactableColor : entry.nonInteractiveColor;
    for (BtnInteractableImg& entry : interactableImgs)
        if (entry.img) entry.img->color = btn->interactable ? entry.interactableColor : entry.nonInteractiveColor;
}
