#pragma once
// The computer that the game runs on.

#include <functional>
#include <string>

namespace Device {
std::string locale(); // language and country of the system: "de_DE", "zh_TW"; "en" when it names none
bool openWebPage(const std::string& address); // in the browser; false, and nothing is opened, for other than http and https
std::string id();     // 32 hexadecimal digits, the same at every start with the same persistent folder

struct WindowControl {
    std::function<bool()> isFullScreen;
    std::function<void(bool)> setFullScreen;
    explicit operator bool() const { return static_cast<bool>(setFullScreen); }
};
inline WindowControl window; // false without a window that the player sees
}
