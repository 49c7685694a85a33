/*
 * Turns a value into a width of the fill and moves the fill there. Both setters clamp the value
 * and store the target width in keep(); one then starts a coroutine that closes the gap in physics
 * steps, the other shows the width at once.
 */
#include "ui/UIProgressBar.h"

#include "core/helpers/Tools.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/ui/Theme.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(UIProgressBar);

void UIProgressBar::describe(Describe& d) {
    d.field("imgFill", &UIProgressBar::imgFill)
        .field("maxDuration", &UIProgressBar::maxDuration)
        .field("infoTxt", &UIProgressBar::infoTxt)
        .field("changeColor", &UIProgressBar::changeColor)
        .field("maxValue", &UIProgressBar::maxValue_);
}

void UIProgressBar::created() {
    if (!imgFill) return;
    valueTransform = imgFill->rect();
    // Measured before the anchors change below, since the width may depend on them.
    maxSize = valueTransform->width();
    // Held at its left edge from now on, however it was laid out.
    Vec2 min = valueTransform->anchorMin(), max = valueTransform->anchorMax(), pivot = valueTransform->pivot();
    // Moving the pivot to the left edge would shift the fill, so its position makes up for it: 200
    // wide with pivot 0.5 at 0 becomes -100.
    Vec2 place = valueTransform->anchoredPosition() - Vec2(pivot.x * valueTransform->sizeDelta().x, 0);
    valueTransform->setAnchors(min, {min.x, max.y});
    valueTransform->setPivot({0, pivot.y});
    valueTransform->setAnchoredPosition(place);
    // 200 units in 0.5 seconds make 400 units a second. Without a duration the speed is so high
    // that one step arrives.
    changeSpeed = maxDuration > 0 ? maxSize / maxDuration : 1e9f;
    progSize = valueToSize(progValue);
    showWidth(progSize);
}

float UIProgressBar::valueToSize(float value) const { return maxValue_ > 0 ? maxSize * value / maxValue_ : 0; }

void UIProgressBar::keep(float value) {
    // A new maximum does not touch the stored value or width; it counts from the next call on.
    progValue = maths::clamp(value, 0.0f, maxValue_);
    progSize = valueToSize(progValue);
}

void UIProgressBar::setValue(float value) {
    keep(value);
    co.stop();
    if (object()->isActive()) co = run(CoChangeValue());
}

void UIProgressBar::setValueNoTween(float value) {
    keep(value);
    showWidth(progSize);
}

void UIProgressBar::showWidth(float width) {
    if (!valueTransform) return;
    valueTransform->setWidth(width);
    if (changeColor) updateColor(maxSize > 0 ? width / maxSize : 0);
}

Task UIProgressBar::CoChangeValue() {
    if (!valueTransform) co_return;
    // progSize is read anew at each step, and moveTowards does not overshoot it, so the loop comes
    // to an end.
    for (float width = valueTransform->width(); !Tools::FloatEqual(width, progSize, 0.0001f); co_await nextPhysicsStep()) {
        width = maths::moveTowards(width, progSize, changeSpeed * Clock::kStep);
        showWidth(width);
    }
}

void UIProgressBar::updateColor(float rate) {
    // The limits belong to the lower colour: exactly 0.5 is orange and exactly 0.3 is "bad".
    if (imgFill)
        imgFill->color = rate > 0.5f ? *UiTheme::color("good") : rate > 0.3f ? Color(1, 0.5f, 0, 1) : *UiTheme::color("bad");
}

// Spare: nothing in the game calls these.

void UIProgressBar::updateInfoTxt(const std::string& str) {
    if (infoTxt) infoTxt->text = str;
}
