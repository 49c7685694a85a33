#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/XGameConfigs.h"

// A ladder of matches that the server announces, and how far the player has climbed it. Progress is stored by the tag.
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
    std::string title, tag, startTime, finishTime, imgUrl;
    bool enable = false;
    int replayDiamond = 0;
    std::vector<int> needCars; // empty: any
    std::vector<ActivityLevel> activityLevels;

    // NOT BUILT YET: from here on
    XGameConfigs::Match* GetCurMatch() { return nullptr; } // null for a ladder without levels
    int GetActivityProgressIdx() const { return 0; }       // wins
    int GetActivityAICar(int) const { return -1; }
    bool CheckActivityIsComplete() const { return false; }
    bool CheckActivityTimeIsLegal() const { return false; }
    bool IsActivityLevelUnLock() const { return false; }
    bool CheckNeedBuyReplay() const { return false; }
    bool CheckFreePlayState() const { return false; }
    void UpdateFreePlayState(bool) {}
    int GetTotalPlayCount() const { return 0; }
    int GetWinCount() const { return 0; }
    int GetFailedCount() const { return 0; }
    int GetWinCount_Show() const { return 0; }
    void UpdateWinCount_Show(int) {}
    int GetFailedCount_Show() const { return 0; }
    void UpdateFailedCount_Show(int) {}
    void AddTotalCount(int) {}
    void AddWinCount(int) {}
    bool CheckActivityMatchFailedDotiingState() const { return false; }
    void FailedDotting() {}
    void ResetFailedCount() {}
    void JoinActivity() {}
};
