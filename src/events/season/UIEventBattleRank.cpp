/*
 * Shows the season's ranking, global by pages or among friends. A tab or a pull at the list's end
 * starts a load through beginLoad, whose listener hands rows to take and the end to
 * queryRankDataCallBack, which fills the list and looks for the player's own rank. Loads are
 * numbered, so that an answer to an older one is dropped. Meanwhile frame follows the drag and, in
 * the global tab, shows a copy of the own row above or below while the row itself is out of view.
 */
#include "events/season/UIEventBattleRank.h"

#include <algorithm>
#include <cmath>

#include "core/LocalDB.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/season/LeagueBadge.h"
#include "events/season/UIEventBattleRankItem.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(UIEventBattleRank);

void UIEventBattleRank::describe(Describe& d) {
    using R = UIEventBattleRank;
    BaseUI::describe(d);
    d.field("globalToggleBtn", &R::globalToggleBtn)
        .field("friendToggleBtn", &R::friendToggleBtn)
        .field("verticalScrollRect", &R::verticalScrollRect)
        .field("dataLoadingObj", &R::dataLoadingObj)
        .field("dataLoadFailedObj", &R::dataLoadFailedObj)
        .field("eventTimeTxt", &R::eventTimeTxt)
        .field("inviteFriendTip", &R::inviteFriendTip)
        .field("loginFbBtn", &R::loginFbBtn)
        .field("inviteBtn", &R::inviteBtn)
        .field("myExtraUpItem", &R::myExtraUpItem)
        .field("myExtraDownItem", &R::myExtraDownItem)
        .field("eventLevelContent", &R::eventLevelContent)
        .field("eventLevelImg", &R::eventLevelImg)
        .field("rewardInfoList", &R::rewardInfoList)
        .field("pullToLoadTip", &R::pullToLoadTip)
        .field("releaseToLoadTip", &R::releaseToLoadTip)
        .field("loadingTip", &R::loadingTip)
        .field("nextPageBtn", &R::nextPageBtn)
        .handler("onGlobalToggleStateChange", &R::onGlobalToggleStateChange)
        .handler("onFriendToggleStateChange", &R::onFriendToggleStateChange)
        .handler("onLoginFb", &R::onLoginFb)
        .handler("onInviteFriend", &R::onInviteFriend)
        .handler("GetNextPageGlobalRankData", &R::GetNextPageGlobalRankData);
}

// The member named show hides this function, so members must call it as ::show.
static void show(const Component* part, bool shown) { parts::show(part ? part->object() : nullptr, shown); }

// --- coming and going

void UIEventBattleRank::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    MsgFacade::registorMediator(this);
    showLeague();
    globalRankDataPage = -1;
    // globalState must be false before the call of onGlobalToggleStateChange below, which would
    // otherwise take the tab as open already and load nothing. The toggles are set without notice
    // so that they start no load of their own.
    globalState = friendState = dragging_ = false;
    fbLoginState = OnlineState::fbLoginState;
    for (UIEventRewardItem* item : rewardInfoList) item->updateData(0);
    ::show(friendToggleBtn, false);
    parts::show(inviteFriendTip, false);
    if (friendToggleBtn) friendToggleBtn->setIsOnWithoutNotify(false);
    if (globalToggleBtn) globalToggleBtn->setIsOnWithoutNotify(true);
    onGlobalToggleStateChange(true);
    askTime();
}

void UIEventBattleRank::hide(const Action& hideCompleteEvent) {
    timeOut_.stop();
    // A new number makes answers to the running load stale.
    ++load_;
    MsgFacade::removeMediator(this);
    BaseUI::hide(hideCompleteEvent);
}
void UIEventBattleRank::Occupied(const std::string& name) {
    BaseUI::Occupied(name);
    parts::show(object()->child(0), false);
}
void UIEventBattleRank::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    parts::show(object()->child(0), true);
}
void UIEventBattleRank::GainFocus() {
    BaseUI::GainFocus();
    // exchange returns the login state seen last and stores the present one; if they are equal,
    // the rows can stay.
    if (std::exchange(fbLoginState, OnlineState::fbLoginState) == OnlineState::fbLoginState) return;
    hideCopies(); // they come back with the other name and picture
    if (verticalScrollRect) verticalScrollRect->RefillCells();
}

// --- the player's league

void UIEventBattleRank::showLeague() {
    const int score = EventState::seasonScore();
    ::showLeague(eventLevelImg, eventLevelImg ? eventLevelImg->object()->get<Text>("Text") : nullptr, score);
    const SceneObject* beside = eventLevelContent ? eventLevelContent->parent() : nullptr;
    const SceneObject* classes = beside ? beside->child("LimitedCar/LevelIcon") : nullptr;
    if (!classes) return;
    // This is the highest index shown, not a count: 2 leaves icons 0, 1 and 2 on.
    const int most = static_cast<int>(EventState::getEventCanUseMaxLevelCarRange(EventState::getEventLevelType(score)));
    for (int i = 0; SceneObject * icon : classes->children()) icon->setActive(i++ <= most);
}

// By the server's clock; by what it said last, when it does not answer soon.
void UIEventBattleRank::askTime() {
    serverTimeAsynced = false;
    ::show(eventTimeTxt, false);
    // An answer that is no number is left to the two second timer. Whichever comes first sets
    // serverTimeAsynced, so showTime acts once; a late answer still updates LocalDB.
    ZubCloud::Instance().RequestServerSecTime([self = Ref<UIEventBattleRank>(this)](const std::string& answer) {
        const auto time = text::parseInt<std::int64_t>(answer);
        if (!time) return;
        LocalDB::updateServerTime(*time);
        if (self) self->showTime();
    });
    after(2, &UIEventBattleRank::showTime);
}
void UIEventBattleRank::showTime() {
    if (std::exchange(serverTimeAsynced, true)) return;
    ::show(eventTimeTxt, XGameConfigs::season() != nullptr);
    writeTime();
}
void UIEventBattleRank::writeTime() {
    if (const auto* season = XGameConfigs::season())
        parts::write(eventTimeTxt, Tools::convertSecondToDHMTime(std::max<std::int64_t>(0, season->eventInfo.getLeftTime())));
}

// --- loading

void UIEventBattleRank::setTabsUsable(bool usable) {
    for (Toggle* tab : {globalToggleBtn.get(), friendToggleBtn.get()})
        if (tab) tab->interactable = usable;
}

seasonRanking::Listener UIEventBattleRank::beginLoad(int page) {
    // Page 0 stands for friends, 1 for the first global page; both empty the list, while higher
    // pages add to it.
    rankDataLoaded = false;
    loadingPage_ = page;
    parts::show(dataLoadingObj, page <= 1);
    parts::show(dataLoadFailedObj, false);
    parts::show(loadingTip, page > 1);
    parts::show(pullToLoadTip, false);
    parts::show(releaseToLoadTip, false);
    setTabsUsable(false);
    if (page <= 1) {
        rankDataList.clear();
        updateRankList(page);
    }
    timeOut_.stop();
    timeOut_ = after(10, &UIEventBattleRank::finishLoad);
    // An answer counts only while the window is open, this load has not ended and no newer one has
    // begun. Without the number, a slow reply for one tab could fill the other.
    auto goesOn = [self = Ref<UIEventBattleRank>(this), load = ++load_] {
        return self && self->load_ == load && !self->rankDataLoaded && self->isShow;
    };
    return {goesOn, [this, page](const seasonRanking::Rows& rows) { take(page, rows); },
            [this, page] { queryRankDataCallBack(page); }};
}

void UIEventBattleRank::queryGlobalRankData(int page) { seasonRanking::requestPage(page, beginLoad(page)); }

void UIEventBattleRank::queryFriendRankData() {
    globalRankDataPage = -1;
    OnlineState::initMyFbData(false);
    const auto me = OnlineState::myselfPlayer;
    std::vector<std::string> friends = me ? me->user().friendList : std::vector<std::string>();
    // A single entry may be just the player himself, so a list that short is looked up again.
    if (friends.size() <= 1) {
        OnlineState::checkFriends(true);
        friends = OnlineState::friendList;
    }
    const std::string own = me ? me->user().fbUid : "";
    // The player's own id joins the list unless it is there already, so that he gets one row among
    // his friends.
    if (!friends.empty() && !own.empty() && own == OnlineState::myRealFbUid && std::ranges::count(friends, own) == 0)
        friends.push_back(own);
    const seasonRanking::Listener listener = beginLoad(0);
    // beginLoad comes before this test so that the other tab's rows are cleared even when there is
    // nobody to ask for.
    if (friends.empty()) return finishLoad();
    seasonRanking::requestFriends(friends, listener);
}

void UIEventBattleRank::take(int page, const seasonRanking::Rows& rows) {
    // An empty answer leaves globalRankDataPage alone, so the next pull asks for the same page
    // again.
    if (rows.empty()) return;
    if (page <= 1) rankDataList.clear();
    // With page 2 in the list, another answer for page 2 would double its rows, so it is dropped
    // and only page 3 or later passes.
    if (page > 0 && page <= globalRankDataPage) return;
    if (page > 0) globalRankDataPage = page;
    rankDataList.insert(rankDataList.end(), rows.begin(), rows.end());
}

void UIEventBattleRank::queryRankDataCallBack(int page) {
    timeOut_.stop();
    if (rankDataLoaded || !isShow) return;
    rankDataLoaded = true;
    after(0.5f, &UIEventBattleRank::freeTabs);
    for (SceneObject* mark : {dataLoadingObj.get(), pullToLoadTip.get(), releaseToLoadTip.get(), loadingTip.get()})
        parts::show(mark, false);
    // When a further page brings nothing, the earlier rows are still there and the failure mark
    // stays off.
    parts::show(dataLoadFailedObj, rankDataList.empty());
    updateRankList(page);
    if (rankDataList.empty()) return;
    // The rank is the index plus one, so among friends it is the place among friends. Only the
    // global tab asks the server, as the own row may be on a page not loaded yet.
    const auto own = std::ranges::find_if(rankDataList, [](const auto& row) { return row->uid() == LocalDB::uniqueCloudUid; });
    if (own != rankDataList.end()) return takeOwnRank(static_cast<int>(own - rankDataList.begin()) + 1);
    if (myRankIdx > 0 || !globalState) return;
    OnlineState::queryMyselfRankIdx(EventState::seasonTag(), [self = Ref<UIEventBattleRank>(this), load = load_](int rank) {
        if (self && self->isShow && self->load_ == load) self->takeOwnRank(rank);
    });
}

void UIEventBattleRank::takeOwnRank(int rank) {
    myRankIdx = rank;
    // A copy is written only when it comes on; hiding both lets the next frame show the new rank.
    hideCopies();
}
void UIEventBattleRank::hideCopies() {
    ::show(myExtraUpItem, false);
    ::show(myExtraDownItem, false);
}

void UIEventBattleRank::updateRankList(int page) {
    if (!verticalScrollRect) return;
    verticalScrollRect->totalCount = GetRankDataCount();
    // A first page starts the list anew; further ones only refresh it, so that the player keeps
    // his place.
    page <= 1 ? verticalScrollRect->RefillCells() : verticalScrollRect->RefreshCells();
}

ParsePlayer* UIEventBattleRank::getRankItemPlayer(int idx) const {
    return idx >= 0 && idx < GetRankDataCount() ? rankDataList[static_cast<std::size_t>(idx)].get() : nullptr;
}

// --- further pages

bool UIEventBattleRank::canLoadMore() const { return globalState && rankDataLoaded && GetRankDataCount() <= mostRowsBeforePage; }
void UIEventBattleRank::GetNextPageGlobalRankData() {
    // With no page in yet the sum is -1 + 1 = 0, and max makes it page 1.
    if (canLoadMore()) queryGlobalRankData(std::max(1, globalRankDataPage + 1));
}

void UIEventBattleRank::followDrag() {
    if (!verticalScrollRect) return;
    const bool was = std::exchange(dragging_, verticalScrollRect->isDragging());
    // Dividing by the canvas scale makes 100 the same pull at different screen sizes; the lower
    // limit prevents a division by zero.
    const float at = Input::pointerPosition().y / std::max(Canvas::scaleAt(object()), 0.01f);
    if (dragging_) {
        if (!was) dragFrom_ = at;
        const bool atEnd = canLoadMore() && verticalScrollRect->rowAt(GetRankDataCount() - 1);
        // The pull counts only while the last row is there. A drag from 300 to 360 gives 60 and
        // the first tip; at 420 it is 120 and the release tip shows.
        pulled_ = atEnd ? at - dragFrom_ : 0;
        parts::show(pullToLoadTip, pulled_ > 0 && pulled_ < 100);
        parts::show(releaseToLoadTip, pulled_ >= 100);
    } else if (was) {
        parts::show(pullToLoadTip, false);
        parts::show(releaseToLoadTip, false);
        // exchange clears the pull, so one release asks for one page.
        if (std::exchange(pulled_, 0) >= 100) GetNextPageGlobalRankData();
    }
}

void UIEventBattleRank::frame() {
    if (!isShow) return;
    followDrag();
    updateMyExtraItemState();
    if (serverTimeAsynced && Clock::frame() % 31 == 0) writeTime();
    // A page that is not full is the last: with pages of 50, 100 rows keep the button usable and
    // 120 do not. An empty list passes too, so page 1 can be tried again.
    if (nextPageBtn) nextPageBtn->interactable = canLoadMore() && GetRankDataCount() % seasonRanking::pageSize == 0;
}

// --- the copies of the own row

bool UIEventBattleRank::GetMyselfShowing() const {
    return myRankIdx > 0 && verticalScrollRect && verticalScrollRect->rowAt(myRankIdx - 1);
}

void UIEventBattleRank::updateMyExtraItemState() {
    const bool known = OnlineState::myselfPlayer && globalState && myRankIdx != noRankYet && !rankDataList.empty();
    const bool away = known && !dragging_ && !GetMyselfShowing();
    // Ranks count from 1, rows from 0: if row 10 is first, rank 10 is row 9 and lies above. A rank
    // of 0 or less, other than noRankYet, goes to the lower copy.
    const bool above = myRankIdx > 0 && verticalScrollRect && myRankIdx <= verticalScrollRect->firstIndex();
    auto place = [this](UIEventBattleRankItem* copy, bool shown) {
        if (!copy || copy->object()->activeSelf() == shown) return;
        copy->object()->setActive(shown);
        if (shown) copy->updateData(OnlineState::myselfPlayer.get(), myRankIdx);
    };
    place(myExtraUpItem, away && above);
    place(myExtraDownItem, away && !above);
}

// --- tabs

void UIEventBattleRank::onGlobalToggleStateChange(bool state) {
    // Turning the tab off only stores the state. The old rank is cleared before the load, because
    // queryRankDataCallBack asks for none while it has a positive one.
    if (std::exchange(globalState, state) || !state) return;
    myRankIdx = noRankYet;
    globalRankDataPage = -1;
    queryGlobalRankData(1);
    AnalyticsState::TrackEvent_Pim("event", "event_1", "OpenGlobal");
}

void UIEventBattleRank::onFriendToggleStateChange(bool state) {
    const bool was = std::exchange(friendState, state);
    // Buttons and tip follow the state both ways; the load below needs a change from off to on.
    showFriendButtons();
    parts::show(inviteFriendTip, state);
    if (was || !state) return;
    myRankIdx = noRankYet;
    queryFriendRankData();
    AnalyticsState::TrackEvent_Pim("event", "event_1", "OpenFriends");
}

void UIEventBattleRank::showFriendButtons() {
    parts::show(loginFbBtn, friendState && !OnlineState::fbLoginState);
    parts::show(inviteBtn, friendState && OnlineState::fbLoginState);
}
void UIEventBattleRank::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    // The buttons also follow a login that was not started from this window; setting them twice
    // changes nothing.
    if (msgId == MsgType::FacebookLoginResult) showFriendButtons();
}
void UIEventBattleRank::onLoginFb() {
    OnlineState::loginFB([self = Ref<UIEventBattleRank>(this)] {
        if (self) self->showFriendButtons();
    });
}
void UIEventBattleRank::onInviteFriend() {
    VornSdk::Share();
    AnalyticsState::TrackEvent_Pim("event", "event_1", "InviteFriends");
}
