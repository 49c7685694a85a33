/*
 * Puts a small season into the configuration and takes an event race straight to its finish,
 * without driving it. The constructor brings the game to the garage and installs the season;
 * logIn() is a separate step, and until it is called there is no server. cross() sets the globals
 * that describe the race, loads its scene and ends it at once, and finish() also waits for the
 * result. window() can be used from then until toGarage(), which waits for the race's UI to go.
 */
#pragma once
// An event race as the event screens start it, without them: a small season, a server, an opponent, and the finish.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "engine/World.h"
#include "events/duels/EventRatingDlg.h"
#include "online/ParsePlayer.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/FaultyBackend.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "testkit/Paths.h"
#include "vehicle/XCarController.h"

struct EventRace {
    using League = XGameConfigs::EventLevelType;
    GameRun game;
    std::unique_ptr<FaultyBackend> server; // from the login on

    explicit EventRace(GameOptions options = {.scene = "Garage"}) : game(std::move(options)) {
        game.runUntil([] { return XGlobal::aiGenerated; }, 5, "the configuration");
        LocalDB::hasInnerGameForceGuide = false;
        ownFirstCar();
        XGameConfigs& config = *XGameConfigs::instance;
        // Built here and then copied into the configuration, so later changes have to be made
        // there.
        XGameConfigs::BattlePassEvent season;
        season.eventInfo = {
            .enable = true, .version = 0, .eventTag = "spring", .startTime = "2020-1-1", .finishTime = "2099-1-1", .imgUrl = ""};
        for (int i = 0; i < 2; ++i) season.eventMatches.push_back(config.matchLevels.front().matches.front());
        // The steps are 5 and 10 in the first league, 20 in the second and 60 in the third.
        season.eventLevels = {
            {League::Branze, {step(5), step(10)}}, {League::Silver, {step(20)}}, {League::GrandChampion, {step(60)}}};
        config.battlePassEventDataConfig = {season};
        XGlobal::parseEventData(R"({"BattlePass": {}})");
        game.run(0.2f); // the garage is entered, which forgets the last race
    }
    // The address is static, so it is cleared here, before the members and with them the server
    // are destroyed.
    ~EventRace() { Servers::common.clear(); }

    static XGameConfigs::EventLowLevel step(int score) {
        XGameConfigs::EventLowLevel made;
        made.score = score;
        return made;
    }
    bool wait(const std::function<bool()>& condition, float limit = 20) {
        // The limit is in seconds of 0.02 per step: the usual 20 make about 1000 steps.
        return game.await(condition, 0.02f, static_cast<int>(limit / 0.02f));
    }
    void logIn() {
        server = std::make_unique<FaultyBackend>(Backend::Options{.records = newStore(),
                                                                  .data = dataFolder() + "/Backend",
                                                                  .tokenWord = Servers::tokenWord(),
                                                                  .appId = VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID)});
        // The login goes to this address, so it is set first.
        Servers::common = server->url();
        XGlobal::loginZubCloud();
        EXPECT_TRUE(wait([] { return XGlobal::myselfPlayer != nullptr; }));
    }
    // Made on the spot and unknown to the server, so a race against him needs no login. The time
    // is in milliseconds, unlike the player's totalRunTime.
    static std::shared_ptr<ParsePlayer> rival(int milliseconds) {
        auto player = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("rival1"), 1, false, false);
        player->userTable->name = "Rita Rival";
        player->eventTable = ZubEventTable::createEventTableByUid("rival1", "E9172_spring");
        player->eventTable->carName = XGlobal::getCarNameByIdx(1);
        player->eventTable->time = milliseconds;
        return player;
    }
    // The line, after a minute; against `opponent` or, with none, the computer.
    void finish(int place, std::shared_ptr<ParsePlayer> opponent = nullptr,
                XGlobal::EventType kind = XGlobal::EventType::BattlePassEvent) {
        cross(place, std::move(opponent), kind);
        // window() reads through GameUI::instance, so it may be asked only after cross() has
        // loaded the race.
        game.runUntil([] { return window().result != nullptr; }, 2, "the result");
    }
    void cross(int place, std::shared_ptr<ParsePlayer> opponent, XGlobal::EventType kind) {
        XGlobal::eventRacing = true;
        XGlobal::eventType = kind;
        XGlobal::curEventMatchIdx = 1;
        // Without an opponent the computer's player stands in, so opponentPlayer is set either
        // way.
        XGlobal::opponentPlayer = opponent ? opponent : XGlobal::dummyAIParsePlayer_New;
        XGlobal::curCfgMatch = &XGameConfigs::instance->battlePassEvent->eventMatches[1];
        LocalDB::controlMode = LocalDB::ControlMode::AutoDrive;
        World::load(XGlobal::curCfgMatch->scene);
        // The player's car and GameUI belong to the loaded scene, so it gets two frames before
        // they are used.
        game.frame();
        game.frame();
        XCarController& player = *RaceScene::player();
        // Place and time have to be set before gameOver(), which ends the race with them.
        player.rankIdx = place;
        player.totalRunTime = 60;
        XGlobal::readied = true;
        GameUI::instance->gameOver();
    }
    void toGarage() {
        // The scene's name alone would not do: the race's UI must be gone too.
        game.runUntil([] { return !GameUI::instance && World::sceneName() == "Garage"; }, 25, "the garage");
    }
    static EventRatingDlg& window() { return *static_cast<EventRatingDlg*>(GameUI::instance->eventRatingDlg.get()); }
};
