/*
 * Picks the reward for a final rank, reads rewards and duels from JSON, and pays what waits in
 * eventRewardList. The reading is nested: setEventData uses parseEventMainInfo, which uses
 * generateEventBattleRewardSet, which uses generateRewardSet for each band. The helpers throw on
 * bad data and each of these levels catches for itself, so a bad amount spoils one reward, while a
 * missing main member costs the whole match.
 */
#include "events/RankRewards.h"

#include <algorithm>
#include <stdexcept>

#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "engine/Log.h"
#include "engine/io/Json.h"
#include "engine/io/Settings.h"
#include "events/EventState.h"
#include "online/AsyncImageDownload.h"
#include "race/RaceState.h"

using Reward = XGameConfigs::Reward;

const Reward* RankRewards::getRewardByEventRank(const RewardSet& set, int rankIdx) {
    // Each number is the rank that must be exceeded, and the first hit wins, so the limits have to
    // fall from top to bottom. Rank 50 is not above 50 but is above 10, which gives reward11_50;
    // rank 0 passes none and gives null. The pointers lead into the caller's set and last no
    // longer than it does.
    const std::pair<int, const Reward*> bands[] = {
        {1000, &set.reward1000More}, {500, &set.reward501_1000}, {100, &set.reward101_500}, {50, &set.reward51_100},
        {10, &set.reward11_50},      {3, &set.reward4_10},       {0, &set.reward1_3}};
    for (const auto& [above, reward] : bands)
        if (rankIdx > above) return reward;
    return nullptr;
}

// Spare: nothing in the game calls these.

namespace {

const Json& need(const Json& object, const char* name) {
    // Must come before the access below: on a const Json, operator[] with an absent key is
    // undefined behaviour, not an exception.
    if (!object.is_object() || !object.contains(name)) throw std::invalid_argument(std::string("no ") + name);
    return object[name];
}
int amountOf(const Json& object, const char* name) {
    const Json& value = need(object, name);
    // A number in quotes or one with a fraction part, even 2.0, is refused rather than converted.
    if (!value.is_number_integer()) throw std::invalid_argument(std::string("no whole number: ") + name);
    return value.get<int>();
}

struct Place {
    // Ties a JSON key to the field that it fills; the pointer leads into an object of the caller,
    // which must outlive the reading.
    const char* key;
    Reward* reward;
};
void readAll(const Json& data, std::initializer_list<Place> places) {
    // Fields are written one by one. When a key is absent, those before it keep what was read and
    // those after it keep their defaults.
    for (const auto& [key, reward] : places) *reward = RankRewards::generateRewardSet(need(data, key));
}

void logFailure(const char* operation, const std::exception& failure) {
    Log::error(std::string("XGlobal, ") + operation + " error:::\n" + failure.what());
}

} // namespace

XGameConfigs::EventReward RankRewards::generateEventReward(const Json& data) {
    XGameConfigs::EventReward reward;
    try {
        // The order decides what survives a gap: without "Top10Reward" the first two are filled,
        // while the last two stay at their defaults even if the data has them.
        readAll(data, {{"Pos1stReward", &reward.firstPosReward},
                       {"FinishReward", &reward.finishReward},
                       {"Top10Reward", &reward.top10Reward},
                       {"Top50Reward", &reward.top50Reward},
                       {"Top100Reward", &reward.top100Reward}});
    } catch (const std::exception& failure) {
        logFailure("generateEventReward", failure);
    }
    return reward;
}

std::optional<XGameConfigs::Match> RankRewards::parseEventMainInfo(const Json& data) {
    try {
        XGameConfigs::Match match;
        match.startTime = EventState::foreignDate(json::textOf(need(data, "StartTime")));
        match.finishTime = EventState::foreignDate(json::textOf(need(data, "FinishTime")));
        match.newShowSceneName = json::textOf(need(data, "ShowName"));
        // Only the absence of "Reward" fails the match here. Faults inside it are caught by
        // generateEventBattleRewardSet, which then returns a set filled in part.
        match.newRewardSet = generateEventBattleRewardSet(need(data, "Reward"));
        match.newRankTag = json::textOf(need(data, "RankTag"));
        return match;
    } catch (const std::exception& failure) {
        Log::error(std::string("parseEventMainInfo error:\n") + failure.what());
        return std::nullopt;
    }
}

// The tag plays no part: it is the last entry that is shown, the same one whose tag
// claimEventBattleReward returns. The pointer is valid only until eventRewardList changes.
const RankRewards::ParseEventReward* RankRewards::getEventBattleRewardByRankTag(const std::string&) {
    return eventRewardList.empty() ? nullptr : &eventRewardList.back();
}

bool RankRewards::checkEventRunning(std::int64_t startTime, std::int64_t finishTime) {
    // Both ends are excluded: from 100 to 200 the event runs at 101 to 199.
    return startTime < LocalDB::serverTime && LocalDB::serverTime < finishTime;
}

bool RankRewards::checkEventComming(std::int64_t startTime, std::int64_t finishTime) {
    // Taking the earlier of the two times means that an event whose finish lies before its start
    // is not announced once that finish has passed.
    return LocalDB::serverTime < std::min(startTime, finishTime);
}

// Returns the first match with the tag. It is the listed object itself, not a copy, so changes to
// it are seen by all who use the list.
XGameConfigs::Match* RankRewards::getEventMatchByRankTag(const std::string& rankTag) {
    for (const auto& matches : EventState::allEventsMatchList)
        for (XGameConfigs::Match* match : matches)
            if (match && match->newRankTag == rankTag) return match;
    return nullptr;
}

// A racer that is listed must be complete: any of the five members missing throws, and
// setEventData then gives up the whole duel.
static XGameConfigs::Racer readRacer(const Json& data) {
    XGameConfigs::Racer racer;
    racer.carName = json::textOf(need(data, "CarName"));
    racer.carIndex = CarCatalogue::getCarIdxByName(racer.carName, 0);
    racer.topSpdLevel = amountOf(data, "TopSpdLevel");
    racer.accLevel = amountOf(data, "AccLevel");
    racer.nosSpdLevel = amountOf(data, "NosSpdLevel");
    racer.handleLevel = amountOf(data, "HandleLevel");
    return racer;
}

// Track and cars. Only "Scene" and "Lap" must be there.
static void readDuel(const Json& data, XGameConfigs::Match& match) {
    match.type = XGameConfigs::MatchType::OneVsOne;
    match.scene = json::textOf(need(data, "Scene"));
    match.lap = amountOf(data, "Lap");
    match.playerStartIdx = json::getInt(data, "PlayerStartIdx");
    match.needCarName = json::getText(data, "NeedCar");
    if (!match.needCarName.empty()) match.needCarIdx = CarCatalogue::getCarIdxByName(match.needCarName, 0);
    for (const Json& racer : json::member(data, "Racers")) match.racers.push_back(readRacer(racer));
    for (const Json& car : json::member(data, "ObstacleCars"))
        match.obstacleAiCars.push_back({.clockwise = json::getBool(car, "Clockwise", true)});
    const Json& time = json::member(data, "Time");
    match.timeStar = {json::getFloat(time, "Num3"), json::getFloat(time, "Num2"), json::getFloat(time, "Num1")};
    // Comes after "NeedCar" has been read, since the generated racer is based on needCarIdx. It is
    // added behind the listed racers, so a duel without "Racers" still has one.
    match.racers.push_back(RaceState::generateAIRacer(match.needCarIdx, match.needCarRange, {}, false, true));
}

std::optional<XGameConfigs::Match> RankRewards::setEventData(const Json& newMatchData, const Json& lastMatchData) {
    std::optional<XGameConfigs::Match> match = parseEventMainInfo(newMatchData);
    if (!match) return std::nullopt;
    try {
        readDuel(newMatchData, *match);
    } catch (const std::exception& failure) {
        Log::error(std::string("XGlobal, setEventData error:\n") + failure.what());
        return std::nullopt;
    }
    match->newMatchImgUrl = json::getText(newMatchData, "ImgUrl");
    // The earlier duel is optional. Null skips it without a log entry, and one that cannot be read
    // is logged by parseEventMainInfo; either way the last* fields keep their defaults and the new
    // duel is returned.
    if (const auto last = lastMatchData.is_null() ? std::nullopt : parseEventMainInfo(lastMatchData)) {
        match->lastShowSceneName = last->newShowSceneName;
        match->lastRankTag = last->newRankTag;
        match->lastRewardSet = last->newRewardSet;
        match->lastMatchImgUrl = json::getText(lastMatchData, "ImgUrl");
    }
    AsyncImageDownload& pictures = AsyncImageDownload::Instance();
    // The callback is empty because the match carries only the addresses of the pictures; nothing
    // in it changes when one arrives.
    for (const std::string& url : {match->newMatchImgUrl, match->lastMatchImgUrl})
        if (!url.empty()) pictures.run(pictures.downloadImage(url, [](const std::string&, std::shared_ptr<Texture>) {}));
    return match;
}

std::optional<std::string> RankRewards::claimEventBattleReward(const std::string& rankTag) {
    {
        const Settings::Group together;
        // Marked as received even if no entry of that tag is waiting; the save below then stores
        // just the mark.
        LocalDB::updateRewardReceivedState(rankTag, true);
        const auto due = std::ranges::find(eventRewardList, rankTag, &ParseEventReward::rankTag);
        if (due != eventRewardList.end()) {
            // Copied first, because erase invalidates the iterator and moves later entries into
            // its place.
            const ParseEventReward reward = *due;
            eventRewardList.erase(due);
            LocalDB::updateGold(static_cast<float>(reward.rewardGold));
            LocalDB::updateDiamond(static_cast<float>(reward.rewardDiamond));
            // Sent after both sums have changed, so whoever redraws the numbers finds gold and
            // diamonds up to date.
            MsgFacade::sendMsg(MsgType::UpdateNums);
        }
    }
    LocalDB::save();
    // An entry with an empty tag counts as nothing more to show.
    if (eventRewardList.empty() || eventRewardList.back().rankTag.empty()) return std::nullopt;
    return eventRewardList.back().rankTag;
}

RankRewards::RewardSet RankRewards::generateEventBattleRewardSet(const Json& data) {
    RewardSet set;
    try {
        // Bands are read from the best rank down, so a missing key leaves the lower ranks from
        // there on without their rewards.
        readAll(data, {{"Reward1_3", &set.reward1_3},
                       {"Reward4_10", &set.reward4_10},
                       {"Reward11_50", &set.reward11_50},
                       {"Reward51_100", &set.reward51_100},
                       {"Reward101_500", &set.reward101_500},
                       {"Reward501_1000", &set.reward501_1000},
                       {"Reward1001_0", &set.reward1000More}});
    } catch (const std::exception& failure) {
        logFailure("generateParseEventReward", failure);
    }
    return set;
}

Reward RankRewards::generateRewardSet(const Json& data) {
    Reward reward;
    try {
        // Gold is read first: if it is bad, diamond is not read either, and if only diamond is
        // bad, the gold is kept. The exception ends here, so readAll goes on with the next band.
        reward.gold = amountOf(data, "Gold");
        reward.diamond = amountOf(data, "Diamond");
    } catch (const std::exception& failure) {
        logFailure("generateReward", failure);
    }
    return reward;
}
