#pragma once
// One race of the career as the garage starts it, without menus.

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/GameRun.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"

class CareerRace {
public:
    using MatchType = XGameConfigs::MatchType;
    XGameConfigs::Match match; // outlives the game, whose books close with it
    GameRun game;
    XGlobal::AiType strength = XGlobal::AiType::Normal;

    // The first race of that type in the career.
    explicit CareerRace(MatchType type = MatchType::Classic, GameOptions options = {.scene = "Garage"}) : game(options) {
        game.runUntil([] { return XGlobal::aiGenerated; }, 5, "the career's opponents");
        LocalDB::hasInnerGameForceGuide = false;
        LocalDB::controlMode = LocalDB::ControlMode::AutoDrive;
        for (const auto& listed : XGameConfigs::instance->matchLevels.front().matches)
            if (listed.type == type) {
                match = listed;
                match.obstacleAiCars = listed.obstacleAiCars;
                break;
            }
        XGlobal::curlv = 1;
    }

    RaceScene& scene() { return *RaceScene::instance; }
    XCarController& player() { return *scene().playerCarEngine; }

    // The loaded scene; the cars stand on the grid.
    void load() {
        XGlobal::curCfgMatch = &match;
        XGlobal::curMatchAiType = strength;
        World::load(match.scene);
        game.frame();
        game.frame();
    }
    void start() { // to "GO"
        load();
        game.run(0.5f);
        scene().StartRacing();
        game.run(6.3f);
    }
    // Seconds of race until the player's end; 0 when it did not come.
    float finish(float limit) {
        const float begun = Clock::levelTime(); // a wreck is shown slowly, and counts as long as it lasts for the cars
        for (float time = 0; time < limit; time += 0.02f) {
            if (GameUI::levelComplete) return Clock::levelTime() - begun;
            player().car->handsOffTime = 0; // as if somebody drove
            game.frame();
        }
        return 0;
    }
};
