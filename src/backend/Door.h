#pragma once
// Where connections come in. It does nothing else, so that it is never far behind. While there is no room, they wait here, and
// those whose address was let in longest ago go first. Who knocks too often finds the door shut for a while: the system drops his
// knocks before they queue up in front of everybody else's.

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <string>

#include <netinet/in.h>

#include "backend/Limiter.h"

namespace backend {

class Door {
public:
    Door(int port, bool open); // 0: any free one; open to the network or to this computer alone. Throws std::runtime_error
    Door(const Door&) = delete;
    ~Door();
    int port() const { return port_; }

    // Hands on each socket that comes and is still there, until close() is called on another thread. `meanwhile` is called twice
    // a second.
    void attend(const std::function<bool()>& hasRoom, const std::function<void(int socket, const sockaddr_in& from)>& comes,
                const std::function<void()>& meanwhile);
    void close();

private:
    using Time = std::chrono::steady_clock;
    struct Knock {
        int socket;
        sockaddr_in from;
    };
    bool admits(const sockaddr_in& from);
    void tellSystem();
    void queue(const Knock& knock);
    Knock next();

    const bool open_;
    int socket_ = -1, port_ = 0;
    std::atomic<bool> closed_ = false;
    Limiter pace_{120, 30};                             // by address: each line is a thread
    std::map<std::uint32_t, Time::time_point> shutOut_; // address, until when
    std::list<Knock> waiting_;
    std::map<std::uint32_t, Time::time_point> letIn_; // address, when last
};

std::string addressOf(const sockaddr_in& place); // "127.0.0.1"
bool hasHungUp(int socket);                      // the other end, or this one by shutdown()

} // namespace backend
