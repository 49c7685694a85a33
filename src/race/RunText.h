#pragma once
// Numbers in the text of a recorded run: the same on every device, whatever its language.

#include <optional>
#include <string>
#include <string_view>

namespace runtext {

// Seven significant digits, halves away from zero, no digit too many: 12.345, 0.0001, 270. From 10^7 on 1.234568E+07.
void append(std::string& text, float value);
void append(std::string& text, int value);

// Blanks around it, a sign, a fraction and an exponent are fine. None for anything else, and beyond what a float holds.
std::optional<float> read(std::string_view text);

// Cut, not rounded, to so many decimals; what would not fit into an int stays at its limit.
float cut(float value, int decimals); // 1 to 4

} // namespace runtext
