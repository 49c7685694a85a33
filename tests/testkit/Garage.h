#pragma once
// The way from the title to a race, for tests that are about neither.

#include <cstdlib>

#include "app/LoadingScreen.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "garage/career/UIMatchDetail.h"
#include "garage/career/UISelectLevel.h"
#include "garage/showroom/CarView.h"
#include "testkit/GameRun.h"

// The player's first purchase, for tests that are not about it.
inline void ownFirstCar() {
    if (LocalDB::getTotalUnlockedCarCount() > 0) return;
    LocalDB::updateBuyCarGuideState(false);
    LocalDB::updateCarUnlocked(0, "", true, false);
    LocalDB::updateCurCarIdx(0);
    MsgFacade::sendMsg(MsgType::RefreshCarDetail);
}

inline void waitForGarage(GameRun& game) {
    game.runUntil([&] { return game.isShown("Garage/Car") && !UILoading::instance; }, 25, "the garage");
    ownFirstCar();
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 25, "the garage");
    game.frame();
}

// Without the career's windows, and with the present car however weak or worn it is.
inline void startRace(int chapter, int race) {
    ownFirstCar();
    XGlobal::curBigLv = chapter;
    XGlobal::curSubLv = race;
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), -100);
    UIMatchDetail::judgeCurrentCar();
    MsgFacade::sendMsg(MsgType::RaceNow);
    if (!XGlobal::loadingGameScene) CarView::Instance()->StartRacing(); // advice was given
}

// The race after the one played last.
inline void startNextRace(GameRun&) {
    int chapter = LocalDB::lastPlayBigLv;
    std::string race = LocalDB::lastPlaySubLv;
    UISelectLevel::autoCheckNextLevel(chapter, race, LocalDB::isBigLevelForceUnlocked(chapter));
    startRace(chapter, std::atoi(race.c_str() + 1));
}
