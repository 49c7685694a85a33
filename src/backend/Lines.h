#pragma once
// Who is connected, and what his requests and answers hold of the memory. When there is too little of either, it is taken from
// the address that has the most. For any thread.

#include <chrono>
#include <cstddef>
#include <map>
#include <mutex>
#include <string>

namespace backend {

class Lines {
public:
    using Id = const void*;
    static constexpr unsigned kMost = 256, kMostFromOne = 24;

    // There is always room for a new line: the one that has been silent longest goes.
    void add(Id line, int socket, const std::string& address, double patience);
    void remove(Id line);                 // before its socket is closed
    void heard(Id line);                  // something has come over it
    void expect(Id line, double seconds); // the same; and by then whoever is at its other end must have got on with it
    void endOverdue();                    // who sends a byte now and then would hold his line for ever

    // Memory of one request with its answer. A small one always gets it.
    class Hold {
    public:
        Hold(Lines& lines, std::string address) : lines_(lines), address_(std::move(address)) {}
        Hold(const Hold&) = delete;
        ~Hold();
        bool grow(std::size_t bytes);

    private:
        Lines& lines_;
        std::string address_;
        std::size_t size_ = 0;
    };

private:
    using Time = std::chrono::steady_clock;
    struct Line {
        int socket;
        std::string address;
        Time::time_point heard, until;
    };
    using Entry = std::map<Id, Line>::iterator;
    static Time::time_point in(double seconds);
    Entry end(Entry line);

    std::mutex mutex_;
    std::map<Id, Line> lines_;
    std::map<std::string, std::size_t> held_; // bytes by address
    std::size_t allHeld_ = 0;
};

} // namespace backend
