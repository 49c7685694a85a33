#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "engine/Maths.h"
#include "engine/Task.h"
#include "online/ZubUserTable.h"
#include "ui/BaseUI.h"

class Button;
class CarRenderHelper;
class ParsePlayer;
class Toggle;
class UIEventPlayerInfo;
class UIEventPlayerItem;
class UIProgressBar;

// The season's duels, the screen "EventBattle": the player with his car, and whom he may race. Opponents come from the season's
// leaderboard or, on the second tab, from those who beat him. They stay until he asks for others.
//
// UIEventBattle.cpp opens and closes it and shows the chosen opponent; ...Search finds opponents, ...Cars is about the player's
// car and the start, ...Guides about the battle pass and what a newcomer is told.
class UIEventBattle : public BaseUI, public MsgMediator {
public:
    struct PosAngleSet { // of a car that a window shows
        static void describe(Describe& d);
        Vec3 pos{0}, angle{0}; // local; degrees
    };
    using Opponent = std::shared_ptr<ParsePlayer>;
    static void describe(Describe& d);

    // --- set in the layout
    Ref<UIEventPlayerInfo> myInfo, opponentInfo;
    Ref<CarRenderHelper> myCarRenderHelper, opponentRenderHelper;
    Ref<SceneObject> challengePanel, revengePanel; // "CarPark" beside the panel's parent shows with it
    Ref<Toggle> challengeToggleBtn, revengeToggleBtn;
    Ref<Button> refreshBtn, rankBtn, racingBtn;
    Ref<SceneObject> userDataWaitMask, eventDataWaitMask; // over the list, over the opponent's card
    Ref<SceneObject> noDataTip, revengeTip;
    std::vector<Ref<UIEventPlayerItem>> challengePlayerItem, revengePlayerItem; // their number is a page
    Ref<SceneObject> leftArrow, rightArrow, carLockPanel, downloadCarBtn;
    Ref<SceneObject> battlePassBtn, videoGiftBtn, snowBallStoreBtn;
    Ref<UIProgressBar> battlePassBar;
    Ref<SceneObject> figureTrans; // its children "In" and "Idle" are figures that move
    Ref<SceneObject> btnPlayTxtObj, btnGotoTxtObj, btnUnlockTxtObj, btnMaintainTxtObj, btnMaintainingTxtObj, btnDailyTxtObj;

    // --- opponents
    std::vector<Opponent> challengePlayerList, revengePlayerList;
    Opponent opponentUserPlayer;                                                 // the chosen one
    Opponent opponentEventPlayer;                                                // the same, once his car shows
    int curLoadedEventIdx = -1;                                                  // 1: a search was started
    int curMaxRevengeItemIdx = -1;                                               // the last one shown; the next page follows it
    bool challengeDataFetchCompleted = false, revengeDataFetchCompleted = false; // late answers are dropped
    TaskHandle challengeTimeOutTask, revengeTimeOutTask;
    static inline bool loadingEventTracked = false; // reported, in this run of the game

    void checkChallengeData(bool removeUpdatedData); // shows the next ones; searches when there are none
    void refreshChallengePlayer();
    void requestChallengeDataTimeOut();
    static void checkMyCountryCode(); // others see where the player is at home
    void checkChallengePlayerList();  // the search is over: somebody to race there is always
    void updateChallengeData();
    void checkRevengeData(bool increaseItemIdx);
    void refreshRevengePlayer();
    void updateRevengeData(bool increaseItemIdx);
    void onChallengeToggleChange(bool state);
    void onRevengeToggleChange(bool state);
    void updateSelectPlayerUserInfo(const Opponent& player);
    void updateSelectPlayerEventInfo(const Opponent& player);
    void updateEventBtnState(bool state);
    void destroyOpponentCar();

    // --- the player's car
    std::vector<XGameConfigs::Car*> curSelectCarList;
    int curCarListIdx = 0;
    bool carChanging = false; // another one only after half a second
    void initMyCarList();
    void updateMyCar(int idx, bool leftBtn, bool force);
    void updateMyCarState(int realCarIdx);
    int getCarListIdx(const std::string& carName) const;
    void onBuyCar();
    void startRacing();

    // --- the rest
    static inline bool battlePassLevelUpNewState = false; // a level that the player has not been told of
    void initBattlepassBtnUI();
    void initBattlePassLevelUpState();
    void initGuideUI();
    void checkEventGuide();
    void updateVideoGiftState();
    void commonClick(SceneObject* button);
    void onClick(SceneObject* button);

    void created() override;
    void destroyed() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void Occupied(const std::string& name) override;
    void ReleaseOccupied() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    // Spare: nothing in the game calls these.
    static void payVideoDiamonds(const SceneObject& button); // a video was watched to its end

private:
    void resetData();
    void resetLoadDataFlag();
    void showMyself();
    void generateOpponentCar(const ParsePlayer& player);
    void showTab(SceneObject* panel, bool state);
    void clearChoice(const std::vector<Ref<UIEventPlayerItem>>& items);

    bool isSearching(bool revenge, int number) const; // that search still runs, and somebody looks
    Task searchOnceLoggedIn(int number);
    void searchAroundMe();
    void endChallengeSearch();
    void endRevengeSearch();
    void takeRankList(const std::string& answer, int number);
    void takeRevengers(int number);
    Task markRevenge(); // the second tab tells of its list before it is opened
    void askForRevengers();
    void fetchOpponents(std::vector<ZubUserTable::Ptr> users, bool revenge, int number);
    static void reportLoading();
    int challengeSearch_ = 0, revengeSearch_ = 0; // number of the latest one
    std::string loadedSeason_;                    // that the lists belong to

    void allowCarChange();
    void fillLockPanel(const XGameConfigs::Car& car);
    int shownCarIdx() const;               // in the catalogue; -1 for none
    static bool hasNetwork(float seconds); // else says so, and once more after that time

    void animateFigure();
    void figureIsIdle();
    bool runBattlePassGuide(); // true: the tour runs
    void endBattlePassGuide();
    void showLevelUp();
};
