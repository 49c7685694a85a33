/*
 * Edits a text by keyboard. A click, or the first letter typed while the field has the focus,
 * starts the typing; handleKeys() then works through the input events of the frame until
 * deactivate() ends it. Typed and erased characters, setText() and Escape all go through change(),
 * which stores the text, shows it and then tells the listeners. caret_ counts characters, not
 * bytes, so edits decode the text to UTF-32 and encode it again.
 */
#include <algorithm>
#include <utility>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(InputField);

void InputField::describe(Describe& d) {
    Selectable::describe(d);
    d.field("textComponent", &InputField::textComponent)
        .field("placeholder", &InputField::placeholder)
        .field("characterLimit", &InputField::characterLimit)
        .field("content", &InputField::content)
        .field("readOnly", &InputField::readOnly)
        .field("replacesFull", &InputField::replacesFull)
        .field("text", &InputField::text_)
        .field("onValueChanged", &InputField::onValueChanged)
        .field("onEndEdit", &InputField::onEndEdit);
}

void InputField::created() { showText(); }

// Judges one character before it goes in at `place`. With Decimal and "1.5" a further "." is
// refused, and "-" passes just at place 0. Letters takes digits too; the default keeps out control
// characters.
static bool accepts(InputField::Content content, char32_t c, std::size_t place, const std::u32string& text) {
    bool digit = c >= U'0' && c <= U'9';
    switch (content) {
    case InputField::Content::Whole:
        return digit || (c == U'-' && place == 0);
    case InputField::Content::Decimal:
        return digit || (c == U'-' && place == 0) || (c == U'.' && text.find(U'.') == text.npos);
    case InputField::Content::Letters:
        return digit || (c >= U'a' && c <= U'z') || (c >= U'A' && c <= U'Z');
    default:
        return c >= 32 && c != 127;
    }
}

void InputField::change(const std::string& text) {
    // A shorter text pulls the caret back to its end: at 5, when Escape brings back 3 characters,
    // it lands on 3.
    caret_ = std::min(caret_, static_cast<int>(text::characters(text)));
    bool changed = text != text_;
    text_ = text;
    showText();
    // Comes last, when text, caret and display already agree, since a listener may read the field
    // or end the typing.
    if (changed) onValueChanged.call(object(), text_);
}

void InputField::setText(const std::string& text) {
    caret_ = static_cast<int>(text::characters(text));
    change(text);
}

void InputField::showText() {
    if (textComponent) {
        // Typed tags such as "<b>" must show as they are. A password gets one star for each
        // character, so caret_ fits the shown text as well.
        textComponent->richText = false;
        textComponent->text = content == Content::Password ? std::string(text::characters(text_), '*') : text_;
    }
    if (placeholder) placeholder->object()->setActive(text_.empty() && !editing_);
}

void InputField::type(const std::string& characters) {
    if (readOnly) return;
    std::u32string all = text::decode(text_);
    const bool full = characterLimit > 0 && static_cast<int>(all.size()) >= characterLimit;
    // The first typing after activate() may replace a full text: with a limit of 3 and "abc", an
    // "x" leaves "x". The mark goes even where nothing is replaced, so later characters are
    // inserted as usual.
    if (std::exchange(untouched_, false) && replacesFull && full) all.clear(), caret_ = 0;
    for (char32_t c : text::decode(characters)) {
        auto place = static_cast<std::size_t>(caret_);
        // Checked for each character, so of a long input the part that fits goes in and the rest
        // is dropped.
        if (!accepts(content, c, place, all) || (characterLimit > 0 && all.size() >= static_cast<std::size_t>(characterLimit)))
            continue;
        all.insert(place, 1, c);
        ++caret_;
    }
    change(text::encode(all));
}

// Shared by all fields: isTyping() stays true for the rest of that frame, so that whoever asks it
// does not also act on the Enter that closed the field.
static std::int64_t endedFrame = -1; // in which typing ended last

void InputField::activate() {
    if (editing_ || !isUsable()) return;
    // Set before the focus moves, so a call back into activate() returns at its first line.
    editing_ = untouched_ = true;
    before_ = text_;
    caret_ = static_cast<int>(text::characters(text_));
    if (Focus::control() != object()) Focus::point(object());
    showText();
}

void InputField::deactivate() {
    if (!editing_) return;
    // Cleared before the listeners run, so a deactivate() from one of them does not call onEndEdit
    // again.
    editing_ = false;
    endedFrame = Clock::frame();
    showText();
    onEndEdit.call(object(), text_);
}

void InputField::onDisabled() {
    Selectable::onDisabled();
    deactivate();
}

void InputField::OnPointerClick(PointerData&) { activate(); }

bool InputField::handleKeys() {
    // Who sees the focus on a field simply types. The space bar presses it, like any control.
    const auto isLetter = [](const InputEvent& event) { return event.kind == InputEvent::Kind::Text && event.text != " "; };
    // Must come before the loop, which then types this same letter; otherwise the first one would
    // be lost.
    if (std::ranges::any_of(Input::events(), isLetter)) activate();
    if (!editing_) return false;
    std::u32string all;
    for (const InputEvent& event : Input::events()) {
        if (event.kind == InputEvent::Kind::Text) type(event.text);
        if (event.kind != InputEvent::Kind::KeyDown) continue;
        // Decoded anew for each key, as an earlier event of the same frame may have changed the
        // text.
        all = text::decode(text_);
        int count = static_cast<int>(all.size());
        auto erase = [&](int at) {
            if (readOnly || at < 0 || at >= count) return;
            all.erase(static_cast<std::size_t>(at), 1);
            caret_ = at;
            change(text::encode(all));
        };
        switch (event.key) {
        case Key::Left:
            caret_ = std::max(caret_ - 1, 0);
            break;
        case Key::Right:
            caret_ = std::min(caret_ + 1, count);
            break;
        case Key::Home:
            caret_ = 0;
            break;
        case Key::End:
            caret_ = count;
            break;
        case Key::Backspace:
            erase(caret_ - 1);
            break;
        case Key::Delete:
            erase(caret_);
            break;
        case Key::Escape:
            change(before_);
            [[fallthrough]];
        case Key::Enter:
        case Key::Tab:
            deactivate();
            return true;
        default:
            // Other keys leave `untouched_` alone; moving or erasing clears it, and a full text is
            // then no longer replaced.
            continue;
        }
        untouched_ = false;
        if (!editing_) return true; // a listener ended it
    }
    return true;
}

// The caret: a thin line of its own object, made when typing starts.
void InputField::frame() {
    SceneObject* mark = textComponent ? textComponent->object()->child("Caret") : nullptr;
    if (!editing_ || !textComponent) {
        if (mark) mark->setActive(false);
        return;
    }
    if (!mark) {
        mark = SceneObject::create("Caret", textComponent->object());
        mark->add<Image>()->raycastTarget = false;
    }
    mark->setActive(std::fmod(Clock::realTime(), 1.0) < 0.6);
    auto* image = mark->get<Image>();
    image->color = textComponent->color;
    Text::Caret place = textComponent->caret(caret_);
    RectTransform* line = image->rect();
    Rect box = textComponent->rect()->rect();
    line->setAnchors(Vec2(0), Vec2(0));
    // The position lies on the baseline, so a fifth of the line hangs below it: 4 of 20 units.
    line->setPivot({0.5f, 0.2f});
    line->setSizeDelta({2, place.height});
    // From the frame of the rectangle to the distance from its lower left corner, where the
    // anchors are.
    line->setAnchoredPosition(place.position - Vec2(box.x, box.y));
}

bool EventSystem::isTyping() {
    const auto* field = Focus::control() ? Focus::control()->get<InputField>() : nullptr;
    return (field && field->isFocused()) || endedFrame == Clock::frame();
}
