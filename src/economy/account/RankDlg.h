#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/helpers/ScrollCellCallBack.h"
#include "online/Leaderboard.h"
#include "ui/BaseUI.h"

class Image;
class RecyclingList;
class Text;

// The leaderboard: the player's own place, below it up to 100 others. Nothing opens it yet: ShowUI(UIType::Popup, "Rank").
class RankDlg : public BasePopupUI {
public:
    static constexpr int RANK = 0, NAME = 1, SCORE = 2, CAR = 3, COUNTRY = 4; // columns
    static constexpr int others = 100;                                        // at most
    static void describe(Describe& d);

    std::vector<std::array<std::string, 5>> rankInfo; // the player himself comes first
    Ref<SceneObject> panel;                           // its neighbour "RankFailed" shows when there is nothing
    Ref<SceneObject> player;                          // the own row: "RankNum", "Name", "Time"
    Ref<RecyclingList> verticalScrollRect;
    bool globalRankGetting = false, friendRankGetting = false;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onBack() override;
    void initRankList();
    void commonClick(SceneObject* btn); // "Close", "Change"

    // Spare: nothing in the game calls these.
    // [{"r": rank, "s": milliseconds, "i": "{\"nick\": .., \"car\": .., \"cid\": ..}"}, ...], the player himself first
    void setRankInfo(const std::string& dataStr);
    const auto& getRankInfoData() const { return rankInfo; }

private:
    void request();
    void take(const std::vector<LeaderboardRow>& rows);
    void say(const char* term);
};

class RankItemScrollCallBack : public ScrollCellCallBack {
public:
    static void describe(Describe& d);
    Ref<RankDlg> rankDlg; // left out: the one above
    Ref<Text> rankNumTxt, playerNameTxt, playerTimeTxt, carNameTxt;
    Ref<Image> countryImg;
    void ScrollCellIndex(int idx) override;
};
