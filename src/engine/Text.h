#pragma once
// UTF-8 text and the way numbers are written and read: always with a point, whatever the device's language.

#include <charconv>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace text {

// --- UTF-8. A broken byte counts as one character and decodes to U+FFFD.
std::size_t characters(std::string_view utf8);
std::string_view cut(std::string_view utf8, std::size_t characters); // at most that many characters
std::string_view cutUtf16(std::string_view utf8, std::size_t units); // never half a character
std::u32string decode(std::string_view utf8);
std::string encode(std::u32string_view characters);

// --- Splitting and joining.
std::vector<std::string> split(std::string_view text, std::string_view separator); // empty pieces kept: "" gives one
std::string join(const std::vector<std::string>& pieces, std::string_view separator);
std::string replace(std::string_view text, std::string_view from, std::string_view to); // every occurrence
std::string_view trim(std::string_view text);                                           // blanks, tabs, line breaks

// --- Numbers as text. Ties go away from zero.
std::string number(float value);                    // shortest form of 7 significant digits: "12.5", "270", "1.5E+08"
std::string fixed(float value, int decimals);       // exactly that many decimals: fixed(2, 1) == "2.0"
std::string padded(std::int64_t value, int digits); // at least that many digits: padded(7, 2) == "07"

// --- Text as numbers: blanks around and a leading sign are accepted, anything else or too large gives none.
std::optional<float> parseFloat(std::string_view text);
template <class Int = int> std::optional<Int> parseInt(std::string_view text) {
    text = trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Int value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

// Spare: nothing in the game calls these.
std::size_t utf16Length(std::string_view utf8); // two units for characters above U+FFFF
std::optional<double> parseDouble(std::string_view text);

} // namespace text
