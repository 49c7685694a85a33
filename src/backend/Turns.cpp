#include "backend/Turns.h"

namespace backend {

bool Turns::take(const std::string& who, const std::function<void()>& work) {
    std::unique_lock lock(mutex_);
    if (busy_) {
        Waiting me{who};
        waiting_.push_back(&me);
        const bool called = me.called.wait_for(lock, std::chrono::seconds(15), [&] { return me.isNext; });
        waiting_.remove(&me);
        if (!called) return false;
    }
    busy_ = true, served_ = who, since_ = Time::now();
    lock.unlock();
    work();
    lock.lock();
    handOn();
    return true;
}

void Turns::giveWay() {
    std::unique_lock lock(mutex_);
    if (Time::now() - since_ < std::chrono::milliseconds(5)) return;
    const std::string who = served_;
    Waiting me{who};
    waiting_.push_front(&me); // before his other requests: only one of them is half done
    handOn();
    me.called.wait(lock, [&] { return me.isNext; });
    waiting_.remove(&me);
    served_ = who, since_ = Time::now();
}

void Turns::handOn() {
    time_.spend(served_, std::chrono::duration<double>(Time::now() - since_).count());
    busy_ = !waiting_.empty();
    if (!busy_) return;
    Waiting* next = waiting_.front();
    for (Waiting* one : waiting_)
        if (one->who != next->who && time_.left(one->who) > time_.left(next->who)) next = one;
    next->isNext = true;
    next->called.notify_one();
}

} // namespace backend
