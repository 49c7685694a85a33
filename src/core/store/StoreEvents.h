/*
 * Gives the game static access to stored progress in events, the battle pass and activity matches,
 * with no object to create. Callers name an event or activity by its tag and a battle pass reward
 * by level type, score and VIP flag; the same values must be passed when reading and when writing.
 * Functions ending in _Show deal with separate values for display, so changing them leaves the
 * real progress untouched. Battle pass functions depend on the running season unless a season tag
 * is passed.
 */
#pragma once
// Player store: events, battle pass, activity matches. Tags are texts of the event screens.

#include <string>

#include "core/Enums.h"
#include "core/EventTypes.h"

struct StoreEvents {
    using EventRewardType = EventTypes::EventRewardType;
    using EventLevelType = ConfigEnums::EventLevelType;

    // Also -1 when the stored time belongs to another edition of the roads.
    static int getEventBestMillisecond(const std::string& rankTag); // -1 for none
    // Replaces the stored time even if the new one is slower, so compare first.
    static void updateEventBestMillisecond(int milliSecond, const std::string& rankTag);
    static int getEventScore(const std::string& eventTag);
    static void updateEventScore(const std::string& eventTag, int score); // only up
    static int getEventRank(const std::string& eventTag);                 // -1 for none
    static void updateEventRank(const std::string& eventTag, int rank);
    // Unlike updateEventScore, this can also lower the value.
    static void updateEventScore_Show(const std::string& eventTag, int score);
    static int getEventLevel_Show(const std::string& eventTag);
    static void updateEventLevel_Show(const std::string& eventTag, int level);
    static void updateRewardReceivedState(const std::string& rankTag, bool state);
    static bool isFirstPlayEvent();
    static void updateFirstPlayEventState(bool state);
    static bool isFirestPlayCasino();
    static void updateFirstPlayCasino(bool state);
    // Filled by loadEvents and raised by the two functions below. Set directly, they would differ
    // from the stored totals.
    static inline int eventCasinoWinningCount = 0, eventCasinoFailedCount = 0;
    static void updateEventCasinoWinningCount();
    static void updateEventCasinoFailedCount();
    // 0 as long as nothing was won, whatever the number of losses.
    static float getEventCasinoRateOfWinning(); // 0..1
    static bool getEventPushNotificationState(const std::string& eventTag);
    static void updateEventPushNotificationState(const std::string& eventTag, bool state);
    static bool getEventDayRewardReceivedState(int rewardIdx); // 0..2
    // resetDailyValues of StoreDaily sets indexes 0 to 2 back to false when a new day begins.
    static void updateEventDayRewardReceivedState(int rewardIdx, bool state);
    static int getEventDayPlayCount();
    // Adds to the stored count and stops at 0; a negative number lowers it.
    static void updateEventDayPlayCount(int addNum);
    static inline int enterEventCount = 0;
    static void updateEnterEventCount();

    // Of this run of the game, not stored.
    static inline int winGameCount = 0, winChapterCount = 0, playGameCount = 0, finishGameCount = 1;
    // Adds count to the total of this run, while updatePlayGameCount adds exactly one.
    static void updateThisGameWinCount(int count);
    static void updatePlayGameCount();

    // Of the current season, or of the one whose tag is given: without any, readers answer "" or false and nothing is written.
    static std::string getBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip);
    // Pass a season tag to write for a season other than the running one. An empty tag means the
    // running season, not a season without a name.
    static void updateBattlePassRewardAchieve(EventLevelType levelType, int score, bool isVip, const std::string& rewardStr,
                                              const std::string& season = {});
    static bool hasBattlePassReward(EventLevelType levelType, int score, bool isVip,
                                    const std::string& season = {}); // still to be claimed
    // Here state comes before isVip, whereas the two functions above take isVip right after score.
    // Both are bool, so the compiler does not notice a mix-up.
    static void updateBattlePassRewardState(EventLevelType levelType, int score, bool state, bool isVip,
                                            const std::string& season = {}); // mind the order
    static bool getFinalBattlePassLevelAnimationState();
    static void updateFinalBattlePassLevelAnimationState(bool state);
    static bool isBattlePassBtnFirstShow(); // of no season
    static void updateBattlePassBtnFirstState(bool state);

    static bool isActivityMatchUnlock();
    static void updateActivityMatchUnlockState(bool state);
    static bool getActivityMatchRewardState(const std::string& activityTag, int progressIdx); // still to be claimed
    static void updateActivityMatchRewardState(const std::string& activityTag, int progressIdx, bool rewardState);
    static int getActivityMatchWinCount(const std::string& activityTag);
    // Count is the new total and replaces the old one; a negative total is stored as 0. This holds
    // for the other activity counts as well.
    static void updateActivityMatchWinCount(const std::string& activityTag, int Count);
    static int getActivityMatchWinCount_Show(const std::string& activityTag);
    static void updateActivityMatchWinCount_Show(const std::string& activityTag, int Count);
    static int getActivityMatchFailedCount_Show(const std::string& activityTag);
    static void updateActivityMatchFailedCount_Show(const std::string& activityTag, int Count);
    static int getActivityMatchTotalPlayCount(const std::string& activityTag);
    static void updateActivityMatchTotalPlayCount(const std::string& activityTag, int Count);
    static bool getActivityMatchFailedDottingState(const std::string& activityTag);
    static void updateActivityMatchFailedDottingState(const std::string& activityTag, bool state);
    static bool getActivityNewState();
    static void updateActivityNewState(bool state);
    // Each tag has its own flag, while getActivityNewState has a single one for all activities.
    static bool getActivityFreePlayState(const std::string& tag);
    static void updateActivityFreePlayState(const std::string& tag, bool state);

    // Spare: nothing in the game calls these.
    static int getEventScore_Show(const std::string& eventTag); // last shown to the player
    static int getEventRewardGold(const std::string& rankTag, EventRewardType rewardType);
    static void updateEventRewardGold(const std::string& rankTag, EventRewardType rewardType, int gold);
    static int getEventRewardDiamond(const std::string& rankTag, EventRewardType rewardType);
    static void updateEventRewardDiamond(const std::string& rankTag, EventRewardType rewardType, int diamond);
    static bool getRewardReceivedState(const std::string& rankTag);
    static void updateThisGameWinChapterCount(int count);
    static void updateFinishGameCount();
    static bool isBattlepassRewardNewState(EventLevelType levelType, int score);
    // Takes no VIP flag, because the free and the VIP reward of a step share this state.
    static void updateBattlePassRewardNewState(EventLevelType levelType, int score, bool state);
    static bool getBattlePassVipAnimationState();
    static void updateBattlePassVipAnimationState(bool state);

protected:
    // Has to run before the casino and entry counters are raised, or their stored totals would be
    // replaced by a count from 0.
    static void loadEvents(); // part of the first init
};
