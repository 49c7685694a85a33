/*
 * Supplies the date and time, either from the system clock or from a value set by hand, and
 * converts between Unix seconds, calendar dates and local seconds. All readings of the present go
 * through now(), so set() moves them together. Local seconds leave here with the zone's 1970
 * offset taken off; functions that need the bare clock reading add it back first. passed() is a
 * separate count that only advance() feeds.
 */
#include "engine/WallClock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <ctime>

namespace WallClock {
namespace {

std::atomic<double> driven = NAN; // follows the system; the game's own server looks too, on its threads
double sinceStart = 0;
constexpr std::int64_t kDay = 86400; // s

std::tm localTm(std::time_t seconds) {
    std::tm parts{};
    localtime_r(&seconds, &parts);
    return parts;
}

Date fromTm(const std::tm& parts) {
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour,
            parts.tm_min,         parts.tm_sec,     parts.tm_wday, parts.tm_yday + 1};
}

} // namespace

double now() {
    if (const double time = driven; !std::isnan(time)) return time;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

Date local() { return local(now()); }
// Rounds down rather than towards zero, so that half a second before 1970 belongs to 1969.
Date local(double unixSeconds) { return fromTm(localTm(static_cast<std::time_t>(std::floor(unixSeconds)))); }

std::int64_t localSeconds() { return localSeconds(now()); }
std::int64_t localSeconds(double unixSeconds) {
    const auto seconds = static_cast<std::time_t>(std::floor(unixSeconds));
    return seconds + localTm(seconds).tm_gmtoff - zoneOffset1970();
}

std::optional<std::int64_t> localSeconds(const Date& date) {
    using namespace std::chrono;
    if (date.year < 1 || date.year > 9999 || date.month < 1 || date.month > 12 || date.day < 1) return std::nullopt;
    year_month_day day{year(date.year), month(date.month), std::chrono::day(date.day)};
    if (!day.ok() || date.hour < 0 || date.hour > 23 || date.minute < 0 || date.minute > 59 || date.second < 0 ||
        date.second > 59)
        return std::nullopt;
    std::int64_t days = sys_days(day).time_since_epoch().count();
    // In a zone nine hours ahead in 1970, 1970-01-01 09:00 gives 32400 - 32400 = 0.
    return days * 86400 + date.hour * 3600 + date.minute * 60 + date.second - zoneOffset1970();
}

Date date(std::int64_t seconds) {
    std::time_t time = seconds;
    std::tm parts{};
    gmtime_r(&time, &parts);
    return fromTm(parts);
}

std::int64_t since(std::int64_t localSeconds) {
    // The limit also keeps the sums below from overflowing.
    constexpr std::int64_t far = std::int64_t{1} << 40; // s; a damaged store may say anything
    const std::int64_t shown = std::clamp(localSeconds, -far, far) + zoneOffset1970();
    const auto offset = [](std::int64_t moment) { return localTm(moment).tm_gmtoff; };
    const auto present = static_cast<std::int64_t>(std::floor(now()));
    // An offset fits if it is in force at the very moment it leads to. The present one is tried
    // first, which settles an hour shown twice; a day to either side covers a change in between.
    for (const auto ahead : {offset(present), offset(shown + kDay), offset(shown - kDay)})
        if (offset(shown - ahead) == ahead) return present - (shown - ahead);
    // When clocks skip from 2:00 to 3:00, 2:30 is read with the offset from before, which is the
    // moment shown as 3:30.
    return present - (shown - offset(shown - kDay)); // the clock left it out
}

std::int64_t untilMidnight(int nights) {
    const std::int64_t shown = localSeconds() + zoneOffset1970();
    // Going through since() makes a night with a clock change count its real length. At 0:00
    // sharp, one night is the whole coming day.
    return -since((shown / kDay + nights) * kDay - zoneOffset1970());
}

int daysUntil(double unixSeconds) {
    // Compares calendar days, not spans of 24 hours: from 23:59 to 0:01 is one day.
    const auto dayOf = [](double moment) { return (localSeconds(moment) + zoneOffset1970()) / kDay; };
    return static_cast<int>(dayOf(unixSeconds) - dayOf(now()));
}

int zoneOffset1970() { return static_cast<int>(localTm(0).tm_gmtoff); }

void set(double unixSeconds) { driven = unixSeconds; }
void advance(double seconds) {
    // While the system is followed this stays NaN, since NaN plus anything is NaN.
    driven = driven + seconds;
    sinceStart += seconds;
}
double passed() { return sinceStart; }
void followSystem() { driven = NAN; }
void setTimeZone(const std::string& zone) {
    setenv("TZ", zone.c_str(), 1);
    // localtime_r need not look at TZ by itself; tzset makes the new zone count.
    tzset();
}

} // namespace WallClock
