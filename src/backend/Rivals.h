#pragma once
// The computer players of the server. They stand in every score list and win races from day to day, as players do. What they have
// done by now follows from the time alone: nothing is stored, and every look at the same second shows the same.
//
// data/Backend/Players.json: for each a name, country, the numbers of avatar and brand, and the points that he reaches in a
// season.
//   "leagues": from so many points on they race in cars up to that class, and so fast: 0 is the slowest of all recorded races on
//   a track, 1 the fastest. The car alone tells little, for a good driver in a small car beats a beginner in a big one.
//   "duels": lists whose name has this word and ends in the number of a match rank by the strength of the car, not by wins
// data/Backend/Runs.json: the races that they can be met in, made by build/tests/runmaker.

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "backend/Records.h"

namespace backend {

class Rivals {
public:
    explicit Rivals(const std::filesystem::path& folder); // none without the files; throws std::runtime_error for a broken one

    bool has(const std::string& uid) const { return players_.contains(uid); }
    // What they have in a list that began then.
    std::vector<Score> scores(const std::string& list, std::int64_t began, std::int64_t now) const;
    int score(const std::string& uid, const std::string& list, std::int64_t began, std::int64_t now) const;
    Records::Texts profile(const std::string& uid) const;
    // The race that he stands in that list with: its recording, the car and how far it was tuned. Every few hours it is another.
    Records::Texts run(const std::string& uid, const std::string& list, int score, std::int64_t now) const;

private:
    struct Player {
        std::string name, country;
        int avatar = 0, brand = 0;
        int goal = 0; // points
    };
    struct Run {
        std::string name, car;
        std::size_t carClass = 0;              // D is 0
        int match = 0;                         // of the season
        int tuned = 0, strength = 0, time = 0; // steps of each figure; of the car; ms
    };
    struct League {
        int from = 0; // points
        std::size_t carClass = 0;
        double slowest = 0, fastest = 1;
    };
    const Run* runOf(const std::string& uid, const std::string& list, int score, std::int64_t now) const;
    const Run* duelOf(const std::string& uid, const std::string& list) const; // null: the list ranks by wins

    std::map<std::string, Player> players_;
    std::vector<Run> runs_; // by match, the slowest first
    std::vector<League> leagues_;
    std::string duels_;
    int headStart_ = 0; // days that they were at it before the first real player
    int pointsPerWin_ = 5;
};

} // namespace backend
