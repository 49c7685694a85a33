#pragma once
// The season's leaderboard as the backend knows it, a page at a time.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"

class ParsePlayer;

namespace seasonRanking {

constexpr int pageSize = 20;
using Rows = std::vector<std::shared_ptr<ParsePlayer>>; // the best one first

// `goesOn` is asked when an answer comes; after a no nothing more is heard. `found` hears the players with names and scores, also
// when there are none; `done` when their likes are known too, or will not come.
struct Listener {
    std::function<bool()> goesOn;
    std::function<void(const Rows&)> found;
    Action done;
};
void requestPage(int page, Listener listener);                               // from 1
void requestFriends(const std::vector<std::string>& ids, Listener listener); // of the social network

} // namespace seasonRanking
