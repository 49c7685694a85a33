#pragma once
// The computer players of the server. They stand in every score list and win races from day to day, as players do. What they have
// done by now follows from the time alone: nothing is stored, and every look at the same second shows the same.
//
// data/Backend/Players.json: for each a name, country, the numbers of avatar and brand, the wins on a usual day, and the cars
// that he drives one after the other.

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "backend/Records.h"

namespace backend {

class Rivals {
public:
    explicit Rivals(const std::filesystem::path& file); // none without the file; throws std::runtime_error for a broken one

    bool has(const std::string& uid) const { return players_.contains(uid); }
    // What they have in a list that began then.
    std::vector<Score> scores(const std::string& list, std::int64_t began, std::int64_t now) const;
    int score(const std::string& uid, const std::string& list, std::int64_t began, std::int64_t now) const;
    Records::Texts profile(const std::string& uid) const;
    Records::Texts run(const std::string& uid, const std::string& list, int score) const; // car and how far it is tuned

private:
    struct Player {
        std::string name, country;
        int avatar = 0, brand = 0;
        double wins = 1; // on a usual day
        std::vector<std::string> cars;
    };
    int scoreOf(const Player& player, const std::string& uid, const std::string& list, std::int64_t began,
                std::int64_t now) const;

    std::map<std::string, Player> players_;
    int headStart_ = 0; // days that they were at it before the first real player
    int pointsPerWin_ = 5;
    int pointsPerCar_ = 150; // after which they buy the next one
};

} // namespace backend
