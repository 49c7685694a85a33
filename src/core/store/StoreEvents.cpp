/*
 * Reads and writes what the player has reached in events, the battle pass and activity matches,
 * nearly always straight from and to the store. Event and activity values are told apart by a tag
 * that becomes part of the key, and battle pass values by season and step, through readInSeason
 * and writeInSeason. A few counters are also held in static fields: loadEvents has to fill the
 * stored ones before they are raised. Others count only the present run and are never written.
 */
#include "core/store/StoreEvents.h"

#include "core/RoadEdition.h"
#include "core/config/XGameConfigs.h"
#include "core/store/StoreKeys.h"

using namespace store;

using EventRewardType = EventTypes::EventRewardType;
using EventLevelType = XGameConfigs::EventLevelType;

namespace {

// The step of a season that a reward belongs to.
std::string step(EventLevelType levelType, int score) { return keyText("", static_cast<int>(levelType), "_", score); }
// Level type 2 with score 500 gives "2_500_1" for VIP and "2_500_0" otherwise. The shorter form
// above, "2_500", is one step for both, so changing either format would lose touch with what is
// already stored.
std::string step(EventLevelType levelType, int score, bool isVip) { return step(levelType, score) + (isVip ? "_1" : "_0"); }

// Values of a season, "" for the present one; without one nothing is stored.
template <typename Key, typename... Parts> auto readInSeason(const std::string& season, const Key& key, const Parts&... parts) {
    using Value = decltype(read(key, season, parts...));
    // A named season is read even when no season is running, so rewards of a finished one can
    // still be looked up.
    if (!season.empty()) return read(key, season, parts...);
    // Without a season the answer is false or an empty text, whatever fallback the key itself has.
    return XGameConfigs::season() ? read(key, XGameConfigs::seasonTag(), parts...) : Value{};
}
// Counterpart of readInSeason. The season comes before the other parts in both, and they have to
// agree, or a value would be written under one key and looked for under another. With no season
// given and none running, the value is dropped without notice.
template <typename Key, typename Value, typename... Parts>
void writeInSeason(const std::string& season, const Key& key, const Value& value, const Parts&... parts) {
    if (!season.empty())
        write(key, value, season, parts...);
    else if (XGameConfigs::season())
        write(key, value, XGameConfigs::seasonTag(), parts...);
}

// Stores the count as given instead of adding to the old one. Adding 0 through countDown serves
// only for its lower limit: -3 is stored as 0.
void writeCount(const Int& key, const std::string& tag, int count) { write(key, countDown(count, 0), tag); }

} // namespace

// A time counts only for the edition of the roads it was driven on. After kRoadEdition changes,
// older times stay in the store but read as -1.
int StoreEvents::getEventBestMillisecond(const std::string& rankTag) {
    return read(keys::eventBestTimeRoads, rankTag) == kRoadEdition ? read(keys::eventBestTime, rankTag) : -1;
}
// Stores the time without comparing it with the old one, so the caller decides whether it is a
// best. The edition must be written along with it, or getEventBestMillisecond could go on
// answering -1.
void StoreEvents::updateEventBestMillisecond(int milliSecond, const std::string& rankTag) {
    write(keys::eventBestTime, milliSecond, rankTag);
    write(keys::eventBestTimeRoads, kRoadEdition, rankTag);
}

// These keys are put together here from the tag and a suffix, not taken from StoreKeys; reader and
// writer must use the same text.
int StoreEvents::getEventScore(const std::string& eventTag) { return Settings::getInt(eventTag + "score"); }
void StoreEvents::updateEventScore(const std::string& eventTag, int score) {
    // With 120 stored, 100 or another 120 changes nothing, while 121 is written.
    if (score > getEventScore(eventTag)) Settings::setInt(eventTag + "score", score);
}
int StoreEvents::getEventRank(const std::string& eventTag) { return Settings::getInt(eventTag + "rank", -1); }
void StoreEvents::updateEventRank(const std::string& eventTag, int rank) { Settings::setInt(eventTag + "rank", rank); }
// The prefix gives the shown score a key of its own, so it can lag behind the real one. Unlike
// updateEventScore it also accepts a lower value.
void StoreEvents::updateEventScore_Show(const std::string& eventTag, int score) {
    Settings::setInt("show" + eventTag + "score", score);
}
int StoreEvents::getEventLevel_Show(const std::string& eventTag) { return Settings::getInt("show" + eventTag + "level"); }
void StoreEvents::updateEventLevel_Show(const std::string& eventTag, int level) {
    Settings::setInt("show" + eventTag + "level", level);
}

void StoreEvents::updateRewardReceivedState(const std::string& rankTag, bool state) {
    write(keys::eventRewardGot, state, rankTag);
}

bool StoreEvents::isFirstPlayEvent() { return read(keys::eventNew); }
void StoreEvents::updateFirstPlayEventState(bool state) { write(keys::eventNew, state); }
bool StoreEvents::isFirestPlayCasino() { return read(keys::casinoNew); }
void StoreEvents::updateFirstPlayCasino(bool state) { write(keys::casinoNew, state); }
// Adds to the field, so loadEvents must have run; otherwise counting would start at 0 and replace
// the stored total.
void StoreEvents::updateEventCasinoWinningCount() {
    keep(keys::casinoWins, eventCasinoWinningCount, plus(eventCasinoWinningCount, 1));
}
void StoreEvents::updateEventCasinoFailedCount() {
    keep(keys::casinoLosses, eventCasinoFailedCount, plus(eventCasinoFailedCount, 1));
}
float StoreEvents::getEventCasinoRateOfWinning() {
    const float wins = static_cast<float>(eventCasinoWinningCount), losses = static_cast<float>(eventCasinoFailedCount);
    // 3 wins and 1 loss give 0.75. The test for no wins also prevents 0 / 0 before the first game.
    return eventCasinoWinningCount <= 0 ? 0 : wins / (wins + losses);
}
bool StoreEvents::getEventPushNotificationState(const std::string& eventTag) { return read(keys::eventNotified, eventTag); }
void StoreEvents::updateEventPushNotificationState(const std::string& eventTag, bool state) {
    write(keys::eventNotified, state, eventTag);
}
bool StoreEvents::getEventDayRewardReceivedState(int rewardIdx) { return read(keys::eventDayReward, rewardIdx); }
void StoreEvents::updateEventDayRewardReceivedState(int rewardIdx, bool state) { write(keys::eventDayReward, state, rewardIdx); }
int StoreEvents::getEventDayPlayCount() { return read(keys::eventRacesToday); }
// Has no field in memory: the stored count is read, changed and written back.
// StoreDaily::resetDailyValues passes a large negative number to bring it to 0.
void StoreEvents::updateEventDayPlayCount(int addNum) { write(keys::eventRacesToday, countDown(getEventDayPlayCount(), addNum)); }
void StoreEvents::updateEnterEventCount() { keep(keys::eventEntries, enterEventCount, plus(enterEventCount, 1)); }

// Kept in memory only, so it starts afresh with each run of the game.
void StoreEvents::updateThisGameWinCount(int count) { winGameCount = plus(winGameCount, count); }
void StoreEvents::updatePlayGameCount() { playGameCount = plus(playGameCount, 1); }

// Reads the running season only, while the writer below can also address another one by its tag.
std::string StoreEvents::getBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip) {
    return readInSeason({}, keys::passRewardText, step(levelType, score, isVip));
}
void StoreEvents::updateBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip, const std::string& rewardStr,
                                                const std::string& season) {
    writeInSeason(season, keys::passRewardText, rewardStr, step(levelType, score, isVip));
}
bool StoreEvents::hasBattlePassReward(EventLevelType levelType, int score, bool isVip, const std::string& season) {
    return readInSeason(season, keys::passReward, step(levelType, score, isVip));
}
// state and isVip are both bool and stand side by side, so swapping them compiles and marks the
// wrong reward.
void StoreEvents::updateBattlePassRewardState(EventLevelType levelType, int score, bool state, bool isVip,
                                              const std::string& season) {
    writeInSeason(season, keys::passReward, state, step(levelType, score, isVip));
}
bool StoreEvents::getFinalBattlePassLevelAnimationState() { return readInSeason({}, keys::passFinalAnimation); }
void StoreEvents::updateFinalBattlePassLevelAnimationState(bool state) { writeInSeason({}, keys::passFinalAnimation, state); }
bool StoreEvents::isBattlePassBtnFirstShow() { return read(keys::passButtonNew); }
void StoreEvents::updateBattlePassBtnFirstState(bool state) { write(keys::passButtonNew, state); }

bool StoreEvents::isActivityMatchUnlock() { return read(keys::activityUnlocked); }
void StoreEvents::updateActivityMatchUnlockState(bool state) { write(keys::activityUnlocked, state); }
bool StoreEvents::getActivityMatchRewardState(const std::string& activityTag, int progressIdx) {
    // The underscore keeps tag and index apart: without it, tag "a1" with index 2 and tag "a" with
    // index 12 would share the key ending "a12".
    return read(keys::activityReward, activityTag, "_", progressIdx);
}
void StoreEvents::updateActivityMatchRewardState(const std::string& activityTag, int progressIdx, bool rewardState) {
    write(keys::activityReward, rewardState, activityTag, "_", progressIdx);
}
int StoreEvents::getActivityMatchWinCount(const std::string& activityTag) { return read(keys::activityWins, activityTag); }
// Takes the new total, not an increase; a caller adding a win reads the old count first. The other
// counts of activity matches work the same way.
void StoreEvents::updateActivityMatchWinCount(const std::string& activityTag, int Count) {
    writeCount(keys::activityWins, activityTag, Count);
}
int StoreEvents::getActivityMatchWinCount_Show(const std::string& activityTag) {
    return read(keys::activityWinsShown, activityTag);
}
// Held under a separate key, so writing the shown count leaves the real win count alone.
void StoreEvents::updateActivityMatchWinCount_Show(const std::string& activityTag, int Count) {
    writeCount(keys::activityWinsShown, activityTag, Count);
}
int StoreEvents::getActivityMatchFailedCount_Show(const std::string& activityTag) {
    return read(keys::activityLossesShown, activityTag);
}
void StoreEvents::updateActivityMatchFailedCount_Show(const std::string& activityTag, int Count) {
    writeCount(keys::activityLossesShown, activityTag, Count);
}
int StoreEvents::getActivityMatchTotalPlayCount(const std::string& activityTag) { return read(keys::activityRaces, activityTag); }
void StoreEvents::updateActivityMatchTotalPlayCount(const std::string& activityTag, int Count) {
    writeCount(keys::activityRaces, activityTag, Count);
}
bool StoreEvents::getActivityMatchFailedDottingState(const std::string& activityTag) {
    return read(keys::activityLossReport, activityTag);
}
void StoreEvents::updateActivityMatchFailedDottingState(const std::string& activityTag, bool state) {
    write(keys::activityLossReport, state, activityTag);
}
bool StoreEvents::getActivityNewState() { return read(keys::activityNew); }
void StoreEvents::updateActivityNewState(bool state) { write(keys::activityNew, state); }
bool StoreEvents::getActivityFreePlayState(const std::string& tag) { return read(keys::activityFreePlay, tag); }
void StoreEvents::updateActivityFreePlayState(const std::string& tag, bool state) { write(keys::activityFreePlay, state, tag); }

// Overwrites the fields with the stored totals. It belongs before the first update of these three
// counters, whose new value is built on the field.
void StoreEvents::loadEvents() {
    enterEventCount = read(keys::eventEntries);
    eventCasinoWinningCount = read(keys::casinoWins);
    eventCasinoFailedCount = read(keys::casinoLosses);
}

// Spare: nothing in the game calls these.

int StoreEvents::getEventScore_Show(const std::string& eventTag) { return Settings::getInt("show" + eventTag + "score"); }

// The reward type is part of the key, so each type has its own amount under the same tag.
int StoreEvents::getEventRewardGold(const std::string& rankTag, EventRewardType rewardType) {
    return read(keys::eventGold, rankTag, rewardType);
}

void StoreEvents::updateEventRewardGold(const std::string& rankTag, EventRewardType rewardType, int gold) {
    write(keys::eventGold, gold, rankTag, rewardType);
}

int StoreEvents::getEventRewardDiamond(const std::string& rankTag, EventRewardType rewardType) {
    return read(keys::eventDiamonds, rankTag, rewardType);
}

void StoreEvents::updateEventRewardDiamond(const std::string& rankTag, EventRewardType rewardType, int diamond) {
    write(keys::eventDiamonds, diamond, rankTag, rewardType);
}

bool StoreEvents::getRewardReceivedState(const std::string& rankTag) { return read(keys::eventRewardGot, rankTag); }
void StoreEvents::updateThisGameWinChapterCount(int count) { winChapterCount = plus(winChapterCount, count); }
// The field begins at 1, so the first call makes it 2.
void StoreEvents::updateFinishGameCount() { finishGameCount = plus(finishGameCount, 1); }

// Uses the step without the VIP suffix: one flag serves both the free and the VIP reward of a
// step.
bool StoreEvents::isBattlepassRewardNewState(EventLevelType levelType, int score) {
    return readInSeason({}, keys::passRewardNew, step(levelType, score));
}

void StoreEvents::updateBattlePassRewardNewState(EventLevelType levelType, int score, bool state) {
    writeInSeason({}, keys::passRewardNew, state, step(levelType, score));
}

// Holds one flag for the whole season, so a new season starts with the key's fallback again.
bool StoreEvents::getBattlePassVipAnimationState() { return readInSeason({}, keys::passVipAnimation); }
void StoreEvents::updateBattlePassVipAnimationState(bool state) { writeInSeason({}, keys::passVipAnimation, state); }
