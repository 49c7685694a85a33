/*
 * Checks what becomes of a log message on its two ways out, to subscribed handlers and to stderr,
 * and that a handler may log, unsubscribe or throw while a message is being delivered. The
 * handlers write into local vectors through references, so each test has to unsubscribe them
 * before it returns.
 */
#include "engine/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

TEST(Log, ReachesEverySubscriberWithItsKind) {
    std::vector<std::string> heard;
    int id = Log::subscribe([&](const std::string& message, const std::string& stack, LogType type) {
        heard.push_back(std::string(nameOf(type)) + " " + message + (stack.empty() ? "" : " +stack"));
    });
    Log::info("a");
    Log::warning("b");
    Log::error("c");
    Log::assertion("d");
    Log::exception(std::runtime_error("e"), "loading");
    Log::unsubscribe(id);
    Log::unsubscribe(id);
    Log::info("nobody hears this");
    EXPECT_THAT(heard, ElementsAre("Log a", "Warning b", "Error c +stack", "Assert d +stack", "Exception loading: e +stack"));
}

TEST(Log, PlayersReadOnlyFaults) {
    std::vector<std::string> heard;
    const int id = Log::subscribe([&](const std::string& message, const std::string&, LogType type) {
        heard.push_back(std::string(nameOf(type)) + " " + message);
    });
    testing::internal::CaptureStderr();
    Log::showOnlyFaults(true);
    Log::info("a");
    // While only faults are shown, routine() stays off stderr even with LogType::Error, yet the
    // handlers still hear it.
    Log::routine("b", LogType::Error);
    Log::warning("c");
    Log::showOnlyFaults(false);
    Log::routine("d", LogType::Warning);
    Log::info("e");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Warning: c\nWarning: d\ne\n");
    Log::unsubscribe(id);
    EXPECT_THAT(heard, ElementsAre("Log a", "Error b", "Warning c", "Warning d", "Log e"));
}

TEST(Log, HandlersMayLogAndUnsubscribe) {
    std::vector<std::string> first, second;
    // Declared before the lambda because the second handler needs its own id, which subscribe()
    // returns only afterwards.
    int ids[2];
    ids[0] = Log::subscribe([&](const std::string& message, const std::string&, LogType) {
        first.push_back(message);
        Log::info("heard " + message);
    });
    ids[1] = Log::subscribe([&](const std::string& message, const std::string&, LogType) {
        second.push_back(message);
        Log::info("also " + message);
        Log::unsubscribe(ids[1]);
        throw std::runtime_error("a failing handler harms nobody");
    });
    Log::info("a");
    Log::unsubscribe(ids[0]);
    // "heard a" skips first, which is still running, and reaches second; "also heard a" reaches
    // neither. Second has unsubscribed before "a" itself would come to it.
    EXPECT_THAT(first, ElementsAre("a")) << "not what came of its own message";
    EXPECT_THAT(second, ElementsAre("heard a"));
}

} // namespace
