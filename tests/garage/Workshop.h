/*
 * Brings the game to a standing garage and gives the player a known start: car 0 unlocked and
 * chosen, 10,000 gold and 500 diamonds, set as differences from whatever the store held. Tests
 * derive from the fixture and go on through its helpers. The wait comes first, because own() works
 * with the car view of the loaded garage.
 */
#pragma once
// The garage with a player who owns its first car and has money.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "core/services/VornSdk.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "testkit/GameRun.h"
#include "ui/BaseUI.h"
#include "ui/UIManager.h"

struct Workshop : testing::Test {
    Workshop() {
        game.runUntil([&] { return game.isShown("Garage/Car"); }, 25, "the garage");
        game.run(1);
        own(0);
        LocalDB::updateGold(10000 - LocalDB::gold, false);
        LocalDB::updateDiamond(500 - LocalDB::diamond, false);
    }
    static XGameConfigs::Car& car(int idx) { return *catalogue::carAt(idx); }
    static void own(int idx) {
        LocalDB::updateCarUnlocked(idx, car(idx).name, true, false);
        CarView::Instance()->updateCurCar(idx, true, false, false);
    }
    static bool owns(int idx) { return LocalDB::isCarUnlocked(idx, car(idx).name); }
    static void playVideos() { VornSdk::use(R"({"rewardVideos": true})"); }
    // Gives the window 0.3 to open and then looks it up by its name. It must exist, since the
    // result is dereferenced.
    template <typename Name> BaseUI& open(Name window, const MsgBody& data = {}) {
        UIManager::Instance()->ShowUI(window, data);
        game.run(0.3f);
        return *UIManager::Instance()->GetUI(std::string(nameOf(window)));
    }
    std::string text(const std::string& path) {
        const SceneObject* object = game.find(path);
        return object && object->get<Text>() ? object->get<Text>()->text : "none";
    }
    static std::string topWindow() { return UIManager::Instance()->GetTopUIName(); }
    GameRun game;
};
