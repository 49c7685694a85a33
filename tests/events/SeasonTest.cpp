// Seasons: which one runs, what a score is worth, which cars may race, and the rewards.

#include <gtest/gtest.h>

#include "Season.h"
#include "engine/io/Json.h"
#include "online/ParsePlayer.h"

namespace {

// The test framework builds this anew for each test, so each one starts with spring alone in the
// list and has to call choose() itself.
struct Season : testing::Test, SmallSeason {};

// Three seasons are listed in order, and summer and sprint overlap from June 20 to June 30. The
// choice is made again at each reading, from the server's time alone, so the dates could come in
// another order.
TEST_F(Season, RunsByTheServersClock) {
    configs->battlePassEventDataConfig.push_back(season("summer", 1, "2026-6-1", "2026-6-30"));
    configs->battlePassEventDataConfig.push_back(season("sprint", 2, "2026-6-20", "2026-7-10"));
    // A text without the BattlePass key leaves the season unchosen, even though the list is
    // filled. An empty object under that key, as choose() sends, is enough to choose one.
    XGlobal::parseEventData("{}");
    EXPECT_EQ(chosen(), "") << "the services have not spoken of seasons";
    struct {
        const char *date, *tag;
        bool open;
    } cases[] = {
        {"2026-2-1", "spring", false},                                        // the first one is still to come
        {"2026-3-31-12", "spring", true},                                     // its last second
        {"2026-3-31-12-0-1", "spring", false},                                // between two, the one that ended
        {"2026-6-10", "summer", true},         {"2026-6-25", "sprint", true}, // two run: the later one in the list
        {"2026-8-1", "sprint", false},
    };
    // A season is chosen even while none is open, so the tag and the open flag are checked apart.
    // On August 1 sprint is still the chosen one, but racing in it is over.
    for (const auto& [date, tag, open] : cases) {
        choose(date);
        EXPECT_EQ(chosen(), tag) << date;
        EXPECT_EQ(XGlobal::eventBattlePassTimeIsLegal(), open) << date;
    }
    // The last case left sprint chosen. Its matches were made blank by season(), so the tag and
    // the finish time found here were filled in from the season when it was chosen.
    EXPECT_EQ(configs->battlePassEvent->eventMatches.back().newRankTag, "sprint");
    EXPECT_EQ(configs->battlePassEvent->eventMatches.back().finishTime, "2026-7-10");
    ASSERT_TRUE(XGlobal::dummyAIParsePlayer_New);
    EXPECT_EQ(XGlobal::dummyAIParsePlayer_New->event().dataTag, "E9172_sprint");
}

// The services can override the configured season by keys that end in its tag. Each reading is
// checked on April 10, after the configured end of March 31.
TEST_F(Season, FollowsWhatTheServicesSay) {
    // The new finish of April 30 is what opens the season on this day. The key for another tag
    // changes nothing, and version 1 is newer than the configured 0.
    choose("2026-4-10", R"({"FinishTime_spring": "2026-4-30", "StartTime_other": "x", "Version": 1})");
    EXPECT_TRUE(XGlobal::eventBattlePassTimeIsLegal());
    EXPECT_TRUE(XGlobal::hasNewVersionEvent);
    // An equal version is not a new one, so the flag has to fall back to false and not stay set
    // from the reading before.
    choose("2026-4-10", R"({"Enable_spring": false, "Version": 0})");
    EXPECT_FALSE(XGlobal::eventBattlePassTimeIsLegal());
    EXPECT_FALSE(XGlobal::hasNewVersionEvent);
    // Nonsense ends the reading, not the game.
    choose("2026-4-10", R"({"StartTime_spring": "soon", "FinishTime_spring": "2026-5-1", "Enable_spring": "yes", "Version": 9})");
    // The unreadable start becomes empty and the finish is still taken. The text in place of a
    // yes-or-no value then stops the reading, so version 9 is not noticed.
    EXPECT_EQ(configs->battlePassEvent->eventInfo.startTime, "");
    EXPECT_EQ(configs->battlePassEvent->eventInfo.finishTime, "2026-5-1");
    EXPECT_FALSE(XGlobal::hasNewVersionEvent);
    EXPECT_TRUE(game.logged("setBattlePass error"));
    // Empty text, broken JSON and a number in place of the object must leave the chosen season as
    // it was.
    for (const char* text : {"", "[", "{\"BattlePass\": 3}"}) XGlobal::parseEventData(text);
    EXPECT_EQ(chosen(), "spring");
    // With no season in the list the questions about levels and rewards must still be answered,
    // with zero or false.
    configs->battlePassEventDataConfig.clear();
    choose("2026-4-10");
    EXPECT_EQ(XGlobal::getEventTotalLevel(1000, true), 0);
    EXPECT_EQ(XGlobal::getNextEventLevelNeedScore(1000, true), 0);
    EXPECT_FALSE(XGlobal::checkHasCanReceiveBattlePassReward());
}

TEST_F(Season, PointsRaiseThePlayerThroughLeagues) {
    choose("2026-3-10");
    // The columns ending in On also count steps beyond the last one. The field inLeague is an
    // index from 0 within the league, so it is 0 both before and at the first step. Width is the
    // distance between two steps: at 19 points one is needed of the 10 between 10 and 20.
    struct {
        int score;
        League league;
        int total, totalOn, inLeague, need, needOn, width, widthOn;
    } cases[] = {
        {0, League::Branze, 0, 0, 0, 5, 5, 5, 5},
        {5, League::Branze, 1, 1, 0, 5, 5, 5, 5},
        {19, League::Branze, 2, 2, 1, 1, 1, 10, 10},
        {20, League::Silver, 3, 3, 0, 15, 15, 15, 15},
        {59, League::Silver, 4, 4, 1, 1, 1, 25, 25},
        {60, League::GrandChampion, 5, 5, 0, 0, 25, 0, 25},
        {60 + 49, League::GrandChampion, 5, 6, 0, 0, 1, 0, 25}, // 25 more points count as a step
    };
    // Beyond 60 the last distance, 60 - 35 = 25, repeats. At 109 points 49 / 25 gives one whole
    // extra step, so the level is 6, and the next one at 110 is 1 point away.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.score);
        EXPECT_EQ(XGlobal::getEventLevelType(c.score), c.league);
        EXPECT_EQ(XGlobal::getEventTotalLevel(c.score, false), c.total);
        EXPECT_EQ(XGlobal::getEventTotalLevel(c.score, true), c.totalOn);
        EXPECT_EQ(XGlobal::getEventLevel(c.score), c.inLeague);
        EXPECT_EQ(XGlobal::getNextEventLevelNeedScore(c.score, false), c.need);
        EXPECT_EQ(XGlobal::getNextEventLevelNeedScore(c.score, true), c.needOn);
        EXPECT_EQ(XGlobal::getNextEventLevelNeedAllScore(c.score, false), c.width);
        EXPECT_EQ(XGlobal::getNextEventLevelNeedAllScore(c.score, true), c.widthOn);
        // Four of the five steps are reached from 35 to 59 points, and just then the next is the
        // champion's.
        EXPECT_EQ(XGlobal::checkNextLevelIsGrandChampion(c.score), c.total == 4);
    }
    // Total levels count from 1 across the leagues, so the fourth is Silver's 35. A sixth has no
    // configured step and gives 0.
    EXPECT_EQ(XGlobal::getEventLevelBaseScore(4), 35);
    EXPECT_EQ(XGlobal::getEventLevelBaseScore(6), 0);
    // Level 3 is the first of Silver, after two of Branze. Level 0, before the first step, belongs
    // to the lowest league.
    EXPECT_EQ(XGlobal::getEventLevelTypeByTotalLevel(3), League::Silver);
    EXPECT_EQ(XGlobal::getEventLevelTypeByTotalLevel(0), League::Branze);

    configs->battlePassEvent->eventLevels.back().lowLevels.clear(); // nothing tells how far the steps beyond lie apart
    EXPECT_EQ(XGlobal::getNextEventLevelNeedScore(100, true), 0);
    // Four steps are left in the two lower leagues, and 100 points can't add to them without a
    // distance to divide by.
    EXPECT_EQ(XGlobal::getEventTotalLevel(100, true), 4);
}

// A car needs both: a league that admits its class and a licence that covers it. The checks raise
// one at a time to show which of the two holds a car back.
TEST_F(Season, CarsNeedTheLeagueAndTheLicence) {
    choose("2026-3-10");
    // Gives the index of the first car in the class, since the check takes an index and not a car.
    auto carOf = [&](XGameConfigs::CarRange range) {
        const auto found = std::ranges::find(configs->cars, range, &XGameConfigs::Car::carRangeId);
        return static_cast<int>(found - configs->cars.begin());
    };
    const int carD = carOf(XGameConfigs::CarRange::D), carC = carOf(XGameConfigs::CarRange::C),
              carB = carOf(XGameConfigs::CarRange::B);
    XGlobal::curDrivingLicense = DrivingLicense::C;
    EXPECT_FALSE(XGlobal::checkPlayerCanUseThisCarInEvent(carD)) << "not logged in";
    // Before this there is no player to ask for a score, and the check refuses even the lowest
    // class.
    XGlobal::myselfPlayer = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("me"), 0, true, false);
    auto allowed = [&] {
        std::string classes;
        if (XGlobal::checkPlayerCanUseThisCarInEvent(carD)) classes += "D";
        if (XGlobal::checkPlayerCanUseThisCarInEvent(carC)) classes += "C";
        if (XGlobal::checkPlayerCanUseThisCarInEvent(carB)) classes += "B";
        return classes;
    };
    EXPECT_EQ(allowed(), "D");
    // Silver begins at 20 and admits class C, which the C licence already covers.
    reach(20);
    EXPECT_EQ(allowed(), "DC");
    // The champion's league would admit class B, but the licence still stops at C.
    reach(60);
    EXPECT_EQ(allowed(), "DC") << "the licence";
    XGlobal::curDrivingLicense = DrivingLicense::S;
    EXPECT_EQ(allowed(), "DCB");
    EXPECT_FALSE(XGlobal::checkPlayerCanUseThisCarInEvent(-1));
    // The player is global and would outlive this test, so it is taken away for the tests that
    // follow.
    XGlobal::myselfPlayer = nullptr;
}

TEST_F(Season, RewardsAreClaimedOnce) {
    choose("2026-3-10");
    // These are references into the chosen season, so later changes made through stepAt() show in
    // them too.
    const auto &first = stepAt(0, 0), &second = stepAt(0, 1);
    EXPECT_FALSE(XGlobal::hasCanReceiveBattlePassReward);
    EXPECT_FALSE(XGlobal::claimBattlePassReward(League::Branze, first, false)) << "not reached";
    reach(5);
    // The flag is stored, not worked out when read. Reaching points here is followed by an
    // explicit update, while the claim below brings the flag up to date by itself.
    XGlobal::updateHasCanReceiveBattlePassRewardState();
    EXPECT_TRUE(XGlobal::hasCanReceiveBattlePassReward);
    const int gold = LocalDB::gold;
    // The step has only a base reward, so a claim on the advanced track fails and must not use up
    // the base one.
    EXPECT_FALSE(XGlobal::claimBattlePassReward(League::Branze, first, true)) << "there is nothing";
    EXPECT_TRUE(XGlobal::claimBattlePassReward(League::Branze, first, false));
    EXPECT_FALSE(XGlobal::claimBattlePassReward(League::Branze, first, false));
    EXPECT_FALSE(XGlobal::claimBattlePassReward(League::Branze, second, false));
    // Of the claims above just one paid: the 5 gold of the first step. The second step needs 10
    // points and the player has 5.
    EXPECT_EQ(LocalDB::gold, gold + 5);
    EXPECT_FALSE(XGlobal::hasCanReceiveBattlePassReward);

    // Who owns the good gets the other one; without another one, the good again.
    const std::string car = configs->cars.at(1).name;
    stepAt(0, 1).advancedReward = {.newGoodsType = Good::Car, .goods_Value_Str = car};
    stepAt(0, 1).advancedReward_got = {.newGoodsType = Good::Gold, .goods_Value_Int = 700};
    EXPECT_EQ(XGlobal::battlePassGood(second, true).newGoodsType, Good::Car);
    LocalDB::updateCarUnlocked(1, car, true, false);
    EXPECT_EQ(XGlobal::battlePassGood(second, true).newGoodsType, Good::Gold);
    // An empty replacement must not turn the reward into nothing.
    stepAt(0, 1).advancedReward_got = {};
    EXPECT_EQ(XGlobal::battlePassGood(second, true).newGoodsType, Good::Car);

    // A chest's content is remembered.
    EXPECT_FALSE(XGlobal::getBattlePassRewardAchieve(League::Branze, 10, false));
    // Assigning the whole reward also clears the gold that step() had put there, so the chest is
    // all that is left to claim.
    stepAt(0, 1).baseReward = {.chestType = XGameConfigs::ChestType::D_Chest};
    reach(10);
    EXPECT_TRUE(XGlobal::claimBattlePassReward(League::Branze, second, false));
    // The content is kept by league, score and track, and it must be a real good because the chest
    // itself names none.
    const auto held = XGlobal::getBattlePassRewardAchieve(League::Branze, 10, false);
    ASSERT_TRUE(held);
    EXPECT_NE(held->newGoodsType, Good::None);
    // The content is stored as text. A text that can't be read gives no good rather than a wrong
    // one.
    LocalDB::updateBattlePassRewardAchieve(League::Branze, 10, false, "1|many|");
    EXPECT_FALSE(XGlobal::getBattlePassRewardAchieve(League::Branze, 10, false));

    // The next season begins anew.
    configs->battlePassEventDataConfig.push_back(season("summer", 1, "2026-6-1", "2026-6-30"));
    choose("2026-6-10");
    reach(5);
    // The 5 point step was claimed in spring, yet summer's can be claimed, as claims are kept per
    // season. The step is fetched anew because first belongs to spring.
    EXPECT_TRUE(XGlobal::claimBattlePassReward(League::Branze, stepAt(0, 0), false));
}

TEST_F(Season, FinalRanksHaveRewardsOfTheirBand) {
    const auto set = XGlobal::generateEventBattleRewardSet(Json::parse(
        R"({"Reward1_3": {"Gold": 7, "Diamond": 1}, "Reward4_10": {"Gold": 6, "Diamond": 1}, "Reward11_50": {"Gold": 5, "Diamond": 1},
            "Reward51_100": {"Gold": 4, "Diamond": 1}, "Reward101_500": {"Gold": 3, "Diamond": 1},
            "Reward501_1000": {"Gold": 2, "Diamond": 1}, "Reward1001_0": {"Gold": 1, "Diamond": 1}})"));
    // Both edges belong to a band: rank 3 still gets 7 gold and rank 4 gets 6. The last band
    // serves rank 1001.
    for (auto [rank, gold] : {std::pair{1, 7}, {3, 7}, {4, 6}, {10, 6}, {50, 5}, {100, 4}, {500, 3}, {1000, 2}, {1001, 1}})
        EXPECT_EQ(XGlobal::getRewardByEventRank(set, rank)->gold, gold) << rank;
    // Ranks start at 1, so 0 has no band and the result is null.
    EXPECT_EQ(XGlobal::getRewardByEventRank(set, 0), nullptr);
    // The diamond is text and not a number, which must not cost the gold already read.
    EXPECT_EQ(XGlobal::generateRewardSet(Json::parse(R"({"Gold": 7, "Diamond": "1"})")).gold, 7) << "as far as it can be read";

    XGlobal::eventRewardList = {{.rankTag = "b", .rewardGold = 40, .rewardDiamond = 2, .eventName = "", .eventImgUrl = ""},
                                {.rankTag = "a", .rewardGold = 10, .eventName = "", .eventImgUrl = ""}};
    const int gold = LocalDB::gold;
    EXPECT_EQ(XGlobal::getEventBattleRewardByRankTag("a")->rankTag, "a");
    // A claim pays, removes the entry and returns the tag of the next one waiting. Claiming "a"
    // again pays nothing but still points to "b", and once the list is empty there is no tag. In
    // all 10 + 40 gold are paid.
    EXPECT_EQ(XGlobal::claimEventBattleReward("a"), "b");
    EXPECT_EQ(XGlobal::claimEventBattleReward("a"), "b");
    EXPECT_EQ(XGlobal::claimEventBattleReward("b"), std::nullopt);
    EXPECT_EQ(LocalDB::gold, gold + 50);
}

TEST_F(Season, APreparedClaimPaysWhenItIsRunAndOnlyOnce) {
    choose("2026-3-10");
    reach(5);
    const std::string owned = configs->cars.at(1).name;
    LocalDB::updateCarUnlocked(1, owned, true, false);
    stepAt(0, 0).advancedReward = {.newGoodsType = Good::Car, .goods_Value_Str = owned};
    stepAt(0, 0).advancedReward_got = {.newGoodsType = Good::Gold, .goods_Value_Int = 700};
    // Both lists start with three blank entries, so a size of one below shows that the call
    // replaces what they held.
    std::vector<Goods::NewGoodsData> goods(3);
    std::vector<Action> actions(3);
    const int gold = LocalDB::gold;
    // The car is already owned, so the prepared good is the 700 gold that stands in for it.
    XGlobal::getCanReveiveBattlePassGoods(League::Branze, stepAt(0, 0), true, goods, actions);
    ASSERT_EQ(goods.size(), 1u);
    ASSERT_EQ(actions.size(), 1u);
    EXPECT_EQ(goods[0].goods_Value_Int, 700);
    // Preparing alone must not pay; the gold moves when the action runs.
    EXPECT_EQ(LocalDB::gold, gold);
    actions[0]();
    // The second run finds the reward claimed and adds nothing.
    actions[0]();
    EXPECT_EQ(LocalDB::gold, gold + 700);
    EXPECT_FALSE(XGlobal::isBattlePassRewardOpen(League::Branze, stepAt(0, 0), true));
    EXPECT_TRUE(XGlobal::isBattlePassRewardOpen(League::Branze, stepAt(0, 0), false)) << "the other track";

    using Range = XGameConfigs::CarRange;
    using Price = XGameConfigs::PriceType;
    // A car without a class falls back to the key of class D.
    for (auto [range, keys] :
         {std::pair{Range::D, Price::DKey}, {Range::B, Price::BKey}, {Range::S, Price::SKey}, {Range::None, Price::DKey}})
        EXPECT_EQ(XGlobal::GetBattlepassCarUnlockPriceType(range), keys);
}

TEST_F(Season, ADuelOfTheServerIsReadWholeOrNotAtAll) {
    Json last = Json::parse(R"({"StartTime": "2026-3-1", "FinishTime": "2026-3-8", "ShowName": "Old", "RankTag": "week1",
                                "Reward": {"Reward1_3": {"Gold": 7, "Diamond": 1}}})");
    Json duel = last;
    // The update replaces or adds top-level keys only, so the new duel keeps the dates, the name
    // and the rewards of the last one. The empty obstacle is valid and counts as a car.
    duel.update(Json::parse(R"({"RankTag": "week2", "Scene": "Route66", "Lap": 2, "ObstacleCars": [{}, {"Clockwise": false}]})"));
    duel["NeedCar"] = configs->cars.at(2).name;
    const auto match = XGlobal::setEventData(duel, last);
    ASSERT_TRUE(match);
    EXPECT_EQ(match->newRankTag + " " + match->lastRankTag, "week2 week1");
    EXPECT_EQ(match->lastRewardSet.reward1_3.gold, 7);
    EXPECT_EQ(match->obstacleAiCars.size(), 2u);
    // No racers are listed, so the single racer comes from the needed car.
    ASSERT_EQ(match->racers.size(), 1u);
    EXPECT_EQ(match->racers[0].carName, configs->cars.at(2).name);
    // One level given as text spoils the whole duel: the result is empty and the error is logged,
    // rather than a duel with a racer missing.
    duel["Racers"] = Json::parse(R"([{"CarName": "M3", "TopSpdLevel": "high"}])");
    EXPECT_FALSE(XGlobal::setEventData(duel, nullptr));
    EXPECT_TRUE(game.logged("XGlobal, setEventData error:"));
}

} // namespace
