#pragma once
// The one source of date and time of day. Tests drive it by hand.
//
// Most of the game counts "local seconds": Unix seconds computed from the date and time that the player's clock shows,
// less the zone's offset on 1970-01-01. They jump with daylight saving and equal Unix time only in zones without it.

#include <cstdint>
#include <optional>
#include <string>

namespace WallClock {

struct Date {
    int year = 1970, month = 1, day = 1; // month and day from 1
    int hour = 0, minute = 0, second = 0;
    int dayOfWeek = 4; // 0 Sunday .. 6 Saturday
    int dayOfYear = 1; // 1..366
};

double now(); // Unix seconds
Date local(); // what the player's clock shows now
Date local(double unixSeconds);

std::int64_t localSeconds(); // of now, whole
std::int64_t localSeconds(double unixSeconds);
// None when the numbers form no date of the years 1 to 9999. Reads only year to second.
std::optional<std::int64_t> localSeconds(const Date& date);
Date date(std::int64_t seconds); // 1970-01-01 00:00:00 plus the seconds, no zone applied
int zoneOffset1970();            // seconds east of UTC on 1970-01-01

// Waits and countdowns are in real seconds: in the nights in which summer time begins and ends, differences of local seconds are
// an hour off. What the clock shows twice is taken as it would be now, in summer or in winter time.
std::int64_t since(std::int64_t localSeconds); // below 0: until then
std::int64_t untilMidnight(int nights = 1);    // until the player's clock shows 0:00, 1: for the next time
int daysUntil(double unixSeconds);             // midnights until then

// Seconds since the start, whatever the clock shows. They run on while the window is away or the computer sleeps.
double passed();

// For tests and headless runs: once set, the clock only moves on by advance().
void set(double unixSeconds);
void advance(double seconds); // that have passed: the engine calls it with each frame's length
void followSystem();
void setTimeZone(const std::string& zone); // "Asia/Tokyo" or a POSIX rule such as "CST-8"

} // namespace WallClock
