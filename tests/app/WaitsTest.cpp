// What the player waits for comes when the game says so: while he is in another window, in every zone, in the nights in which the
// clocks change.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "economy/ShopOffers.h"
#include "engine/WallClock.h"
#include "engine/ui/Ui.h"
#include "events/ActivityMatchData.h"
#include "garage/Repairs.h"
#include "garage/career/UIMatchDetail.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

struct Waits : testing::Test {
    GameRun game;

    Waits() {
        waitForGarage(game);
        game.runUntil([] { return XGlobal::aiGenerated; }, 5, "the services' data");
    }
    static void live(const char* zone, double moment) {
        WallClock::setTimeZone(zone);
        WallClock::set(moment);
        LocalDB::updateServerTime(static_cast<std::int64_t>(moment));
    }
    // The chest was emptied, a clip seen, a car brought to repair.
    void beginAll() {
        VornSdk::use(R"({"rewardVideos": true, "rewardVideoPause": 600})");
        LocalDB::updateNextResetVideoMainChestTimeStamp(0);
        XGlobal::initVideoMainChestState();
        for (int step = 0; step < 5; ++step) XGlobal::claimVideoMainChest(step);
        VornSdk::ShowRewardAd(100);
        LocalDB::startFreeCoinTime();
        LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 100);
        repairs::start(0);
    }
    std::string textOf(const std::string& path) const { return game.find(path)->get<Text>()->text; }
};

TEST_F(Waits, RunOnWhileTheWindowIsAwayWhateverTheClockShows) {
    live("UTC", 1772618410); // well within a minute
    beginAll();
    UIManager::Instance()->ShowUI(UIScreen::EventSelect);
    game.run(1);
    const std::string season = textOf("EventSelect/Body/BattlepassEvent/Time_text");
    for (const int days : {1, -2, 1}) { // somebody plays with the clock
        WallClock::set(WallClock::now() + days * 86400);
        game.run(2);
        EXPECT_FALSE(VornSdk::HasRewardAd()) << days;
        EXPECT_NEAR(XGlobal::leftResetVideoMainChestTime, 28800, 30) << days;
        EXPECT_EQ(textOf("EventSelect/Body/BattlepassEvent/Time_text"), season) << days;
    }

    WallClock::advance(9 * 3600); // that pass without a frame
    game.run(2);
    EXPECT_TRUE(VornSdk::HasRewardAd());
    EXPECT_EQ(XGlobal::CurVideoMainChestIdx, 0);
    EXPECT_NE(textOf("EventSelect/Body/BattlepassEvent/Time_text"), season);
}

TEST_F(Waits, TakeAsLongInTheNightsInWhichTheClocksChange) {
    for (const double evening : {1793498400.0, 1774737000.0 - 5400}) { // 31 October in New York, 28 March in Berlin, 22:00
        live(evening > 1.78e9 ? "America/New_York" : "Europe/Berlin", evening);
        beginAll();
        EXPECT_EQ(XGlobal::leftResetVideoMainChestTime, 28800);
        const int repair = static_cast<int>(repairs::remaining(0));
        EXPECT_EQ(repair, 300);
        WallClock::advance(5 * 3600);
        XGlobal::initVideoMainChestState();
        EXPECT_EQ(XGlobal::leftResetVideoMainChestTime, 3 * 3600);
        LocalDB::startFreeCoinTime();
        EXPECT_EQ(ShopOffers::freeGoldWait(), 120);
    }
}

// At the end of July their dates, which know no summer time, change an hour after the clock.
TEST_F(Waits, EveryHourHasItsLadder) {
    for (const double hour : {-1.5, -0.5, 0.5, 1.5}) {
        live("America/New_York", 1785556800 + hour * 3600); // 1 August 2026, 0:00
        bool known = false;
        XGlobal::requestExtraData(0, 0, [&] { known = true; });
        game.runUntil([&] { return known; }, 5, "the services' data");
        ASSERT_TRUE(XGlobal::activityMatchData);
        EXPECT_TRUE(XGlobal::activityMatchData->CheckActivityTimeIsLegal()) << hour;
    }
}

TEST_F(Waits, TheCalendarsCarComesAtThePlayersMidnight) {
    live("Asia/Tokyo", 1772625600);    // 21:00
    LocalDB::updateLoginReward(false); // today's was claimed
    UIManager::Instance()->ShowUI(UIScreen::LevelDetail);
    auto shown = [&]() -> std::string {
        game.run(1);
        for (const auto& item : game.find("LevelDetail")->get<UIMatchDetail>()->carItemList)
            if (item->countDownObj && item->countDownObj->isActive()) return item->countDownObj->get<Text>("Time")->text;
        return "";
    };
    EXPECT_EQ(shown(), "5d 3h 0m ");
    WallClock::advance(4 * 3600 - 30);
    EXPECT_EQ(shown(), "4d 23h 0m ");
    UIManager::Instance()->ShowUI(UIScreen::LevelDetail); // also in a window that is opened now
    EXPECT_EQ(shown(), "4d 23h 0m ");
}

} // namespace
