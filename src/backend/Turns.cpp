#include "backend/Turns.h"

#include <algorithm>
#include <chrono>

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
    busy_ = true;
    lock.unlock();
    const auto begin = std::chrono::steady_clock::now();
    work();
    lock.lock();
    time_.spend(who, std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    busy_ = !waiting_.empty();
    if (busy_) {
        Waiting* next = *std::ranges::max_element(waiting_, {}, [&](const Waiting* one) { return time_.left(one->who); });
        next->isNext = true;
        next->called.notify_one();
    }
    return true;
}

} // namespace backend
