/*
 * Builds a score table from a chain of backend answers: the scores, the player's own rank, the
 * names, the cars. The scores settle which players take part, and the later answers are matched to
 * them by uid. Each callback holds a shared pointer to the Asking object, which keeps it alive
 * until the last answer has come.
 */
#include "online/Leaderboard.h"

#include <algorithm>
#include <memory>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "online/OnlineState.h"
#include "online/ZubCloud.h"
#include "online/ZubEventTable.h"
#include "online/ZubUserTable.h"

namespace {

// Four questions, one after the other. The first two must be answered.
struct Asking : std::enable_shared_from_this<Asking> {
    std::string list;
    int most = 0;
    std::function<void(std::vector<LeaderboardRow>)> done;
    std::vector<ZubUserTable::Ptr> players;
    // One empty row from the start, the player's own; the others are appended behind it.
    std::vector<LeaderboardRow> rows{1};

    void begin() {
        // One more than wanted, since the player may be among them. With most = 3, four scores are
        // asked for: if he is one of them, three others remain; if not, the size check in takeCars
        // drops the fourth.
        ZubCloud::Instance().RequestPageRankListAES(
            [self = shared_from_this()](const std::string& answer) { self->takeScores(answer); }, LocalDB::uniqueCloudUid, list,
            ZubCloud::RankOrder::Desc, 1, most + 1);
    }
    void takeScores(const std::string& answer) {
        players = ZubUserTable::createUserTableListByRankScore(answer);
        if (players.empty()) return done({});
        OnlineState::queryMyselfRankIdx(list, [self = shared_from_this()](int rank) { self->takeOwnRank(rank); });
    }
    void takeOwnRank(int rank) {
        if (rank < 1) return done({});
        rows[0].rank = rank;
        askAll(ZubUserTable::dataKey, &Asking::takeNames);
    }
    void takeNames(const std::string& answer) {
        ZubUserTable::setUserTableListByUserData(players, answer);
        askAll(list, &Asking::takeCars);
    }
    void takeCars(const std::string& answer) {
        const auto runs = ZubEventTable::createEventTableList(list, answer);
        auto carOf = [&](const std::string& uid) {
            const auto run = std::ranges::find(runs, uid, [](const auto& record) { return record->uid; });
            return run == runs.end() ? "" : (*run)->carName;
        };
        // Valid only until the first push_back, which may move the rows; that is why the loop
        // writes to rows[0] instead.
        LeaderboardRow& own = rows[0];
        own.name = OnlineState::getPlayerName();
        own.country = LocalDB::countryCode;
        own.car = CarCatalogue::getCarNameByIdx(LocalDB::curCarIdx);
        for (std::size_t i = 0; i < players.size(); ++i) {
            const ZubUserTable& player = *players[i];
            if (player.uid == LocalDB::uniqueCloudUid)
                rows[0].score = player.rankScore;
            else if (static_cast<int>(rows.size()) <= most)
                rows.push_back({static_cast<int>(i) + 1, player.name, player.country, carOf(player.uid), player.rankScore});
        }
        done(std::move(rows));
    }
    void askAll(const std::string& dataTag, void (Asking::*take)(const std::string&)) {
        std::string uids;
        for (const auto& player : players) uids += (uids.empty() ? "" : ",") + player->uid;
        ZubCloud::Instance().RequestAllJsonDataAES(
            [self = shared_from_this(), take](const std::string& answer) { (self.get()->*take)(answer); }, uids, dataTag);
    }
};

} // namespace

void requestLeaderboard(const std::string& list, int others, std::function<void(std::vector<LeaderboardRow>)> done) {
    // It must be owned by a shared pointer before begin(), which calls shared_from_this().
    auto asking = std::make_shared<Asking>();
    asking->list = list;
    asking->most = others;
    asking->done = std::move(done);
    asking->begin();
}
