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
#include "engine/Names.h"

class Describe;

namespace backend {

NAMED_ENUM(CarClass, D, C, B, A, S)

// What data/Backend/Players.json and Runs.json say, by the names used there.
struct RivalsData {
    static void describe(Describe& d);
    struct Player {
        static void describe(Describe& d);
        std::string name, country;
        int avatar = 0, brand = 0;
        int goal = 100; // points
    };
    struct League {
        static void describe(Describe& d);
        int from = 0; // points
        CarClass carClass = CarClass::D;
        float slowest = 0, fastest = 1;
    };
    int headStart = 0; // days that they were at it before the first real player
    int pointsPerWin = 5;
    std::string duels;
    std::vector<League> leagues;
    std::vector<Player> players;
};
struct RivalsRuns {
    static void describe(Describe& d);
    struct Run {
        static void describe(Describe& d);
        std::string name, car;
        CarClass carClass = CarClass::D;
        int match = 0;                         // of the season
        int tuned = 0, strength = 0, time = 0; // steps of each figure; of the car; ms
    };
    std::vector<Run> runs;
};

class Rivals {
public:
    explicit Rivals(
        const std::filesystem::path& folder); // none without the files; DataError, with file and line, for a broken one

    bool has(const std::string& uid) const { return players_.contains(uid); }
    bool isForDuels(const std::string& list) const { return !data_.duels.empty() && list.find(data_.duels) != list.npos; }
    // What they have in a list that began then.
    std::vector<Score> scores(const std::string& list, std::int64_t began, std::int64_t now) const;
    int score(const std::string& uid, const std::string& list, std::int64_t began, std::int64_t now) const;
    Records::Texts profile(const std::string& uid) const;
    // The race that he stands in that list with: its recording, the car and how far it was tuned. Every few hours it is another.
    Records::Texts run(const std::string& uid, const std::string& list, int score, std::int64_t now) const;

    // Now and then one of them races a player's run, and wins: he whose present race is on that track and the least faster.
    struct PlayersRun {
        std::string uid;
        int match = 0, time = 0; // ms
    };
    std::string winnerOver(const PlayersRun& run, const std::string& list, std::int64_t began, std::int64_t now) const; // or ""

private:
    using Player = RivalsData::Player;
    using Run = RivalsRuns::Run;
    const Run* runOf(const std::string& uid, const std::string& list, int score, std::int64_t now) const;
    const Run* duelOf(const std::string& uid, const std::string& list) const; // null: the list ranks by wins

    std::map<std::string, Player> players_;
    std::vector<Run> runs_; // by match, the slowest first
    RivalsData data_;
};

} // namespace backend
