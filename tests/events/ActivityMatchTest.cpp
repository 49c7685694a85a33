// The ladder of matches that the services announce.

#include <gtest/gtest.h>

#include "Season.h"
#include "engine/io/Json.h"
#include "race/RaceResult.h"

namespace {

// Builds announcements as JSON and feeds them to the parser as text. An announcement may replace
// or drop the ladder, so now() has to be called afresh after each one and must not be used when
// none was accepted.
struct Ladder : testing::Test, SmallSeason {
    static Json level(const std::string& scene) {
        return {{"Scene", scene},
                {"RoadNameSuffix", "s"},
                {"Lap", 2},
                {"AntiClockwise", 1},
                {"Performance", "412.7"},
                {"Rain", 0},
                {"MatchType", 0},
                {"AICount", 5},
                {"Reward", {{"GoodType", 1}, {"ChestType", 0}, {"Int", 500}, {"Str", ""}}}};
    }
    // Nine levels for two cars.
    static Json ladder(const std::string& tag) {
        // Golf is named twice on purpose: a car counts once, so two cars are needed. Numbers and
        // flags written as strings have to be understood too.
        Json made = {{"Title", "Up"},         {"Tag", tag},       {"StartTime", "2026-3-1"},       {"FinishTime", "2026-4-1"},
                     {"ReplayDiamond", "20"}, {"Enable", "True"}, {"NeedCars", "Golf,Camaro,Golf"}};
        for (int i = 0; i < 9; ++i) made["ActivityLevels"].push_back(level(i < 8 ? "Rio_1" : "London"));
        return made;
    }
    static void announce(const Json& ladder) { XGlobal::ParseActivityMatch(json::write({{"ActivityMatchData", ladder}})); }
    static ActivityMatchData& now() { return *XGlobal::activityMatchData; }
};

TEST_F(Ladder, IsClimbedWinByWin) {
    announce(ladder("may"));
    ASSERT_TRUE(XGlobal::activityMatchData);
    EXPECT_TRUE(now().enable);
    EXPECT_EQ(now().replayDiamond, 20);
    EXPECT_EQ(now().needCars.size(), 2u);
    // Both limits are shut out: at the start of 2026-3-1 and of 2026-4-1 the ladder is closed, and
    // on 2026-3-2 it is open.
    for (auto [date, open] : {std::pair{"2026-3-1", false}, {"2026-3-2", true}, {"2026-4-1", false}}) {
        LocalDB::serverTime = Tools::convertDateTimeToSecond(date);
        EXPECT_EQ(now().CheckActivityTimeIsLegal(), open) << date;
    }
    // Without wins the current match is the first level. Its scene Rio_1 is shown as Rio, and the
    // performance "412.7" is cut to 412.
    const XGameConfigs::Match* match = now().GetCurMatch();
    EXPECT_EQ(match->newShowSceneName, "Rio");
    EXPECT_EQ(match->needPerformance, 412);
    EXPECT_EQ(match->newRankTag, "may");
    ASSERT_EQ(match->racers.size(), 5u);
    EXPECT_EQ(match->racers[4].carName, "Golf");

    // Six races with four wins are two losses, one short of the limit. Nine levels for two cars
    // give 9 / 2 = 4 levels to each, so the fifth level, index 4, is the first with the Camaro.
    now().AddTotalCount(6);
    now().AddWinCount(4);
    EXPECT_FALSE(now().CheckNeedBuyReplay());
    EXPECT_EQ(now().GetCurMatch()->racers[0].carName, "Camaro");
    // 7 - 4 = 3 losses, and now a replay has to be bought.
    now().AddTotalCount(1);
    EXPECT_TRUE(now().CheckNeedBuyReplay());
    now().FailedDotting();
    EXPECT_FALSE(now().CheckActivityMatchFailedDotiingState());
    now().ResetFailedCount();
    EXPECT_EQ(now().GetFailedCount(), 0);
    EXPECT_TRUE(now().CheckActivityMatchFailedDotiingState());

    // 4 + 5 = 9 wins complete the ladder. The current match then stays at the last level instead
    // of running past the end.
    now().AddWinCount(5);
    EXPECT_TRUE(now().CheckActivityIsComplete());
    EXPECT_EQ(now().GetCurMatch()->scene, "London");
    EXPECT_EQ(now().GetActivityAICar(8), XGlobal::getCarIdxByName("Camaro", -1)) << "the last car takes what is over";

    // A new tag starts a new ladder: the wins saved under the old tag do not carry over, and free
    // play is open again.
    announce(ladder("june"));
    EXPECT_EQ(now().GetWinCount(), 0);
    EXPECT_TRUE(now().CheckFreePlayState());
    // Nine levels shared among ten cars give 9 / 10 = 0 in whole numbers, which must not end up as
    // a divisor.
    now().needCars.assign(10, 3); // more cars than levels
    EXPECT_EQ(now().GetActivityAICar(8), 3);
    now().needCars.clear();
    EXPECT_GE(now().GetCurMatch()->racers[0].carIndex, 0);
}

TEST_F(Ladder, ARaceUsesUpTheCarThatAVideoLent) {
    LocalDB::hasInnerGameForceGuide = false;
    announce(ladder("may"));
    XGlobal::gameType = XGlobal::GameType::Activity;
    XGlobal::curCfgMatch = now().GetCurMatch();
    LocalDB::updateCarCanFreePlayState("Camaro", true);
    XGlobal::lendCar(XGlobal::getCarIdxByName("Camaro", -1));
    RaceResult(RaceDeeds{}).book();
    EXPECT_FALSE(LocalDB::getCarCanFreePlayState("Camaro"));
}

TEST_F(Ladder, OpensWithTheSeasonsFifthStepForGood) {
    announce(ladder("may"));
    EXPECT_FALSE(now().IsActivityLevelUnLock());
    choose("2026-3-10");
    reach(59);
    EXPECT_FALSE(now().IsActivityLevelUnLock());
    reach(60);
    EXPECT_TRUE(now().IsActivityLevelUnLock());
    // The unlocking is remembered: once reached, it holds even without the season that granted it.
    configs->battlePassEvent = nullptr;
    EXPECT_TRUE(now().IsActivityLevelUnLock());
}

TEST_F(Ladder, TakesOverOnlyWhatItUnderstands) {
    Json odd = ladder("may");
    // Levels 0 and 1 are skipped, 2 and 3 are kept, and the text in level 4's Lap stops the
    // reading, so that 5 to 8 are not reached. Two levels remain.
    Json& levels = odd["ActivityLevels"];
    levels[0]["MatchType"] = 3; // by the clock, without times
    levels[1].erase("Reward");
    levels[2]["MatchType"] = 3;
    levels[2]["Time"] = {{"Num1", 60}, {"Num2", "70"}, {"Num3", 80}};
    levels[4]["Lap"] = "3"; // ends the reading
    announce(odd);
    ASSERT_EQ(now().activityLevels.size(), 2u);
    // The times are stored in the order Num3, Num2, Num1, and a time written as a string is
    // accepted.
    EXPECT_EQ(now().activityLevels[0].timeStar, (std::vector<float>{80, 70, 60}));
    EXPECT_TRUE(game.logged("XGlobal, ParseActivityMatch error:::"));

    odd["ActivityLevels"] = Json::array();
    announce(odd);
    EXPECT_EQ(now().GetCurMatch(), nullptr);
    EXPECT_TRUE(now().CheckActivityIsComplete());

    // A race keeps its ladder.
    XGlobal::loadingGameScene = true;
    XGlobal::gameType = XGlobal::GameType::Activity;
    // An announcement without a ladder would drop the present one, as the loop below shows, but
    // not while its race is loading.
    XGlobal::ParseActivityMatch("{}");
    EXPECT_TRUE(XGlobal::activityMatchData);
    XGlobal::loadingGameScene = false;
    for (const char* text : {"{}", "", "[]", "{\"ActivityMatchData\": {\"Title\": \"x\"}}"}) {
        // A fresh ladder is announced for each text, so that it is this text which removes it. The
        // last one does carry ladder data, but too little of it.
        announce(ladder("may"));
        XGlobal::ParseActivityMatch(text);
        EXPECT_FALSE(XGlobal::activityMatchData) << text;
    }
}

} // namespace
