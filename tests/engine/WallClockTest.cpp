/*
 * Checks a settable wall clock: how it turns UTC seconds into local dates and counts, and back,
 * under several time zones. The clock and its zone are static state shared by the tests, so a test
 * picks a zone, sets a moment and then reads, while the fixture puts both back afterwards. Local
 * seconds are the local clock's reading less the zone's offset in 1970, so they differ from UTC
 * seconds wherever that offset has changed since.
 */
#include "engine/WallClock.h"

#include <chrono>

#include <gtest/gtest.h>

namespace {

constexpr double kNewYear2024 = 1704067200; // 00:00 UTC, a Monday

// The destructor runs after a failed test too, so neither a set time nor a zone leaks into the
// next one.
struct WallClockTest : testing::Test {
    ~WallClockTest() override {
        WallClock::followSystem();
        WallClock::setTimeZone("UTC");
    }
};

TEST_F(WallClockTest, CountsLocalSecondsByTheZoneOf1970) {
    struct {
        const char* zone;
        // Singapore: 28800 - 27000 leaves local seconds 1800 ahead of UTC seconds. In "CST-8" the
        // sign follows POSIX, where minus means east of Greenwich.
        int offset1970, offsetNow, hour; // offsets in s; hour of the local clock at New Year, UTC
    } cases[] = {
        {"UTC", 0, 0, 0},
        {"CST-8", 28800, 28800, 8},
        {"Asia/Singapore", 27000, 28800, 8}, // was 7:30 hours ahead in 1970
        {"Europe/London", 3600, 0, 0},       // had summer time all the year round
        {"America/New_York", -18000, -18000, 19},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.zone);
        WallClock::setTimeZone(c.zone);
        // The fraction must be dropped: the expected count below is whole.
        WallClock::set(kNewYear2024 + 0.75);
        EXPECT_EQ(WallClock::zoneOffset1970(), c.offset1970);
        EXPECT_EQ(WallClock::local().hour, c.hour);
        EXPECT_EQ(WallClock::localSeconds(), static_cast<std::int64_t>(kNewYear2024) + c.offsetNow - c.offset1970);
        EXPECT_EQ(WallClock::localSeconds(WallClock::local()), WallClock::localSeconds());
    }
}

TEST_F(WallClockTest, GivesPartsOfTheDateAndRefusesImpossibleOnes) {
    WallClock::setTimeZone("UTC");
    WallClock::set(kNewYear2024);
    // One second back crosses minute, hour, day, month and year at once. It lands on a Sunday, day
    // 0 of the week, while days of the year count from 1.
    WallClock::advance(-1);
    WallClock::Date date = WallClock::local();
    EXPECT_EQ(std::tuple(date.year, date.month, date.day, date.hour, date.minute, date.second),
              std::tuple(2023, 12, 31, 23, 59, 59));
    EXPECT_EQ(date.dayOfWeek, 0);
    EXPECT_EQ(date.dayOfYear, 365);
    EXPECT_EQ(WallClock::date(-1).year, 1969);

    EXPECT_EQ(WallClock::localSeconds({.year = 2024, .month = 2, .day = 29}), 1709164800);
    for (WallClock::Date wrong : {WallClock::Date{.year = 2023, .month = 2, .day = 29},
                                  {.month = 13},
                                  {.day = 0},
                                  {.hour = 24},
                                  {.second = -1},
                                  {.year = 0}})
        EXPECT_EQ(WallClock::localSeconds(wrong), std::nullopt);
}

// Also in nights that are an hour longer or shorter, and where summer time begins at midnight, which then never comes.
TEST_F(WallClockTest, CountsRealSecondsUntilMidnightAndSinceAMoment) {
    constexpr int hour = 3600;
    struct {
        const char* zone;
        WallClock::Date night; // with that change
        int hours;             // from noon to noon
    } cases[] = {
        {"UTC", {.year = 2026, .month = 12, .day = 31}, 24},
        {"Asia/Kathmandu", {.year = 2028, .month = 2, .day = 29}, 24},
        {"Pacific/Apia", {.year = 2026, .month = 12, .day = 31}, 24},
        {"America/New_York", {.year = 2026, .month = 3, .day = 7}, 23},
        {"America/New_York", {.year = 2026, .month = 10, .day = 31}, 25},
        {"Europe/Berlin", {.year = 2026, .month = 3, .day = 28}, 23},
        {"Europe/Berlin", {.year = 2026, .month = 10, .day = 24}, 25},
        {"America/Havana", {.year = 2026, .month = 3, .day = 7}, 23},
        {"America/Havana", {.year = 2026, .month = 10, .day = 31}, 25},
    };
    for (const auto& [zone, night, hours] : cases) {
        // Zones occur twice in the table; the month tells their cases apart.
        SCOPED_TRACE(zone + std::to_string(night.month));
        WallClock::setTimeZone(zone);
        WallClock::Date noon = night;
        noon.hour = 12;
        const std::int64_t moment = *WallClock::localSeconds(noon);
        // With the clock at 0, since() gives minus the UTC time of noon, so negating it yields the
        // start.
        WallClock::set(0);
        const auto begin = static_cast<double>(-WallClock::since(moment));
        for (int passed = 0; passed < hours * hour; passed += hour / 4) {
            WallClock::set(begin + passed);
            EXPECT_EQ(WallClock::since(moment), passed);
            // When clocks go back, an hour of local readings comes twice, as in Berlin's 25-hour
            // case; both passes must give 0.
            EXPECT_EQ(WallClock::since(WallClock::localSeconds()), 0) << passed;
            const bool isNextDay = WallClock::local().day != night.day;
            const std::int64_t left = WallClock::untilMidnight();
            // The two checks pin the exact second: the date has changed after `left` seconds, but
            // not one second earlier.
            EXPECT_NE(WallClock::local(WallClock::now() + left).day, WallClock::local().day) << passed;
            EXPECT_EQ(WallClock::local(WallClock::now() + left - 1).day, WallClock::local().day) << passed;
            // Dates count here, not spans of 24 hours: next noon is 1 day off until midnight, then
            // 0.
            EXPECT_EQ(WallClock::daysUntil(begin + hours * hour), isNextDay ? 0 : 1) << passed;
        }
        EXPECT_EQ(WallClock::local(begin + hours * hour).hour, 12);
    }
}

TEST_F(WallClockTest, FollowsTheSystemUntilItIsSet) {
    double system = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
    // Without a set() before it, advance() must not shift the clock; 1e6 s would far exceed the
    // tolerance of 60.
    WallClock::advance(1e6);
    EXPECT_NEAR(WallClock::now(), system, 60);
}

} // namespace
