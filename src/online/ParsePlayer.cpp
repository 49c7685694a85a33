/*
 * Keeps a player's user, event and revenge records in step with the backend. Fetches replace a
 * table with the one made from the answer, and uploads of records share save(). Answers come late,
 * so the event fetch and the score sync compare the event captured at the start with the one
 * chosen now. For the player himself, scores are merged with LocalDB, where they can only rise.
 * Tables may be null: user() and event() then lend defaults, while changeEvent() and revengeList()
 * may create a table for the current tag.
 */
#include "online/ParsePlayer.h"

#include <algorithm>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/RoomCalls.h"
#include "core/XGlobal.h"
#include "engine/ui/Localization.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"

namespace {

constexpr int kDay = 86400; // s

// The event being raced. Two are the same while the player stays with his choice.
struct Event {
    // The order of these members matters: casino is worked out from type, and find() reads both,
    // so tag has to be initialized last.
    XGlobal::EventType type = XGlobal::eventType;
    // Held at 0 outside casinos, so that a change of curCasinoIdx does not make two season events
    // differ.
    int casino = type == XGlobal::EventType::Casino ? XGlobal::curCasinoIdx : 0;
    std::string tag = find(); // "": there is none

    bool operator==(const Event&) const = default;
    // Builds a fresh Event from the present globals and compares type, casino and tag. The tag
    // also reveals a new match that has taken the same place in the list.
    bool isStillOn() const { return Event() == *this; }

private:
    std::string find() const {
        if (type == XGlobal::EventType::BattlePassEvent) return XGameConfigs::seasonTag();
        const auto& matches = XGlobal::casinoMatchList;
        // A negative index becomes a huge number here, so the one comparison with size() covers
        // both ends.
        const auto at = static_cast<std::size_t>(casino);
        return type == XGlobal::EventType::Casino && at < matches.size() ? matches[at].newRankTag : "";
    }
};

// Whether that event goes on, chosen or not.
bool isHeld(const std::string& tag) {
    // Unlike isStillOn(), this lets an upload finish for an event that the player has left.
    // Callers pass a tag that is not empty, since an empty one would equal the season's when there
    // is no season.
    return tag == XGameConfigs::seasonTag() ||
           std::ranges::count(XGlobal::casinoMatchList, tag, &XGameConfigs::Match::newRankTag) > 0;
}

} // namespace

// The copy gets cloned user and event tables; the revenge table is not carried over.
std::shared_ptr<ParsePlayer> ParsePlayer::clonePlayer(const std::shared_ptr<ParsePlayer>& player) {
    if (!player) return nullptr;
    auto copy = std::make_shared<ParsePlayer>(ZubUserTable::cloneUserTable(player->userTable), 0, false, false);
    copy->eventTable = ZubEventTable::cloneEventTable(player->eventTable);
    return copy;
}

// --- records

const ZubUserTable& ParsePlayer::user() const {
    // Shared by players without a user table. The returned reference lasts only as long as the
    // table, so copy what must outlive a fetch.
    static const ZubUserTable none;
    return userTable ? *userTable : none;
}
const ZubEventTable& ParsePlayer::event() const {
    static const ZubEventTable none = [] {
        ZubEventTable table;
        table.time = 9999999;
        return table;
    }();
    return eventTable ? *eventTable : none;
}

// For the player himself the record's score counts if no event is chosen or the record belongs to
// the chosen one. With a record of another event, the season's score from LocalDB is returned
// instead. Other players, and times without a season, use the record as it is.
int ParsePlayer::curEventScore() const {
    if (!isMe || XGameConfigs::seasonTag().empty()) return event().score;
    const std::string tag = Event().tag;
    const bool counts = eventTable && (tag.empty() || eventTable->dataTag == ZubEventTable::dataKey(tag));
    return counts ? eventTable->score : LocalDB::getEventScore(ZubEventTable::dataKey(XGameConfigs::seasonTag()));
}

// Call this before writing to the own record: it swaps a table of another event for a new one, so
// that a score cannot land under the wrong tag. Other players keep the table they have. The result
// may be null.
ZubEventTable* ParsePlayer::changeEvent() {
    const std::string tag = Event().tag;
    if (isMe && !tag.empty() && event().dataTag != ZubEventTable::dataKey(tag))
        eventTable = ZubEventTable::createEventTableByUid(uid(), ZubEventTable::dataKey(tag));
    return eventTable.get();
}

// Replaces the own table when the season has changed. The reference is good until the table is
// replaced, which fetchCurRevengeParseObj does at once.
const std::vector<std::string>& ParsePlayer::revengeList() {
    const std::string tag = XGameConfigs::seasonTag(), key = ZubRevengeTable::dataKey(tag);
    if (isMe && !tag.empty() && (!revengeTable || revengeTable->dataTag != key))
        revengeTable = ZubRevengeTable::createRevengeTableByUid(uid(), key);
    static const std::vector<std::string> none;
    return revengeTable ? revengeTable->revengeList : none;
}

// --- from the backend

void ParsePlayer::Fetch::begin(const std::shared_ptr<ParsePlayer>& player, Fetch ParsePlayer::*member) {
    // Stops the earlier timer first, or it would clear the flag of the fetch that begins now.
    end();
    running = true;
    timeOut = DelayInvoke::DelayDo(
        [weak = player->weak_from_this(), member] {
            // The weak pointer keeps the timer from holding the player alive, and the member
            // pointer finds the right Fetch in him. Once the flag is down, a late answer is
            // dropped and a new fetch may start.
            if (const auto self = weak.lock()) (self.get()->*member).running = false;
        },
        10);
}
void ParsePlayer::Fetch::end() {
    running = false;
    DelayInvoke::StopDelayCoroutine(timeOut);
}

// Neither callback runs when there is no tag, when this event is already being fetched, or when
// the answer is dropped as late or outdated. Callers must not wait for one without a limit of
// their own.
void ParsePlayer::fetchCurEventParseObj(Action completeAction, bool clearEventTableImmediate, Action noRecordAction) {
    const Event event;
    if (event.tag.empty()) {
        // With type None a running fetch is left alone, so its answer still counts if the same
        // event is chosen again in time.
        if (event.type != XGlobal::EventType::None) eventFetch_.running = false;
        return;
    }
    // A fetch for another tag does not block this one. If B is asked for while A is awaited, the
    // stored tag becomes B and A's answer is ignored.
    if (eventFetch_.running && eventFetch_.tag == event.tag) return;
    if (clearEventTableImmediate) eventTable = nullptr;
    eventFetch_.tag = event.tag;
    eventFetch_.begin(shared_from_this(), &ParsePlayer::eventFetch_);
    const std::string key = ZubEventTable::dataKey(event.tag);
    auto take = [self = shared_from_this(), event, key, completeAction, noRecordAction](const std::string& answer) {
        // This has to come before end(): an outdated answer would otherwise stop the timer of the
        // newer fetch.
        if (!self->eventFetch_.running || self->eventFetch_.tag != event.tag || !event.isStillOn()) return;
        self->eventFetch_.end();
        self->eventTable = ZubEventTable::createEventTable(self->uid(), key, answer);
        if (!self->eventTable) return callIfSet(noRecordAction);
        if (self->isMe) {
            // Storing and reading back gives the higher score. With 120 stored and 100 in the
            // answer, the record is raised to 120; with 150 in the answer, both become 150.
            LocalDB::updateEventScore(key, self->eventTable->score); // only up
            self->eventTable->score = LocalDB::getEventScore(key);
        }
        callIfSet(completeAction);
    };
    ZubCloud::Instance().RequestAllJsonDataAES(take, uid(), key);
}

void ParsePlayer::fetchCurRevengeParseObj(Action completeAction) {
    const std::string tag = XGameConfigs::seasonTag(), key = ZubRevengeTable::dataKey(tag);
    if (tag.empty()) {
        revengeFetch_.running = false;
        return;
    }
    // A second call during a fetch returns without running its callback.
    if (revengeFetch_.running) return;
    revengeTable = nullptr;
    revengeFetch_.begin(shared_from_this(), &ParsePlayer::revengeFetch_);
    auto take = [self = shared_from_this(), key, completeAction](const std::string& answer) {
        if (!self->revengeFetch_.running) return;
        self->revengeFetch_.end();
        self->revengeTable = ZubRevengeTable::createRevengeTable(self->uid(), key, answer);
        callIfSet(completeAction);
    };
    ZubCloud::Instance().RequestAllJsonDataAES(take, uid(), key);
}

// Compares the backend's score with the local one and repairs whichever is behind. The callback
// runs after each answer, usable or not.
void ParsePlayer::syncEventTableScore(Action completeAction) {
    const Event event;
    const std::string key = ZubEventTable::dataKey(event.tag);
    auto take = [self = shared_from_this(), event, key, completeAction](const std::string& answer) {
        // An unreadable score becomes -1, which the test below rejects, while 0 is a valid score.
        const int score = reply::number(reply::data(answer)).value_or(-1);
        const bool counts = score >= 0 && event.type != XGlobal::EventType::None && event.isStillOn();
        if (counts && score != self->curEventScore()) {
            if (self->isMe) LocalDB::updateEventScore(key, score); // only up
            if (ZubEventTable* record = self->changeEvent()) record->score = self->isMe ? LocalDB::getEventScore(key) : score;
        }
        // Read after the update above, so it already includes a higher score from the backend. If
        // the backend says 80 and 120 is stored, 120 stays and is sent again below; if it says
        // 150, own is 150 and nothing is sent.
        const int own = LocalDB::getEventScore(key);
        // An upload was lost, or the server's records were.
        const bool isMissing = reply::status(json::parseForeign(answer)) == 0 && own > 0 && event.isStillOn();
        if (self->isMe && event.type == XGlobal::EventType::BattlePassEvent && ((counts && score < own) || isMissing))
            ZubCloud::Instance().SubmitScoreAES({}, self->uid(), key, own, 40 * kDay);
        callIfSet(completeAction);
    };
    ZubCloud::Instance().RequestUserScoreAES(take, LocalDB::uniqueCloudUid, key);
}

void ParsePlayer::fetchLatestRun(Action completeAction) {
    // A copy, not a reference: eventTable may be replaced before the answer comes.
    const ZubEventTable known = event();
    auto take = [self = shared_from_this(), known, completeAction](const std::string& answer) {
        const auto latest = ZubEventTable::createEventTable(known.uid, known.dataTag, answer);
        // The newer record is taken only if it describes the same match and the same run file.
        // Otherwise its details would not fit the run already known, and the old record stays.
        if (latest && latest->curEventMatchIdx == known.curEventMatchIdx && latest->trackFile == known.trackFile) {
            latest->score = known.score; // the leaderboard's
            if (self->isChangeName) latest->colorIdx = known.colorIdx;
            self->eventTable = latest;
        }
        callIfSet(completeAction);
    };
    constexpr int patience = 5; // s
    ZubCloud::Instance().RequestAllJsonDataAES(take, known.uid, known.dataTag, patience);
}

// Takes over the uid that an answer with status 1 brings. Without a new uid only the crash flag
// may change.
void ParsePlayer::updateUid(const std::string& jsonData) {
    const Json answer = json::parseForeign(jsonData);
    const auto status = reply::status(answer);
    // An answer without a status clears the flag just as status 1 does, and -1 sets it. Other
    // statuses leave it as it was.
    if (!answer.contains("status") || status == 1) XGlobal::serverCrashed = false;
    if (status == -1) XGlobal::serverCrashed = true;
    const std::string newUid = status == 1 ? json::textOf(json::member(answer, "data")) : "";
    if (newUid.empty()) return;
    LocalDB::updateUniqueCloudUid(newUid);
    // The tables carry their own copies of the uid, so those present have to change together with
    // LocalDB.
    if (userTable) userTable->uid = newUid;
    if (eventTable) eventTable->uid = newUid;
    if (revengeTable) revengeTable->uid = newUid;
}

// --- to the backend

void ParsePlayer::save(const std::string& dataTag, const std::string& json, int expireSeconds, Action saveCompleteAction,
                       Action failedAction) {
    // The callbacks are captured by value and the player is not, so a pending upload does not keep
    // him alive. An unset callback is skipped.
    auto take = [saveCompleteAction, failedAction](const std::string& answer) {
        callIfSet(reply::succeeded(answer) ? saveCompleteAction : failedAction);
    };
    ZubCloud::Instance().UploadJsonDataAES(take, uid(), dataTag, json, expireSeconds);
}

// Without a user table nothing is sent and neither action runs, unlike saveAllEventInfo, which
// reports that as a failure.
void ParsePlayer::saveAllUserInfo(Action saveCompleteAction, Action failedAction) {
    if (userTable)
        save(ZubUserTable::dataKey, userTable->getUserTableAllJsonData(), 60 * kDay, std::move(saveCompleteAction),
             std::move(failedAction));
}
void ParsePlayer::saveUserFriendList(Action saveCompleteAction) {
    if (userTable)
        save(ZubUserTable::dataKey, userTable->getUserTableFriendListJsonData(), 40 * kDay, std::move(saveCompleteAction));
}
void ParsePlayer::saveSubscribedInfo() {
    if (userTable) save(ZubUserTable::dataKey, userTable->getUseSubscribedInfoJsonData(), 40 * kDay, {});
}

// The key comes from eventTag alone, so it has to name the event that eventTable belongs to.
// matchDataIdx is merely handed back to the callback.
void ParsePlayer::saveAllEventInfo(std::function<void(int)> saveCompleteAction, const std::string& eventTag, int matchDataIdx,
                                   Action failedAction) {
    if (!eventTable) return callIfSet(failedAction);
    const std::string key = ZubEventTable::dataKey(eventTag);
    // Stored locally before the upload, so the score outlives a failed one.
    if (isMe) LocalDB::updateEventScore(key, eventTable->score);
    save(
        key, eventTable->getEventTableAllJsonData(), 40 * kDay,
        [saveCompleteAction, matchDataIdx] { callIfSet(saveCompleteAction, matchDataIdx); }, std::move(failedAction));
}
void ParsePlayer::saveEventLikeNumInfo(Action saveCompleteAction, const std::string& eventTag) {
    if (eventTable)
        save(ZubEventTable::dataKey(eventTag), eventTable->getEventTableLikeNumJsonData(), 40 * kDay,
             std::move(saveCompleteAction));
}

// Works in two steps: the file goes up first, then the link made from the returned address is
// saved in the event record.
void ParsePlayer::saveUserTrackFile(std::string fileBytes, const std::string& eventTag, int matchDataIdx) {
    if (!userTable || fileBytes.empty() || eventTag.empty() || matchDataIdx < 0) return;
    auto take = [self = shared_from_this(), eventTag, matchDataIdx](const std::string& answer) {
        // The event may have ended during the upload; the link is then dropped without a message.
        if (!isHeld(eventTag)) return;
        const Json data = reply::data(answer);
        const std::string address = data.is_string() ? data.get<std::string>() : "";
        constexpr std::size_t longestNoAddress = 5;
        if (address.size() <= longestNoAddress) return RoomCalls::toast(Localization::translate("Event_RunNotStored"));
        const std::string link = ZubEventTable::runLink(address, matchDataIdx);
        const ZubEventTable::Ptr held = self->eventTable;
        // The player may hold another event's table by now, which must not get this link. The save
        // below goes to the right key in either case.
        if (held && held->dataTag == ZubEventTable::dataKey(eventTag)) held->trackFile = link;
        self->saveEventTrackFileInfo({}, eventTag, matchDataIdx, link);
    };
    // The file name joins uid, tag and match index, so "u7", "s1" and 2 give "u7s12". A later run
    // of the same match is sent under the same name.
    ZubCloud::Instance().UploadUserFileAES(take, uid(), uid() + eventTag + std::to_string(matchDataIdx), std::move(fileBytes),
                                           40 * kDay);
}

void ParsePlayer::saveEventTrackFileInfo(Action saveCompleteAction, const std::string& eventTag, int matchDataIdx,
                                         const std::string& fileUrl) {
    if (fileUrl.empty()) return;
    const std::string key = ZubEventTable::dataKey(eventTag);
    ZubEventTable::Ptr record = eventTable;
    if (!record || record->dataTag != key) { // the player has gone on to another event
        // This record stays local to the call and is not put into eventTable, so the event now
        // being raced is undisturbed.
        record = ZubEventTable::createEventTableByUid(uid(), key);
        record->curEventMatchIdx = matchDataIdx;
        record->trackFile = fileUrl;
    }
    const std::string json = record->getEventTableTrackFileJsonData(matchDataIdx, fileUrl);
    // No text means there is nothing to send, which counts as done.
    if (json.empty()) return callIfSet(saveCompleteAction);
    save(key, json, 40 * kDay, std::move(saveCompleteAction));
}

// Spare: nothing in the game calls these.

void ParsePlayer::addToFriendList(const std::string& friendUid) {
    // Changes the list in memory; saveUserFriendList sends it.
    if (userTable) userTable->addUniqueFriend(friendUid);
}
void ParsePlayer::addRevengePlayer(const std::string& revengerUid) {
    if (revengeTable) revengeTable->addUniqueRevenger(revengerUid);
}
void ParsePlayer::removeRevengePlayer(const std::string& revengerUid) {
    if (!revengeTable) return;
    auto& list = revengeTable->revengeList;
    // Removes the first match and keeps the order of the rest. An unknown uid changes nothing, and
    // the backend learns of a removal through saveRevengeInfo.
    if (const auto found = std::ranges::find(list, revengerUid); found != list.end()) list.erase(found);
}

// Without a revenge table nothing is sent and the callback does not run.
void ParsePlayer::saveRevengeInfo(Action saveCompleteAction, const std::string& eventTag) {
    if (revengeTable)
        save(ZubRevengeTable::dataKey(eventTag), revengeTable->getRevengeTableJsonData(), 40 * kDay,
             std::move(saveCompleteAction));
}
