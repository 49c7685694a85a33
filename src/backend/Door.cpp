#include "backend/Door.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <linux/filter.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace backend {
namespace {

constexpr std::chrono::seconds kShutOut{5};
constexpr std::size_t kMostShutOut = 200; // what the system takes in one filter
constexpr std::chrono::milliseconds kRound{500};
constexpr std::size_t kMostWaiting = 100;      // each is an open file
constexpr std::chrono::minutes kRemembered{1}; // who was let in before is as good as new
constexpr int kSendBuffer = 64 << 10;          // else the system would keep for a slow reader what the server does not

} // namespace

Door::Door(int port, bool open) : open_(open), socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<std::uint16_t>(port));
    place.sin_addr.s_addr = htonl(open ? INADDR_ANY : INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    const int yes = 1;
    setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    setsockopt(socket_, SOL_SOCKET, SO_SNDBUF, &kSendBuffer, sizeof kSendBuffer); // its lines inherit it
    if (bind(socket_, reinterpret_cast<sockaddr*>(&place), size) != 0 || listen(socket_, SOMAXCONN) != 0 ||
        getsockname(socket_, reinterpret_cast<sockaddr*>(&place), &size) != 0) {
        const std::string why = std::strerror(errno);
        ::close(socket_);
        throw std::runtime_error("no server can listen on port " + std::to_string(port) + ": " + why);
    }
    port_ = ntohs(place.sin_port);
}

Door::~Door() {
    for (const Knock& knock : waiting_) ::close(knock.socket);
    ::close(socket_);
}

void Door::close() {
    closed_ = true;
    shutdown(socket_, SHUT_RDWR);
}

void Door::attend(const std::function<bool()>& hasRoom, const std::function<void(int, const sockaddr_in&)>& comes,
                  const std::function<void()>& meanwhile) {
    for (Time::time_point round = Time::now(); !closed_;) {
        Knock knock{};
        socklen_t size = sizeof knock.from;
        if (knock.socket = accept4(socket_, reinterpret_cast<sockaddr*>(&knock.from), &size, SOCK_CLOEXEC); knock.socket >= 0) {
            if (admits(knock.from))
                queue(knock);
            else
                ::close(knock.socket);
        } else if (errno == EAGAIN) {
            pollfd someone{socket_, POLLIN, 0};
            poll(&someone, 1, waiting_.empty() ? static_cast<int>(kRound.count()) : 1);
        } else { // such as too many open files
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        while (!waiting_.empty() && hasRoom()) {
            const Knock first = next();
            if (hasHungUp(first.socket))
                ::close(first.socket);
            else
                letIn_[first.from.sin_addr.s_addr] = Time::now(), comes(first.socket, first.from);
        }
        if (Time::now() < round) continue;
        round = Time::now() + kRound;
        if (std::erase_if(shutOut_, [](const auto& entry) { return entry.second < Time::now(); })) tellSystem();
        std::erase_if(letIn_, [](const auto& entry) { return entry.second < Time::now() - kRemembered; });
        meanwhile();
    }
}

// There is always room for one more: whoever has come first from the address with the most here has to go.
void Door::queue(const Knock& knock) {
    waiting_.push_back(knock);
    if (waiting_.size() <= kMostWaiting) return;
    std::map<std::uint32_t, int> counts;
    for (const Knock& one : waiting_) ++counts[one.from.sin_addr.s_addr];
    const auto first = std::ranges::max_element(waiting_, {}, [&](const Knock& one) { return counts[one.from.sin_addr.s_addr]; });
    ::close(first->socket);
    waiting_.erase(first);
}

Door::Knock Door::next() {
    const auto first = std::ranges::min_element(waiting_, {}, [&](const Knock& one) {
        const auto last = letIn_.find(one.from.sin_addr.s_addr);
        return last == letIn_.end() ? Time::time_point() : last->second;
    });
    const Knock knock = *first;
    waiting_.erase(first);
    return knock;
}

bool Door::admits(const sockaddr_in& from) {
    if (!open_ || pace_.allow(addressOf(from))) return true;
    if (shutOut_.size() < kMostShutOut && shutOut_.try_emplace(ntohl(from.sin_addr.s_addr), Time::now() + kShutOut).second)
        tellSystem();
    return false;
}

// A packet filter: load the sender's address, drop it if it is one of these, else keep it whole. Lines inherit it, but only ask
// it about their own address, which was not shut out when they came.
void Door::tellSystem() {
    constexpr std::uint32_t sender = static_cast<std::uint32_t>(SKF_NET_OFF + 12);
    std::vector<sock_filter> steps = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, sender)};
    for (const auto& [address, until] : shutOut_)
        steps.insert(steps.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, address, 0, 1), BPF_STMT(BPF_RET | BPF_K, 0)});
    steps.push_back(BPF_STMT(BPF_RET | BPF_K, 0xFFFFFFFF));
    const sock_fprog filter{static_cast<unsigned short>(steps.size()), steps.data()};
    setsockopt(socket_, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter);
}

std::string addressOf(const sockaddr_in& place) {
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &place.sin_addr, text, sizeof text);
    return text;
}

bool hasHungUp(int socket) {
    pollfd line{socket, POLLRDHUP, 0};
    return poll(&line, 1, 0) > 0;
}

} // namespace backend
