// Who can be raced: players near the own place on the leaderboard, and those who beat the player.

#include <algorithm>

#include "core/LocalDB.h"
#include "core/services/Analytics.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/Opponents.h"
#include "events/duels/UIEventBattle.h"
#include "events/duels/UIEventPlayerInfo.h"
#include "events/duels/UIEventPlayerItem.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

namespace {

// Both searches use this limit. When it runs out, the tab is filled with what there is: the
// challenge side adds a stand-by opponent to an empty list, the revenge side shows that there is
// no data.
constexpr float kPatience = 10; // s that a search may take

using Items = std::vector<Ref<UIEventPlayerItem>>;

// Shows the players from `from` on; returns how many.
int fill(const Items& items, const std::vector<UIEventBattle::Opponent>& players, int from) {
    int shown = 0;
    for (UIEventPlayerItem* item : items) {
        // Counts players shown, not slots passed, so an empty Ref in the layout skips no player.
        // From 3 with three slots and 5 players, players 3 and 4 are shown, the third slot is
        // hidden and the result is 2.
        const auto at = static_cast<std::size_t>(from + shown);
        if (!item) continue;
        if (at < players.size()) {
            item->updatePlayerData(players[at], static_cast<int>(at));
            item->show({}, {}, {});
            ++shown;
        } else {
            // The slot gives up its former player too, not only its visibility. checkChallengeData
            // would otherwise still find him there.
            item->updatePlayerData(nullptr, -1);
            item->hide({});
        }
    }
    return shown;
}

} // namespace

void UIEventBattle::clearChoice(const Items& items) {
    parts::show(noDataTip, false);
    // Both masks cover the screen until an update function lifts the one over the list.
    parts::show(userDataWaitMask, true);
    parts::show(eventDataWaitMask, true);
    updateEventBtnState(false);
    if (opponentInfo) opponentInfo->reset();
    destroyOpponentCar();
    // Both references go together, so that startRacing cannot use an opponent from the former
    // list.
    opponentUserPlayer = opponentEventPlayer = nullptr;
    for (UIEventPlayerItem* item : items) {
        if (!item) continue;
        item->hide({});
        item->resetState();
    }
}

bool UIEventBattle::isSearching(bool revenge, int number) const {
    const bool delivered = revenge ? revengeDataFetchCompleted : challengeDataFetchCompleted;
    // Each late answer is tested against this. If search 4 has begun, an answer to search 3 fails
    // on the number, even though the flag is down again.
    return !delivered && number == (revenge ? revengeSearch_ : challengeSearch_) && isShow && !UiState::loadingGameScene;
}

void UIEventBattle::fetchOpponents(std::vector<ZubUserTable::Ptr> users, bool revenge, int number) {
    Ref<UIEventBattle> self = this;
    opponents::fetch({.users = std::move(users),
                      .eventKey = EventState::seasonTag(),
                      .revenge = revenge,
                      .search = revenge ? "refreshRevengePlayer" : "refreshChallengePlayer",
                      .goesOn = [self, revenge, number] { return self && self->isSearching(revenge, number); },
                      .found =
                          [self, revenge](opponents::List found) {
                              (revenge ? self->revengePlayerList : self->challengePlayerList) = std::move(found);
                              // Revengers go straight to the display and move the page on.
                              // Challengers take the way that also provides for an empty result.
                              revenge ? self->updateRevengeData(true) : self->checkChallengePlayerList();
                          }});
}

// --- players near the own place

void UIEventBattle::checkChallengeData(bool removeUpdatedData) {
    if (removeUpdatedData)
        std::erase_if(challengePlayerList, [this](const Opponent& player) {
            // The opponents on show are the used ones, so a refresh drops them and the next in the
            // list move up. Only when the list runs out is there a new search.
            return std::ranges::any_of(challengePlayerItem,
                                       [&](UIEventPlayerItem* item) { return item && item->player == player; });
        });
    // Has to be read before the next line, which marks the data as loaded.
    const bool has = curLoadedEventIdx == 1 && !challengePlayerList.empty();
    curLoadedEventIdx = 1;
    loadedSeason_ = EventState::seasonTag();
    if (!has) return refreshChallengePlayer();
    // Lowered again because updateChallengeData returns at once while it is up.
    challengeDataFetchCompleted = false;
    updateChallengeData();
}

void UIEventBattle::refreshChallengePlayer() {
    // Raising the number first makes answers to earlier searches stale before anything is cleared.
    ++challengeSearch_;
    challengeDataFetchCompleted = false;
    challengePlayerList.clear();
    clearChoice(challengePlayerItem);
    checkMyCountryCode();
    // The clock starts before the search, so the search ends even if no answer comes.
    requestChallengeDataTimeOut();
    run(searchOnceLoggedIn(challengeSearch_));
}

// A search that begins while the own record is on its way goes on with that answer.
Task UIEventBattle::searchOnceLoggedIn(int number) {
    co_await until([] { return OnlineState::myselfPlayer != nullptr; });
    // The wait may have been long: by now another search may run or the screen may be closed.
    if (!isSearching(false, number)) co_return;
    auto goOn = [self = Ref<UIEventBattle>(this)] {
        if (self) self->searchAroundMe();
    };
    // The same step is passed for both callbacks, so either one continues the search.
    OnlineState::myselfPlayer->fetchCurEventParseObj(goOn, false, goOn);
}

void UIEventBattle::requestChallengeDataTimeOut() {
    // Without this the countdown of the former search would cut the new one short.
    challengeTimeOutTask.stop();
    challengeTimeOutTask = after(kPatience, &UIEventBattle::endChallengeSearch);
}
void UIEventBattle::endChallengeSearch() {
    if (!challengeDataFetchCompleted && !UiState::loadingGameScene) checkChallengePlayerList();
}

void UIEventBattle::searchAroundMe() {
    // Takes the latest number and not that of the search which asked for the record.
    const int number = challengeSearch_;
    const std::string key = EventState::seasonTag();
    if (!isSearching(false, number) || key.empty()) return;
    Ref<UIEventBattle> self = this;
    // The list is requested without waiting for this. The own card is drawn now with what is known
    // and once more when the score is in step.
    OnlineState::myselfPlayer->syncEventTableScore([self, key] {
        if (self) self->showMyself();
        OnlineState::queryMyselfRankIdx(key, [](int place) {
            // The place arrives later still, so the record and its table are checked again.
            if (OnlineState::myselfPlayer && OnlineState::myselfPlayer->eventTable)
                OnlineState::myselfPlayer->eventTable->rankIdx = place;
        });
    });
    showMyself();
    ZubCloud::Instance().RequestRankListAroundUser(
        [self, number](const std::string& answer) {
            if (self) self->takeRankList(answer, number);
        },
        LocalDB::uniqueCloudUid, key, -1, 20, ZubCloud::RankOrder::Asc);
}

void UIEventBattle::takeRankList(const std::string& answer, int number) {
    if (!isSearching(false, number)) return;
    auto users = ZubUserTable::createUserTableListByRankScore(answer);
    // An empty answer ends the search at once with the stand-by opponent, without waiting for the
    // time-out.
    if (users.empty()) return checkChallengePlayerList();
    // The list is around the player, so he is in it himself and must not become his own opponent.
    std::erase_if(users, [](const auto& user) { return user->uid.empty() || user->uid == LocalDB::uniqueCloudUid; });
    if (!users.empty()) fetchOpponents(std::move(users), false, number); // nobody else: the time-out ends it
}

void UIEventBattle::reportLoading() {
    // Two functions on the same path call this; the exchange lets only the first report through.
    if (!std::exchange(loadingEventTracked, true)) AnalyticsState::TrackEvent_Firebase("pvp_3rdPage_BP_match");
}

void UIEventBattle::checkChallengePlayerList() {
    reportLoading();
    // The stand-by may be missing as well; then the list stays empty and the "no data" tip shows.
    if (challengePlayerList.empty())
        if (const Opponent player = opponents::standBy()) challengePlayerList.push_back(player);
    updateChallengeData();
}

void UIEventBattle::updateChallengeData() {
    reportLoading();
    challengeTimeOutTask.stop();
    // The answer and the time-out both lead here, and whichever comes first wins.
    if (std::exchange(challengeDataFetchCompleted, true)) return;
    // The search counts as finished even if the tab is closed. The list is kept, and
    // checkChallengeData shows it when the tab opens.
    if (!isShow || UiState::loadingGameScene || !challengeToggleBtn || !challengeToggleBtn->isOn()) return;
    parts::show(userDataWaitMask, false);
    parts::show(eventDataWaitMask, true);
    parts::show(noDataTip, challengePlayerList.empty());
    opponentUserPlayer = nullptr; // the first one chooses himself anew
    fill(challengePlayerItem, challengePlayerList, 0);
}

void UIEventBattle::onChallengeToggleChange(bool state) {
    // Read before showTab switches the panel, so that a toggle event for a panel already open
    // starts nothing.
    const bool opens = state && challengePanel && !challengePanel->activeSelf();
    showTab(challengePanel, state);
    // A running clock means that a search is under way and will fill the tab itself.
    if (!opens || challengeTimeOutTask.isRunning()) return;
    checkChallengeData(false);
}

// --- those who beat the player

void UIEventBattle::checkRevengeData(bool increaseItemIdx) {
    // As on the other tab, read before the marker is set.
    const bool has = curLoadedEventIdx == 1 && !revengePlayerList.empty();
    curLoadedEventIdx = 1;
    loadedSeason_ = EventState::seasonTag();
    if (!has) return refreshRevengePlayer();
    revengeDataFetchCompleted = false;
    updateRevengeData(increaseItemIdx);
}

void UIEventBattle::refreshRevengePlayer() {
    // Same order as for the challenge: number, flag, list, display, clock, and only then the
    // question.
    ++revengeSearch_;
    revengeDataFetchCompleted = false;
    revengePlayerList.clear();
    parts::show(revengeTip, false);
    clearChoice(revengePlayerItem);
    revengeTimeOutTask.stop();
    revengeTimeOutTask = after(kPatience, &UIEventBattle::endRevengeSearch);
    askForRevengers();
}
// The tab may be opened while an earlier question is on its way: that answer serves both.
void UIEventBattle::askForRevengers() {
    // Without the own record nothing is asked, and the time-out ends the search.
    if (!OnlineState::myselfPlayer) return;
    OnlineState::myselfPlayer->fetchCurRevengeParseObj([self = Ref<UIEventBattle>(this)] {
        if (!self) return;
        // A running clock tells that the opened tab is waiting, so the answer goes to the latest
        // search. Otherwise it only decides whether the tip is shown, and for a newcomer it stays
        // hidden.
        if (self->revengeTimeOutTask.isRunning()) return self->takeRevengers(self->revengeSearch_);
        parts::show(self->revengeTip, !LocalDB::eventRevengeGuideState && !OnlineState::myselfPlayer->revengeList().empty());
    });
}

Task UIEventBattle::markRevenge() {
    co_await until([] { return OnlineState::myselfPlayer != nullptr; });
    // If the tab has been opened meanwhile, its search has already asked.
    if (isShow && !revengeTimeOutTask.isRunning()) askForRevengers();
}

// Passes false so that a time-out does not move the page on.
void UIEventBattle::endRevengeSearch() { updateRevengeData(false); }

void UIEventBattle::takeRevengers(int number) {
    if (!isSearching(true, number)) return;
    std::vector<ZubUserTable::Ptr> users;
    for (const std::string& uid : OnlineState::myselfPlayer->revengeList())
        if (!uid.empty()) users.push_back(ZubUserTable::createUserTableByUid(uid));
    // Nobody has beaten the player, so the tab can say so without waiting for the time-out.
    if (users.empty()) return updateRevengeData(true);
    fetchOpponents(std::move(users), true, number);
}

void UIEventBattle::updateRevengeData(bool increaseItemIdx) {
    revengeTimeOutTask.stop();
    // The exchange stands first, so the search is marked as done even when nothing can be shown.
    if (std::exchange(revengeDataFetchCompleted, true) || !isShow || UiState::loadingGameScene) return;
    parts::show(revengeTip, !revengePlayerList.empty());
    if (!revengeToggleBtn || !revengeToggleBtn->isOn()) return;
    updateEventBtnState(true);
    // Must follow updateEventBtnState, whose general setting it narrows for an empty list.
    if (racingBtn) racingBtn->interactable = !revengePlayerList.empty(); // nobody to race
    initGuideUI();
    parts::show(userDataWaitMask, false);
    parts::show(eventDataWaitMask, true);
    parts::show(noDataTip, revengePlayerList.empty());
    if (opponentInfo) opponentInfo->reset();
    destroyOpponentCar();
    opponentUserPlayer = opponentEventPlayer = nullptr;
    // Starts over after the last page. With 3 slots and 5 players the mark goes from -1 to 2, then
    // to 4; as 4 is the last index, the next call begins at 0 again.
    if (curMaxRevengeItemIdx >= static_cast<int>(revengePlayerList.size()) - 1) curMaxRevengeItemIdx = -1;
    const int shown = fill(revengePlayerItem, revengePlayerList, curMaxRevengeItemIdx + 1);
    // With false the page after the mark is shown but the mark stays, so the next call starts from
    // the same player.
    if (increaseItemIdx) curMaxRevengeItemIdx += shown;
}

void UIEventBattle::onRevengeToggleChange(bool state) {
    const bool opens = state && revengePanel && !revengePanel->activeSelf();
    showTab(revengePanel, state);
    if (!opens) return;
    checkRevengeData(false);
    // The first opening ends the newcomer's state, and from then on askForRevengers may show the
    // tip.
    if (LocalDB::eventRevengeGuideState) LocalDB::updateEventRvengeGuideState(false);
}

// --- where the player is at home

void UIEventBattle::checkMyCountryCode() {
    // Keeps what follows the last slash: "a/b" gives "b". Without a slash, npos + 1 wraps to 0 and
    // the whole string remains.
    const std::string global = UiState::globalCountry.substr(UiState::globalCountry.rfind('/') + 1);
    auto usable = [&](const std::string& code) { return !code.empty() && code != "NONE" && !global.starts_with(code); };
    // A reference, so a code that the next line replaces is the one compared and stored below.
    const std::string& code = LocalDB::countryCode;
    if (!usable(code)) LocalDB::checkCountryCode();
    const auto& me = OnlineState::myselfPlayer;
    if (!me || !me->userTable || (usable(me->user().country) && me->user().country == code)) return;
    // Every string starts with the empty one, so this test also keeps an empty code out of the
    // record.
    if (!global.starts_with(code)) me->userTable->country = code;
}
