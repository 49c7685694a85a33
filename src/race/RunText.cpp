/*
 * Writes and reads numbers with to_chars and from_chars, which ignore the locale. A float goes
 * through Decimal, which rounds it to seven digits and keeps its exponent; append() then only
 * decides where the point goes. No state is kept between calls.
 */
#include "race/RunText.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/Maths.h"

namespace runtext {
namespace {

constexpr int kDigits = 7;

// "d.ddd...e+XX" with all digits that a float may have: so a half is seen as one.
struct Decimal {
    std::string digits; // at most seven, without zeros at the end
    int exponent = 0;   // of the first one

    // Expects a finite magnitude above zero, which append() ensures. 120 decimals write any float
    // out exactly, so the eighth digit alone decides the rounding. It stands at index 8, because
    // the point takes index 1.
    explicit Decimal(float magnitude) {
        char buffer[160];
        const auto end = std::to_chars(buffer, buffer + sizeof buffer, magnitude, std::chars_format::scientific, 120).ptr;
        const std::string_view all(buffer, static_cast<std::size_t>(end - buffer));
        const std::size_t e = all.find('e');
        // from_chars accepts a minus but no plus, so a plus is skipped.
        std::from_chars(all.data() + e + 1 + (all[e + 1] == '+'), end, exponent);
        digits = all[0] + std::string(all.substr(2, kDigits - 1));
        if (all[kDigits + 1] >= '5') roundUp();
        digits.erase(digits.find_last_not_of('0') + 1);
    }

    // Carries through nines: 9999999 becomes 10000000 with the exponent one higher, and the
    // constructor then trims the zeros.
    void roundUp() {
        for (std::size_t i = digits.size(); i-- > 0;) {
            if (digits[i] != '9') {
                ++digits[i];
                return;
            }
            digits[i] = '0';
        }
        digits.insert(digits.begin(), '1');
        ++exponent;
    }
};

} // namespace

void append(std::string& text, int value) {
    char buffer[16];
    text.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
}

void append(std::string& text, float value) {
    if (value == 0 || !std::isfinite(value)) {
        text += '0';
        return;
    }
    if (value < 0) text += '-';
    const Decimal number(std::abs(value));
    const std::string& digits = number.digits;
    // Exponents from -5 to 6 are written plainly.
    if (number.exponent >= kDigits || number.exponent < -5) {
        text += digits[0];
        if (digits.size() > 1) text.append(1, '.').append(digits, 1);
        text += number.exponent < 0 ? "E-" : "E+";
        const int power = std::abs(number.exponent);
        if (power < 10) text += '0';
        append(text, power);
        return;
    }
    const auto whole = static_cast<std::size_t>(std::max(number.exponent + 1, 0)); // digits before the point
    // 0.00123 has exponent -3, so two zeros follow the point. 270 is held as "27" with three whole
    // digits and gets one zero back.
    if (whole == 0) {
        text.append("0.").append(static_cast<std::size_t>(-number.exponent - 1), '0').append(digits);
    } else if (digits.size() <= whole) {
        text.append(digits).append(whole - digits.size(), '0');
    } else
        text.append(digits, 0, whole).append(1, '.').append(digits, whole);
}

std::optional<float> read(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    text = text.substr(first, text.find_last_not_of(blanks) - first + 1);
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        // With its plus removed, "+-5" would otherwise pass as -5.
        if (text.starts_with('-')) return {};
    }
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    const auto single = static_cast<float>(value);
    // "inf" and "nan" are parsed without an error and are turned away here.
    if (!std::isfinite(single)) return {};
    return single;
}

// Cuts toward zero: 12.349 with 2 decimals becomes 1234.9, then 1234, then 12.34.
float cut(float value, int decimals) {
    static constexpr float more[] = {10, 100, 1000, 10000}, less[] = {0.1f, 0.01f, 0.001f, 0.0001f};
    const int at = std::clamp(decimals, 1, 4) - 1;
    return static_cast<float>(maths::truncToInt(value * more[at])) * less[at];
}

} // namespace runtext
