/*
 * Sends each message to stderr and to a list of subscribers, through one function that the public
 * calls share and that treats them apart only by kind and by whether the message counts as a
 * fault. One lock guards the subscribers, the last number given out and the terminal switch. It is
 * held while handlers run, so messages from several threads are handed on one after another; being
 * recursive, it lets a handler call back into the log.
 */
#include "engine/Log.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <execinfo.h>
#include <memory>
#include <mutex>
#include <vector>

namespace Log {
namespace {

struct Subscriber {
    int id;
    Handler handler;
    // Set while its handler runs, so that a message logged by the handler itself reaches the
    // others but not it again.
    bool busy = false;
};

// Never destroyed: objects that end with the process may still log.
struct State {
    std::recursive_mutex mutex;
    std::vector<std::shared_ptr<Subscriber>> subscribers;
    int lastId = 0;
    bool onlyFaults = false;
};
State& state() {
    static State& instance = *new State;
    return instance;
}

// Module and address of each caller, as addr2line reads them.
std::string stackText() {
    void* frames[32];
    int count = backtrace(frames, 32);
    char** lines = backtrace_symbols(frames, count);
    if (!lines) return {};
    std::string text;
    // The first three entries are the logger's own calls as long as none is inlined: stackText,
    // write and the public function.
    for (int i = 3; i < count; ++i) {
        if (!text.empty()) text += '\n';
        text += lines[i];
    }
    std::free(lines);
    return text;
}

void write(std::string message, LogType type, bool isFault) {
    State& log = state();
    std::lock_guard lock(log.mutex);
    if (isFault || !log.onlyFaults) {
        const std::string kind = type == LogType::Log ? "" : std::string(nameOf(type)) + ": ";
        std::fprintf(stderr, "%s%s\n", kind.c_str(), message.c_str());
    }
    if (log.subscribers.empty()) return;

    std::string stack = type == LogType::Log || type == LogType::Warning ? std::string() : stackText();
    // A copy, as handlers may subscribe and unsubscribe while the loop runs. One added meanwhile
    // misses this message; one removed is skipped by the search in the live list, and the shared
    // pointer keeps it valid until the end.
    auto listeners = log.subscribers;
    for (const auto& listener : listeners) {
        if (listener->busy || std::ranges::find(log.subscribers, listener) == log.subscribers.end()) continue;
        listener->busy = true;
        try {
            listener->handler(message, stack, type);
        } catch (const std::exception& failure) {
            std::fprintf(stderr, "Exception: a log subscriber failed: %s\n", failure.what());
        }
        listener->busy = false;
    }
}

} // namespace

void info(std::string_view message) { write(std::string(message), LogType::Log, false); }
void warning(std::string_view message) { write(std::string(message), LogType::Warning, true); }
void error(std::string_view message) { write(std::string(message), LogType::Error, true); }
void exception(const std::exception& failure, std::string_view context) {
    write(context.empty() ? failure.what() : std::string(context) + ": " + failure.what(), LogType::Exception, true);
}
void routine(std::string_view message, LogType type) { write(std::string(message), type, false); }

void showOnlyFaults(bool only) {
    std::lock_guard lock(state().mutex);
    state().onlyFaults = only;
}

int subscribe(Handler handler) {
    std::lock_guard lock(state().mutex);
    int id = ++state().lastId;
    state().subscribers.push_back(std::make_shared<Subscriber>(Subscriber{id, std::move(handler)}));
    return id;
}

void unsubscribe(int id) {
    std::lock_guard lock(state().mutex);
    std::erase_if(state().subscribers, [id](const auto& subscriber) { return subscriber->id == id; });
}

// Spare: nothing in the game calls these.

void assertion(std::string_view message) { write(std::string(message), LogType::Assert, true); }

} // namespace Log
