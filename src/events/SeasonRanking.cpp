/*
 * Loads a ranking of the current season, by page or for given friends, in three requests: scores,
 * names, likes. Each answer starts the next step through then, while the Request keeps the players
 * and records between them. The listener gets the rows through found before the likes are known,
 * and done comes last. If goesOn says no, the chain ends there without a further call.
 */
#include "events/SeasonRanking.h"

#include <algorithm>

#include "core/LocalDB.h"
#include "events/EventState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"

namespace seasonRanking {

namespace {

struct Request : std::enable_shared_from_this<Request> {
    // The season's key is fixed here, so all three steps ask for the same list even if the season
    // changes meanwhile.
    explicit Request(Listener heard) : listener(std::move(heard)), list(EventState::seasonTag()) {}
    Listener listener;
    std::string list, uids;
    std::vector<ZubUserTable::Ptr> players;
    std::vector<ZubEventTable::Ptr> records;

    using Step = void (Request::*)(const std::string&);
    TextAction then(Step step) {
        // The callback shares ownership, which keeps the request alive until its answer comes.
        // This needs an object already held by a shared_ptr, hence make_shared in both entry
        // functions.
        return [self = shared_from_this(), step](const std::string& answer) {
            if (self->listener.goesOn()) (self.get()->*step)(answer);
        };
    }

    void takeScores(const std::string& answer) {
        players = ZubUserTable::createUserTableListByRankScore(answer);
        std::erase_if(players, [](const auto& player) { return player->uid.empty(); });
        if (players.empty()) {
            listener.found({});
            return listener.done();
        }
        for (const auto& player : players) uids += (uids.empty() ? "" : ",") + player->uid;
        ZubCloud::Instance().RequestAllJsonDataAES(then(&Request::takeNames), uids, ZubUserTable::dataKey);
    }
    void takeNames(const std::string& answer) {
        ZubUserTable::setUserTableListByUserData(players, answer);
        Rows rows;
        for (const auto& player : players) {
            // The place is worked out before the row is added, so the first player gets 1.
            auto& row = rows.emplace_back(std::make_shared<ParsePlayer>(player, static_cast<int>(rows.size()) + 1, false, false));
            // The row and records share one object, so the likes written by takeLikes show up in
            // rows already handed out.
            row->eventTable = records.emplace_back(ZubEventTable::createEventTableByUid(player->uid, list));
            row->eventTable->score = player->rankScore;
        }
        listener.found(rows);
        ZubCloud::Instance().RequestJsonDataAES(then(&Request::takeLikes), uids, list, "likeNum");
    }
    void takeLikes(const std::string& answer) {
        ZubEventTable::updateEventTableListLikeNum(records, answer);
        listener.done();
    }
};

} // namespace

void requestPage(int page, Listener listener) {
    const auto request = std::make_shared<Request>(std::move(listener));
    // A page of 0 or below asks for the first one.
    ZubCloud::Instance().RequestPageRankListAES(request->then(&Request::takeScores), LocalDB::uniqueCloudUid, request->list,
                                                ZubCloud::RankOrder::Desc, std::max(page, 1), pageSize);
}

void requestFriends(const std::vector<std::string>& ids, Listener listener) {
    const auto request = std::make_shared<Request>(std::move(listener));
    std::string joined;
    for (const std::string& id : ids)
        if (!id.empty()) joined += (joined.empty() ? "" : ",") + id;
    ZubCloud::Instance().RequestFriendRankListAES(request->then(&Request::takeScores), LocalDB::uniqueCloudUid, request->list,
                                                  ZubCloud::RankOrder::Desc, joined, ZubCloud::PlatFormType::facebook);
}

} // namespace seasonRanking
