/*
 * Ring buffer over a vector whose length stays fixed after construction. Push writes at `tail`,
 * Pop takes from `head`, and both wrap to slot 0 at the end. The two are equal when the queue is
 * empty and also when it is full, so `size` tells these cases apart.
 */
#pragma once

#include <cstddef>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

// Keeps the newest `cap` values; `cap` is at least 1.
template <typename T> class CircleQueue {
public:
    explicit CircleQueue(int cap) : data(static_cast<std::size_t>(cap)) {}

    int Count() const { return size; }
    void Push(T val) {
        at(tail) = std::move(val);
        tail = NextIndex(tail);
        // A full queue has just lost its oldest value, so `head` follows `tail`. With three slots
        // holding 1, 2, 3, pushing 4 overwrites slot 0 and both move to 1.
        if (size == capacity())
            head = tail;
        else
            ++size;
    }
    bool Pop(T& val) {
        if (size == 0) {
            val = T{};
            return false;
        }
        // Leaves a default value in the slot, so the queue keeps nothing of what was popped.
        val = std::exchange(at(head), T{});
        head = NextIndex(head);
        --size;
        return true;
    }
    T Pop() {
        T val;
        Pop(val);
        return val;
    }
    const T& operator[](int idx) const { return at((head + idx) % capacity()); } // 0 is the oldest; not checked against Count
    T FrontValue() const { return size == 0 ? T{} : at(head); }
    T TailValue() const { return size == 0 ? T{} : at(PrevIndex(tail)); }
    int NextIndex(int idx) const { return idx + 1 == capacity() ? 0 : idx + 1; }
    int PrevIndex(int idx) const { return idx == 0 ? capacity() - 1 : idx - 1; }
    std::string toString() const { // the slots as they are stored
        std::ostringstream text;
        text << "CircleQueue{ ";
        for (const char* separator = ""; const T& val : data) text << std::exchange(separator, ", ") << val;
        text << " }";
        return text.str();
    }

private:
    int capacity() const { return static_cast<int>(data.size()); }
    T& at(int idx) { return data[static_cast<std::size_t>(idx)]; }
    const T& at(int idx) const { return data[static_cast<std::size_t>(idx)]; }
    std::vector<T> data;
    int head = 0, tail = 0, size = 0;
};
