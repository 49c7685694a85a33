#include "backend/Calendar.h"

#include <algorithm>
#include <utility>

namespace backend {
namespace {

constexpr std::int64_t kLongestOff = 86400, kWeek = 7 * 86400; // s

} // namespace

Calendar::Calendar(std::function<std::int64_t()> clock, std::function<std::int64_t()> passed, Memory last)
    : clock_(std::move(clock)), passed_(std::move(passed)) {
    const std::int64_t shown = now(), time = passed_();
    if (!last.date) last = {0, shown, shown, 0}; // the clock may be wrong: nothing is over yet
    // How long the server was off only the clock can say. More than a day has to wait until the clock is believed.
    const std::int64_t off = std::clamp<std::int64_t>(shown - last.date, 0, kLongestOff);
    over_ = last.over + off - time, least_ = last.least + off - time;
    date_ = last.date - time, since_ = time - off - last.watched;
}

bool Calendar::isSet() const { return now() >= kEarliest; }

std::int64_t Calendar::over() {
    const std::int64_t time = passed_(), shown = now() - time;
    if (isSet()) {
        least_ = std::min(least_, shown);
        if (time - since_ > kWeek) over_ = std::exchange(least_, shown), since_ = time;
    }
    return std::min(over_, shown) + time;
}

std::int64_t Calendar::date() {
    const std::int64_t time = passed_();
    if (isSet()) date_ = now() - time;
    return std::max(date_, over_) + time;
}

Calendar::Memory Calendar::memory() {
    const std::int64_t time = passed_();
    return {over_ + time, least_ + time, isSet() ? now() : date_ + time, time - since_};
}

} // namespace backend
