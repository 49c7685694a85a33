#pragma once

#include <memory>
#include <utility>

#include "online/ZubEventTable.h"
#include "online/ZubUserTable.h"

// A player of the online events with the records that the backend keeps.
class ParsePlayer {
public:
    ParsePlayer(std::shared_ptr<ZubUserTable> table, int idx, bool me, bool revenge)
        : index(idx), isMe(me), isRevenge(revenge), userTable(std::move(table)) {}
    int index = 0; // in the list that the player was made for
    bool isMe = false, isRevenge = false;
    std::shared_ptr<ZubUserTable> userTable;   // each may be missing
    std::shared_ptr<ZubEventTable> eventTable; // of the current event
};
