#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Maths.h"
#include "race/RaceResult.h"
#include "ui/BaseUI.h"

class Text;

// Shows what a career race was worth, lets the player choose the payout, and leads on.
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

    std::shared_ptr<RaceResult> result;     // null until it shows
    std::vector<Ref<SceneObject>> tipItems; // its rows

    bool watchADIsConfirm = true, ADConfirmPanelPushed = false, playGetDiamondRewardEffect = false;
    int totalCoinsForShow = 0;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClick(SceneObject* pressed);
    bool CanBack() override; // takes the coins, or leads on
    void onTestingDouble();
    void onTestingDoubleB();
    void onADConfirmToggleClick();
    void updateSpinLotteryNoADState();
    void setRankTextUI(int rankIdx);

private:
    void addRow(const RaceDeeds::Row& row);

    // --- payout
    bool isPayable() const { return result && result->isPayable(); }
    SceneObject* payoutPanel() const;
    SceneObject* payoutPart(const char* name) const;
    void showPayoutPanel();
    void pay(RaceResult::Payout how);
    void claim();
    void directDouble();
    void doubled();
    void hidePayout();
    void onTestingDoubleAdReconnect(bool click); // covers the button after a press without a video, until one is there
    void recheckVideo() { onTestingDoubleAdReconnect(false); }
    void flyExperience();
    void refreshLicense();
    void flyCoins();

    // --- the way on
    void showFollowUps(bool replayAndUpgrade);
    void offerReplayAndUpgrade() { showFollowUps(true); }
    void offerNext() { showFollowUps(false); }
    void closeAndSend(MsgType message);
    void leave();
    void wordConfirm();
    void closeConfirm();

    // --- what appears
    void settleRank();
    Task showRows();
    void scrollRows(float y);
    Task countUp(int from, int to);
    void writeCoins(int coins);
    int shownRank_ = 0;
    TaskHandle recheck_;

public:
    // Spare: nothing in the game calls these.
    void startRunNum(int coinNum); // counts the total up from 0 within 60 frames, then shows the way on
    void updateDoubleBtnState() {}
    Task gameSettle();

private:
    Task runNum(int coinNum);
};
