#pragma once
// Whoever stores something for 40 days shall have it for 40 days, also when this computer's clock was wrong: until the network
// had put it right after a start, or because somebody turned it. For one thread at a time.

#include <cstdint>
#include <functional>
#include <optional>

namespace backend {

class Calendar {
public:
    // `clock`: seconds since 1970 as the computer shows them. `passed`: those that have really passed, from any beginning.
    // `last`: what the clock showed when something was last stored.
    Calendar(std::function<std::int64_t()> clock, std::function<std::int64_t()> passed, std::optional<std::int64_t> last);

    std::int64_t now() const { return clock_(); }
    std::int64_t passed() const { return passed_(); }
    // What was stored until then is over. A clock that is ahead is only believed after a week.
    std::int64_t over();
    // From when on something new is stored: the latest time that the clock has shown, and what has passed since.
    std::int64_t latest();

private:
    std::function<std::int64_t()> clock_, passed_;
    std::int64_t believed_, latest_;      // both less what had passed
    std::optional<std::int64_t> doubted_; // since when
};

} // namespace backend
