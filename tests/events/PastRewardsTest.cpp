// What a season and a ladder owe when they are over.

#include <csignal>

#include <gtest/gtest.h>
#include <unistd.h>

#include "Season.h"
#include "core/helpers/Amount.h"
#include "core/services/VornSdk.h"
#include "engine/ui/Ui.h"
#include "garage/windows/CarTips.h"
#include "testkit/Garage.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

namespace {

// Four seasons follow one another without a gap, and a ladder renews itself each month through
// "{month}" in its tag, as in "up2026-2". Its three levels pay 1000, 2000 and 4000 gold, large
// enough to be told apart from the season's small sums.
struct PastRewards : testing::Test, SmallSeason {
    PastRewards() {
        configs->battlePassEventDataConfig = {season("feb", 0, "2026-2", "2026-3"), season("mar", 1, "2026-3", "2026-4"),
                                              season("apr", 2, "2026-4", "2026-5"), season("may", 3, "2026-5", "2026-6")};
        VornSdk::use(
            R"({"extraData": {"ActivityMatchData": {"Title": "Up", "Tag": "up{month}", "Enable": true, "ReplayDiamond": 5,
            "StartTime": "{month}", "FinishTime": "{nextMonth}", "ActivityLevels": [)" +
            level(1000) + "," + level(2000) + "," + level(4000) + "]}}}");
    }
    static std::string level(int gold) {
        return R"({"Scene": "Rio", "RoadNameSuffix": "s", "Lap": 1, "AntiClockwise": 0, "Performance": 300, "Rain": 0,
            "MatchType": 0, "AICount": 1, "Reward": {"GoodType": 1, "ChestType": 0, "Str": "", "Int": )" +
               std::to_string(gold) + "}}";
    }
    // The gold that comes at that moment.
    int paid(const std::string& date) const {
        // The date is chosen before the gold is counted, so the difference holds nothing but what
        // the claim brings.
        choose(date);
        const float before = LocalDB::gold;
        XGlobal::claimPastRewards();
        return static_cast<int>(LocalDB::gold - before);
    }
};

TEST_F(PastRewards, AreThoseOfTheLastSeasonAndLadderHoweverLongAgo) {
    LocalDB::updateEventScore("E9172_feb", 60); // its rewards are long gone
    LocalDB::updateEventScore("E9172_mar", 20);
    LocalDB::updateActivityMatchWinCount("up2026-2", 2);
    choose("2026-3-20");
    ASSERT_TRUE(XGlobal::claimBattlePassReward(League::Branze, stepAt(0, 1), false));
    LocalDB::updateActivityMatchRewardState("up2026-2", 0, false);
    // March reached 20 points, that is the steps paying 5, 10 and 20, and the 10 was claimed in
    // time. The ladder had two wins and its first reward is already marked, which leaves 2000.
    // February's 60 points bring nothing, since March is the later season.
    EXPECT_EQ(paid("2026-5-2"), 5 + 20 + 2000);
    EXPECT_EQ(paid("2026-5-2"), 0);
}

// April pays 5 + 10 + 1000 for March. Then the clock falls back, the player reaches more in March,
// and the next change pays just the new part, 20 + 2000. Rewards are therefore noted one by one
// and not as "March is settled".
TEST_F(PastRewards, AClockThatIsWrongForAMomentNeitherLosesNorDoubles) {
    choose("2026-3-20");
    reach(10);
    LocalDB::updateActivityMatchWinCount("up2026-3", 1);
    EXPECT_EQ(paid("2026-3-20"), 0) << "all that can still be claimed";
    EXPECT_EQ(paid("2026-4-20"), 5 + 10 + 1000);
    EXPECT_EQ(paid("2026-3-21"), 0);
    reach(20);
    LocalDB::updateActivityMatchWinCount("up2026-3", 2);
    EXPECT_TRUE(XGlobal::isBattlePassRewardOpen(League::Silver, stepAt(1, 0), false));
    // One second into April is enough for March to count as over.
    EXPECT_EQ(paid("2026-4-1-0-0-1"), 20 + 2000);
    EXPECT_EQ(paid("2026-3-22") + paid("2026-4-2") + paid("2026-5-2"), 0);
}

// March has no season here. February's rewards stay claimable by hand through the gap, so they are
// paid only when April's season begins.
TEST_F(PastRewards, WaitWhileTheSeasonCanBeOpened) {
    configs->battlePassEventDataConfig = {season("feb", 0, "2026-2", "2026-3"), season("apr", 1, "2026-4", "2026-5")};
    choose("2026-2-20");
    reach(5);
    EXPECT_EQ(paid("2026-3-20"), 0) << "no other has begun";
    EXPECT_EQ(paid("2026-4-1"), 5);
}

TEST_F(PastRewards, BringNothingTwiceAndNoteWhatChestsHeld) {
    auto& first = configs->battlePassEventDataConfig[0].eventLevels[0].lowLevels;
    const Goods::NewGoodsData car{.newGoodsType = Good::Car, .goods_Value_Str = "M3"};
    // The same car stands in both columns of one step. It can be won once, so the second time the
    // substitute of 60 diamonds must be given.
    first[0].baseReward = first[0].advancedReward = car;
    first[0].baseReward_got = first[0].advancedReward_got = {.newGoodsType = Good::Diamond, .goods_Value_Int = 60};
    first[1].baseReward = {.chestType = XGameConfigs::ChestType::D_Chest};
    choose("2026-2-20");
    reach(10);
    choose("2026-3-20");
    const float diamonds = LocalDB::diamond;
    const auto given = XGlobal::claimPastRewards();
    ASSERT_EQ(given.size(), 3u);
    EXPECT_TRUE(XGlobal::checkHasGoodAlready(car));
    EXPECT_EQ(given[1].goods_Value_Int, 60);
    EXPECT_GE(LocalDB::diamond, diamonds + 60);
    // What was paid this way is returned to the caller, and nothing may be queued for showing as
    // well.
    EXPECT_TRUE(XGlobal::goodsToShow.empty());
    EXPECT_FALSE(XGlobal::getBattlePassRewardAchieve(League::Branze, 10, false));
    // The chest's content is noted in its own season, so it is found again only when the clock is
    // back in February.
    choose("2026-2-21");
    const auto held = XGlobal::getBattlePassRewardAchieve(League::Branze, 10, false);
    ASSERT_TRUE(held);
    EXPECT_EQ(held->newGoodsType, given[2].newGoodsType);
}

// --- as players meet it

constexpr double kNovember = 1794830400, kDecember = kNovember + 30 * 86400, kYearsLater = kDecember + 1000 * 86400.0;

// Also called from the first frames on, when there is no UIManager yet.
std::string top() { return UIManager::Instance() ? UIManager::Instance()->GetTopUIName() : ""; }

// A player who reached everything in November and claimed nothing.
std::string storeOfNovember(bool online = false) {
    std::string store = newStore();
    inNewProcess([&] {
        // kNovember is noon UTC on 16 November 2026, which gives the tag m202611; thirty days
        // later is 16 December, in the next season.
        WallClock::set(kNovember);
        GameRun game({.store = store});
        waitForGarage(game);
        game.run(2);
        EXPECT_EQ(top(), "Garage");
        EXPECT_EQ(XGlobal::seasonTag(), "E9172_m202611");
        // 1000 points and nine wins are meant to lie beyond the last step, so that everything is
        // owed.
        LocalDB::updateEventScore(XGlobal::seasonTag(), 1000);
        LocalDB::updateActivityMatchWinCount(XGlobal::activityMatchData->tag, 9);
        // Stores a time from the server, so that the next start begins with this time and not with
        // the clock's.
        if (online) LocalDB::updateServerTime(LocalDB::serverTime);
    });
    return store;
}

TEST(PastRewardsTip, TheNextStartShowsAllInOneListYearsLaterToo) {
    const std::string store = storeOfNovember();
    // Two starts from the same store: the first shows the list, the second must not.
    for (const bool first : {true, false})
        inNewProcess([&] {
            WallClock::set(kYearsLater);
            GameRun game({.store = store});
            game.runUntil([] { return LocalDB::hasInit; }, 25, "the store");
            // Read as soon as the store is loaded and before the garage is awaited, because the
            // rewards are paid on the way there.
            const float gold = LocalDB::gold;
            waitForGarage(game);
            game.run(2);
            ASSERT_EQ(top() == "PastRewards", first) << top();
            if (!first) return;
            EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
            EXPECT_GE(LocalDB::gold, gold + 28800 + 3900);
            NoticeManager::SetNotice(UINoticeType::Normal, "Achievement: Own 2 cars"); // they came with the rewards
            game.run(0.3f);
            const auto place = [&](const char* path) { return game.find(path)->get<RectTransform>()->screenRect(); };
            const Rect title = place("PastRewards/Frame/Title");
            // y grows downwards, so the lower edge of the title must lie above the upper edge of
            // the notice; the two may touch but not overlap.
            EXPECT_LE(title.y + title.height, place("NoticeManager/Normal").y);
            const SceneObject* prizes = game.find("PastRewards/Frame/Body/Prizes");
            EXPECT_EQ(prizes->children().size(), 9u) << "gold, diamonds, five kinds of keys, two cars";
            // The first prize is the gold, summed over season and ladder, and must equal what was
            // really added.
            EXPECT_EQ(prizes->children()[0]->get<Text>("Num")->text, amount(static_cast<int>(LocalDB::gold - gold)));
            game.press(Key::Enter);
            game.run(0.5f);
            // The cars' own windows wait until the list is closed and then come one after the
            // other, each closed by one press.
            for (const char* car : {"Kyrin", "Nocturne"}) { // as ever when a car was won
                EXPECT_EQ(game.find("GetCarTip")->get<GetCarTip>()->curCar, car);
                EXPECT_EQ(top(), "GetCarTip");
                game.press(Key::Enter);
                game.run(0.5f);
            }
            EXPECT_NE(top(), "GetCarTip");
        });
}

// Until the server answers, the game has the time of its last run.
TEST(PastRewardsTip, ComesAsSoonAsTheServerTellsOfTheNewMonth) {
    const std::string store = storeOfNovember(true);
    inNewProcess([&] {
        WallClock::set(kDecember);
        GameRun game({.store = store});
        waitForGarage(game);
        game.run(2);
        ASSERT_EQ(top(), "Garage");
        LocalDB::updateServerTime(static_cast<std::int64_t>(kDecember));
        // The time already says December but the season in force is still November's. Paying now
        // would split the rewards, so the claim holds back until updateExtraData() has chosen the
        // new one.
        EXPECT_TRUE(XGlobal::claimPastRewards().empty()) << "the new season is chosen in a moment";
        XGlobal::updateExtraData();
        game.run(2);
        EXPECT_EQ(top(), "PastRewards");
        EXPECT_GE(LocalDB::gold, 28800 + 3900) << "all in one list";
    });
}

TEST(PastRewardsTip, AGameThatIsKilledOverTheListHasPaidOnce) {
    const std::string store = storeOfNovember();
    const int end = killedInNewProcess([&] {
        WallClock::set(kDecember);
        GameRun game({.store = store});
        while (top() != "PastRewards") game.frame();
        // The kill comes in the frame in which the list is first seen, with no press and no
        // orderly end, so the payment must have reached the store before the list appears.
        kill(getpid(), SIGKILL);
    });
    EXPECT_EQ(end, -SIGKILL);
    inNewProcess([&] {
        WallClock::set(kDecember);
        GameRun game({.store = store});
        waitForGarage(game);
        game.run(2);
        EXPECT_NE(top(), "PastRewards");
        EXPECT_GE(LocalDB::gold, 28800 + 3900);
        // The count of keys is exact, unlike that of the gold: a second payment at this start
        // would show here.
        EXPECT_EQ(LocalDB::sKey, 6 + 3);
        EXPECT_TRUE(LocalDB::isCarUnlocked(XGlobal::getCarIdxByName("Kyrin", -1), "Kyrin"));
    });
}

} // namespace
