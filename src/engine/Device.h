#pragma once
// The computer that the game runs on.

#include <filesystem>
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
// The id proves who the player is, and his settings have it too: no other user of this computer reads what the game writes from
// now on, nor what it wrote there before. `store`: the persistent folder to come; "": the user's own.
void keepIdSecret(const std::filesystem::path& store);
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
