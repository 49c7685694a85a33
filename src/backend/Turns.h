#pragma once
// The records serve one request at a time. Of those who wait, the one who has lately taken the least time is next: however much
// somebody asks, he holds up the others for one request of his, or for a moment of a long one.

#include <chrono>
#include <condition_variable>
#include <functional>
#include <list>
#include <mutex>
#include <string>

#include "backend/Limiter.h"

namespace backend {

class Turns {
public:
    // Does the work, which throws nothing, when it is his turn. False when that has not come by the time that a game gives up.
    bool take(const std::string& who, const std::function<void()>& work);
    // Within long work, where others may change the records: lets those in who have taken less time.
    void giveWay();

private:
    using Time = std::chrono::steady_clock;
    struct Waiting {
        const std::string& who;
        std::condition_variable called = {};
        bool isNext = false;
    };
    void handOn(); // under the lock

    std::mutex mutex_;
    bool busy_ = false;
    std::string served_;     // whose turn it is,
    Time::time_point since_; // and since when
    std::list<Waiting*> waiting_;
    Limiter time_{1, 0.05}; // s
};

} // namespace backend
