#pragma once

#include <utility>

// While a quiet one is there, cars and parts that are granted bring no notice: the goods tip shows them.
class QuietGrant {
public:
    static inline bool isQuiet = false;
    explicit QuietGrant(bool quiet) : before_(std::exchange(isQuiet, quiet)) {}
    ~QuietGrant() { isQuiet = before_; }
    QuietGrant(const QuietGrant&) = delete;

private:
    bool before_;
};
