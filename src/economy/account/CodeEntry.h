#pragma once

#include <string>

#include "engine/Describe.h"
#include "engine/ui/Controls.h"
#include "online/OnlineState.h"

// A field for a redeem code and the button that sends it. The windows that have one say the outcome each in its way.
class CodeEntry {
public:
    using Result = OnlineState::CodeResult;
    virtual ~CodeEntry() = default;

    Ref<InputField> codeInput;
    Ref<Button> requestCDKeyBtn;
    bool cdKeyRequesting = false;

    void verifyCDKey(const std::string& keyStr); // the goods come by themselves, also when the window has gone
    void resetCDKeyRequestState();

protected:
    template <typename Window> static void describeEntry(Describe& d, const char* input = "codeInput") {
        d.field(input, static_cast<Ref<InputField> Window::*>(&CodeEntry::codeInput))
            .field("requestCDKeyBtn", static_cast<Ref<Button> Window::*>(&CodeEntry::requestCDKeyBtn))
            .handler("onWritten", &Window::onWritten);
    }
    virtual Component* window() = 0;
    virtual void codeAnswered(Result result) = 0; // once for each code, unless the window has gone
    void sendCode();                              // what the player has typed
    void sendByEnter();                           // each window's onWritten(), which its field calls
    void showCodeEntry();                         // ready for a code
    static void openSocialPage();
    static bool hasSocialPage();
};
