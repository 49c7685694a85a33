#include "backend/Rivals.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>
#include <stdexcept>
#include <tuple>

#include "engine/Hash.h"
#include "engine/Json.h"

namespace backend {
namespace {

constexpr std::int64_t kDay = 86400;
constexpr int kLongestSeason = 120;          // days after which nobody goes on
constexpr double kPace = 0.25;               // of what is left to the goal, on a usual day
constexpr std::int64_t kNextRace = 3 * 3600; // after which he is met in another one
constexpr std::string_view kClasses = "DCBAS";

// 0 to 1, the same for the same words on every computer.
double chance(const std::string& words) {
    std::uint32_t hash = 2166136261u;
    for (unsigned char c : words) hash = (hash ^ c) * 16777619u;
    hash ^= hash >> 15, hash *= 0x2c1b3c6du, hash ^= hash >> 12, hash *= 0x297a2d39u, hash ^= hash >> 15;
    return hash / 4294967296.0;
}

Json read(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) return Json::object();
    Json data = Json::parse(in, nullptr, false);
    if (!data.is_object()) throw std::runtime_error("'" + file.string() + "' is broken");
    return data;
}

std::size_t classOf(const Json& entry) {
    const std::size_t at = kClasses.find(json::getText(entry, "class", "D"));
    return at == kClasses.npos ? 0 : at;
}

} // namespace

Rivals::Rivals(const std::filesystem::path& folder) {
    const Json data = read(folder / "Players.json"), runs = read(folder / "Runs.json");
    headStart_ = json::getInt(data, "headStart");
    pointsPerWin_ = std::max(json::getInt(data, "pointsPerWin", 5), 1);
    duels_ = json::getText(data, "duels");
    for (const Json& entry : json::member(data, "leagues"))
        leagues_.push_back({json::getInt(entry, "from"), classOf(entry), json::getDouble(entry, "slowest"),
                            json::getDouble(entry, "fastest", 1)});
    for (const Json& entry : json::member(data, "players")) {
        Player player{json::getText(entry, "name"), json::getText(entry, "country"), json::getInt(entry, "avatar"),
                      json::getInt(entry, "brand"), json::getInt(entry, "goal", 100)};
        players_["c" + hash::md5(player.name).substr(0, 11)] = std::move(player);
    }
    for (const Json& entry : json::member(runs, "runs"))
        runs_.push_back({json::getText(entry, "name"), json::getText(entry, "car"), classOf(entry), json::getInt(entry, "match"),
                         json::getInt(entry, "tuned"), json::getInt(entry, "strength"), json::getInt(entry, "time")});
    std::ranges::sort(runs_, {}, [](const Run& run) { return std::tuple(run.match, -run.time, run.name); });
}

int Rivals::score(const std::string& uid, const std::string& list, std::int64_t began, std::int64_t now) const {
    if (const Run* duel = duelOf(uid, list)) return duel->strength;
    const std::int64_t spent = std::max<std::int64_t>(now - began, 0) + headStart_ * kDay;
    const int days = static_cast<int>(std::min<std::int64_t>(spent / kDay, kLongestSeason));
    int left = players_.at(uid).goal / pointsPerWin_, wins = 0;
    for (int day = 0; day <= days && left > 0; ++day) {
        const double mood = chance(uid + list + std::to_string(day));
        int today = mood < 0.2 ? 0 : static_cast<int>(std::ceil(left * kPace * (0.5 + mood)));
        // The evening is when people play.
        if (day == days) today = static_cast<int>(today * std::pow(static_cast<double>(spent % kDay) / kDay, 2));
        wins += today, left -= today;
    }
    return wins * pointsPerWin_;
}

std::vector<Score> Rivals::scores(const std::string& list, std::int64_t began, std::int64_t now) const {
    std::vector<Score> all;
    for (const auto& [uid, player] : players_) all.push_back({uid, score(uid, list, began, now)});
    return all;
}

Records::Texts Rivals::profile(const std::string& uid) const {
    const Player& player = players_.at(uid);
    return {{"name", player.name},
            {"country", player.country},
            {"defAvatar", std::to_string(player.avatar)},
            {"brand", std::to_string(player.brand)},
            {"subscribed", "1"},
            {"battlePassVip", "1"}};
}

const Rivals::Run* Rivals::duelOf(const std::string& uid, const std::string& list) const {
    if (duels_.empty() || list.find(duels_) == list.npos) return nullptr;
    int match = -1;
    std::from_chars(list.data() + list.find_last_not_of("0123456789") + 1, list.data() + list.size(), match);
    const auto runs = std::ranges::equal_range(runs_, match, {}, &Run::match);
    return runs.empty() ? nullptr : &runs[static_cast<std::size_t>(chance(uid + list) * static_cast<double>(runs.size()))];
}

const Rivals::Run* Rivals::runOf(const std::string& uid, const std::string& list, int score, std::int64_t now) const {
    if (const Run* duel = duelOf(uid, list)) return duel;
    const auto league =
        std::ranges::find_if(leagues_.rbegin(), leagues_.rend(), [&](auto& entry) { return entry.from <= score; });
    if (runs_.empty() || league == leagues_.rend()) return nullptr;
    const std::string race = uid + list + std::to_string(now / kNextRace);
    const int match = static_cast<int>(chance(race + " match") * (runs_.back().match + 1));
    const auto runs = std::ranges::equal_range(runs_, match, {}, &Run::match);
    const double pace = league->slowest + chance(race) * (league->fastest - league->slowest);
    const auto wanted = static_cast<std::ptrdiff_t>(std::lround(pace * static_cast<double>(runs.size() - 1)));
    const Run* nearest = nullptr;
    for (const Run& run : runs) {
        auto away = [&](const Run& other) { return std::abs(&other - &runs.front() - wanted); };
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
    run["colorIdx"] = std::to_string(static_cast<int>(chance(uid + found->car) * 8));
    return run;
}

} // namespace backend
