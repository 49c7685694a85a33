#pragma once

#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "core/MsgFacade.h"
#include "events/SeasonRanking.h"
#include "events/season/UIEventRewardItem.h"
#include "ui/BaseUI.h"

class Button;
class Image;
class ParsePlayer;
class RecyclingList;
class Text;
class Toggle;
class UIEventBattleRankItem;

// The season's leaderboard, the screen "EventRank". It comes in pages: the next one is asked for by pulling the list beyond its
// end, or by its button. While the own row is not in view, a copy of it lies at the edge where it would come.
class UIEventBattleRank : public BaseUI, public MsgMediator {
public:
    static void describe(Describe& d);
    static constexpr int mostRowsBeforePage = 80; // with more than that no further page is asked for
    static constexpr int noRankYet = std::numeric_limits<int>::min();

    Ref<Toggle> globalToggleBtn, friendToggleBtn;
    Ref<RecyclingList> verticalScrollRect;
    Ref<SceneObject> dataLoadingObj, dataLoadFailedObj;
    Ref<Text> eventTimeTxt;
    Ref<SceneObject> inviteFriendTip, loginFbBtn, inviteBtn; // of the friends' tab
    Ref<UIEventBattleRankItem> myExtraUpItem, myExtraDownItem;
    Ref<SceneObject> eventLevelContent; // beside it "LimitedCar/LevelIcon", with a child for each class of cars
    Ref<Image> eventLevelImg;           // with "Text": the steps climbed
    std::vector<Ref<UIEventRewardItem>> rewardInfoList;
    Ref<SceneObject> pullToLoadTip, releaseToLoadTip, loadingTip;
    Ref<Button> nextPageBtn;

    int myRankIdx = noRankYet; // from 1; 0 or less: not ranked
    bool rankDataLoaded = true;
    std::vector<std::shared_ptr<ParsePlayer>> rankDataList;
    int globalRankDataPage = -1; // the last one that the list holds
    bool fbLoginState = false, serverTimeAsynced = false, globalState = false, friendState = false;

    ParsePlayer* getRankItemPlayer(int idx) const; // null beyond the list
    int GetRankDataCount() const { return static_cast<int>(rankDataList.size()); }
    bool GetMyselfShowing() const;
    void onGlobalToggleStateChange(bool state);
    void onFriendToggleStateChange(bool state);
    void onLoginFb();
    void onInviteFriend();
    void GetNextPageGlobalRankData();

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void Occupied(const std::string& uiName) override;
    void ReleaseOccupied() override;
    void GainFocus() override;
    void frame() override;
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

private:
    void showLeague();
    void askTime();
    void showTime();
    void writeTime();
    void queryGlobalRankData(int page);
    void queryFriendRankData();
    seasonRanking::Listener beginLoad(int page); // 0: the friends
    void take(int page, const seasonRanking::Rows& rows);
    void queryRankDataCallBack(int page);
    void finishLoad() { queryRankDataCallBack(loadingPage_); }
    void takeOwnRank(int rank);
    void hideCopies();
    void updateMyExtraItemState();
    void updateRankList(int page);
    void setTabsUsable(bool usable);
    void freeTabs() { setTabsUsable(true); }
    void showFriendButtons();
    bool canLoadMore() const;
    void followDrag();

    int load_ = 0, loadingPage_ = 0; // answers of an earlier load are dropped
    TaskHandle timeOut_;
    bool dragging_ = false;
    float dragFrom_ = 0, pulled_ = 0; // units, upwards
};
