#pragma once

#include <algorithm>
#include <string>

#include "core/helpers/Tools.h"

// "MM:SS:CC"; a negative time shows as 0.
inline std::string raceTimeText(float seconds) {
    return Tools::convertToMinuteTime(std::max(maths::truncToInt(seconds * 1000), 0));
}
// 0: no race was finished yet.
inline std::string bestTimeText(float seconds) { return seconds > 0 ? raceTimeText(seconds) : "--:--:--"; }
