/*
 * Builds a game with one known season, spring, for tests to bend. The constructor only lists that
 * season; choose() sets the server's clock and then has XGlobal pick from the list, so it must run
 * before stepAt() or reach(). The tests change the picked season through stepAt() and hand in
 * points through reach().
 */
#pragma once
// A player without a scene, and a small season: Branze at 5 and 10 points, Silver at 20 and 35, GrandChampion at 60.

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Tools.h"
#include "testkit/GameRun.h"

struct SmallSeason {
    using League = XGameConfigs::EventLevelType;
    using Good = Goods::NewGoodsType;
    GameRun game;
    XGameConfigs* configs;

    explicit SmallSeason(const GameOptions& options = {.scene = ""}) : game(options) {
        // Fixed before a date is converted, so season limits don't depend on the machine's zone.
        WallClock::setTimeZone("UTC");
        configs = XGameConfigs::instance ? XGameConfigs::instance.get() : SceneObject::create("Configs")->add<XGameConfigs>();
        LocalDB::init();
        configs->battlePassEventDataConfig = {season("spring", 0, "2026-3-1", "2026-3-31-12")};
    }
    static XGameConfigs::BattlePassEvent season(const std::string& tag, int version, const std::string& start,
                                                const std::string& finish) {
        XGameConfigs::BattlePassEvent made;
        made.eventInfo = {
            .enable = true, .version = version, .eventTag = tag, .startTime = start, .finishTime = finish, .imgUrl = ""};
        made.eventMatches.resize(2);
        // Scores count from the season's start, not the league's: Silver's first step is 20, ten
        // after Branze's last.
        made.eventLevels = {
            {League::Branze, {step(5), step(10)}}, {League::Silver, {step(20), step(35)}}, {League::GrandChampion, {step(60)}}};
        return made;
    }
    static XGameConfigs::EventLowLevel step(int score) {
        XGameConfigs::EventLowLevel made;
        made.score = score;
        // The gold equals the score, so claiming the 5 point step pays 5.
        made.baseReward = {.newGoodsType = Good::Gold, .goods_Value_Int = score};
        return made;
    }
    // Both indexes start at 0: stepAt(1, 0) is Silver at 20.
    XGameConfigs::EventLowLevel& stepAt(std::size_t league, std::size_t number) const {
        return configs->battlePassEvent->eventLevels.at(league).lowLevels.at(number);
    }
    // As at a moment of the server's clock.
    void choose(const std::string& date, const std::string& pass = "{}") const {
        LocalDB::serverTime = Tools::convertDateTimeToSecond(date);
        XGlobal::parseEventData(R"({"BattlePass": )" + pass + "}");
    }
    std::string chosen() const { return configs->battlePassEvent ? configs->battlePassEvent->eventInfo.eventTag : ""; }
    static void reach(int score) { LocalDB::updateEventScore(XGlobal::seasonTag(), score); }
};
