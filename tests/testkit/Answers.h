#pragma once
// What tests with a real server share.

#include "core/Action.h"
#include "engine/io/Json.h"
#include "testkit/GameRun.h"

std::string tokenWord(); // of the game's services: the server must know it

// The answer to one request of the game's; "" and a failed test when none comes.
std::string answerTo(GameRun& game, const std::function<void(TextAction)>& send);

// Another player's game has told the server of him; returns his uid. `list` names his event and its leaderboard.
struct PlayerElsewhere {
    Json profile, record;
    std::string list;
    int score = 0;
};
std::string addPlayer(GameRun& game, const std::string& name, PlayerElsewhere player);
