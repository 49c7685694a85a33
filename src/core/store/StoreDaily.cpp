/*
 * Decides whether the player's clock has reached a new day or week, and keeps the counters,
 * waiting times and reward flags that depend on it. loadDaily ties it together: it settles the
 * login reward, lets checkNewDay compare today with the stored day, fills the counters from the
 * store and then runs resetDailyValues if a day has begun or an earlier reset is still due.
 * Counters such as freeCoinCount exist both as a static field and under a key, and their updates
 * hand both to keep.
 */
#include "core/store/StoreDaily.h"

#include <algorithm>
#include <chrono>

#include "core/store/StoreCareer.h"
#include "core/store/StoreCars.h"
#include "core/store/StoreEvents.h"
#include "core/store/StoreKeys.h"

using namespace store;

namespace {
std::int64_t now() { return WallClock::localSeconds(); }
// A day that lies further ahead was noted by a clock that was wrong: nobody waits until it comes. A day that is set back, and a
// journey around the world, still count as played.
bool isWrong(int year, int dayOfYear, const WallClock::Date& today) {
    constexpr int week = 7;
    // A year counts as 365 days, close enough for a limit of a week. Day 3 of next year seen on
    // day 364 gives 365 + 3 - 364 = 4 and is accepted; a day 20 days ahead is wrong. The 64-bit
    // year keeps an absurd stored year from overflowing.
    return (std::int64_t{year} - today.year) * 365 + dayOfYear - today.dayOfYear > week;
}
// Day of the year counts from 1. The default of zeros stands for no known day and is earlier than
// any real one.
struct Day {
    int year = 0, ofYear = 0;
    std::chrono::sys_days date() const {
        // Day 60 is 1 January plus 59 days: 29 February in 2024, 1 March in 2025.
        return std::chrono::sys_days(std::chrono::year(year) / std::chrono::January / 1) + std::chrono::days(ofYear - 1);
    }
};
Day lastDay() { // that the player came to the garage
    // The text looks like "2024,60". If it is missing a part or is not numeric, the result is the
    // zero day, which checkNewDay takes as long past.
    const std::vector<std::string> parts = text::split(read(keys::lastDay), ",");
    if (parts.size() != 2) return {};
    const std::optional<int> year = text::parseInt(parts[0]), day = text::parseInt(parts[1]);
    return year && day ? Day{*year, *day} : Day{};
}
std::int64_t secondsOf(const std::string& text) {
    // Unreadable text and negative numbers both become 0.
    return std::max<std::int64_t>(text::parseInt<std::int64_t>(text).value_or(0), 0);
}
void noteLogin() {
    WallClock::Date today = WallClock::local();
    // Only the day of a claim matters, so the time is cleared before the date is stored.
    today.hour = today.minute = today.second = 0;
    write(keys::loginDate, dateText(today));
}
} // namespace

// A clock that was set back never makes a new day.
void StoreDaily::checkNewDay() {
    isNewDay = true;
    const Day last = lastDay();
    const WallClock::Date today = WallClock::local();
    if (today.year < last.year || (today.year == last.year && today.dayOfYear <= last.ofYear)) {
        // Without this, no day would count as new until the wrong date had passed. Today still
        // does not count, so the resets come with the next day.
        if (isWrong(last.year, last.ofYear, today)) write(keys::lastDay, keyText("", today.year, ",", today.dayOfYear));
        isNewDay = false;
        return;
    }
    write(keys::lastDay, keyText("", today.year, ",", today.dayOfYear));
    // Stays set until resetDailyValues has finished, so a new day noticed here without a reset is
    // made up for by the next loadDaily.
    write(keys::resetsDue, true);

    // Weeks begin on Sunday; week 1 is the one with January 1.
    const int firstWeekday = ((today.dayOfWeek - (today.dayOfYear - 1)) % 7 + 7) % 7;
    // On a Wednesday that is day 10, the year began on weekday (3 - 9) mod 7 = 1, a Monday, and
    // the week is (9 + 1) / 7 + 1 = 2. The extra + 7 above keeps the remainder from being
    // negative.
    const int week = (today.dayOfYear - 1 + firstWeekday) / 7 + 1;
    const int lastWeek = read(keys::lastWeek);
    // last was read before the new day was written, so it still holds the previous year.
    if (week == lastWeek && today.year == last.year) return; // the same number a year later is another week
    write(keys::lastWeek, week);
    updateLimitFreeCarData("");
    // A lower week number within the same year is stored but does not raise the flag. The flag is
    // not lowered here either: that is left to consumeNewWeek.
    if (last.year < today.year || lastWeek < week) isNewWeek = true;
}

int StoreDaily::nightsLeft(bool ofWeek) {
    const Day last = lastDay(), today{WallClock::local().year, WallClock::local().dayOfYear};
    // Sunday is 0, so a Sunday gives 7 and a Saturday 1. The new year cuts a week short, because
    // checkNewDay also starts a week when the year changes.
    const int toSunday = 7 - static_cast<int>(std::chrono::weekday(last.date()).c_encoding()),
              toNewYear = static_cast<int>((Day{last.year + 1, 1}.date() - last.date()).count());
    const int passed = static_cast<int>((today.date() - last.date()).count());
    // Counted from the stored day: if that was a Wednesday and one day has passed, 4 - 1 = 3
    // nights are left. A clock set back makes passed negative and the wait longer. Without a
    // stored day passed is huge and the result is 0.
    return std::max(0, (ofWeek ? std::min(toSunday, toNewYear) : 1) - passed);
}

void StoreDaily::loadDaily() {
    hasLoginReward = false;
    // Must come before initLoginRewardGotProgress, which works from hasLoginReward and loginDay.
    checkLoginReward();
    if (!Settings::hasKey(keys::loginRewardsInit.text)) {
        // The test above asks only whether the key exists, so writing it makes the set-up below
        // run once.
        write(keys::loginRewardsInit, 0);
        initLoginRewardGotProgress();
    }
    checkNewDay();
    StoreCareer::updateBigLevelUnlocked(0, true);
    curDoubleCoinTimes = read(keys::doubleCoins);
    freeRepairCount = read(keys::freeRepairs);
    freeCoinCount = read(keys::freeCoins);
    rewardAdsFreeCoinCount = read(keys::videoCoins);
    freeCoinStartTime = read(keys::freeCoinTime);
    freeDiamondStartTime = read(keys::freeDiamondTime);
    rewardAdsFreeCoinStartTime = read(keys::videoCoinTime);
    // Has to follow the reads above, since the resets subtract from the loaded counters and would
    // otherwise be overwritten by old values.
    if (isNewDay || read(keys::resetsDue)) resetDailyValues();
}

void StoreDaily::checkLoginReward() {
    const std::string claimed = read(keys::loginDate);
    // Nothing was ever claimed, so the seven days start with the first.
    if (claimed == keys::loginDate.fallback) {
        hasLoginReward = true;
        loginDay = 1;
        return;
    }
    const std::optional<WallClock::Date> date = parseDate(claimed);
    const WallClock::Date today = WallClock::local();
    // Moves a claim date that is far ahead back to today. The next line still uses the old date,
    // so there is no reward today but there is one tomorrow. A date that cannot be parsed grants
    // the reward.
    if (date && isWrong(date->year, date->dayOfYear, today)) noteLogin();
    hasLoginReward = !date || date->year < today.year || (date->year == today.year && date->dayOfYear < today.dayOfYear);
}

void StoreDaily::resetDailyValues() {
    // The counters stop at 0, so a large negative step empties them.
    updateFreeCoinCount(-199998);
    updateFreeRepairCount(-99999);
    // Takes off 99 at most: 150 leaves 51 for the new day, 40 leaves 0.
    updateDoubleCoinTimes(-99); // an excess stays
    updateRewardAdsFreeCoinCount(-99999);
    for (int i = 0; i < 3; ++i) StoreEvents::updateEventDayRewardReceivedState(i, false);
    StoreEvents::updateEventDayPlayCount(-99999);
    StoreCars::updateDailyADUpgradeInfo(false);
    updateVideoMainWatchCount(-99999);
    resetRewardADCount();
    resetOnlineReward();
    UpdatFirstPushNotificationState(false);
    write(keys::graphicsReport, -1);
    // Cleared last, so a reset that was cut short is repeated at the next load.
    write(keys::resetsDue, false);
}

void StoreDaily::updateFreeCoinCount(int addNum) { keep(keys::freeCoins, freeCoinCount, countDown(freeCoinCount, addNum)); }
void StoreDaily::updateFreeRepairCount(int addNum) {
    keep(keys::freeRepairs, freeRepairCount, countDown(freeRepairCount, addNum));
}
void StoreDaily::updateDoubleCoinTimes(int addNum) {
    keep(keys::doubleCoins, curDoubleCoinTimes, countDown(curDoubleCoinTimes, addNum));
}
void StoreDaily::updateRewardAdsFreeCoinCount(int addCount) {
    keep(keys::videoCoins, rewardAdsFreeCoinCount, countDown(rewardAdsFreeCoinCount, addCount));
}
void StoreDaily::updateVideoMainWatchCount(int addCount) {
    keep(keys::chestVideos, videoMainWatchCount, countDown(videoMainWatchCount, addCount));
}
void StoreDaily::updateRewardADCount() { keep(keys::videosWatched, rewardADCount, plus(rewardADCount, 1)); }
void StoreDaily::resetRewardADCount() { keep(keys::videosWatched, rewardADCount, 0); }

void StoreDaily::startFreeCoinTime() {
    // Moments are kept as decimal text; secondsOf turns them back into numbers.
    keep(keys::freeCoinTime, freeCoinStartTime, std::to_string(now()));
    updateFreeCoinCount(1);
}
void StoreDaily::startFreeDiamondTime() {
    keep(keys::freeDiamondTime, freeDiamondStartTime, std::to_string(now()));
    updateFreeCoinCount(1);
}
void StoreDaily::startRewardAdsFreeCoinTime() {
    keep(keys::videoCoinTime, rewardAdsFreeCoinStartTime, std::to_string(now()));
    updateRewardAdsFreeCoinCount(1);
}
std::int64_t StoreDaily::getFreeCoinStartTime() { return secondsOf(freeCoinStartTime); }
std::int64_t StoreDaily::getFreeDiamondStartTime() { return secondsOf(freeDiamondStartTime); }
std::int64_t StoreDaily::getRewardAdsFreeCoinStartTime() { return secondsOf(rewardAdsFreeCoinStartTime); }

// Passing true only sets the flag. Passing false records a claim: the day moves on and today is
// noted, so checkLoginReward refuses a second one today.
void StoreDaily::updateLoginReward(bool hasReward) {
    hasLoginReward = hasReward;
    if (hasReward) return;
    keep(keys::loginDay, loginDay, plus(loginDay, 1));
    noteLogin();
}
int StoreDaily::getLoginRewardGotCount() { return read(keys::loginRewards); }
void StoreDaily::updateLoginRewardGotCount(int addCount) { write(keys::loginRewards, plus(getLoginRewardGotCount(), addCount)); }
void StoreDaily::initLoginRewardGotProgress() {
    // The update below adds to the stored count, so it has to start from 0.
    write(keys::loginRewards, 0);
    updateLoginRewardGotCount(hasLoginReward ? loginDay - 1 : loginDay);
}

void StoreDaily::initOnlineRewardState() { onlineTime = read(keys::onlineTime); }
// Between saves the time is held in memory only, and what was not saved is lost when the game
// ends.
void StoreDaily::saveOnlineTime() { write(keys::onlineTime, onlineTime); }
bool StoreDaily::checkHasOnlineReward(int rewardIdx) { return read(keys::onlineReward, rewardIdx); }
void StoreDaily::updateOnlineRewardState(int rewardIdx, bool state) { write(keys::onlineReward, state, rewardIdx); }
void StoreDaily::resetOnlineReward() {
    keep(keys::onlineTime, onlineTime, 0);
    hasOnlineReward = false;
    // These flags mean "still to be claimed", so a reset sets them to true, while the event
    // rewards in resetDailyValues are set to false.
    for (int i = 0; i < 4; ++i) updateOnlineRewardState(i, true);
}

void StoreDaily::updateVideoMainEnableState(bool state) { keep(keys::chestVideosEnabled, videoMainEnable, state); }
void StoreDaily::updateNextCanWatchVideoMainTime(std::int64_t addTime) {
    // The wait is added before the conversion to local seconds, so the result can be compared with
    // now().
    keep(keys::nextChestVideo, nextCanWatchVideoMainTime,
         WallClock::localSeconds(WallClock::now() + static_cast<double>(addTime)));
}
std::int64_t StoreDaily::getNextResetVideoMainChestTimeStamp() { return read(keys::nextChestReset); }
void StoreDaily::updateNextResetVideoMainChestTimeStamp(std::int64_t time) { write(keys::nextChestReset, time); }
bool StoreDaily::getVideoMainChestRewardState(int rewardIdx) { return read(keys::chestReward, rewardIdx); }
void StoreDaily::updateVideoMainChestRewardState(int rewardIdx, bool state) { write(keys::chestReward, state, rewardIdx); }
void StoreDaily::resetVideoMainChestRewardState() {
    for (int i = 0; i < 5; ++i) updateVideoMainChestRewardState(i, true);
}

// since counts up from a moment, so the sign is turned: full in 300 seconds gives 300, full 60
// seconds ago gives -60. With nothing stored it is about 0.
std::int64_t StoreDaily::getLeftSpFullTime() { return -WallClock::since(readOr(keys::staminaFull, now())); }

bool StoreDaily::GetFirstPushNotificationState() { return read(keys::loginNoticeToday); }
void StoreDaily::UpdatFirstPushNotificationState(bool state) { write(keys::loginNoticeToday, state); }

std::string StoreDaily::getLimitFreeCarData() { return read(keys::freeCar); }
void StoreDaily::updateLimitFreeCarData(const std::string& data) { write(keys::freeCar, data); }
int StoreDaily::getLimitFreeCarGroupIdx() { return read(keys::freeCarGroup); }
void StoreDaily::updateLimitFreeCarGroupIdx(int idx) { write(keys::freeCarGroup, idx); }

void StoreDaily::SaveFirstOpenGameTime() {
    if (!Settings::hasKey(keys::firstStart.text)) write(keys::firstStart, dateText(WallClock::local()));
}
// A missing or unreadable date gives the present moment, which is not stored.
WallClock::Date StoreDaily::GetFirstOpenGameTime() { return parseDate(read(keys::firstStart)).value_or(WallClock::local()); }

// Spare: nothing in the game calls these.

void StoreDaily::updateSPFullTime(std::int64_t time) { write(keys::staminaFull, time); }
std::int64_t StoreDaily::getLastPushLoginRewardNoticeTimeStamp() { return read(keys::lastLoginNotice); }
void StoreDaily::updateLastPushLoginRewardNoticeTimStamp(std::int64_t time) { write(keys::lastLoginNotice, time); }
int StoreDaily::VideoGiftWatchCount() { return read(keys::giftVideos); }
void StoreDaily::updateVideoGiftWatchCount(bool /*isReset*/) { write(keys::giftVideos, 0); }
