/*
 * Writes numbers with a comma between groups of three digits; the int and float overloads convert
 * and pass on to the long long one.
 */
#include "core/helpers/Amount.h"

#include <algorithm>

#include "engine/Maths.h"

std::string amount(long long number) {
    std::string digits = std::to_string(number);
    const std::size_t first = number < 0 ? 1 : 0;
    // Works from the right and stops short of the sign: "-1234567" becomes "-1234,567", then
    // "-1,234,567", while "-123" gets no comma.
    for (std::size_t at = digits.size(); at > first + 3;) digits.insert(at -= 3, 1, ',');
    return digits;
}

std::string amount(int number) { return amount(static_cast<long long>(number)); }
std::string amount(float number) { // balances may outgrow an int
    constexpr float most = 9e18f;
    // Only NaN differs from itself and becomes 0; infinities and huge values are clamped so that
    // the cast stays in range.
    return amount(static_cast<long long>(number == number ? std::clamp(number, -most, most) : 0.0f));
}
