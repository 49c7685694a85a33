#pragma once
// The way from the title to a race, for tests that are about neither.

#include "core/MsgFacade.h"
#include "garage/CarView.h"
#include "testkit/GameRun.h"
#include "app/LoadingScreen.h"

inline void waitForGarage(GameRun& game) {
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 25, "the garage");
    game.frame();
}

// The next race of the career, without the map.
inline void startNextRace(GameRun&) {
    CarView::chooseNextMatch();
    MsgFacade::sendMsg(MsgType::RaceNow);
}
