/*
 * Reveals a label's text step by step. started() keeps the text and hides it; from
 * StartTypewriter() on, each frame() shows the first index_ characters, adds its time and lets
 * CharIndexPlus() move on by one when charTime is reached. Without a pointer symbol the label's
 * character limit does the hiding, otherwise showTyped() rewrites the text. Positions count
 * decoded characters, not bytes, so no character is cut in two.
 */
#include "ui/TW_Regular.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(TW_Regular);

void TW_Regular::describe(Describe& d) {
    d.field("LaunchOnStart", &TW_Regular::LaunchOnStart)
        .field("charTime", &TW_Regular::charTime)
        .field("unscaledTime", &TW_Regular::unscaledTime)
        .field("txtObj", &TW_Regular::txtObj)
        .field("pointer", &TW_Regular::pointer);
}

void TW_Regular::started() {
    if (!txtObj) txtObj = object()->get<Text>();
    if (!txtObj) return;
    ORIGINAL_TEXT = txtObj->text;
    text_ = text::decode(ORIGINAL_TEXT);
    n_l_list = MakeList(ORIGINAL_TEXT);
    txtObj->maxCharacters = 0;
    if (LaunchOnStart) StartTypewriter();
}

void TW_Regular::StartTypewriter() {
    start = true;
    time_ = 0;
    index_ = 0;
}

void TW_Regular::SkipTypewriter() {
    // A text of 10 characters goes to 9, so the next step still passes through the end in
    // CharIndexPlus() and runs the actions there. A finished text is left alone.
    if (!text_.empty() && index_ < text_.size()) index_ = text_.size() - 1;
}

void TW_Regular::addOnCompleteEvent(std::function<void()> action) { onCompleteActions.push_back(std::move(action)); }

std::string TW_Regular::GetPointerSymbol() const {
    return pointer > 0 && pointer < static_cast<int>(std::size(PointerSymbols)) ? PointerSymbols[pointer] : "";
}

std::vector<std::size_t> TW_Regular::MakeList(const std::string& text) {
    const std::u32string characters = text::decode(text);
    std::vector<std::size_t> breaks;
    for (std::size_t i = 0; i < characters.size(); ++i)
        if (characters[i] == U'\n') breaks.push_back(i);
    return breaks;
}

// As long as the whole text: blanks stand for what is still to come, and lines break where they will.
void TW_Regular::showTyped(const std::u32string& whole, const std::string& cursor, const std::vector<std::size_t>& lineBreaks) {
    std::u32string typed = whole.substr(0, index_);
    if (index_ < whole.size()) {
        typed += text::decode(cursor);
        // The cursor takes the place of characters to come: "abcd" with one typed and "_" becomes
        // "a_" and two blanks.
        for (std::size_t i = typed.size(); i < whole.size(); ++i) typed += std::ranges::count(lineBreaks, i) ? U'\n' : U' ';
    }
    txtObj->text = text::encode(typed);
    txtObj->maxCharacters = -1;
}

void TW_Regular::frame() {
    // At index_ == size the whole text is still to be drawn; one more step takes index_ past the
    // size, and the work ends here.
    if (!start || !txtObj || index_ > text_.size()) return;
    if (pointer > 0)
        showTyped(text_, GetPointerSymbol(), n_l_list);
    else // the label keeps its place for every word
        txtObj->maxCharacters = static_cast<int>(index_);
    const float real = steady_.step();
    if (unscaledTime)
        time_ += real;
    else if (Clock::delta() < 0.1f)
        time_ += Clock::delta();
    CharIndexPlus();
}

void TW_Regular::CharIndexPlus() {
    if (time_ < charTime) return;
    // Starting from 0 drops what went over charTime, so a frame types one character at most: at 60
    // frames a second, 0.033 s means every second frame.
    time_ = 0;
    if (++index_ != text_.size()) return;
    Log::info("txt end");
    while (!onCompleteActions.empty()) {
        // Taken off the list before it runs, so an action may add another, which this loop then
        // runs too.
        const auto action = std::move(onCompleteActions.back());
        onCompleteActions.pop_back();
        if (action) action();
    }
}

// Spare: nothing in the game calls these.

Task TW_Regular::MakeTypewriterText(std::string text, std::string cursor) {
    return MakeTypewriterTextWithNewLine(std::move(text), std::move(cursor), {});
}

Task TW_Regular::MakeTypewriterTextWithNewLine(std::string text, std::string cursor, std::vector<std::size_t> lineBreaks) {
    start = false;
    const std::u32string whole = text::decode(text);
    if (!txtObj || index_ > whole.size()) co_return;
    showTyped(whole, cursor, lineBreaks);
    // Lets CharIndexPlus() pass its time check for a charTime of up to 1 second.
    time_ += 1;
    co_await seconds(0.01f);
    CharIndexPlus();
    start = true;
}
