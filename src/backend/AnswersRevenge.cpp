// Who has beaten whose run. The record "R..." beside a player's record "E..." of an event names those who beat his.

#include "backend/Answers.h"

#include <algorithm>

#include "engine/Text.h"

namespace backend {
namespace {

constexpr std::size_t kMostOwed = 20;
constexpr int kMostOwedByRivals = 3;
constexpr std::int64_t kLifeOfRevenge = 40 * 86400; // s
constexpr std::int64_t kLongestVisit = 15 * 60;     // s from choosing an opponent to the finish

std::string revengeKey(const std::string& key) { return 'R' + key.substr(1); }

bool beats(const Records::Texts& run, const Records::Texts& other) {
    return numberIn(run, "curEvtMchIdx") == numberIn(other, "curEvtMchIdx") && numberIn(run, "time") < numberIn(other, "time");
}

} // namespace

// Who fetches another's run is about to race it.
void Answers::noteRaced(const Request& request) {
    constexpr std::size_t mostHouses = 10000, mostRuns = 8;
    if (!request.path.starts_with("/files/") || !isFileName(request.path.substr(7))) return;
    std::lock_guard lock(racedMutex_);
    if (raced_.size() >= mostHouses) raced_.clear();
    auto& runs = raced_[request.address];
    const std::string run = request.path.substr(7);
    std::erase(runs, run);
    if (runs.size() >= mostRuns) runs.erase(runs.begin());
    runs.push_back(run);
}

// A new run that beats the one that was raced: its driver may take his revenge, and the winner has had his.
void Answers::settleRevenge(const Call& call, const Records::Texts& mine) {
    const std::string& key = call["rk"];
    if (!key.starts_with('E') || numberIn(mine, "time") <= 0) return;
    // The runs of computer players come with the game: nobody fetches them.
    for (const std::string& uid : revengeList(caller(), key))
        for (const std::int64_t time : {date(), date() - kLongestVisit})
            if (rivals_.has(uid) && beats(mine, rivals_.run(uid, key, rivals_.score(uid, key, beginOf(key), time), time)))
                changeRevenge(caller(), key, uid, false);

    std::unique_lock lock(racedMutex_);
    const std::vector<std::string> raced = raced_[call.http->address];
    lock.unlock();
    for (auto run = raced.rbegin(); run != raced.rend(); ++run) {
        const std::string loser = records_.ownerOf(*run);
        if (loser.empty() || loser == caller()) continue;
        Records::Texts theirs = records_.fields(loser, key, calendar_.over());
        const std::string& link = theirs["trackFile" + std::to_string(numberIn(theirs, "curEvtMchIdx"))];
        if (!beats(mine, theirs) || !link.starts_with("/files/" + *run)) continue;
        changeRevenge(loser, key, caller(), true);
        changeRevenge(caller(), key, loser, false);
        lock.lock();
        std::erase(raced_[call.http->address], *run);
        return;
    }
}

// Computer players race the caller's run as others do. What came of it is settled when he asks.
void Answers::letRivalsRace(const std::string& list) {
    const Records::Texts mine = records_.fields(caller(), list, calendar_.over());
    const auto isRival = [&](const std::string& uid) { return rivals_.has(uid); };
    if (numberIn(mine, "time") <= 0 || std::ranges::count_if(revengeList(caller(), list), isRival) >= kMostOwedByRivals) return;
    const std::string winner =
        rivals_.winnerOver({caller(), numberIn(mine, "curEvtMchIdx"), numberIn(mine, "time")}, list, beginOf(list), date());
    if (!winner.empty()) changeRevenge(caller(), list, winner, true);
}

std::vector<std::string> Answers::revengeList(const std::string& of, const std::string& key) {
    std::vector<std::string> uids = idsIn(records_.fields(of, revengeKey(key), calendar_.over())["revengeList"]);
    uids.resize(std::min(uids.size(), kMostOwed));
    return uids;
}

void Answers::changeRevenge(const std::string& of, const std::string& key, const std::string& uid, bool owed) {
    const std::vector<std::string> before = revengeList(of, key);
    std::vector<std::string> uids = before;
    std::erase(uids, uid);
    if (owed) {
        // Of another house only the latest one.
        if (const std::string house = records_.houseOf(uid); !house.empty() && house != records_.houseOf(of))
            std::erase_if(uids, [&](const std::string& other) { return records_.houseOf(other) == house; });
        uids.insert(uids.begin(), uid);
        uids.resize(std::min(uids.size(), kMostOwed));
    }
    if (uids == before) return;
    records_.setFields(of, revengeKey(key), {{"dataTag", revengeKey(key)}, {"revengeList", text::join(uids, ",")}},
                       date() + kLifeOfRevenge, freeOnDisk());
}

} // namespace backend
