#pragma once
// What goes on beside the game: work on other threads, and requests. In which frame it is done depends on the computer.

#include <chrono>
#include <future>

struct Beside {
    // For games that have to go the same way each time: who looks whether something is done waits for it, and requests are
    // carried out one by one, in their order. To be set before the first of them.
    static inline bool waits = false;

    template <typename T> static bool isDone(const std::future<T>& work) {
        if (waits) work.wait();
        return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
};
