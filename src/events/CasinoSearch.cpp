/*
 * Finds opponents in a chain of requests: the own record first, then the uids in the power range,
 * their profiles, and their event records. The current search is one shared Search, and the
 * answers hold only weak pointers to it, so stopping or replacing it silences what is still under
 * way. A finished chain or the time-out in step goes through end, which reports the list. choose
 * then picks from that list or makes up a driver.
 */
#include "events/CasinoSearch.h"

#include <algorithm>
#include <utility>

#include "core/LocalDB.h"
#include "core/config/RemoteConfig.h"
#include "events/EventState.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"
#include "race/RaceState.h"

void CasinoSearch::begin(int least, int most, std::function<void()> myself, std::function<void(List)> found) {
    const auto& matches = EventState::casinoMatchList;
    const auto match = static_cast<std::size_t>(EventState::curCasinoIdx);
    const std::string tag = match < matches.size() ? matches[match].newRankTag : "";
    // Replacing the old Search expires the weak pointers of its requests, so their answers are
    // dropped.
    search_ = std::make_shared<Search>(least, most, ZubEventTable::dataKey(tag), std::move(myself), std::move(found));
    if (tag.empty() || !OnlineState::myselfPlayer) return; // the time-out ends it
    auto goOn = [this, running = Running(search_)] { requestScores(running); };
    OnlineState::myselfPlayer->fetchCurEventParseObj(goOn, true, goOn); // a newcomer has no record
}

void CasinoSearch::step(float seconds) {
    if (search_ && (search_->left -= seconds) <= 0) end({});
}

void CasinoSearch::end(List found) {
    // search_ is emptied before found is heard, so found may begin a new search, and the local
    // pointer keeps the callback alive while it runs.
    const auto ended = std::exchange(search_, nullptr);
    ended->found(std::move(found));
}

// Also sets eventCasinoRacerIsAI, and dummyAICasinoRacer for a made-up driver. On a first duel the
// players found are ignored.
std::shared_ptr<ParsePlayer> CasinoSearch::choose(const List& found, DummyPlayerType strength) {
    // A negative index turns into a huge one here, so the single comparison below catches both
    // ends.
    const auto match = static_cast<std::size_t>(EventState::curCasinoIdx);
    if (match >= EventState::casinoMatchList.size()) return nullptr;
    EventState::eventCasinoRacerIsAI =
        LocalDB::isFirestPlayCasino() || (found.empty() && RemoteConfigState::event_casino_ai_enable_config);
    if (EventState::eventCasinoRacerIsAI) {
        auto madeUp = RaceState::getDummyPlayer(strength, EventState::casinoMatchList[match].newRankTag);
        RaceState::dummyAICasinoRacer = RaceState::getRacerByParsePlayer(*madeUp);
        return madeUp;
    }
    return found.empty() ? nullptr : found[static_cast<std::size_t>(rng::range(0, static_cast<int>(found.size())))];
}

// Everything below hears answers. Whoever holds the search lives as long as it does, so a search that is gone is asked first.

void CasinoSearch::requestScores(const Running& running) {
    // This pointer keeps the Search alive to the end of the method, even if myself stops it.
    const auto search = running.lock();
    if (!search) return;
    OnlineState::myselfPlayer->syncEventTableScore([running] {
        if (const auto still = running.lock()) still->myself();
    });
    // myself is heard now and again once the score is synced, so it must bear being called twice.
    search->myself();
    ZubCloud::Instance().RequestRankListWithScoreAES([this, running](const std::string& answer) { takeScores(running, answer); },
                                                     LocalDB::uniqueCloudUid, search->key, ZubCloud::RankOrder::Asc,
                                                     search->least, search->most, 20);
}

void CasinoSearch::takeScores(const Running& running, const std::string& answer) {
    if (running.expired()) return;
    auto users = ZubUserTable::createUserTableListByRankScore(answer);
    if (users.empty()) return end({});
    // The own row lies in the range too when the power fits, and nobody should race himself.
    std::erase_if(users, [](const auto& user) { return user->uid.empty() || user->uid == LocalDB::uniqueCloudUid; });
    std::string uids;
    for (const auto& user : users) uids += (uids.empty() ? "" : ",") + user->uid;
    if (users.empty()) return; // nobody but the player: the time-out ends it
    ZubCloud::Instance().RequestAllJsonDataAES(
        [this, running, users, uids](const std::string& profiles) {
            if (running.expired()) return;
            ZubUserTable::setUserTableListByUserData(users, profiles);
            requestRecords(running, users, uids);
        },
        uids, ZubUserTable::dataKey);
}

void CasinoSearch::requestRecords(const Running& running, const std::vector<ZubUserTable::Ptr>& users, const std::string& uids) {
    // The caller must have checked that the search still runs, since the locked pointer is used
    // unchecked.
    const std::string key = running.lock()->key;
    ZubCloud::Instance().RequestAllJsonDataAES(
        [this, running, users, key](const std::string& answer) {
            if (running.expired()) return;
            const auto records = ZubEventTable::createEventTableList(key, answer);
            List found;
            // Users and records are matched by position, up to the shorter list; a pair with
            // different uids or no track file is skipped. The index stays the place among the
            // users, so if the second of three drops out, 0 and 2 remain.
            for (std::size_t i = 0; i < std::min(users.size(), records.size()); ++i) {
                if (users[i]->uid != records[i]->uid || records[i]->trackFile.empty()) continue;
                found.push_back(std::make_shared<ParsePlayer>(users[i], static_cast<int>(i), false, false));
                found.back()->eventTable = records[i];
            }
            end(std::move(found));
        },
        uids, key);
}
