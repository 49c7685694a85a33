#pragma once
// How often somebody may do something: so many times at once, then so many a second.

#include <algorithm>
#include <chrono>
#include <string>
#include <unordered_map>

namespace backend {

class Limiter {
public:
    Limiter(double atOnce, double perSecond) : atOnce_(atOnce), perSecond_(perSecond) {}

    bool allow(const std::string& who) {
        const double now = seconds();
        if (used_.size() > 10000) std::erase_if(used_, [&](const auto& entry) { return left(entry.second, now) >= atOnce_; });
        if (used_.size() > 100000) used_.clear();
        auto [entry, isNew] = used_.try_emplace(who, Used{atOnce_, now});
        Used& used = entry->second;
        used = {left(used, now), now};
        if (used.left < 1) return false;
        used.left -= 1;
        return true;
    }

    // Whether it would be allowed now; costs nothing.
    bool allows(const std::string& who) const {
        const auto entry = used_.find(who);
        return entry == used_.end() || left(entry->second, seconds()) >= 1;
    }

private:
    static double seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
    struct Used {
        double left, at;
    };
    double left(const Used& used, double now) const { return std::min(atOnce_, used.left + (now - used.at) * perSecond_); }

    double atOnce_, perSecond_;
    std::unordered_map<std::string, Used> used_;
};

} // namespace backend
