#include "ui/TW_Regular.h"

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
    txtObj->maxCharacters = 0;
    if (LaunchOnStart) StartTypewriter();
}

void TW_Regular::StartTypewriter() {
    start = true;
    time_ = 0;
    index_ = 0;
}

void TW_Regular::SkipTypewriter() {
    if (!text_.empty() && index_ < text_.size()) index_ = text_.size() - 1;
}

void TW_Regular::addOnCompleteEvent(std::function<void()> action) { onCompleteActions.push_back(std::move(action)); }

std::string TW_Regular::GetPointerSymbol() const {
    return pointer > 0 && pointer < static_cast<int>(std::size(PointerSymbols)) ? PointerSymbols[pointer] : "";
}

// As long as the whole text: blanks stand for what is still to come, and lines break where they will.
std::string TW_Regular::shown() const {
    std::u32string typed = text_.substr(0, index_);
    if (index_ < text_.size()) {
        typed += text::decode(GetPointerSymbol());
        for (std::size_t i = typed.size(); i < text_.size(); ++i) typed += text_[i] == U'\n' ? U'\n' : U' ';
    }
    return text::encode(typed);
}

void TW_Regular::frame() {
    if (!start || !txtObj || index_ > text_.size()) return;
    if (pointer > 0) {
        txtObj->text = shown();
        txtObj->maxCharacters = -1;
    } else // the label keeps its place for every word
        txtObj->maxCharacters = static_cast<int>(index_);
    const float real = steady_.step();
    if (unscaledTime)
        time_ += real;
    else if (Clock::delta() < 0.1f)
        time_ += Clock::delta();
    if (time_ < charTime) return;
    time_ = 0;
    if (++index_ != text_.size()) return;
    Log::info("txt end");
    while (!onCompleteActions.empty()) {
        const auto action = std::move(onCompleteActions.back());
        onCompleteActions.pop_back();
        if (action) action();
    }
}
