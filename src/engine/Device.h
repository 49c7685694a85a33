#pragma once
// The computer that the game runs on.

#include <string>

namespace Device {
std::string locale(); // language and country of the system: "de_DE", "zh_TW"; "en" when it names none
bool openWebPage(const std::string& address); // in the browser; false, and nothing is opened, for other than http and https
std::string id();     // 32 hexadecimal digits, the same at every start with the same persistent folder
}
