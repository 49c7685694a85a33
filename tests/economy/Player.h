#pragma once
// A player's store with the game's configuration and rules, without a scene. Its days pass by hand.

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"

struct Player {
    GameRun game{{.scene = ""}};

    Player() {
        WallClock::setTimeZone("UTC");
        WallClock::set(1772618400); // Wednesday, 4 March 2026, 10:00
        SceneObject::create("Configs")->add<XGameConfigs>();
        start();
    }
    // As a newly started game enters the garage.
    void start() {
        Settings::close();
        LocalDB::hasInit = false;
        LocalDB::missionProgressDic.clear();
        enterGarage();
    }
    void enterGarage() {
        LocalDB::init();
        XGlobal::InitTaskData();
    }
    void passDays(int days) {
        WallClock::advance(days * 86400);
        start();
    }
};
