#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "ui/SteadyTime.h"

class Text;

// Types the text of its label, one character after the other.
class TW_Regular : public Component {
public:
    static void describe(Describe& d);
    static inline const char* const PointerSymbols[] = {"None", "<", "_", "|", ">"};

    bool LaunchOnStart = true;
    float charTime = 0.033f; // seconds
    bool unscaledTime = true;
    Ref<Text> txtObj; // none given: the one on its object
    int pointer = 0;  // symbol behind what is typed, 0: none
    std::string ORIGINAL_TEXT;
    bool start = false; // typing

    void StartTypewriter();
    void SkipTypewriter();                                 // the next character is the last one
    void addOnCompleteEvent(std::function<void()> action); // once; the one added last runs first
    std::string GetPointerSymbol() const;
    static std::vector<std::size_t> MakeList(const std::string& text); // where its lines break, counted in characters

    void started() override;
    void frame() override;

    // Spare: nothing in the game calls these.
    // One character each, without waiting for `charTime`. The frames' own typing rests meanwhile.
    Task MakeTypewriterText(std::string text, std::string cursor);
    Task MakeTypewriterTextWithNewLine(std::string text, std::string cursor, std::vector<std::size_t> lineBreaks);

private:
    void showTyped(const std::u32string& whole, const std::string& cursor, const std::vector<std::size_t>& lineBreaks);
    void CharIndexPlus(); // when its time has come
    SteadyTime steady_;
    float time_ = 0;
    std::size_t index_ = 0;            // characters typed
    std::u32string text_;              // ORIGINAL_TEXT by characters
    std::vector<std::size_t> n_l_list; // its line breaks
    std::vector<std::function<void()>> onCompleteActions;
};
