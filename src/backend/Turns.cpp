/*
 * Lets callers of take() run their work one after another, chosen by the time they have used. The
 * mutex guards the books but is free while work runs; busy_ holds the place meanwhile. begin()
 * opens a turn's account, end() closes it, and handOn() wakes one waiter, leaving busy_ set so
 * that no newcomer slips in between.
 */
#include "backend/Turns.h"

#include <algorithm>

namespace backend {
namespace {

constexpr double kHeadStart = 0.2; // s; what a game asks for as it starts

} // namespace

bool Turns::take(const std::string& who, const std::function<void()>& work, const std::function<bool()>& isGone) {
    std::unique_lock lock(mutex_);
    if (busy_) {
        Waiting me{who};
        waiting_.push_back(&me);
        const Time::time_point end = Time::now() + std::chrono::seconds(15);
        while (!me.called.wait_for(lock, std::chrono::milliseconds(100), [&] { return me.isNext; }))
            if (Time::now() > end || (isGone && isGone())) break;
        waiting_.remove(&me);
        if (!me.isNext) return false;
        if (isGone && isGone()) {
            // The turn was already given to him, so it must be passed on; otherwise busy_ would
            // stay true with nobody at work.
            handOn();
            return false;
        }
    }
    busy_ = true;
    begin(who);
    lock.unlock();
    work();
    lock.lock();
    end();
    return true;
}

void Turns::giveWay() {
    std::unique_lock lock(mutex_);
    if (Time::now() - since_ < std::chrono::milliseconds(2)) return;
    const std::string who = served_;
    Waiting me{who};
    waiting_.push_front(&me); // before his other requests: only one of them is half done
    // May pick this same entry again; isNext is then set already and the wait below returns at
    // once.
    end();
    me.called.wait(lock, [&] { return me.isNext; });
    waiting_.remove(&me);
    begin(who);
}

double Turns::hadBy(const std::string& who) const {
    const auto entry = had_.find(who);
    const double least = level_ - kHeadStart;
    return entry == had_.end() ? least : std::max(entry->second.seconds, least);
}

double Turns::lastTurnOf(const std::string& who) const {
    const auto entry = had_.find(who);
    return entry == had_.end() ? 0 : entry->second.turn;
}

void Turns::begin(const std::string& who) {
    served_ = who, since_ = Time::now();
    had_[who] = {hadBy(who), ++turns_};
    level_ = std::max(level_, had_[who].seconds);
}

void Turns::end() {
    if (std::ranges::any_of(waiting_, [&](const Waiting* one) { return one->who != served_; }))
        had_[served_].seconds += std::chrono::duration<double>(Time::now() - since_).count();
    // Dropping these leaves hadBy() unchanged: with level_ 5, an entry of 4.7 counts as 4.8
    // whether it is kept or missing.
    if (had_.size() > 1000) std::erase_if(had_, [&](const auto& entry) { return entry.second.seconds <= level_ - kHeadStart; });
    handOn();
}

void Turns::handOn() {
    busy_ = !waiting_.empty();
    if (!busy_) return;
    inRow_ = !inRow_;
    Waiting* next = *std::ranges::min_element(
        waiting_, {}, [&](const Waiting* one) { return inRow_ ? lastTurnOf(one->who) : hadBy(one->who); });
    next->isNext = true;
    next->called.notify_one();
}

} // namespace backend
