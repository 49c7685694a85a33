/*
 * Implements the controls that the player operates. The base class keeps the pressed and hovered
 * flags that pointer events set, and glides colour and scale towards the state they give. Toggles
 * sign up with a group when created and leave it when destroyed; switching one on switches the
 * others of its group off. A slider turns pointer positions and arrow keys into a value, and
 * redraws its fill and handle from it. Listeners may destroy the control that calls them, so code
 * that goes on after such a call checks a Ref first.
 */
#include "engine/ui/Controls.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(Selectable);
REGISTER_COMPONENT(Button);
REGISTER_COMPONENT(Toggle);
REGISTER_COMPONENT(ToggleGroup);
REGISTER_COMPONENT(Slider);

// --- all controls

void Selectable::describe(Describe& d) {
    d.field("interactable", &Selectable::interactable)
        .field("targetGraphic", &Selectable::targetGraphic)
        .field("normalColor", &Selectable::normalColor)
        .field("hoverColor", &Selectable::hoverColor)
        .field("pressedColor", &Selectable::pressedColor)
        .field("disabledColor", &Selectable::disabledColor)
        .field("pressedScale", &Selectable::pressedScale)
        .field("focusable", &Selectable::focusable)
        .field("firstFocus", &Selectable::firstFocus)
        .field("buys", &Selectable::buys);
}

bool Selectable::isUsable() const { return interactable && isActive() && UiTree::isUsable(object()); }

// Not usable outranks pressed, and pressed outranks hovered. Each call covers a share of the
// remaining way, the frame's time over 0.08 seconds: a frame of 16 ms covers a fifth. Unscaled
// time keeps controls moving when the game's clock is slowed.
Color Selectable::glide(bool usable) {
    Color wanted = !usable ? disabledColor : pressed_ ? pressedColor : hovered_ ? hoverColor : normalColor;
    float scale = usable && pressed_ ? pressedScale : 1;
    // A negative red marks that nothing was shown yet, so the first frame takes the state's look
    // at once instead of gliding from a meaningless colour.
    if (shown_.r < 0) {
        shown_ = wanted;
        scale_ = scale;
    }
    float step = Clock::unscaledDelta() / 0.08f;
    shown_ = maths::lerp(shown_, wanted, step);
    // Going a share of the way each time only approaches the target, so the last 0.002 are jumped.
    scale_ = std::abs(scale - scale_) < 0.002f ? scale : maths::lerp(scale_, scale, step);
    return shown_;
}

void Selectable::OnPointerDown(PointerData&) { pressed_ = true; }
void Selectable::OnPointerUp(PointerData&) { pressed_ = false; }
void Selectable::OnPointerEnter(PointerData&) { hovered_ = true; }
void Selectable::OnPointerExit(PointerData&) { hovered_ = false; }
// The vector is never deleted, so controls that are taken down while the program ends still find
// it.
static std::vector<const Selectable*>& controlsOn() {
    static auto* controls = new std::vector<const Selectable*>;
    return *controls;
}

bool Selectable::anyTakesFocus() {
    return std::ranges::any_of(controlsOn(), [](const Selectable* c) { return c->focusable && c->isUsable(); });
}

void Selectable::onEnabled() { controlsOn().push_back(this); }

// Forgets the pointer's state and the shown colour, so a control that was switched off while held
// comes back at rest and without a glide.
void Selectable::onDisabled() {
    std::erase(controlsOn(), this);
    pressed_ = hovered_ = false;
    shown_.r = -1;
    scale_ = 1;
}

void Button::describe(Describe& d) {
    Selectable::describe(d);
    d.field("onClick", &Button::onClick);
}

void Button::press() {
    if (isUsable()) onClick.call(object(), object());
}

void Button::OnPointerClick(PointerData&) {
    // Called before press(), since a listener of the click may destroy the button, and also for a
    // button that isn't usable.
    if (clicked) clicked(*this, isUsable());
    press();
}

// --- toggles

void Toggle::describe(Describe& d) {
    Selectable::describe(d);
    d.field("isOn", &Toggle::isOn_)
        .field("onMark", &Toggle::onMark)
        .field("page", &Toggle::page)
        .field("offMark", &Toggle::offMark)
        .field("group", &Toggle::group)
        .field("onValueChanged", &Toggle::onValueChanged);
}

void Toggle::created() {
    if (!group && object()->parent()) group = object()->parent()->getInParents<ToggleGroup>();
    if (group) group->toggles_.push_back(this);
    showMarks();
}

void Toggle::destroyed() {
    // Clears out entries whose toggle is already gone along with this one.
    if (group) std::erase_if(group->toggles_, [&](const Ref<Toggle>& t) { return !t || t.get() == this; });
}

void Toggle::fieldsSet() { showMarks(); }

void Toggle::showMarks() {
    if (onMark) onMark->setActive(isOn_);
    if (page) page->setActive(isOn_);
    if (offMark) offMark->setActive(!isOn_);
}

void Toggle::setIsOnWithoutNotify(bool on) {
    isOn_ = on;
    showMarks();
}

void Toggle::setIsOn(bool on) {
    if (on == isOn_) return;
    // Refused only while both the toggle and its group are active; setIsOnWithoutNotify() doesn't
    // ask and can leave the group with none on.
    if (!on && group && group->isActive() && isActive() && !group->allowSwitchOff && group->active() == this)
        return; // one stays on
    setIsOnWithoutNotify(on);
    Ref<Toggle> self = this;
    // The new state is set before any listener runs, and the others are switched off and told
    // before this toggle's own listeners. A listener of another toggle may destroy this one, which
    // `self` then shows.
    if (on && group)
        for (Toggle* other : group->toggles())
            if (other != this && other->isOn_) {
                other->setIsOnWithoutNotify(false);
                other->onValueChanged.call(other->object(), false);
                if (!self) return;
            }
    onValueChanged.call(object(), on);
}

void Toggle::OnPointerClick(PointerData&) {
    if (clicked) clicked(*this, isUsable());
    if (isUsable()) setIsOn(!isOn_);
}

void ToggleGroup::describe(Describe& d) { d.field("allowSwitchOff", &ToggleGroup::allowSwitchOff); }

std::vector<Toggle*> ToggleGroup::toggles() const {
    std::vector<Toggle*> found;
    for (const Ref<Toggle>& toggle : toggles_)
        if (toggle) found.push_back(toggle);
    return found;
}

Toggle* ToggleGroup::active() const {
    for (const Ref<Toggle>& toggle : toggles_)
        if (toggle && toggle->isOn_) return toggle;
    return nullptr;
}

// --- slider

void Slider::describe(Describe& d) {
    Selectable::describe(d);
    d.field("fill", &Slider::fill)
        .field("handle", &Slider::handle)
        .field("minValue", &Slider::minValue)
        .field("maxValue", &Slider::maxValue)
        .field("wholeNumbers", &Slider::wholeNumbers)
        .field("vertical", &Slider::vertical)
        .field("step", &Slider::step)
        .field("value", &Slider::value_)
        .field("onValueChanged", &Slider::onValueChanged);
}

void Slider::created() { show(); }
void Slider::fieldsSet() { show(); }

float Slider::normalizedValue() const {
    // An empty range would divide by zero.
    return maxValue == minValue ? 0 : maths::clamp01((value_ - minValue) / (maxValue - minValue));
}

void Slider::setValueWithoutNotify(float value) {
    // NaN is the one value that differs from itself; the old value stays.
    if (!(value == value)) return; // not a number
    // Rounding comes before clamping, so the limits win: with whole numbers from 0.5 to 3, a value
    // of 0.2 rounds to 0 and ends at 0.5.
    value_ = maths::clamp(wholeNumbers ? std::round(value) : value, minValue, maxValue);
    show();
}

void Slider::setValue(float value) {
    float before = value_;
    setValueWithoutNotify(value);
    // Compared after rounding and clamping: setting 3.2 on a whole-number slider that stands at 3
    // tells nobody.
    if (value_ != before) onValueChanged.call(object(), value_);
}

// Only the fill's far anchor moves, so it stretches; both anchors of the handle move together, so
// it travels without changing its size.
void Slider::show() {
    float share = normalizedValue();
    int axis = vertical ? 1 : 0;
    if (fill) {
        Vec2 far = fill->anchorMax();
        far[axis] = share;
        fill->setAnchors(fill->anchorMin(), far);
    }
    if (handle) {
        Vec2 min = handle->anchorMin(), max = handle->anchorMax();
        min[axis] = max[axis] = share;
        handle->setAnchors(min, max);
    }
}

void Slider::follow(const PointerData& data) {
    if (!isUsable()) return;
    // The track is what the handle runs in.
    auto* track = handle && handle->parentRect() ? handle->parentRect()
                  : fill && fill->parentRect()   ? fill->parentRect()
                                                 : object()->get<RectTransform>();
    if (!track) return;
    Rect box = track->rect();
    Vec2 at = track->toLocal(data.position);
    float length = vertical ? box.height : box.width;
    // Counted from the track's near edge: on a track from -100 to 100, a pointer at 50 gives 0.75.
    // A track without length leaves the value alone.
    if (length > 0) setNormalizedValue(maths::clamp01((vertical ? at.y - box.y : at.x - box.x) / length));
}

void Slider::OnPointerDown(PointerData& data) {
    Selectable::OnPointerDown(data);
    follow(data);
}
void Slider::OnDrag(PointerData& data) { follow(data); }

bool Slider::adjust(Vec2 direction) {
    float along = vertical ? direction.y : direction.x;
    if (along == 0 || !isUsable()) return false;
    // A tenth of a short whole-number range could round to nothing, so at least 1 is taken: 0 to 4
    // gives 0.4, which becomes 1.
    float by = step > 0       ? step
               : wholeNumbers ? std::max(1.0f, std::round((maxValue - minValue) / 10))
                              : (maxValue - minValue) / 10;
    const float before = value_;
    setValue(value_ + along * by);
    // A horizontal slider keeps the key even at its end; a vertical one gives it back when the
    // value didn't move.
    return !vertical || value_ != before; // past a list's end the keys go on
}

// Spare: nothing in the game calls these.

void ToggleGroup::setAllOff() {
    // Goes past setIsOn(), which would refuse to switch off the last one. A listener may destroy
    // the group, so it is checked before the next toggle.
    for (Toggle* toggle : toggles())
        if (toggle->isOn_) {
            Ref<ToggleGroup> self = this;
            toggle->setIsOnWithoutNotify(false);
            toggle->onValueChanged.call(toggle->object(), false);
            if (!self) return;
        }
}
