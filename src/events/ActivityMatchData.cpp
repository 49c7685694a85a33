/*
 * Turns the player's place on the announced ladder into a match that can be raced, and keeps the
 * progress in LocalDB under the ladder's tag. The number of wins is also the index of the next
 * level. Losses aren't stored but follow from races begun minus wins, so the counters have to be
 * changed with both in mind.
 */
#include "events/ActivityMatchData.h"

#include <algorithm>

#include "core/LocalDB.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "events/EventState.h"
#include "garage/GarageState.h"

// The name of its track. One that the career races at other hours, too, has a scene for each.
static std::string trackOf(const std::string& scene) {
    for (const XGameConfigs::MatchLevel& chapter : XGameConfigs::instance->matchLevels)
        for (const XGameConfigs::Match& match : chapter.matches)
            if (match.scene == scene) return match.newShowSceneName;
    // For a scene that no career match uses: "Harbor_Night" gives "Harbor", and a name without an
    // underscore stays whole.
    return scene.substr(0, scene.find('_'));
}

XGameConfigs::Match* ActivityMatchData::GetCurMatch() {
    if (activityLevels.empty()) return nullptr;
    // One for the process: a race keeps it when the ladder is announced anew.
    static XGameConfigs::Match match;
    // After the last win the index would lie past the end, so it stays on the last level: with 10
    // levels, 10 wins give 9.
    const int at = std::min(GetActivityProgressIdx(), static_cast<int>(activityLevels.size()) - 1);
    const ActivityLevel& level = activityLevels[static_cast<std::size_t>(at)];
    // Clears what the previous call left. Pointers handed out earlier see the new match, as it is
    // the same object.
    match = {};
    match.type = level.matchType;
    match.scene = level.scene;
    match.newShowSceneName = trackOf(level.scene);
    match.roadNameSuffix = level.roadNameSuffix;
    match.lap = level.lap;
    match.antiClockwise = level.antiClockwise;
    match.rainEffect = level.rainEffect;
    match.timeStar = level.timeStar;
    match.newRankTag = tag;
    match.playerStartIdx = 5;
    match.needPerformance = maths::truncToInt(level.performance);

    XGameConfigs::Racer racer;
    racer.carIndex = GetActivityAICar(at);
    if (racer.carIndex < 0) racer.carIndex = GarageState::getCarIdxByPerference(level.performance, XGameConfigs::CarRange::None);
    racer.carName = GarageState::getCarNameByIdx(racer.carIndex);
    racer.topSpdLevel = racer.accLevel = racer.nosSpdLevel = racer.handleLevel =
        GarageState::getCarPerformanceLevel(racer.carIndex, level.performance);
    constexpr int kMostRacers = 50; // more than any track has room for
    // All opponents are copies of one racer. The clamp comes before the cast because a negative
    // count would become a huge size.
    match.racers.assign(static_cast<std::size_t>(std::clamp(level.aiCount, 0, kMostRacers)), racer);
    return &match;
}

// Each car has its share of the ladder, in their order.
int ActivityMatchData::GetActivityAICar(int progressIdx) const {
    if (needCars.empty()) return -1;
    // With 10 levels and 3 cars the share is 3: levels 0 to 2 get the first car, 3 to 5 the
    // second, 6 to 8 the third, and level 9 stays with the third by the min. With fewer levels
    // than cars the share is 0, and the first car serves throughout.
    const std::size_t share = activityLevels.size() / needCars.size();
    const std::size_t group = share == 0 ? 0 : static_cast<std::size_t>(std::max(progressIdx, 0)) / share;
    return needCars[std::min(group, needCars.size() - 1)];
}

bool ActivityMatchData::CheckActivityIsComplete() const { return GetWinCount() >= static_cast<int>(activityLevels.size()); }

bool ActivityMatchData::CheckActivityTimeIsLegal() const {
    return Tools::convertDateTimeToSecond(startTime) < LocalDB::serverTime &&
           LocalDB::serverTime < Tools::convertDateTimeToSecond(finishTime);
}

bool ActivityMatchData::IsActivityLevelUnLock() const {
    if (LocalDB::isActivityMatchUnlock()) return true;
    // Once reached, the unlocking is stored, so a lower season score later doesn't take it back.
    if (EventState::getEventTotalLevel(EventState::seasonScore(), false) < 5) return false;
    LocalDB::updateActivityMatchUnlockState(true);
    return true;
}

// --- progress

int ActivityMatchData::GetTotalPlayCount() const { return LocalDB::getActivityMatchTotalPlayCount(tag); }
int ActivityMatchData::GetWinCount() const { return LocalDB::getActivityMatchWinCount(tag); }
// Raises the losses as well until AddWinCount() follows: a race counts as lost from the moment it
// is added here.
void ActivityMatchData::AddTotalCount(int count) { LocalDB::updateActivityMatchTotalPlayCount(tag, GetTotalPlayCount() + count); }
void ActivityMatchData::AddWinCount(int count) { LocalDB::updateActivityMatchWinCount(tag, GetWinCount() + count); }

bool ActivityMatchData::CheckFreePlayState() const { return LocalDB::getActivityFreePlayState(tag); }
void ActivityMatchData::UpdateFreePlayState(bool state) { LocalDB::updateActivityFreePlayState(tag, state); }
int ActivityMatchData::GetWinCount_Show() const { return LocalDB::getActivityMatchWinCount_Show(tag); }
void ActivityMatchData::UpdateWinCount_Show(int count) { LocalDB::updateActivityMatchWinCount_Show(tag, count); }
int ActivityMatchData::GetFailedCount_Show() const { return LocalDB::getActivityMatchFailedCount_Show(tag); }
void ActivityMatchData::UpdateFailedCount_Show(int count) { LocalDB::updateActivityMatchFailedCount_Show(tag, count); }

bool ActivityMatchData::CheckActivityMatchFailedDotiingState() const { return LocalDB::getActivityMatchFailedDottingState(tag); }
void ActivityMatchData::FailedDotting() {
    // Clears the mark so that one run is reported once; ResetFailedCount() sets it again.
    LocalDB::updateActivityMatchFailedDottingState(tag, false);
    AnalyticsState::TrackEvent_Firebase("race_event_failed");
}
void ActivityMatchData::ResetFailedCount() {
    // Lowers the races begun to the wins, which brings the losses to 0 and leaves the climb
    // untouched: 7 begun and 4 won become 4 and 4.
    LocalDB::updateActivityMatchTotalPlayCount(tag, GetWinCount());
    LocalDB::updateActivityMatchFailedDottingState(tag, true);
    UpdateFailedCount_Show(0);
    AnalyticsState::TrackEvent_Firebase("race_event_gems_revive");
}
