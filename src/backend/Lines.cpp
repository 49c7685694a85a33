/*
 * Keeps the table of connections and the count of held memory, both under one mutex. Ending a line
 * only shuts its socket down and forgets the entry: closing the socket is left to its owner, whose
 * later `remove` then finds nothing.
 */
#include "backend/Lines.h"

#include <algorithm>

#include <sys/socket.h>

namespace backend {
namespace {

constexpr std::size_t kSmallHold = 128 << 10, kMostHeldByOne = 6 << 20, kMostHeld = 96 << 20; // bytes

} // namespace

Lines::Time::time_point Lines::in(double seconds) {
    return Time::now() + std::chrono::duration_cast<Time::duration>(std::chrono::duration<double>(seconds));
}

Lines::Entry Lines::end(Entry line) {
    shutdown(line->second.socket, SHUT_RDWR);
    return lines_.erase(line);
}

void Lines::add(Id line, int socket, const std::string& address, double patience) {
    std::lock_guard lock(mutex_);
    std::map<std::string, unsigned> counts;
    for (const auto& [id, other] : lines_) ++counts[other.address];
    const bool hasEnough = counts[address] >= kMostFromOne;
    if (hasEnough || lines_.size() >= kMost)
        end(std::ranges::min_element(lines_, {}, [&](const auto& entry) {
            const Line& other = entry.second;
            // The smallest pair goes. With 24 lines from this address, its own come first, as
            // false sorts before true; otherwise those of the address with the most lines: 20 give
            // 236, 3 give 253. Among equals the longest silent one goes.
            return std::pair(hasEnough ? other.address != address : kMost - counts[other.address], other.heard);
        }));
    lines_[line] = {socket, address, Time::now(), in(patience)};
}

void Lines::remove(Id line) {
    std::lock_guard lock(mutex_);
    lines_.erase(line);
}

void Lines::heard(Id line) {
    std::lock_guard lock(mutex_);
    if (const Entry found = lines_.find(line); found != lines_.end()) found->second.heard = Time::now();
}

void Lines::expect(Id line, double seconds) {
    std::lock_guard lock(mutex_);
    if (const Entry found = lines_.find(line); found != lines_.end())
        found->second.heard = Time::now(), found->second.until = in(seconds);
}

void Lines::endOverdue() {
    std::lock_guard lock(mutex_);
    for (Entry line = lines_.begin(); line != lines_.end();)
        line = Time::now() > line->second.until ? end(line) : std::next(line);
}

bool Lines::Hold::grow(std::size_t bytes) {
    std::lock_guard lock(lines_.mutex_);
    std::size_t& own = lines_.held_[address_];
    // A part of what is still free, so that those who came first cannot have all of it.
    const std::size_t share = std::min(kMostHeldByOne, (kMostHeld - std::min(lines_.allHeld_, kMostHeld)) / 8);
    // With 80 MB held, an address may have 2 MB. Small holds pass regardless and can push the sum
    // over the limit, hence the inner `min` above.
    if (size_ + bytes > kSmallHold && own + bytes > share) return false;
    size_ += bytes, own += bytes, lines_.allHeld_ += bytes;
    return true;
}

Lines::Hold::~Hold() {
    std::lock_guard lock(lines_.mutex_);
    lines_.allHeld_ -= size_;
    // Empty entries go, or the map would keep every address.
    if ((lines_.held_[address_] -= size_) == 0) lines_.held_.erase(address_);
}

} // namespace backend
