#include "backend/Calendar.h"

#include <algorithm>

namespace backend {

Calendar::Calendar(std::function<std::int64_t()> clock, std::function<std::int64_t()> passed, std::optional<std::int64_t> last)
    : clock_(std::move(clock)), passed_(std::move(passed)) {
    const auto [earlier, later] = std::minmax({now(), last.value_or(now())});
    believed_ = earlier - passed_(), latest_ = later - passed_();
}

std::int64_t Calendar::over() {
    constexpr std::int64_t doubt = 7 * 86400; // s
    const std::int64_t time = passed_(), shown = now() - time;
    if (shown > believed_ && !doubted_) doubted_ = time;
    if (shown <= believed_ || time - *doubted_ > doubt) believed_ = shown, doubted_.reset();
    return believed_ + time;
}

std::int64_t Calendar::latest() {
    latest_ = std::max(latest_, now() - passed_());
    return latest_ + passed_();
}

} // namespace backend
