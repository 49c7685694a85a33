#pragma once
// Whoever stores something for 40 days shall have it for 40 days, also when this computer's clock was wrong: until the network
// had put it right after a start, because somebody turned it, or for days and over many starts. For one thread at a time.

#include <cstdint>
#include <functional>

namespace backend {

class Calendar {
public:
    // What the records keep of it from one start to the next.
    struct Memory {
        std::int64_t over = 0, least = 0, date = 0; // in seconds since 1970; 0: nothing was kept
        std::int64_t watched = 0;                   // s of the present week
    };
    // `clock`: seconds since 1970 as the computer shows them. `passed`: those that have really passed, from any beginning.
    Calendar(std::function<std::int64_t()> clock, std::function<std::int64_t()> passed, Memory last);

    std::int64_t now() const { return clock_(); }
    static constexpr std::int64_t kEarliest = 1735689600; // the year 2025: no server is older
    bool isSet() const; // else it shows 1970 or so, as without a battery until the network tells the time
    std::int64_t passed() const { return passed_(); }
    // What was stored until then is over. A clock that is ahead is only believed once it has been for a whole week.
    std::int64_t over();
    // From when on something new is stored: now. While the clock is not set, or shows what is surely over, it goes on from the
    // last date that was known.
    std::int64_t date();
    Memory memory();

private:
    std::function<std::int64_t()> clock_, passed_;
    // All less what had passed.
    std::int64_t over_, date_;
    std::int64_t least_, since_; // the earliest time that the clock has shown in the present week, and when that began
};

} // namespace backend
