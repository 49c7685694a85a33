#pragma once
// The computer that the game runs on.

#include <string>

namespace Device {
std::string locale(); // language and country of the system: "de_DE", "zh_TW"; "en" when it names none
}
