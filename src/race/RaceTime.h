#pragma once

#include <algorithm>
#include <cmath>
#include <string>

#include "core/helpers/Tools.h"

// "MM:SS:CC"; a negative time shows as 0.
inline std::string raceTimeText(float seconds) {
    return Tools::convertToMinuteTime(std::max(maths::truncToInt(seconds * 1000), 0));
}
// 0: no race was finished yet.
inline std::string bestTimeText(float seconds) { return seconds > 0 ? raceTimeText(seconds) : "--:--:--"; }

// One decimal, halves to the even one, none when it is 0.
inline std::string shortDecimal(float value) {
    const int tenths = static_cast<int>(std::nearbyint(static_cast<double>(value) * 10));
    const std::string whole = std::to_string(tenths / 10);
    return tenths % 10 ? whole + "." + std::to_string(std::abs(tenths % 10)) : whole;
}
