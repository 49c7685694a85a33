/*
 * Turns backend records into opponents that can be raced. fetch asks for the profiles of the given
 * users, then for their event records, and join pairs the two lists by position and keeps the
 * pairs that have a usable run in a match of this season. standBy needs no request: it offers a
 * renamed clone of the player if his own run fits, or else a generated driver.
 */
#include "events/Opponents.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "events/EventState.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"
#include "race/RaceState.h"

namespace opponents {

const XGameConfigs::Match* matchOf(const ParsePlayer& player) {
    const auto* season = XGameConfigs::season();
    const int match = player.event().curEventMatchIdx;
    const bool has = season && match >= 0 && match < static_cast<int>(season->eventMatches.size());
    return has ? &season->eventMatches[static_cast<std::size_t>(match)] : nullptr;
}

bool canBeRaced(const Player& player) {
    if (!player || !matchOf(*player)) return false;
    // Generated drivers and the player himself pass without a track file; anyone else needs one.
    return OnlineState::isDummyParsePlayer(player) || player->uid() == LocalDB::uniqueCloudUid ||
           !player->event().trackFile.empty();
}

// Of this season and of the match that it tells of: until a new run has arrived at the backend, the old one is named there.
static bool hasOwnRun(const ZubEventTable& record) {
    // The whole mark is compared, so for match 3 a link ending in "#zub13" does not pass as
    // "#zub3".
    return record.dataTag == EventState::seasonTag() &&
           record.trackFile.ends_with("#zub" + std::to_string(record.curEventMatchIdx));
}

Player standBy() {
    const auto& me = OnlineState::myselfPlayer;
    if (EventState::seasonScore() > 0 && me && hasOwnRun(me->event()) && matchOf(*me)) {
        auto copy = ParsePlayer::clonePlayer(me);
        if (copy->userTable) copy->userTable->name = RaceState::generateAIRacerName();
        return copy;
    }
    RaceState::generateEventDummyPlayer(); // another one each time
    return RaceState::dummyAIParsePlayer_New;
}

bool hasRun(const ZubEventTable& record, const std::string& search) {
    const std::string& link = record.trackFile;
    const std::string mark = "#zub";
    const std::size_t at = link.rfind(mark);
    // A link without the mark cannot be checked against the match and is accepted unless it is
    // empty. With the mark, "#zub4" is accepted only while curEventMatchIdx is 4.
    if (link.empty() || at == link.npos) return !link.empty();
    const auto match = text::parseInt(link.substr(at + mark.size()));
    if (!match) {
        Log::error("Catched!!!" + search + ", Parse Track File Url Error, url:::" + link);
        return false;
    }
    if (*match != record.curEventMatchIdx)
        Log::error(fmt::format("Catched!!!{}, RealMatchDataIdx:::{}, EventTable.curEventMatchIdx:::{}", search, *match,
                               record.curEventMatchIdx));
    return *match == record.curEventMatchIdx;
}

List join(const std::vector<ZubUserTable::Ptr>& users, const std::vector<ZubEventTable::Ptr>& records, bool revenge,
          const std::string& search) {
    List found;
    // The shorter list sets the end, so users without a record are left out.
    for (std::size_t i = 0; i < std::min(users.size(), records.size()); ++i) {
        // Pairing is by position alone: a differing uid drops the pair, and its partner is not
        // looked for elsewhere.
        if (users[i]->uid != records[i]->uid || !hasRun(*records[i], search)) continue;
        // The index is the place in the request, so it has gaps when earlier pairs were dropped.
        auto player = std::make_shared<ParsePlayer>(users[i], static_cast<int>(i), false, revenge);
        player->eventTable = records[i];
        if (!revenge) records[i]->score = users[i]->rankScore; // the list knows the latest one
        if (matchOf(*player)) found.push_back(std::move(player));
    }
    return found;
}

void fetch(Request request) {
    std::string uids;
    for (const auto& user : request.users) uids += (uids.empty() ? "" : ",") + user->uid;
    // Both callbacks hold copies of the request and the uids, so they do not depend on this call's
    // variables when an answer comes.
    auto takeRecords = [request, uids](const std::string& answer) {
        if (!request.goesOn()) return;
        const auto records = ZubEventTable::createEventTableList(request.eventKey, answer);
        request.found(join(request.users, records, request.revenge, request.search));
    };
    auto takeProfiles = [request, uids, takeRecords](const std::string& answer) {
        if (!request.goesOn()) return;
        // The profiles are filled in before the records are asked for, because join reads
        // rankScore and uid from these same user objects.
        ZubUserTable::setUserTableListByUserData(request.users, answer);
        ZubCloud::Instance().RequestAllJsonDataAES(takeRecords, uids, request.eventKey);
    };
    ZubCloud::Instance().RequestAllJsonDataAES(takeProfiles, uids, ZubUserTable::dataKey);
}

} // namespace opponents
