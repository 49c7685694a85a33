/*
 * Works in two phases, upload and then download, each with its own time-out. savePlayerParseData
 * sends score and record; confirmation, failure or time-out ends that phase, and the first to come
 * starts the download. That asks for the player's rank, the rows around it and their profiles, one
 * after the other. dataUploaded and dataDownloaded close the phases, so uploaded and known are
 * each heard once. Pending requests own the object, while the timers only watch it.
 */
#include "events/EventStandings.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XUser.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "garage/GarageState.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"
#include "race/EventResult.h"
#include "race/PlayerRecord.h"
#include "race/RaceState.h"

namespace {

constexpr float kUploadTime = 15, kDownloadTime = 10; // s
constexpr int kNeighbours = 9;                        // above and below the player

// Seconds that the score stays in the list: the event's own time and ten days.
int lifetime() {
    const auto* match = RaceState::curCfgMatch;
    // The cap of 400 days keeps the sum well within an int, and a finish before the start counts
    // as no length. An event of 7 days gives 604800 + 864000 = 1468800.
    constexpr std::int64_t after = 864000, most = 400 * 86400;
    if (!match) return after;
    try {
        const auto length = Tools::convertDateTimeToSecond(match->finishTime) - Tools::convertDateTimeToSecond(match->startTime);
        return static_cast<int>(std::clamp<std::int64_t>(length, 0, most) + after);
    } catch (const std::exception&) { // dates that the server sent
        return after;
    }
}

// In a betting duel cars are ranked, not points: by the figure that opponents are looked for.
int carPower() { return XUser::instance ? maths::truncToInt(XUser::instance->GetCarData(LocalDB::curCarIdx).Performance()) : 0; }

} // namespace

EventStandings::EventStandings(std::shared_ptr<EventResult> result) : result_(std::move(result)) {
    // The run is copied now, because the recorder may not hold it any more when the upload is
    // confirmed.
    if (result_->uploads && PlayerRecord::Instance) run_ = PlayerRecord::Instance->getCompressedTrackData();
}

void EventStandings::later(float seconds, void (EventStandings::*then)()) {
    DelayInvoke::DelayDo(
        [weak = weak_from_this(), then] {
            if (const auto self = weak.lock()) (self.get()->*then)();
        },
        seconds);
}

// --- upload

void EventStandings::savePlayerParseData() {
    const auto me = OnlineState::myselfPlayer;
    if (!me || !result_->uploads) {
        // With nothing to send, the upload counts as timed out at once, and the standings are
        // still fetched.
        uploadTimeOut = true;
        if (me) me->saveSubscribedInfo();
        return uploadPlayerDataCompleted();
    }
    me->saveAllUserInfo({});
    AnalyticsState::TrackEvent_Firebase("post_score", "level," + std::to_string(static_cast<int>(RaceState::curDrivingLicense)) +
                                                          ",character," + GarageState::getCurCarName() + ",score," +
                                                          std::to_string(result_->casino ? carPower() : result_->score()));
    submitScore([tag = result_->rankTag](const std::string& answer) {
        if (reply::succeeded(answer) && !LocalDB::getEventPushNotificationState(tag))
            LocalDB::updateEventPushNotificationState(tag, true);
    });
    const auto self = shared_from_this();
    // The timer is not cancelled when an answer comes first; uploadTakesTooLong then finds
    // dataUploaded set and does nothing.
    later(kUploadTime, &EventStandings::uploadTakesTooLong);
    me->saveAllEventInfo([self](int match) { self->confirmed(match); }, result_->rankTag, result_->matchIdx,
                         [self] { self->uploadTakesTooLong(); });
}

void EventStandings::submitScore(TextAction listener) const {
    const int score = result_->casino ? carPower() : result_->score();
    ZubCloud::Instance().SubmitScoreAES(std::move(listener), LocalDB::uniqueCloudUid, result_->rankKey, score, lifetime());
}

// Also behind a time-out: the winner's run counts whenever it arrives.
void EventStandings::confirmed(int matchDataIdx) {
    // The exchange empties run_, so a second confirmation would not send the track again.
    if (run_ && OnlineState::myselfPlayer)
        OnlineState::myselfPlayer->saveUserTrackFile(*std::exchange(run_, {}), result_->rankTag, matchDataIdx);
    // After a time-out this changes when uploaded has already been heard, and no further call
    // announces it.
    newBest = result_->isNew;
    result_->keepBestTime();
    uploadPlayerDataCompleted();
}

void EventStandings::uploadTakesTooLong() {
    if (dataUploaded) return;
    uploadTimeOut = true;
    uploadPlayerDataCompleted();
}

void EventStandings::uploadPlayerDataCompleted() {
    // Late or repeated ends stop here; otherwise a second download would start.
    if (std::exchange(dataUploaded, true)) return;
    callIfSet(uploaded);
    later(kDownloadTime, &EventStandings::downloadTakesTooLong);
    OnlineState::queryMyselfRankIdx(result_->rankKey, [self = shared_from_this()](int rank) { self->takeRank(rank); });
}

// --- the players around

void EventStandings::downloadTakesTooLong() {
    if (dataDownloaded) return;
    // Set before known is heard, so its listener can tell a time-out from an empty answer.
    downloadTimeOut = true;
    queryRankCompleted();
}

void EventStandings::takeRank(int rank) {
    // The same check opens each step of the download. An answer that comes after the time-out must
    // not alter what the listener of known has already been given.
    if (dataDownloaded) return;
    // A negative rank means that there is no place to look around, so the phase ends without rows.
    if (rank < 0) return queryRankCompleted();
    myRankIdx = rank;
    ZubCloud::Instance().RequestRankListAroundUser(
        [self = shared_from_this()](const std::string& answer) { self->takeRows(answer); }, LocalDB::uniqueCloudUid,
        result_->rankKey, kNeighbours, kNeighbours, ZubCloud::RankOrder::Desc);
}

void EventStandings::takeRows(const std::string& answer) {
    if (dataDownloaded) return;
    Players players = ZubUserTable::createUserTableListByRankScore(answer);
    if (players.empty()) return queryRankCompleted();
    std::string uids;
    for (int i = 0; const auto& player : players) {
        uids += (uids.empty() ? "" : ",") + player->uid;
        // The player's place among the rows ties them to real ranks in takeProfiles.
        if (player->uid == LocalDB::uniqueCloudUid) myselfItemIdx = i;
        ++i;
    }
    ZubCloud::Instance().RequestAllJsonDataAES(
        [self = shared_from_this(), players](const std::string& profiles) { self->takeProfiles(players, profiles); }, uids,
        ZubUserTable::dataKey);
}

void EventStandings::takeProfiles(Players players, const std::string& answer) {
    if (dataDownloaded) return;
    ZubUserTable::setUserTableListByUserData(players, answer);
    const auto me = OnlineState::myselfPlayer;
    for (int i = 0; const auto& player : players) {
        if (me && player->uid == LocalDB::uniqueCloudUid) {
            const ZubUserTable& own = me->user();
            // Only blank fields are filled from the local profile, while the subscription and pass
            // flags below are overwritten, as the local ones are taken to be newer.
            for (auto field : {&ZubUserTable::name, &ZubUserTable::country, &ZubUserTable::avatarUrl})
                if (((*player).*field).empty()) (*player).*field = own.*field;
            player->subscribed = own.subscribed;
            player->battlePassVip = own.battlePassVip;
            // In a duel the power is sent again each time, even when it is lower; otherwise only a
            // score above the listed one is.
            if (result_->casino || result_->score() > player->rankScore) submitScore({}); // an earlier one was lost
        }
        // Ranks are counted from the player's own row. With rank 20 and his row at 9, the first
        // row gets 0 + 20 - 9 = 11 and his own gets 20.
        auto row = std::make_shared<ParsePlayer>(player, i++ + myRankIdx - myselfItemIdx, false, false);
        row->eventTable = ZubEventTable::createEventTableByUid(player->uid, result_->rankKey);
        row->eventTable->score = player->rankScore;
        rankDataList.push_back(std::move(row));
    }
    queryRankCompleted();
}

void EventStandings::queryRankCompleted() {
    // The flag is set before known is called, so a listener that looks at it finds the download
    // over.
    if (!std::exchange(dataDownloaded, true)) callIfSet(known);
}

std::shared_ptr<ParsePlayer> EventStandings::getRankPlayerData(int idx) const {
    return idx >= 0 && idx < static_cast<int>(rankDataList.size()) ? rankDataList[static_cast<std::size_t>(idx)] : nullptr;
}

// Spare: nothing in the game calls these.

std::shared_ptr<ParsePlayer> EventStandings::popRankPlayerByUid(const std::string& uid) {
    const auto found = std::ranges::find(rankDataList, uid, [](const auto& player) { return player->uid(); });
    if (found == rankDataList.end()) return nullptr;
    // The pointer is moved out before erase, which shifts the later rows and makes the iterator
    // invalid.
    auto player = std::move(*found);
    rankDataList.erase(found);
    return player;
}
