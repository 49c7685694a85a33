#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/config/XGameConfigs.h"

// A ladder of matches that the server announces, and how far the player has climbed it. Progress is stored by the tag: wins, and
// races begun. After three lost races a replay has to be bought.
class ActivityMatchData {
public:
    struct ActivityLevel {
        std::string scene, roadNameSuffix;
        XGameConfigs::MatchType matchType = XGameConfigs::MatchType::Classic;
        int lap = 0, aiCount = 0;
        bool antiClockwise = false, rainEffect = false;
        float performance = 0;
        std::vector<float> timeStar{0, 0, 0};
        Goods::NewGoodsData reward;
    };
    static constexpr int failedEliminateCount = 3; // lost races that stop the run
    std::string title, tag, startTime, finishTime, imgUrl;
    bool enable = false;
    int replayDiamond = 0;
    std::vector<int> needCars; // empty: any
    std::vector<ActivityLevel> activityLevels;

    static std::shared_ptr<ActivityMatchData> read(const std::string& extraData); // null for none

    XGameConfigs::Match* GetCurMatch(); // made anew by each call; null for a ladder without levels
    int GetActivityProgressIdx() const { return GetWinCount(); }
    int GetActivityAICar(int progressIdx) const; // -1: by performance
    bool CheckActivityIsComplete() const;
    bool CheckActivityTimeIsLegal() const;
    bool IsActivityLevelUnLock() const; // once and for all ladders
    bool CheckNeedBuyReplay() const { return GetFailedCount() >= failedEliminateCount; }
    bool CheckFreePlayState() const; // the one free entry is left
    void UpdateFreePlayState(bool state);
    int GetTotalPlayCount() const;
    int GetWinCount() const;
    int GetFailedCount() const { return GetTotalPlayCount() - GetWinCount(); }
    int GetWinCount_Show() const; // as the player saw it last
    void UpdateWinCount_Show(int count);
    int GetFailedCount_Show() const;
    void UpdateFailedCount_Show(int count);
    void AddTotalCount(int count);
    void AddWinCount(int count);
    bool CheckActivityMatchFailedDotiingState() const; // the next lost run is still to be reported
    void FailedDotting();
    void ResetFailedCount(); // a replay was bought
    void JoinActivity() {}
};
