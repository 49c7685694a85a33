#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/MsgFacade.h"
#include "engine/Maths.h"
#include "events/EventStandings.h"
#include "race/EventResult.h"
#include "ui/BaseUI.h"

class Animator;
class CanvasGroup;
class EventDayRewards;
class Image;
class RankChangeAnimationItem;
class RecyclingList;
class Text;

// Shows how an event race went: both cars, league and coins first, then the leaderboard around the player; or what a betting duel
// brought. The rules are in EventResult, the way to the backend is in EventStandings.
class EventRatingDlg : public BasePopupUI, public MsgMediator {
public:
    static void describe(Describe& d);
    static inline Ref<EventRatingDlg> instance; // the one in the race's display

    // --- result
    Ref<SceneObject> panel; // all that follows
    Ref<Animator> ratingAnimator;
    Ref<SceneObject> rankPanel;        // the two cars, best time; "CasinoReward" with "Win", "Lost", "Num", "Coins"
    Ref<SceneObject> player1, player2; // each with "Avatar", "Lab-Rank", "Lab-Player", "Lab-Car", "Lab-Time", "Select"
    Color isMeColor{1, 0, 0, 1}, othersColor{0, 0, 0, 1};
    Ref<Text> raceRankIdxTxt, bestTimeTxt; // beside the best time "New"
    Ref<SceneObject> variantB;             // payout: "BtnNext", "Double"
    Ref<Text> rewardNumTxt;
    // --- league
    Ref<SceneObject> league;
    Ref<Image> eventLevelImg, scoreBarImg;
    Ref<Text> levelTxt, addScoreTxt, allScoreTxt;
    Ref<Animator> glowAnimator, glow_smallAnimator;
    // --- leaderboard
    Ref<SceneObject> myPosPanel, rankLoading, rankFailed;
    Ref<Text> globalRankIdxTxt, scoreIncreaseTxt;
    Ref<RecyclingList> verticalScroll;
    Ref<CanvasGroup> rankListCanvasGroup;
    Ref<SceneObject> myselfItem; // the row that shows the player
    Ref<RankChangeAnimationItem> rankChangeAnimationItem;
    Ref<SceneObject> upRankItemTrans, downRankItemTrans; // where it comes from when the rank got worse, or better
    bool scrollOver = false;
    // --- the way on
    Ref<EventDayRewards> dayRewards;
    Ref<SceneObject> nextBtn, restartBtn, upgradeBtn, goSpinLotteryBtn;

    std::shared_ptr<EventResult> result; // null until it shows
    std::shared_ptr<EventStandings> standings;
    float opponentLastRunTime = 0; // s

    void destroyed() override;
    void frame() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
    bool CanBack() override; // does what the main button does
    void onClick(SceneObject* pressed);

    void onNormalClaimClick();
    void onVarianBDoubleClick();
    void getRewardOver(); // on to the leaderboard
    void scrollToPlayerPos();
    bool showRankAnimation(float delayTime);
    void uploadStatisticsData() const;

    std::shared_ptr<ParsePlayer> getRankPlayerData(int idx) const {
        return standings ? standings->getRankPlayerData(idx) : nullptr;
    }
    int myselfItemIdx() const { return standings ? standings->myselfItemIdx : -1; }

private:
    void initRacePanelData();
    void showCar(SceneObject* row, std::string& address, const EventResult::RaceData& data);
    void showBestTime(bool isNew);

    void reveal();
    void revealReward();
    void revealCasino();
    void showPayout();
    void showCasinoMoney();
    void pay(EventResult::Payout how);
    void flyCoins(bool diamonds);

    void updateEventLevelUI() { run(showLeague()); }
    Task showLeague();
    void showLeagueOf(int score);

    void queryRankCompleted();
    Task animateRank(float delayTime, float from, float to);

    void showNext();
    void unlockNext();
    void showWheel();
    void leave();

    std::string avatar1_, avatar2_;
};
