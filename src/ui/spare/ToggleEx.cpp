/*
 * Keeps a set of objects, texts and one size in step with a toggle. It listens for changes of the
 * toggle and also applies the state once at the start, so the look is right before the first
 * change. Each of the three effects has its own switch and skips targets that are not set.
 */
#include "ui/spare/ToggleEx.h"

#include "engine/Describe.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(ToggleEx);

void ToggleEx::ToggleStateObj::describe(Describe& d) { d.field("obj", &ToggleStateObj::obj); }
void ToggleEx::ToggleStateTxt::describe(Describe& d) {
    d.field("txt", &ToggleStateTxt::txt).field("onColor", &ToggleStateTxt::onColor).field("offColor", &ToggleStateTxt::offColor);
}
void ToggleEx::SizeInfo::describe(Describe& d) {
    d.field("target", &SizeInfo::target)
        .field("normalSize", &SizeInfo::normalSize)
        .field("selectedSize", &SizeInfo::selectedSize);
}
void ToggleEx::describe(Describe& d) {
    d.field("toggle", &ToggleEx::toggle)
        .field("useStateObj", &ToggleEx::useStateObj)
        .field("useStateTxt", &ToggleEx::useStateTxt)
        .field("useChangeToggleSize", &ToggleEx::useChangeToggleSize)
        .field("stateObjs", &ToggleEx::stateObjs)
        .field("stateTxts", &ToggleEx::stateTxts)
        .field("sizeInfo", &ToggleEx::sizeInfo);
}

void ToggleEx::created() {
    if (toggle) toggle->onValueChanged.add(this, &ToggleEx::toggleValueChange);
}
// The argument has no effect; the call shows the state the toggle starts with.
void ToggleEx::started() { toggleValueChange(true); }

void ToggleEx::toggleValueChange(bool) {
    if (!toggle) return;
    // Read from the toggle itself, so both callers get the same result.
    bool on = toggle->isOn();
    if (useStateObj)
        for (ToggleStateObj& entry : stateObjs)
            if (entry.obj) entry.obj->setActive(on);
    if (useStateTxt)
        for (ToggleStateTxt& entry : stateTxts)
            if (entry.txt) entry.txt->color = on ? entry.onColor : entry.offColor;
    // sizeInfo is optional, so it is tested before its target is reached.
    if (useChangeToggleSize && sizeInfo && sizeInfo->target)
        sizeInfo->target->setSize(on ? sizeInfo->selectedSize : sizeInfo->normalSize);
}
