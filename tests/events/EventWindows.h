/*
 * Builds the state that tests of the event windows start from and gives them short ways to drive
 * the game. The constructor waits for the garage and the services' data, then puts a season and a
 * ladder around the current server time, so both are running whenever the tests are started. The
 * game holds a plain pointer to the season inside the fixture, so a test may change it in place,
 * and the destructor takes the pointer back. The helpers that open, tap and press let half a
 * second of game time pass, so that a check after them sees the settled window.
 */
#pragma once
// The garage with a season and a ladder of three levels that run, and the player on the way into the events.

#include <fstream>

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "engine/io/Json.h"
#include "engine/ui/Ui.h"
#include "testkit/Garage.h"
#include "testkit/Paths.h"
#include "ui/UIManager.h"

struct EventWindows : testing::Test {
    using Faults = GameRun::Faults;
    GameRun game;
    XGameConfigs::BattlePassEvent season;

    EventWindows() {
        waitForGarage(game);
        game.runUntil([] { return XGlobal::aiGenerated; }, 5, "the services' data");
        // Taken after the wait, when the game has its time. Start and finish lie 864000 seconds,
        // ten days, to either side.
        const std::int64_t now = LocalDB::serverTime;
        season.eventInfo = {.enable = true,
                            .version = 3,
                            .eventTag = "spring",
                            .startTime = date(now - 864000),
                            .finishTime = date(now + 864000),
                            .imgUrl = ""};
        season.eventLevels = {{XGameConfigs::EventLevelType::Branze, std::vector<XGameConfigs::EventLowLevel>(5)}};
        // The points grow before they are stored, so the five steps get 5, 10, 15, 20 and 25.
        for (int points = 0; auto& step : season.eventLevels[0].lowLevels) step.score = points += 5;
        XGameConfigs::instance->battlePassEvent = &season;

        Json ladder = {{"Title", "Up and up"},
                       {"Tag", "up"},
                       {"Enable", true},
                       {"ReplayDiamond", 20},
                       {"StartTime", date(now - 864000)},
                       {"FinishTime", date(now + 864000)}};
        // Level i has i rivals and pays 100 * (i + 1): none and 100 gold, one and 200, two and
        // 300.
        for (int i = 0; i < 3; ++i) // the first race is won by whoever drives it
            ladder["ActivityLevels"].push_back(
                {{"Scene", "Route66"},
                 {"RoadNameSuffix", "s"},
                 {"Lap", 1},
                 {"AntiClockwise", 0},
                 {"Performance", 200},
                 {"Rain", 0},
                 {"MatchType", 0},
                 {"AICount", i},
                 {"Reward", {{"GoodType", 1}, {"ChestType", 0}, {"Int", 100 * (i + 1)}, {"Str", ""}}}});
        announce({{"ActivityMatchData", ladder}});
    }
    ~EventWindows() override { XGameConfigs::instance->battlePassEvent = nullptr; }

    static ActivityMatchData& ladder() { return *XGlobal::activityMatchData; }
    // From now on the services say this.
    static void announce(const Json& extraData) {
        // The file is read anew at each call and only extraData is replaced, so earlier
        // announcements leave nothing behind.
        Json services = Json::parse(std::ifstream(dataFolder() + "/Data/Services.json"));
        services["extraData"] = extraData;
        VornSdk::use(json::write(services));
        // Handing the answer to the services is not enough for data already read; the ladder is
        // parsed here at once, so ladder() is valid right after this call.
        XGlobal::ParseActivityMatch(json::write(extraData));
    }
    static std::string date(std::int64_t time) {
        const WallClock::Date at =
            Tools::ConvertTimeStampToDateTime(time + WallClock::zoneOffset1970()); // the inverse of convertDateTimeToSecond
        // The parts are not padded with zeros: 5 March 2026 at midnight is 2026-3-5-0-0-0.
        return fmt::format("{}-{}-{}-{}-{}-{}", at.year, at.month, at.day, at.hour, at.minute, at.second);
    }
    template <typename Name> void open(Name window) {
        UIManager::Instance()->ShowUI(window);
        game.run(0.5f);
    }
    void tap(const std::string& path) {
        game.tap(path);
        game.run(0.5f);
    }
    void press(Key key) {
        game.press(key);
        game.run(0.5f);
    }
    std::string top() const { return UIManager::Instance()->GetTopUIName(); }
    std::string textOf(const std::string& path) const { return game.find(path)->get<Text>()->text; }
};
