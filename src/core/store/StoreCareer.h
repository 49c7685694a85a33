/*
 * Declares the one set of career data the whole game shares: the chosen car and chapter, results
 * by race, the state of chapters, and missions with their rewards. All members are static, so
 * there is no object to create, pass around or own. Some values sit in public fields, which can be
 * read directly; the others are asked for by chapter, race, mission or content type. Assigning to
 * a field changes memory and nothing else, so a change meant to last belongs in an update
 * function. loadCareer has to run before the fields are relied on, since until then they hold the
 * initial values written here.
 */
#pragma once
// Player store: career, missions and their rewards. Chapters (bigLv) and their races (subLv) count from 0.

#include <string>
#include <unordered_map>

#include "core/Enums.h"
#include "core/MissionTypes.h"

struct StoreCareer {
    using MissionType = ConfigEnums::MissionType;
    using ContentType = MissionTypes::ContentType;

    // Both are positions, not names. A car's position shifts when the catalogue gains or loses
    // cars, so StoreCars::followCarOrder moves the stored selection along with its car, or back to
    // 0 when that car has gone.
    static inline int curCarIdx = 0, curLevelIdx = 0; // selected car and chapter
    // -1 means that no car is lent. 0 could not serve for that, because it is the first car.
    static inline int lastCarIdx = -1;                // what the player had chosen, while another one is lent; not stored
    static void updateCurCarIdx(int idx);
    static void updateCurLevelIdx(int idx);

    static bool wasLevelFinished(int bigLv, int subLv);            // ever, on earlier roads too
    // Check for a value below 1 before comparing: taken as a real time, a missing result would
    // beat every finished race.
    static float getLevelBestTime(int bigLv, int subLv);           // seconds on today's road, below 1 for none
    static bool isLevelBestTime(int bigLv, int subLv, float time); // of the current match: better than what is stored
    static void updateLevelBestTime(int bigLv, int subLv, float time, bool uploadStatistics = true); // keeps the better one
    // -1 is smaller than any real rank, so a plain test for the lower number would take a race
    // without a result for the best one.
    static int getLevelBestRank(int bigLv, int subLv);                                               // -1 for none
    static void updateLevelBestRank(int bigLv, int subLv, int rankNum);
    static inline int totalStar = 0;
    static int getSubLevelStar(int bigLv, int subLv); // 0..3
    static int getBigLevelStar(int bigLv);
    static void updateSubLevelStar(int bigLv, int subLv, int starCount, bool uploadStatistics = true); // opens chapters too
    static inline int oneLevelMaxKnockDownCar = 0;
    static void updateOneLevelMaxKnockDownCar(int count);

    static bool isBigLevelUnlocked(int bigLv);
    static void updateBigLevelUnlocked(int bigLv, bool unlock);
    static bool getBigLevelRedPointState(int bigLv);
    static void updateBigLevelRedPointState(int bigLv, bool state);
    static bool getBigLevelUnLockEffect(int bigLv);
    static void updateBigLevelUnlockEffect(int bigLv, bool state);
    static bool isBigLevelForceUnlocked(int bigLv);
    static void updateBigLevelForceUnlocked(int bigLv, bool state);
    static int getCurMaxBigLv();
    static void updateCurMaxBigLv(int bigLv);       // only up
    static void UpdateMaxLv(int lv);                // only up
    // The initial text stands for chapter 0, race 0, as both count from 0.
    static inline std::string lastPlaySubLv = "00"; // chapter and race written together
    static void updateLastPlaySubLv(int bigLv, int subLv);
    static inline int lastPlayBigLv = 0;
    static void updateLastPlayBigLv(int bigLv);
    static int getLastEnterSubLv(int bigLv);
    static void updateLastEnterSubLv(int bigLv, int subLv);
    static bool canAutoNextLevel(int bigLv, int subLv);
    static void updateAutoNextLevel(int bigLv, int subLv, bool state);
    static bool getLevelOverDiamondVideoEnableState();
    static void updateLevelOverDiamondVideoEnableState(bool state);
    static bool getLevelOverDiamondVideoState(int bigLv, int subLv);
    static void updateLevelOverDiamondVideoState(int bigLv, int subLv, bool state);

    // Looking up a missing key with operator[] inserts it with 0. Use find or getMissionProgress
    // where a read must not make the map grow.
    static inline std::unordered_map<std::string, int> missionProgressDic;
    // Progress belongs to the pair of mission and content type, so the same mission can stand at
    // different values under two content types.
    static int getMissionProgress(MissionType missionType, ContentType dlgType);
    static void updateMissionProgress(MissionType missionType, ContentType dlgType, int addNum);
    static bool isMissionRewardGetted(MissionType mission, ContentType dlgType, int idx);
    static void updateMissionRewardGetted(MissionType mission, ContentType dlgType, int idx, bool state);
    static bool getAchieveFinishTipPushState(int index);
    static void updateAchieveFinishTipPushState(int index, bool state);
    static bool getTaskFinishTipPushState(int index);
    static void updateTaskFinishTipPushState(int index, bool state);
    static std::string getDayTaskIdx(); // "3,7,12"
    static void setDayTaskIdx(const std::string& taskData);
    static std::string GetWeekTaskIdx();
    static void SetWeekTaskIdx(const std::string& taskData);
    static int GetMissionHotPointScore(ContentType type);
    static void UpdateMissionHotPointScore(ContentType type, int addNum);
    static bool GetMissionHotPointRewardGotState(ContentType type, int idx);
    static void UpdateMissionHotPointRewardGotState(ContentType type, int idx, bool state);
    static bool GetResetDailyTaskState();
    static void UpdateResetDailyTaskState(bool state);
    static inline bool cloneAchievementDataState = false, cloneAchievementDataProState = false;
    static void updateCloneAchievementDataState(bool state);
    static void updateCloneAchievementDataProState(bool state);

    // -1 lies below every valid array index, so test it before using the level to look something
    // up.
    static inline int vipLv = -1; // at most 4
    static void updateVipLevel(int lv);
    static inline int driverLicenseUpgradeAnimationStep = 0; // 0..4
    static inline bool hasDrivingLicenseUpgradeReward = false;
    static void updateDriverLicenseUpgradeStep(int count);
    static void checkHasDriverLicenseUpgradeReward();
    static int GetExtraExp();
    static void UpdateExtraExp(int addNum);

    static bool loginRewardCar(int loginDay);
    static void updateLoginRewardCar(int loginDay, bool rewardCar);
    static inline bool gameOverDoubleRewardADConfirm = false;
    static void updateGameOverDoubleRewardADConfirm(bool state);
    static inline int doubleRewardCritValue = 0; // the bonus is ready at 100
    static inline bool doubleRewardCanCrit = false;
    static bool getPlayerRated();
    static void updatePlayerRated(bool rated);
    static bool getPlayerRatedPushed(int level);
    static void updatePlayerRatedPushed(int level, bool rated);

    // Spare: nothing in the game calls these.
    static int GetMaxLv();
    static std::string getLevelUsedCar(const std::string& levelName);
    static void updateLevelUsedCar(const std::string& levelName, const std::string& carName);
    static void updateDoubleRewardCritValue(bool reset);

protected:
    // Protected, so that only a class derived from this one can start the load; other code sees
    // the results through the public members.
    static void loadCareer(); // part of the first init
};
