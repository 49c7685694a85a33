/*
 * Builds keys for outside ids, adds counters without wrapping, and turns dates into text and back.
 * dateText and parseDate share one form, six numbers from year to second joined by "-", so a
 * change to one needs the same change to the other.
 */
#include "core/store/StoreKeys.h"

#include <algorithm>
#include <limits>

#include <fmt/format.h>

namespace store {

// No other key begins with "@".
std::string foreignKey(std::string_view id, std::string_view ending) { return fmt::format("@{}{}", id, ending); }

// Adds in 64 bits, where two ints cannot overflow, then clamps: 2147483647 plus 1 stays
// 2147483647.
int plus(int a, int b) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{a} + b, Limits::min(), Limits::max()));
}

// A negative addNum lowers the count: 3 with -5 gives 0.
int countDown(int count, int addNum) { return std::max(plus(count, addNum), 0); }

std::string dateText(const WallClock::Date& date) {
    return fmt::format("{:04}-{:02}-{:02}-{:02}-{:02}-{:02}", date.year, date.month, date.day, date.hour, date.minute,
                       date.second);
}

std::optional<WallClock::Date> parseDate(std::string_view text) {
    std::vector<std::string> parts = text::split(text, "-");
    WallClock::Date date;
    int* numbers[] = {&date.year, &date.month, &date.day, &date.hour, &date.minute, &date.second};
    if (parts.size() != std::size(numbers)) return std::nullopt;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        std::optional<int> number = text::parseInt(parts[i]);
        if (!number) return std::nullopt;
        *numbers[i] = *number;
    }
    std::optional<std::int64_t> seconds = WallClock::localSeconds(date);
    if (!seconds) return std::nullopt;
    return WallClock::date(*seconds + WallClock::zoneOffset1970()); // with its day of the week and of the year
}

} // namespace store
