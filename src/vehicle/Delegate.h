#pragma once

#include <functional>
#include <vector>

#include "engine/Object.h"

// An event that any number of owners may subscribe to, each once. A change during a call counts from the next call on;
// a destroyed owner hears nothing more.
template <typename... A> class Delegate {
public:
    template <typename C> void add(C* owner, void (C::*operation)(A...)) {
        remove(owner);
        entries_.push_back({owner, [owner, operation](A... arguments) { (owner->*operation)(arguments...); }});
    }
    void remove(const Object* owner) {
        std::erase_if(entries_, [owner](const Entry& entry) { return !entry.owner || entry.owner.get() == owner; });
    }
    bool isEmpty() const { return entries_.empty(); }
    void operator()(A... arguments) const {
        if (entries_.empty()) return;
        for (const Entry& entry : std::vector(entries_))
            if (entry.owner) entry.call(arguments...);
    }

private:
    struct Entry {
        Ref<Object> owner;
        std::function<void(A...)> call;
    };
    std::vector<Entry> entries_;
};
