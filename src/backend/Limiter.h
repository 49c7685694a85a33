/*
 * Keeps for each name how much was left at its last use, and works out from the time gone by what
 * has come back since. It has no lock, so callers on several threads need one.
 */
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
        if (!allows(who)) return false;
        spend(who, 1);
        return true;
    }
    bool allows(const std::string& who) const { return left(who) >= 1; } // costs nothing

    double left(const std::string& who) const {
        const auto entry = used_.find(who);
        // Who is not known has everything left.
        return entry == used_.end() ? atOnce_ : left(entry->second, seconds());
    }
    // Also more than he has left.
    void spend(const std::string& who, double amount) {
        const double now = seconds();
        // Entries that are full again say the same as none, so dropping them changes nothing.
        // Beyond 100,000 all are dropped, and everybody starts afresh.
        if (used_.size() > 10000) std::erase_if(used_, [&](const auto& entry) { return left(entry.second, now) >= atOnce_; });
        if (used_.size() > 100000) used_.clear();
        const double before = left(who);
        used_[who] = {before - amount, now};
    }

private:
    static double seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
    struct Used {
        double left, at;
    };
    // With 300 at once and 30 a second, 0 left becomes 60 after two seconds, and never more than
    // 300.
    double left(const Used& used, double now) const { return std::min(atOnce_, used.left + (now - used.at) * perSecond_); }

    double atOnce_, perSecond_;
    std::unordered_map<std::string, Used> used_;
};

} // namespace backend
