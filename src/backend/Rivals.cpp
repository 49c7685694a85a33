/*
 * Works out what the computer players have scored and which recorded race each can be met in, by
 * hashing words such as uid, list and day instead of storing results. The constructor loads and
 * sorts the data, and the other methods only read it. score() gives the points of a moment, and
 * runOf() turns them into a league, a track and a recording; winnerOver() puts both together. On a
 * duel list duelOf() comes first in both and fixes one run for the whole list.
 */
#include "backend/Rivals.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>
#include <tuple>

#include "engine/Describe.h"
#include "engine/io/Hash.h"

namespace backend {
namespace {

constexpr std::int64_t kDay = 86400;
constexpr int kLongestSeason = 120;          // days after which nobody goes on
constexpr double kPace = 0.25;               // of what is left to the goal, on a usual day
constexpr std::int64_t kNextRace = 3 * 3600; // after which he is met in another one
constexpr double kChallenge = 0.5;           // that a player's run is raced, when it is new and then in each such time

// 0 to 1, the same for the same words on every computer.
double chance(const std::string& words) {
    // FNV-1a takes in the bytes. The shifts and multiplications after it are needed because words
    // that differ only in their last digit, as those for two days do, would otherwise give numbers
    // close together.
    std::uint32_t hash = 2166136261u;
    for (unsigned char c : words) hash = (hash ^ c) * 16777619u;
    hash ^= hash >> 15, hash *= 0x2c1b3c6du, hash ^= hash >> 12, hash *= 0x297a2d39u, hash ^= hash >> 15;
    // Dividing by 2^32 keeps the result below 1, so chance times a size, cut to a whole number, is
    // a valid index.
    return hash / 4294967296.0;
}

// As it stands when there is no such file.
template <typename Record> Record read(const std::filesystem::path& file) {
    Record record;
    if (std::ifstream in{file}) {
        const std::string text(std::istreambuf_iterator<char>(in), {});
        readRecord(record, DataNode::parseJson(text, file.string()));
    }
    return record;
}

} // namespace

void RivalsData::describe(Describe& d) {
    using T = RivalsData;
    d.field("headStart", &T::headStart)
        .field("pointsPerWin", &T::pointsPerWin)
        .field("duels", &T::duels)
        .field("leagues", &T::leagues)
        .field("players", &T::players);
}
void RivalsData::Player::describe(Describe& d) {
    d.field("name", &Player::name)
        .field("country", &Player::country)
        .field("avatar", &Player::avatar)
        .field("brand", &Player::brand)
        .field("goal", &Player::goal);
}
// The strings are the keys in the JSON file, so renaming one breaks the data. "class" is a
// reserved word in C++, hence carClass.
void RivalsData::League::describe(Describe& d) {
    d.field("from", &League::from)
        .field("class", &League::carClass)
        .field("slowest", &League::slowest)
        .field("fastest", &League::fastest);
}
void RivalsRuns::describe(Describe& d) { d.field("runs", &RivalsRuns::runs); }
void RivalsRuns::Run::describe(Describe& d) {
    d.field("name", &Run::name)
        .field("match", &Run::match)
        .field("car", &Run::car)
        .field("class", &Run::carClass)
        .field("tuned", &Run::tuned)
        .field("strength", &Run::strength)
        .field("time", &Run::time);
}

Rivals::Rivals(const std::filesystem::path& folder)
    : runs_(read<RivalsRuns>(folder / "Runs.json").runs), data_(read<RivalsData>(folder / "Players.json")) {
    // score() divides by this, so it must not be 0.
    data_.pointsPerWin = std::max(data_.pointsPerWin, 1);
    // The uid comes from the name alone and so stays the same after a restart. Renaming a player
    // gives him a new uid and other races; of two with the same name only the later stays.
    for (const Player& player : data_.players) players_["c" + hash::md5(player.name).substr(0, 11)] = player;
    // equal_range needs the order by match, and runOf() reads a run's place within its match as
    // its speed. The name settles equal times, so that the order does not depend on the file.
    std::ranges::sort(runs_, {}, [](const Run& run) { return std::tuple(run.match, -run.time, run.name); });
}

int Rivals::score(const std::string& uid, const std::string& list, std::int64_t began, std::int64_t now) const {
    if (const Run* duel = duelOf(uid, list)) return duel->strength;
    // A clock that stands before the beginning counts as no time spent.
    const std::int64_t spent = std::max<std::int64_t>(now - began, 0) + data_.headStart * kDay;
    const int days = static_cast<int>(std::min<std::int64_t>(spent / kDay, kLongestSeason));
    // Counted in wins, rounded down: a goal of 103 at 5 points a win is 20 wins, or 100 points.
    int left = players_.at(uid).goal / data_.pointsPerWin, wins = 0;
    for (int day = 0; day <= days && left > 0; ++day) {
        const double mood = chance(uid + list + std::to_string(day));
        // On about one day in five he wins nothing. Otherwise rounding up gives at least one win,
        // so the goal is reached in time. With 20 left and a mood of 0.5 it is 20 * 0.25 * 1.0 = 5
        // wins, and 15 stay for later.
        int today = mood < 0.2 ? 0 : static_cast<int>(std::ceil(left * kPace * (0.5 + mood)));
        // The evening is when people play.
        if (day == days) today = static_cast<int>(today * std::pow(static_cast<double>(spent % kDay) / kDay, 2));
        // The unfinished day gives only its share: at noon, 0.5 squared makes 1 of 5 wins.
        wins += today, left -= today;
    }
    return wins * data_.pointsPerWin;
}

std::vector<Score> Rivals::scores(const std::string& list, std::int64_t began, std::int64_t now) const {
    std::vector<Score> all;
    for (const auto& [uid, player] : players_) all.push_back({uid, score(uid, list, began, now)});
    return all;
}

Records::Texts Rivals::profile(const std::string& uid) const {
    // Throws std::out_of_range for a uid that has() does not know.
    const Player& player = players_.at(uid);
    return {{"name", player.name},
            {"country", player.country},
            {"defAvatar", std::to_string(player.avatar)},
            {"brand", std::to_string(player.brand)},
            {"subscribed", "1"},
            {"battlePassVip", "1"}};
}

const Rivals::Run* Rivals::duelOf(const std::string& uid, const std::string& list) const {
    if (!isForDuels(list)) return nullptr;
    int match = -1;
    // Reads the digits at the end, 12 from "x12". If all are digits, npos + 1 wraps to 0 and the
    // whole name is read; without any, match stays -1.
    std::from_chars(list.data() + list.find_last_not_of("0123456789") + 1, list.data() + list.size(), match);
    const auto runs = std::ranges::equal_range(runs_, match, {}, &Run::match);
    return runs.empty() ? nullptr : &runs[static_cast<std::size_t>(chance(uid + list) * static_cast<double>(runs.size()))];
}

const Rivals::Run* Rivals::runOf(const std::string& uid, const std::string& list, int score, std::int64_t now) const {
    if (const Run* duel = duelOf(uid, list)) return duel;
    // Searched from the back, so the last league within his score counts: the leagues must be
    // listed by rising points.
    const auto league =
        std::ranges::find_if(data_.leagues.rbegin(), data_.leagues.rend(), [&](auto& entry) { return entry.from <= score; });
    if (runs_.empty() || league == data_.leagues.rend()) return nullptr;
    // The number of the three-hour period is among the words, so his race holds until the next
    // period begins, for all players at once.
    const std::string race = uid + list + std::to_string(now / kNextRace);
    // The added word makes the track a draw of its own, apart from the pace below. The last run
    // has the highest match, thanks to the sorting.
    const int match = static_cast<int>(chance(race + " match") * (runs_.back().match + 1));
    const auto runs = std::ranges::equal_range(runs_, match, {}, &Run::match);
    const double pace = std::lerp(league->slowest, league->fastest, chance(race));
    // Pace becomes a place in the order from slowest to fastest: 0.5 among 11 runs is index 5.
    const auto wanted = static_cast<std::ptrdiff_t>(std::lround(pace * static_cast<double>(runs.size() - 1)));
    const Run* nearest = nullptr;
    for (const Run& run : runs) {
        auto away = [&](const Run& other) { return std::abs(&other - &runs.front() - wanted); };
        // The run at the wanted place may have too big a car, so the nearest permitted one is
        // taken, the slower of two equally near. Null when none is permitted.
        if (run.carClass <= league->carClass && (!nearest || away(run) < away(*nearest))) nearest = &run;
    }
    return nearest;
}

Records::Texts Rivals::run(const std::string& uid, const std::string& list, int score, std::int64_t now) const {
    const Run* found = runOf(uid, list, score, now);
    if (!found) return {};
    Records::Texts run = {{"dataTag", list},
                          {"carName", found->car},
                          {"time", std::to_string(found->time)},
                          {"curEvtMchIdx", std::to_string(found->match)},
                          {"trackFile" + std::to_string(found->match), found->name},
                          {"score", std::to_string(score)},
                          {"likeNum", "0"}};
    for (const char* level : {"accLv", "handleLv", "topSpdLv", "nosSpdLv"}) run[level] = std::to_string(found->tuned);
    // Without list or time among the words, he keeps one colour, 0 to 7, for each car.
    run["colorIdx"] = std::to_string(static_cast<int>(chance(uid + found->car) * 8));
    return run;
}

std::string Rivals::winnerOver(const PlayersRun& run, const std::string& list, std::int64_t began, std::int64_t now) const {
    // The time is among the words, so a new time is a new draw. The space keeps its digits apart
    // from those of the period.
    const std::string occasion = run.uid + list + std::to_string(run.time) + ' ' + std::to_string(now / kNextRace);
    if (isForDuels(list) || chance(occasion) >= kChallenge) return "";
    std::string winner;
    int slowest = 0;
    for (const auto& [uid, player] : players_) {
        const Run* his = runOf(uid, list, score(uid, list, began, now), now);
        // Of those who beat the run, the slowest wins: against 60000 ms, 59500 is chosen before
        // 58000. At equal times the first uid stays.
        if (his && his->match == run.match && his->time < run.time && his->time > slowest) winner = uid, slowest = his->time;
    }
    return winner;
}

} // namespace backend
