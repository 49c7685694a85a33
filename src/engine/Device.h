#pragma once
// The computer that the game runs on.

#include <functional>
#include <string>

namespace Device {
std::string locale();                         // language and country of the system: "de_DE", "zh_TW"; "en" when it names none
bool openWebPage(const std::string& address); // in the browser; false, and nothing is opened, for other than http and https
// 32 hexadecimal digits, made by chance, by which servers know this player again. A persistent folder keeps its own.
std::string id();
// Before the first id(): a new persistent folder takes over the id that this user had before, so that a lost store costs nothing
// that lies on a server. Two games at the same time are two players all the same.
void keepIdForUser();
// Nothing that this program prints waits for its reader any more: a paused terminal (Ctrl+S) would stop the game, and a server
// with all its players. What he does not take is lost.
void printWithoutWaiting();

struct WindowControl {
    std::function<bool()> isFullScreen;
    std::function<void(bool)> setFullScreen;
    explicit operator bool() const { return static_cast<bool>(setFullScreen); }
};
inline WindowControl window; // false without a window that the player sees
} // namespace Device
