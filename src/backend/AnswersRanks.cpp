// Score lists. The computer players stand in each of them.

#include "backend/Answers.h"

#include <algorithm>
#include <limits>
#include <map>

namespace backend {
namespace {

constexpr std::int64_t kMostEntries = 1000; // in one answer
// Of another house. Else the made-up players of a few would fill the first page, and be all the opponents that anybody sees.
constexpr int kRanksOfHouse = 2, kOpponentsOfHouse = 1;

// The player's place; who has no score yet stands last.
std::int64_t placeIn(std::vector<Score>& list, const std::string& uid) {
    auto found = std::ranges::find(list, uid, &Score::uid);
    if (found == list.end()) found = list.insert(list.end(), {uid, 0});
    return found - list.begin();
}

Json entries(const std::vector<Score>& list, std::int64_t from, std::int64_t count) {
    const std::int64_t end = std::min(std::ssize(list), from + std::clamp<std::int64_t>(count, 1, kMostEntries));
    Json all = Json::object();
    for (std::int64_t i = from; i < end; ++i) all[list[i].uid] = list[i].score;
    return all;
}

} // namespace

// In a list for duels time does not count.
std::int64_t Answers::beginOf(const std::string& list) {
    return rivals_.isForDuels(list) ? date() : records_.beginOf(list, caller(), date());
}

// The best first; equal ones by their ids, so that places do not change between two looks.
std::vector<Score> Answers::allIn(const std::string& list) {
    std::vector<Score> all = records_.scores(list, calendar_.over());
    std::ranges::copy(rivals_.scores(list, beginOf(list), date()), std::back_inserter(all));
    std::ranges::sort(all, [](const Score& a, const Score& b) { return a.score != b.score ? a.score > b.score : a.uid < b.uid; });
    return all;
}

void Answers::thinOut(std::vector<Score>& list, int mostOfHouse) {
    const std::string own = records_.houseOf(caller());
    std::map<std::string, int> seen;
    std::vector<Score> kept;
    for (Score& entry : list)
        if (entry.house.empty() || entry.house == own || ++seen[entry.house] <= mostOfHouse) kept.push_back(std::move(entry));
    list = std::move(kept);
}

std::vector<Score> Answers::listOf(const Call& call, int mostOfHouse) {
    std::vector<Score> list = allIn(call.rankKey());
    thinOut(list, mostOfHouse);
    if (call["order"] == "2") std::ranges::reverse(list);
    return list;
}

Reply Answers::setScore(const Call& call) {
    const std::int64_t score = call.number("score", -1);
    const std::uintmax_t free = freeOnDisk();
    if (!isOwner(call) || score < 0 || score > std::numeric_limits<int>::max() || free == 0) return status(0);
    return status(records_.setScore(call.rankKey(), caller(), static_cast<int>(score), untilOf(call), calendar_.over(), free));
}

Reply Answers::leaveRanks(const Call& call) {
    if (!isOwner(call)) return status(0);
    records_.removeScore(call.rankKey(), caller());
    return status(1);
}

Reply Answers::score(const Call& call) {
    const std::vector<Score> list = allIn(call.rankKey());
    const auto found = std::ranges::find(list, call["user_id"], &Score::uid);
    return found == list.end() ? status(0) : data(found->score);
}

Reply Answers::place(const Call& call) {
    if (!records_.exists(call["user_id"])) return status(0);
    std::vector<Score> list = listOf(call, kRanksOfHouse);
    return data(placeIn(list, call["user_id"]) + 1);
}

// `start` entries before the player and `end` after him. With a start below 0 he is not among them, and the stretch keeps its
// length as far as there are others: the best player, too, finds whom to challenge.
Reply Answers::ranksAround(const Call& call) {
    const std::string& uid = call["user_id"];
    if (!records_.exists(uid)) return status(0);
    const bool others = call.number("start") < 0;
    std::vector<Score> list = allIn(call.rankKey());
    thinOut(list, others ? kOpponentsOfHouse : kRanksOfHouse);
    placeIn(list, uid);
    if (call["order"] == "2") std::ranges::reverse(list);
    const std::int64_t place = placeIn(list, uid), last = std::ssize(list) - 1;
    const std::int64_t before = std::clamp<std::int64_t>(call.number("start"), -1, kMostEntries),
                       after = std::clamp<std::int64_t>(call.number("end"), 0, kMostEntries);
    std::int64_t from = place - before;
    if (others && place + after > last) from = last - after;
    Json around = Json::object();
    for (std::int64_t i = std::max<std::int64_t>(from, 0); i <= std::min(place + after, last); ++i)
        if (!others || i != place) around[list[i].uid] = list[i].score;
    return data(std::move(around));
}

Reply Answers::ranks(const Call& call) { return data(entries(listOf(call, kRanksOfHouse), 0, call.number("num", 100))); }

Reply Answers::rankPage(const Call& call) {
    const std::int64_t size = std::clamp<std::int64_t>(call.number("pageSize"), 1, kMostEntries);
    return data(
        entries(listOf(call, kRanksOfHouse), (std::clamp<std::int64_t>(call.number("page"), 1, kMostEntries) - 1) * size, size));
}

// Friends are known by the ids that they have in another network and wrote into their records.
Reply Answers::friendRanks(const Call& call) {
    const std::vector<std::string> ids = idsIn(call["fb_id"]);
    std::vector<Score> list = listOf(call, kRanksOfHouse);
    std::erase_if(list, [&](const Score& entry) {
        giveWay();
        const std::string id = records_.fields(entry.uid, "U" + options_.appId + '_', calendar_.over())["fbUid"];
        return std::ranges::find(ids, id) == ids.end();
    });
    return data(entries(list, 0, kMostEntries));
}

Reply Answers::ranksWithScore(const Call& call) {
    const std::int64_t least = call.number("start_score"), most = call.number("end_score");
    std::vector<Score> list = allIn(call.rankKey());
    std::erase_if(list, [&](const Score& entry) { return entry.score < least || entry.score > most; });
    thinOut(list, kOpponentsOfHouse);
    if (call["order"] == "2") std::ranges::reverse(list);
    return data(entries(list, 0, call.number("num", 100)));
}

} // namespace backend
