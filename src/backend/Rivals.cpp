#include "backend/Rivals.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <stdexcept>

#include "engine/Hash.h"
#include "engine/Json.h"

namespace backend {
namespace {

constexpr std::int64_t kDay = 86400;
constexpr int kLongestSeason = 120; // days after which nobody goes on
constexpr int kTuning = 10;         // steps that a car can be tuned

// 0 to 1, the same for the same words on every computer.
double chance(const std::string& words) {
    std::uint32_t hash = 2166136261u;
    for (unsigned char c : words) hash = (hash ^ c) * 16777619u;
    hash ^= hash >> 15, hash *= 0x2c1b3c6du, hash ^= hash >> 12, hash *= 0x297a2d39u, hash ^= hash >> 15;
    return hash / 4294967296.0;
}

} // namespace

Rivals::Rivals(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) return;
    Json data = Json::parse(in, nullptr, false);
    if (!data.is_object()) throw std::runtime_error("'" + file.string() + "' is broken");
    headStart_ = json::getInt(data, "headStart");
    pointsPerWin_ = json::getInt(data, "pointsPerWin", 5);
    pointsPerCar_ = std::max(json::getInt(data, "pointsPerCar", 150), 1);
    for (const Json& entry : json::member(data, "players")) {
        Player player{json::getText(entry, "name"), json::getText(entry, "country"),     json::getInt(entry, "avatar"),
                      json::getInt(entry, "brand"), json::getDouble(entry, "wins", 1.0), {}};
        for (const Json& car : json::member(entry, "cars")) player.cars.push_back(json::textOf(car));
        players_["c" + hash::md5(player.name).substr(0, 11)] = std::move(player);
    }
}

int Rivals::scoreOf(const Player& player, const std::string& uid, const std::string& list, std::int64_t began,
                    std::int64_t now) const {
    const std::int64_t spent = std::max<std::int64_t>(now - began, 0) + headStart_ * kDay;
    const int days = static_cast<int>(std::min<std::int64_t>(spent / kDay, kLongestSeason));
    int wins = 0;
    for (int day = 0; day <= days; ++day) {
        const double mood = chance(uid + list + std::to_string(day));
        int today = mood < 0.2 ? 0 : static_cast<int>(std::lround(player.wins * (0.75 + 1.25 * (mood - 0.2))));
        // The evening is when people play.
        if (day == days) today = static_cast<int>(today * std::pow(static_cast<double>(spent % kDay) / kDay, 2));
        wins += today;
    }
    return wins * pointsPerWin_;
}

std::vector<Score> Rivals::scores(const std::string& list, std::int64_t began, std::int64_t now) const {
    std::vector<Score> all;
    for (const auto& [uid, player] : players_) all.push_back({uid, scoreOf(player, uid, list, began, now)});
    return all;
}

int Rivals::score(const std::string& uid, const std::string& list, std::int64_t began, std::int64_t now) const {
    return scoreOf(players_.at(uid), uid, list, began, now);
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

Records::Texts Rivals::run(const std::string& uid, const std::string& list, int score) const {
    const Player& player = players_.at(uid);
    if (player.cars.empty()) return {};
    const int last = static_cast<int>(player.cars.size()) - 1, car = std::min(score / pointsPerCar_, last);
    const int tuned = std::min((score - car * pointsPerCar_) * kTuning / pointsPerCar_, kTuning);
    Records::Texts run = {{"dataTag", list}, {"carName", player.cars[car]}, {"score", std::to_string(score)}, {"likeNum", "0"}};
    for (const char* level : {"accLv", "handleLv", "topSpdLv", "nosSpdLv"})
        run[level] = std::to_string(std::clamp(tuned + static_cast<int>(chance(uid + level) * 3) - 1, 0, kTuning));
    run["colorIdx"] = std::to_string(static_cast<int>(chance(uid + player.cars[car]) * 8));
    return run;
}

} // namespace backend
