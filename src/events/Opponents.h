#pragma once
// Players whose recorded runs can be raced, out of the backend's records.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/config/XGameConfigs.h"
#include "online/ZubEventTable.h"
#include "online/ZubUserTable.h"

class ParsePlayer;

namespace opponents {

using Player = std::shared_ptr<ParsePlayer>;
using List = std::vector<Player>;

// The season's match of the player's run; null when this season has no such match.
const XGameConfigs::Match* matchOf(const ParsePlayer& player);

bool canBeRaced(const Player& player); // a computer driver, the player's own run, or a recorded one; null: no
Player standBy();                      // for a player who finds nobody: made up, or himself as he drove last

// Whether the record names a run, and that of the match it tells of. What is wrong goes to the log under the search's name.
bool hasRun(const ZubEventTable& record, const std::string& search);

// The n-th record belongs to the n-th player.
List join(const std::vector<ZubUserTable::Ptr>& users, const std::vector<ZubEventTable::Ptr>& records, bool revenge,
          const std::string& search);

// Asks for the players' profiles, then for their records in the event; `found` hears who can be raced, perhaps nobody.
// `goesOn` is asked before each step: after a no, `found` hears nothing.
struct Request {
    std::vector<ZubUserTable::Ptr> users;
    std::string eventKey;
    bool revenge = false;
    std::string search; // its name, for the log
    std::function<bool()> goesOn;
    std::function<void(List)> found;
};
void fetch(Request request);

} // namespace opponents
