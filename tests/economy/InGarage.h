#pragma once
// The game as a player finds it in the garage, with nothing open yet.

#include "testkit/GameRun.h"
#include "ui/UIManager.h"

inline void enterGarage(GameRun& game) {
    game.runUntil([&] { return game.isShown("Garage/Car"); }, 40, "the garage");
    game.run(1); // what opens by itself
    UIManager::Instance()->ClearUIStack(UIType::Tip);
    UIManager::Instance()->ClearUIStack(UIType::Popup);
    game.run(0.1f);
}
