#pragma once
// Where connections come in. It does nothing else, so that it is never far behind. Who knocks too often finds it shut for a
// while: the system drops his knocks before they queue up in front of everybody else's.

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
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

    // Hands on each socket that comes, until close() is called on another thread. `meanwhile` is called twice a second.
    void attend(const std::function<void(int socket, const sockaddr_in& from)>& comes, const std::function<void()>& meanwhile);
    void close();

private:
    using Time = std::chrono::steady_clock;
    bool admits(const sockaddr_in& from);
    void tellSystem();

    const bool open_;
    int socket_ = -1, port_ = 0;
    std::atomic<bool> closed_ = false;
    Limiter pace_{120, 30};                             // by address: each line is a thread
    std::map<std::uint32_t, Time::time_point> shutOut_; // address, until when
};

std::string addressOf(const sockaddr_in& place); // "127.0.0.1"

} // namespace backend
