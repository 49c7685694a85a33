#pragma once

#include <string>
#include <vector>

#include "engine/Maths.h"
#include "ui/BaseUI.h"

class Text;

// Rates a career race, books what follows from it, pays the coins, and leads on.
class RatingDlg : public BasePopupUI {
public:
    static void describe(Describe& d);

    std::vector<Ref<SceneObject>> stars; // three
    Ref<SceneObject> rank_TopThree;      // with "Rank1_In", "Rank1", ...
    Ref<SceneObject> rank_LastThree;     // with the text "RankLastThree"
    Ref<SceneObject> itemPanel;          // with "Content/Item", the row's template
    Ref<Text> totalCoin, totalExp;
    Ref<SceneObject> testingDoublePanelA, variantB0, variantB1; // three looks of the payout
    Ref<SceneObject> nextBtn, replayBtn, upgradeBtn, goSpinLotteryBtn;
    Ref<SceneObject> ADConfirmPanel, ADConfirmCheck;
    float itemDisY = 40; // units between two rows

    // --- the result
    static inline int curLevelStarNum = 0; // 0 or less: none
    bool win = false;
    int careerCoinNum = 0; // for stars that are new
    int getExp = 0;
    bool getExpFlag = false; // the experience grew
    std::vector<Ref<SceneObject>> tipItems;
    std::vector<int> rewardList; // coins of each row
    int totalScoreNum = 0, totalCoinNum = 0;
    bool diamondVideoState = false; // a video brings diamonds instead of double coins
    bool rated = false;             // the race is in the books
    bool paid = true;               // whatever pays first sets it; nothing pays twice

    bool watchADIsConfirm = true, ADConfirmPanelPushed = false, playGetDiamondRewardEffect = false;
    int totalCoinsForShow = 0;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void destroyed() override;
    void onClick(SceneObject* pressed);
    void onTestingDouble();
    void onTestingDoubleB();
    void onADConfirmToggleClick();
    void updateSpinLotteryNoADState();
    void setRankTextUI(int rankIdx);
    // Coins for newly earned stars in the race of that number, counted over the whole career.
    static int getCareerReward(int curSubLvIndex, int gotStar, int nowStar);

private:
    // --- rating and bookkeeping
    void init();
    void addRows();
    void addRow(const std::string& title, const std::string& count, int coins, bool isRecord = false);
    void book(int placeStars, int starsBefore);
    void bookMissions();
    static void reportLevel(const std::string& level, bool failed);
    void bookRace();
    void reportRace();
    void reportFailure();
    void offerDiamonds();

    // --- payout
    SceneObject* payoutPanel() const;
    SceneObject* payoutPart(const char* name) const;
    void showPayoutPanel();
    void pay(int gold, const char* source);
    void payIfUnpaid();
    void claim();
    void directDouble();
    void doubled();
    void noteDouble(int gold);
    void hidePayout();
    void checkVideo(bool click);
    void recheckVideo() { checkVideo(false); }
    void flyExperience();
    void refreshLicense();
    void flyCoins();

    // --- the way on
    void showFollowUps(bool replayAndUpgrade);
    void offerReplayAndUpgrade() { showFollowUps(true); }
    void offerNext() { showFollowUps(false); }
    void closeAndSend(MsgType message);
    void leave();

    // --- what appears
    void settleRank();
    Task showRows();
    void scrollRows(float y);
    Task countUp(int from, int to);
    void writeCoins(int coins);
    void writeTotal(int coins);
    int shownRank_ = 0;
    TaskHandle recheck_;
};
