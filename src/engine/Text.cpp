/*
 * Reads and writes UTF-8, splits and joins strings, and turns numbers into text and back without
 * regard to the locale. The UTF-8 readers all take characters through next(), so they agree on
 * what counts as one, broken bytes included. Floats are written by way of Decimal: decimalOf()
 * gets the digits, round() shortens them, plain() sets the point and signedText() adds the sign.
 * Functions that return a string_view point into the caller's text, which has to outlive the
 * result.
 */
#include "engine/Text.h"

#include <algorithm>
#include <cmath>

namespace text {
namespace {

constexpr char32_t kBroken = 0xFFFD;

// Takes one character off the front. Overlong forms, surrogates and cut sequences are broken.
char32_t next(std::string_view& rest) {
    // Bytes past the end read as 0, which is no continuation byte, so a sequence cut off by the
    // end fails the check below. The text itself must not be empty, as at least one byte is
    // removed.
    auto byte = [&](std::size_t i) { return i < rest.size() ? static_cast<unsigned char>(rest[i]) : 0u; };
    unsigned first = byte(0);
    // C0 and C1 could only begin overlong forms, and F5 upwards would lie beyond U+10FFFF, so they
    // count as broken like a stray continuation byte.
    std::size_t length = first < 0x80                    ? 1
                         : first >= 0xC2 && first < 0xE0 ? 2
                         : first >= 0xE0 && first < 0xF0 ? 3
                         : first >= 0xF0 && first < 0xF5 ? 4
                                                         : 0;
    // Strips the length bits from the first byte. E2 82 AC has length 3: E2 & 0F gives 2, then six
    // bits from each following byte make 20AC.
    char32_t result = length == 1 ? first : first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        // Length 0 marks the sequence as broken and also ends the loop.
        if ((byte(i) & 0xC0) != 0x80) length = 0;
        result = result << 6 | (byte(i) & 0x3F);
    }
    if ((length == 3 && (result < 0x800 || (result >= 0xD800 && result < 0xE000))) ||
        (length == 4 && (result < 0x10000 || result > 0x10FFFF)))
        length = 0;
    // A broken sequence gives up just its first byte, so a good character right behind it is still
    // found.
    rest.remove_prefix(std::max<std::size_t>(length, 1));
    return length == 0 ? kBroken : result;
}

std::size_t units(char32_t character) { return character > 0xFFFF ? 2 : 1; }

// A magnitude as decimal digits, the first one not 0 (except for zero), and the power of ten of the first.
struct Decimal {
    // 12.5 is "125" with exponent 1, 0.05 is "5" with exponent -2.
    std::string digits;
    int exponent = 0;
};

// Rounds the digits after the first `count`, a 5 upwards.
void round(Decimal& decimal, int count) {
    if (count >= static_cast<int>(decimal.digits.size())) return;
    // With a count of 0 the first digit alone decides whether a 1 appears one place higher; below
    // 0 the value is too small for that and no digits remain, which plain() shows as zeros.
    bool up = count >= 0 && decimal.digits[count] >= '5';
    decimal.digits.resize(std::max(count, 0));
    int i = count - 1;
    for (; up && i >= 0; --i) {
        if (decimal.digits[i] != '9') {
            ++decimal.digits[i];
            return;
        }
        decimal.digits[i] = '0';
    }
    // The carry ran through all the digits: "996" cut to two becomes "00", then "100" with the
    // exponent one higher.
    if (up) {
        decimal.digits.insert(decimal.digits.begin(), '1');
        ++decimal.exponent;
    }
}

// Seven significant digits of the exact value, without zeros at the end.
Decimal decimalOf(float magnitude) {
    char buffer[160]; // a float has at most 112 significant digits
    // 111 places after the point hold any float exactly, so round() sees the true digits and a tie
    // is a real tie.
    auto end =
        std::to_chars(buffer, buffer + sizeof buffer, static_cast<double>(magnitude), std::chars_format::scientific, 111).ptr;
    std::string_view written(buffer, end - buffer);
    std::size_t e = written.find('e');
    Decimal result{std::string(written.substr(0, 1)) + std::string(written.substr(2, e - 2)),
                   parseInt(written.substr(e + 1)).value_or(0)};
    round(result, 7);
    // Zero consists of zeros alone; the max keeps one of them.
    result.digits.erase(std::max<std::size_t>(result.digits.find_last_not_of('0') + 1, 1));
    return result;
}

// Digits with `decimals` places after the point; missing ones are zeros.
std::string plain(const Decimal& decimal, int decimals) {
    auto digit = [&](int power) {
        int i = decimal.exponent - power;
        return i >= 0 && i < static_cast<int>(decimal.digits.size()) ? decimal.digits[i] : '0';
    };
    std::string result;
    // Starts at the ones or higher, so that 0.05 gets its leading "0" before the point.
    for (int power = std::max(decimal.exponent, 0); power >= -decimals; --power) {
        if (power == -1) result += '.';
        result += digit(power);
    }
    return result;
}

std::string notFinite(float value) { return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity"; }

std::string signedText(float value, std::string magnitude) {
    // A negative value that was rounded to nothing loses its sign: -0.04 with one decimal is
    // "0.0".
    bool zero = magnitude.find_first_not_of("0.") == std::string::npos;
    return value < 0 && !zero ? "-" + magnitude : magnitude;
}

template <class Float> std::optional<Float> parse(std::string_view text) {
    text = trim(text);
    // from_chars takes no plus sign. "+-5" keeps its plus and is therefore refused.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::string_view digits = text.substr(text.starts_with('-') ? 1 : 0);
    if (digits.empty() || !(digits[0] == '.' || (digits[0] >= '0' && digits[0] <= '9'))) return std::nullopt; // "inf", "nan"
    Float value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

} // namespace

std::size_t characters(std::string_view utf8) {
    std::size_t count = 0;
    for (; !utf8.empty(); ++count) next(utf8);
    return count;
}

std::string_view cut(std::string_view utf8, std::size_t characters) {
    std::string_view rest = utf8;
    for (; characters > 0 && !rest.empty(); --characters) next(rest);
    return utf8.substr(0, utf8.size() - rest.size());
}

std::string_view cutUtf16(std::string_view utf8, std::size_t limit) {
    std::string_view rest = utf8;
    while (!rest.empty()) {
        std::string_view before = rest;
        std::size_t size = units(next(rest));
        // `before` still includes the character that doesn't fit. With a limit of 2, "a" followed
        // by U+1F600 gives "a", as the second needs two units and one is left.
        if (size > limit) return utf8.substr(0, utf8.size() - before.size());
        limit -= size;
    }
    return utf8;
}

std::u32string decode(std::string_view utf8) {
    std::u32string result;
    while (!utf8.empty()) result += next(utf8);
    return result;
}

std::string encode(std::u32string_view characters) {
    std::string result;
    for (char32_t c : characters) {
        if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = kBroken;
        if (c < 0x80) {
            result += static_cast<char>(c);
            continue;
        }
        int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        // The shift builds the length mark: C0, E0 or F0 for one, two or three further bytes.
        // U+20AC has two: E0 | 2 is E2, then 82 and AC follow.
        result += static_cast<char>((0xFF80 >> more & 0xFF) | c >> 6 * more);
        while (more-- > 0) result += static_cast<char>(0x80 | (c >> 6 * more & 0x3F));
    }
    return result;
}

std::vector<std::string> split(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    std::size_t at;
    // An empty separator is found everywhere and would never use up the text, so the text stays
    // whole. This also makes replace() with an empty `from` change nothing.
    while (!separator.empty() && (at = text.find(separator)) != std::string_view::npos) {
        pieces.emplace_back(text.substr(0, at));
        text.remove_prefix(at + separator.size());
    }
    pieces.emplace_back(text);
    return pieces;
}

std::string join(const std::vector<std::string>& pieces, std::string_view separator) {
    std::string result;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (i > 0) result += separator;
        result += pieces[i];
    }
    return result;
}

std::string replace(std::string_view text, std::string_view from, std::string_view to) { return join(split(text, from), to); }

std::string_view trim(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n\v\f";
    std::size_t first = text.find_first_not_of(kBlanks);
    return first == std::string_view::npos ? std::string_view() : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

std::string number(float value) {
    if (!std::isfinite(value)) return notFinite(value);
    Decimal decimal = decimalOf(std::fabs(value));
    // Digits behind the point: 12.5 has 3 - 1 - 1 = 1. For 270, "27" with exponent 2, it is -1 and
    // plain() fills in the zero.
    int fraction = static_cast<int>(decimal.digits.size()) - 1 - decimal.exponent;
    if (decimal.exponent < 7 && decimal.exponent >= -5) return signedText(value, plain(decimal, std::max(fraction, 0)));
    std::string mantissa = plain({decimal.digits, 0}, static_cast<int>(decimal.digits.size()) - 1);
    return signedText(value, mantissa + (decimal.exponent < 0 ? "E-" : "E+") + padded(std::abs(decimal.exponent), 2));
}

std::string fixed(float value, int decimals) {
    if (!std::isfinite(value)) return notFinite(value);
    Decimal decimal = decimalOf(std::fabs(value));
    // Keeps the digits down to the last place wanted. 0.96 with one decimal: exponent -1 gives a
    // count of 1, "9" rounds up to "10" with exponent 0, written "1.0". decimalOf() has kept seven
    // digits, so places beyond those are zeros.
    round(decimal, decimal.exponent + 1 + decimals);
    return signedText(value, plain(decimal, decimals));
}

std::string padded(std::int64_t value, int digits) {
    std::string result = std::to_string(value);
    // The minus is not counted as a digit, and the zeros go behind it: padded(-7, 2) is "-07".
    std::size_t sign = value < 0, missing = static_cast<std::size_t>(std::max(digits, 0)) + sign;
    if (result.size() < missing) result.insert(sign, missing - result.size(), '0');
    return result;
}

std::optional<float> parseFloat(std::string_view text) { return parse<float>(text); }

// Spare: nothing in the game calls these.

std::size_t utf16Length(std::string_view utf8) {
    std::size_t count = 0;
    while (!utf8.empty()) count += units(next(utf8));
    return count;
}

std::optional<double> parseDouble(std::string_view text) { return parse<double>(text); }

} // namespace text
