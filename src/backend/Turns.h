#pragma once
// The records serve one request at a time. Of those who wait, the one who has had the least time is next: however much somebody
// asks, and from however many addresses, he holds up the others for one request of each, or for a moment of a long one. What an
// address has had is only forgotten as others get as much. Every other turn goes to who has had none for longest: else a crowd
// that has just come would go first until each of them has had as much as a player who was there before.

#include <chrono>
#include <condition_variable>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>

namespace backend {

class Turns {
public:
    // Does the work, which throws nothing, when it is his turn. False when that has not come by the time that a game gives up, or
    // that he has gone: what he left behind would take the place of others.
    bool take(const std::string& who, const std::function<void()>& work, const std::function<bool()>& isGone = {});
    // Within long work, where others may change the records: lets those in who have had less time.
    void giveWay();

private:
    using Time = std::chrono::steady_clock;
    struct Waiting {
        const std::string& who;
        std::condition_variable called = {};
        bool isNext = false;
    };
    // All under the lock.
    double hadBy(const std::string& who) const;
    double lastTurnOf(const std::string& who) const;
    void begin(const std::string& who);
    void end();
    void handOn();

    std::mutex mutex_;
    bool busy_ = false;
    std::string served_;     // whose turn it is,
    Time::time_point since_; // and since when
    std::list<Waiting*> waiting_;
    // Seconds that each address has had while others waited. Who asked for none lately is only so far behind them: nobody saves
    // up.
    struct Had {
        double seconds = 0, turn = 0; // the number of his last one
    };
    std::map<std::string, Had> had_;
    double turns_ = 0; // so far
    double level_ = 0; // what the one who was served last had had, if that was the most
    bool inRow_ = false;
};

} // namespace backend
