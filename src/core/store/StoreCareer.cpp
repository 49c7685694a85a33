/*
 * Reads and saves the player's career: times, ranks and stars of races, opened chapters, missions,
 * VIP level and licence steps. loadCareer fills the fields from the settings and has to run before
 * the updates that add to them; the updates then save a value and, where a field mirrors it, set
 * both through keep. Better results also travel on from here: new stars raise the chapter and
 * overall totals, may open chapters, and are reported to the missions and, on request, the
 * statistics.
 */
#include "core/store/StoreCareer.h"

#include <algorithm>

#include "core/MatchKind.h"
#include "core/PlayState.h"
#include "core/RoadEdition.h"
#include "core/RoomCalls.h"
#include "core/config/XGameConfigs.h"
#include "core/services/UserDataStatisticsManager.h"
#include "core/store/StoreKeys.h"
#include "core/store/StoreMoney.h"

using namespace store;

using MissionType = XGameConfigs::MissionType;
using ContentType = MissionTypes::ContentType;

namespace {

constexpr int kMostProgress = 88888888, kMostHotPoints = 888888;

// Missions that come once for each chapter or level have numbers in a row.
MissionType after(MissionType first, int steps) { return static_cast<MissionType>(static_cast<int>(first) + steps); }

// For records that may rise but not fall; an equal value is not written again.
void writeHigher(const Int& key, int value) {
    if (value > read(key)) write(key, value);
}

} // namespace

// Choosing a car also sets lastCarIdx back to -1, the value loadCareer starts with.
void StoreCareer::updateCurCarIdx(int idx) {
    keep(keys::curCar, curCarIdx, idx);
    lastCarIdx = -1;
}
void StoreCareer::updateCurLevelIdx(int idx) { keep(keys::curLevel, curLevelIdx, idx); }

// Looks at the time alone, not at its road edition, so a race finished on other roads stays
// finished although getLevelBestTime gives 0 for it.
bool StoreCareer::wasLevelFinished(int bigLv, int subLv) { return read(keys::bestTime, bigLv, subLv) > 1; }
float StoreCareer::getLevelBestTime(int bigLv, int subLv) {
    return read(keys::bestTimeRoads, bigLv, subLv) == kRoadEdition ? read(keys::bestTime, bigLv, subLv) : 0;
}

bool StoreCareer::isLevelBestTime(int bigLv, int subLv, float time) {
    const float best = getLevelBestTime(bigLv, subLv);
    // Below 1 there is no time to beat, so any time passes. Otherwise an equal time is no record:
    // with 60 stored, 59 passes where shorter is better and 61 where longer is.
    return best < 1 || (PlayState::matchKind().longerIsBetter ? time > best : time < best);
}
void StoreCareer::updateLevelBestTime(int bigLv, int subLv, float time, bool uploadStatistics) {
    if (!isLevelBestTime(bigLv, subLv, time)) return;
    // Three cases, judged before the writes below change what both tests read: a time on these
    // roads means a broken record, no time at all means a first finish, and a time from another
    // road edition counts as neither and is just replaced.
    if (getLevelBestTime(bigLv, subLv) > 1)
        RoomCalls::countMission(MissionType::RewriteRecord);
    else if (!wasLevelFinished(bigLv, subLv))
        StoreMoney::updateStatisticsMatchLevelCount(1, uploadStatistics);
    write(keys::bestTime, time, bigLv, subLv);
    write(keys::bestTimeRoads, kRoadEdition, bigLv, subLv);
}

int StoreCareer::getLevelBestRank(int bigLv, int subLv) { return read(keys::bestRank, bigLv, subLv); }
void StoreCareer::updateLevelBestRank(int bigLv, int subLv, int rankNum) {
    const int best = getLevelBestRank(bigLv, subLv);
    // The fallback stands for no rank yet and gives way to any; after that a lower number wins, so
    // 2 replaces 3 but 4 does not.
    if (best == keys::bestRank.fallback || rankNum < best) write(keys::bestRank, rankNum, bigLv, subLv);
}

int StoreCareer::getSubLevelStar(int bigLv, int subLv) { return read(keys::raceStars, bigLv, subLv); }
int StoreCareer::getBigLevelStar(int bigLv) { return read(keys::chapterStars, bigLv); }

void StoreCareer::updateSubLevelStar(int bigLv, int subLv, int starCount, bool uploadStatistics) {
    // Just the difference goes to the totals: from 1 star to 3 adds 2, and an equal or poorer
    // result ends here.
    const int gained = starCount - getSubLevelStar(bigLv, subLv);
    if (gained <= 0) return;
    write(keys::raceStars, starCount, bigLv, subLv);

    // Without configurations the list is empty: no chapter opens, but the stars are still saved
    // and counted.
    static const std::vector<XGameConfigs::MatchLevel> none;
    const auto& chapters = XGameConfigs::instance ? XGameConfigs::instance->matchLevels : none;
    const int chapterStars = getBigLevelStar(bigLv);
    // Tests the chapter's stars from before this gain: with 10 races the mission counts while
    // fewer than 30 were held. Chapters 0 to 4 map to PerfectLevel1 and the four numbers after it.
    if (bigLv >= 0 && bigLv <= 4 && bigLv < static_cast<int>(chapters.size()) &&
        chapterStars < 3 * static_cast<int>(chapters[static_cast<std::size_t>(bigLv)].matches.size()))
        RoomCalls::countMission(after(MissionType::PerfectLevel1, bigLv), gained);
    keep(keys::allStars, totalStar, plus(totalStar, gained));
    write(keys::chapterStars, plus(chapterStars, gained), bigLv);

    // totalStar already holds the gain here. The loop does not stop at the first hit, so one race
    // may open several chapters: at 60 stars those asking for 30 and 60 both open. Going
    // downwards, the highest sets the mark and updateCurMaxBigLv ignores the rest.
    for (int chapter = static_cast<int>(chapters.size()) - 1; chapter >= 0; --chapter) {
        if (isBigLevelUnlocked(chapter) || totalStar < chapters[static_cast<std::size_t>(chapter)].unlockStarNum) continue;
        updateBigLevelUnlocked(chapter, true);
        updateCurMaxBigLv(chapter);
    }
    RoomCalls::countMission(MissionType::TotalStar, gained);
    if (uploadStatistics)
        UserDataStatisticsManager::Instance().UploadSingleStatistics(StatisticsDataType::MatchStarCount, totalStar, {});
}

void StoreCareer::updateOneLevelMaxKnockDownCar(int count) { keep(keys::mostKnockedDown, oneLevelMaxKnockDownCar, count); }

bool StoreCareer::isBigLevelUnlocked(int bigLv) { return read(keys::chapterUnlocked, bigLv); }
void StoreCareer::updateBigLevelUnlocked(int bigLv, bool unlock) {
    write(keys::chapterUnlocked, unlock, bigLv);
    // Chapter 1 counts for UnlockLevel2 itself and chapter 4 for the third number after it. Each
    // call with `unlock` counts again, so ask isBigLevelUnlocked first, as updateSubLevelStar
    // does.
    if (unlock && bigLv >= 1 && bigLv <= 4) RoomCalls::countMission(after(MissionType::UnlockLevel2, bigLv - 1));
}
bool StoreCareer::getBigLevelRedPointState(int bigLv) { return read(keys::chapterRedPoint, bigLv); }
void StoreCareer::updateBigLevelRedPointState(int bigLv, bool state) { write(keys::chapterRedPoint, state, bigLv); }
bool StoreCareer::getBigLevelUnLockEffect(int bigLv) { return read(keys::chapterUnlockEffect, bigLv); }
void StoreCareer::updateBigLevelUnlockEffect(int bigLv, bool state) { write(keys::chapterUnlockEffect, state, bigLv); }
bool StoreCareer::isBigLevelForceUnlocked(int bigLv) { return read(keys::chapterForced, bigLv); }
void StoreCareer::updateBigLevelForceUnlocked(int bigLv, bool state) { write(keys::chapterForced, state, bigLv); }
int StoreCareer::getCurMaxBigLv() { return read(keys::highestChapter); }
void StoreCareer::updateCurMaxBigLv(int bigLv) { writeHigher(keys::highestChapter, bigLv); }
void StoreCareer::UpdateMaxLv(int lv) { writeHigher(keys::highestRace, lv); }
void StoreCareer::updateLastPlaySubLv(int bigLv, int subLv) { keep(keys::lastRace, lastPlaySubLv, keyText("", bigLv, subLv)); }
void StoreCareer::updateLastPlayBigLv(int bigLv) { keep(keys::lastChapter, lastPlayBigLv, bigLv); }
int StoreCareer::getLastEnterSubLv(int bigLv) { return read(keys::lastEntered, bigLv); }
void StoreCareer::updateLastEnterSubLv(int bigLv, int subLv) { write(keys::lastEntered, subLv, bigLv); }
bool StoreCareer::canAutoNextLevel(int bigLv, int subLv) { return read(keys::autoNext, bigLv, subLv); }
void StoreCareer::updateAutoNextLevel(int bigLv, int subLv, bool state) { write(keys::autoNext, state, bigLv, subLv); }
bool StoreCareer::getLevelOverDiamondVideoEnableState() { return read(keys::raceVideoEnabled); }
void StoreCareer::updateLevelOverDiamondVideoEnableState(bool state) { write(keys::raceVideoEnabled, state); }
bool StoreCareer::getLevelOverDiamondVideoState(int bigLv, int subLv) { return read(keys::raceVideo, bigLv, "_", subLv); }
void StoreCareer::updateLevelOverDiamondVideoState(int bigLv, int subLv, bool state) {
    write(keys::raceVideo, state, bigLv, "_", subLv);
}

int StoreCareer::getMissionProgress(MissionType missionType, ContentType dlgType) {
    const std::string key = keyText(nameOf(dlgType), missionType);
    // A new entry starts as 0 and is then filled from the settings; later calls answer from the
    // dictionary. Whatever changes the setting must therefore change the dictionary too, as
    // updateMissionProgress does.
    auto [cached, isNew] = missionProgressDic.try_emplace(key, 0);
    if (isNew) cached->second = Settings::getInt(key);
    return cached->second;
}
void StoreCareer::updateMissionProgress(MissionType missionType, ContentType dlgType, int addNum) {
    // addNum may be negative: 3 with -5 ends at 0.
    const int progress = std::clamp(plus(getMissionProgress(missionType, dlgType), addNum), 0, kMostProgress);
    const std::string key = keyText(nameOf(dlgType), missionType);
    missionProgressDic[key] = progress;
    Settings::setInt(key, progress);
}
bool StoreCareer::isMissionRewardGetted(MissionType mission, ContentType dlgType, int idx) {
    // The parts stand in another order than in the progress key: the mission's name first, then
    // dlgType and idx. updateMissionRewardGetted must build the same key.
    return Settings::getInt(keyText(nameOf(mission), dlgType, idx)) > 0;
}
void StoreCareer::updateMissionRewardGetted(MissionType mission, ContentType dlgType, int idx, bool state) {
    Settings::setInt(keyText(nameOf(mission), dlgType, idx), state ? 1 : 0);
    if (state) RoomCalls::missionClaimed();
}
bool StoreCareer::getAchieveFinishTipPushState(int index) { return read(keys::achieveTipShown, index); }
void StoreCareer::updateAchieveFinishTipPushState(int index, bool state) { write(keys::achieveTipShown, state, index); }
bool StoreCareer::getTaskFinishTipPushState(int index) { return read(keys::taskTipShown, index); }
void StoreCareer::updateTaskFinishTipPushState(int index, bool state) { write(keys::taskTipShown, state, index); }
std::string StoreCareer::getDayTaskIdx() { return read(keys::dayTasks); }
void StoreCareer::setDayTaskIdx(const std::string& taskData) { write(keys::dayTasks, taskData); }
std::string StoreCareer::GetWeekTaskIdx() { return read(keys::weekTasks); }
void StoreCareer::SetWeekTaskIdx(const std::string& taskData) { write(keys::weekTasks, taskData); }
int StoreCareer::GetMissionHotPointScore(ContentType type) { return read(keys::hotPoints, type); }
void StoreCareer::UpdateMissionHotPointScore(ContentType type, int addNum) {
    // Negative points lower the score, down to 0 at the least.
    write(keys::hotPoints, std::clamp(plus(GetMissionHotPointScore(type), addNum), 0, kMostHotPoints), type);
}
bool StoreCareer::GetMissionHotPointRewardGotState(ContentType type, int idx) { return read(keys::hotPointsClaimed, type, idx); }
void StoreCareer::UpdateMissionHotPointRewardGotState(ContentType type, int idx, bool state) {
    write(keys::hotPointsClaimed, state, type, idx);
}
bool StoreCareer::GetResetDailyTaskState() { return read(keys::tasksOfThisSetUp); }
void StoreCareer::UpdateResetDailyTaskState(bool state) { write(keys::tasksOfThisSetUp, state); }
void StoreCareer::updateCloneAchievementDataState(bool state) { keep(keys::tasksCloned, cloneAchievementDataState, state); }
void StoreCareer::updateCloneAchievementDataProState(bool state) {
    keep(keys::progressCloned, cloneAchievementDataProState, state);
}

// Level 0 counts for Vip1 and level 4 for the fourth number after it; a negative level counts for
// nothing. Levels above 4 are saved as 4.
void StoreCareer::updateVipLevel(int lv) {
    keep(keys::vipLevel, vipLv, std::min(lv, 4));
    if (vipLv >= 0) RoomCalls::countMission(after(MissionType::Vip1, vipLv));
}
// `count` is added to the steps, not set: 3 with 2 ends at the limit of 4. The reward flag depends
// on the steps, so it is worked out anew.
void StoreCareer::updateDriverLicenseUpgradeStep(int count) {
    keep(keys::licenseAnimations, driverLicenseUpgradeAnimationStep,
         std::clamp(plus(driverLicenseUpgradeAnimationStep, count), 0, 4));
    checkHasDriverLicenseUpgradeReward();
}
// With 1 step shown and a licence numbered 3 a reward is waiting; at 3 steps none is. The licence
// comes from PlayState, so this has to be called when that changes too; loadCareer does not call
// it.
void StoreCareer::checkHasDriverLicenseUpgradeReward() {
    hasDrivingLicenseUpgradeReward = driverLicenseUpgradeAnimationStep < static_cast<int>(PlayState::curDrivingLicense);
}
int StoreCareer::GetExtraExp() { return read(keys::extraExp); }
void StoreCareer::UpdateExtraExp(int addNum) { write(keys::extraExp, std::clamp(plus(GetExtraExp(), addNum), 0, kMostProgress)); }

bool StoreCareer::loginRewardCar(int loginDay) { return read(keys::loginCar, loginDay); }
void StoreCareer::updateLoginRewardCar(int loginDay, bool rewardCar) { write(keys::loginCar, rewardCar, loginDay); }

void StoreCareer::updateGameOverDoubleRewardADConfirm(bool state) {
    gameOverDoubleRewardADConfirm = state;
    // The field keeps the answer for this run, while the setting becomes true even after a
    // `false`, and loadCareer reads the setting.
    write(keys::gameOverVideoConfirmed, true); // asked once is enough
}
bool StoreCareer::getPlayerRated() { return read(keys::rated); }
void StoreCareer::updatePlayerRated(bool isRated) { write(keys::rated, isRated); }
// Shares keys::rated with getPlayerRated; the level as a further part gives each level an entry of
// its own.
bool StoreCareer::getPlayerRatedPushed(int level) { return read(keys::rated, level); }
void StoreCareer::updatePlayerRatedPushed(int level, bool isRated) { write(keys::rated, isRated, level); }

void StoreCareer::loadCareer() {
    curLevelIdx = read(keys::curLevel);
    curCarIdx = read(keys::curCar);
    lastCarIdx = -1;
    totalStar = read(keys::allStars);
    // Bounded as in updateVipLevel, because a saved value may lie above the range.
    vipLv = std::min(read(keys::vipLevel), 4);
    gameOverDoubleRewardADConfirm = read(keys::gameOverVideoConfirmed);
    doubleRewardCritValue = read(keys::critValue);
    doubleRewardCanCrit = doubleRewardCritValue > 99;
    driverLicenseUpgradeAnimationStep = std::clamp(read(keys::licenseAnimations), 0, 4);
    lastPlaySubLv = read(keys::lastRace);
    lastPlayBigLv = read(keys::lastChapter);
    oneLevelMaxKnockDownCar = read(keys::mostKnockedDown);
    cloneAchievementDataState = read(keys::tasksCloned);
    cloneAchievementDataProState = read(keys::progressCloned);
}

// Spare: nothing in the game calls these.

int StoreCareer::GetMaxLv() { return read(keys::highestRace); }
std::string StoreCareer::getLevelUsedCar(const std::string& levelName) { return read(keys::raceCar, levelName); }

void StoreCareer::updateLevelUsedCar(const std::string& levelName, const std::string& carName) {
    write(keys::raceCar, carName, levelName);
}

void StoreCareer::updateDoubleRewardCritValue(bool reset) {
    // Grows by 20 a call: from 0 the fifth call gives 100, which passes 99 and sets
    // doubleRewardCanCrit until a reset.
    keep(keys::critValue, doubleRewardCritValue, reset ? 0 : plus(doubleRewardCritValue, 20));
    doubleRewardCanCrit = doubleRewardCritValue > 99;
}
