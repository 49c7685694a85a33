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

    void started() override;
    void frame() override;

private:
    std::string shown() const;
    SteadyTime steady_;
    float time_ = 0;
    std::size_t index_ = 0; // characters typed
    std::u32string text_;   // ORIGINAL_TEXT by characters
    std::vector<std::function<void()>> onCompleteActions;
};
