#pragma once
// The first places of a score list, with names, countries and cars, and the place of the player.

#include <functional>
#include <string>
#include <vector>

struct LeaderboardRow {
    int rank = 0; // from 1
    std::string name, country, car;
    int score = 0;
};

// The player himself comes first, then the others from the best one on. `done` hears it once; an empty list when the backend does
// not answer. `list`: ZubEventTable::dataKey of an event.
void requestLeaderboard(const std::string& list, int others, std::function<void(std::vector<LeaderboardRow>)> done);
