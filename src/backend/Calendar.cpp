#include "backend/Calendar.h"

#include <algorithm>
#include <utility>

namespace backend {
namespace {

constexpr std::int64_t kDay = 86400; // s

} // namespace

Calendar::Calendar(std::function<std::int64_t()> clock, std::function<std::int64_t()> passed, Memory last)
    : clock_(std::move(clock)), passed_(std::move(passed)) {
    const std::int64_t shown = now(), time = passed_();
    if (!last.latest) last = {shown, shown, shown, 0};
    // How long the server was off only the clock can say. More than a day has to wait until the clock is believed.
    const std::int64_t off = std::clamp<std::int64_t>(shown - (shown < last.latest ? last.least : last.latest), 0, kDay);
    over_ = last.over + off - time, least_ = last.least + off - time;
    latest_ = last.latest - time, since_ = time - off - last.watched;
}

std::int64_t Calendar::over() {
    const std::int64_t time = passed_(), shown = now() - time;
    least_ = std::min(least_, shown);
    if (time - since_ > 7 * kDay) {
        over_ = std::max(over_, std::exchange(least_, shown)), since_ = time;
        latest_ = std::max(over_, shown); // one glance ahead does not last for ever
    }
    return std::min(over_, shown) + time;
}

std::int64_t Calendar::latest() {
    latest_ = std::max(latest_, now() - passed_());
    return latest_ + passed_();
}

Calendar::Memory Calendar::memory() {
    const std::int64_t time = passed_();
    return {over_ + time, least_ + time, latest(), time - since_};
}

} // namespace backend
