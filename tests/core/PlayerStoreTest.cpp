/*
 * Checks what becomes of the player's saved values across restarts, new days and weeks, older
 * saves, damaged contents and sudden kills. Most tests call start() several times on one store:
 * each call runs a game in a new process at a chosen moment, so LocalDB can know only what earlier
 * calls saved. Variables set inside such a process do not come back to the test, which is why
 * values to compare later go through Settings. The last tests check limits and rules within a
 * single start.
 */
#include <gtest/gtest.h>

#include <csignal>
#include <limits>
#include <unistd.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "core/store/StoreKeys.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"

namespace {

// Seconds of a date in the tests' zone, which is UTC.
double at(int year, int month, int day, int hour = 12) {
    // The zone comes first because the date is turned into seconds by it. Noon as the default
    // keeps a date well away from the midnights that decide about new days.
    WallClock::setTimeZone("UTC");
    return static_cast<double>(*WallClock::localSeconds({.year = year, .month = month, .day = day, .hour = hour}));
}

struct PlayerStore : testing::Test {
    std::string store = newStore();

    // One start of the game, up to its quit, at the given moment.
    void start(double moment, const std::function<void(GameRun&)>& play, const std::function<void()>& before = {}) {
        inNewProcess([&] {
            WallClock::setTimeZone("UTC");
            WallClock::set(moment);
            GameRun game({.store = store, .scene = ""});
            SceneObject::create("Configs")->add<XGameConfigs>();
            // Runs after the configs exist but before LocalDB::init() reads the store, so a test
            // can plant old or damaged saves or change the list of cars, and init() then has to
            // cope with them.
            if (before) before();
            LocalDB::init();
            play(game);
        });
    }
};

TEST_F(PlayerStore, TheFirstStartChoosesLanguageAndNameForGood) {
    setenv("LC_ALL", "ja_JP.UTF-8", 1);
    start(at(2026, 3, 2), [](GameRun& game) {
        EXPECT_EQ(LocalDB::localLanguage, LanguageId::Japanese);
        EXPECT_TRUE(LocalDB::firstOpen && LocalDB::noviceState && LocalDB::isNewInstall && LocalDB::isNewDay &&
                    LocalDB::hasLoginReward);
        EXPECT_TRUE(LocalDB::isBigLevelUnlocked(0));
        EXPECT_EQ(LocalDB::controlMode, LocalDB::ControlMode::Tilt);
        EXPECT_TRUE(LocalDB::playerChangedName.starts_with("Player"));
        // Kept in the store because the name has to be compared in the next process.
        Settings::setText("seen", LocalDB::playerChangedName);
        game.run(1);
    });
    // The system speaks German now, but the language picked at the first start must stay. The new
    // process inherits this variable.
    setenv("LC_ALL", "de_DE.UTF-8", 1);
    start(at(2026, 3, 2, 13), [](GameRun&) {
        EXPECT_EQ(LocalDB::localLanguage, LanguageId::Japanese);
        EXPECT_EQ(LocalDB::playerChangedName, Settings::getText("seen"));
        EXPECT_EQ(LocalDB::openGameCount, 2);
        EXPECT_EQ(LocalDB::popupQueue, 0);
        EXPECT_FALSE(LocalDB::firstOpen || LocalDB::noviceState || LocalDB::isNewDay);
        // The hour of the first start, not 13, the hour of this one.
        EXPECT_EQ(LocalDB::GetFirstOpenGameTime().hour, 12);
    });
}

TEST_F(PlayerStore, BringsOldSavesOverToCarNames) {
    // Older saves numbered the cars: TopSpdLv3 has to turn up as the level of M3 and CarFulLv4 as
    // that of Camaro.
    auto oldSave = [] {
        Settings::setInt("CodeVers", 120);
        Settings::setInt("TopSpdLv3", 5);
        Settings::setInt("CarFulLv4", 1);
        Settings::setText("StartT3", "1500000000");
        Settings::setInt("FixNum3", 40);
    };
    start(
        at(2026, 3, 2),
        [](GameRun&) {
            EXPECT_EQ(LocalDB::getCarTopSpeedLevel("M3"), 5);
            EXPECT_TRUE(LocalDB::isCarFullLv("Camaro"));
            EXPECT_EQ(LocalDB::getCarStartMaintainTime("M3"), 1500000000);
            EXPECT_EQ(LocalDB::getCarReducedMaintainNum("M3"), 40);
            EXPECT_EQ(LocalDB::getStatisticsUpgradeCarCount(), 1);
            // The old key is left in place, so its mere presence must not cause another
            // conversion.
            EXPECT_EQ(Settings::getInt("TopSpdLv3"), 5);
            LocalDB::updateCarTopSpeedLevel("M3", 6);
        },
        oldSave);
    // This start plants nothing. If the old keys were carried over again, the 5 still stored under
    // TopSpdLv3 would replace the 6.
    start(at(2026, 3, 2), [](GameRun&) { EXPECT_EQ(LocalDB::getCarTopSpeedLevel("M3"), 6) << "only once"; });
}

TEST_F(PlayerStore, AChosenCarAndItsTrialStayWithTheCarWhenOthersCome) {
    // A reference to the pointer, not a copy of it: the configs are created inside each start(),
    // so a copy taken here would not point to them.
    auto& cars = XGameConfigs::instance;
    auto indexOf = [&](const char* name) { return XGlobal::getCarIdxByName(name, -1); };
    start(at(2026, 3, 2), [&](GameRun&) {
        Settings::setText("chosen", cars->cars.at(2).name), Settings::setText("lent", cars->cars.at(3).name);
        LocalDB::updateCurCarIdx(2);
        LocalDB::updateCarExperiencing(3, 5);
        Settings::setInt("AD_Upgrade_3", 4);
        Settings::setInt("CarUnlk2", 1); // as older games wrote it
    });
    // Changes the list so that indexes shift both ways. The chosen car goes from 2 to 3 when
    // Newcomer is inserted, back to 2 when the first car is erased, and to 4 when Second and Third
    // come in before it. The lent car ends at 5 in the same way.
    auto cameAndWent = [&] {
        cars->cars.insert(cars->cars.begin() + 1, cars->cars[0]);
        cars->cars[1].name = "Newcomer";
        cars->cars.erase(cars->cars.begin());
        cars->cars.insert(cars->cars.begin() + 2, 2, cars->cars[0]);
        cars->cars[2].name = "Second", cars->cars[3].name = "Third";
    };
    // The second pass uses the same changed list. An index moved by the difference at each start
    // would be wrong by then, while one tied to the car's name stays at 4.
    for (int starts : {1, 2}) // moved only once
        start(
            at(2026, 3, 2, 13),
            [&](GameRun&) {
                const int now = indexOf(Settings::getText("chosen").c_str()), trial = indexOf(Settings::getText("lent").c_str());
                EXPECT_EQ(now, 4) << starts;
                EXPECT_EQ(LocalDB::curCarIdx, now);
                EXPECT_TRUE(LocalDB::isCarUnlocked(now, ""));
                EXPECT_EQ(LocalDB::GetADUpgradeType(trial), 4);
                // Exactly one car may be on trial: the lent one at its new place, not whichever
                // car now has index 3.
                for (int i = 0; i < static_cast<int>(cars->cars.size()); ++i)
                    EXPECT_EQ(LocalDB::isCarExperiencing(i), i == trial);
                // Index 2 belongs to Second now. It must not inherit the unlocking that was stored
                // under CarUnlk2 for the chosen car.
                EXPECT_FALSE(LocalDB::isCarUnlocked(2, "Second"));
            },
            cameAndWent);
    // Without cameAndWent the list has its first order again, so the choice has to return to index
    // 2.
    start(at(2026, 3, 2, 14), [&](GameRun&) { EXPECT_EQ(LocalDB::curCarIdx, 2) << "and back"; });
}

TEST_F(PlayerStore, DaysAndWeeksFollowThePlayersClock) {
    // Leaves each daily and weekly value in a used state, so that the next start can show which of
    // them were renewed.
    auto useUp = [] {
        LocalDB::updateFreeCoinCount(3);
        LocalDB::updateDoubleCoinTimes(120);
        LocalDB::updateOnlineRewardState(2, false);
        LocalDB::updateEventDayRewardReceivedState(1, true);
        LocalDB::updateLimitFreeCarData("Golf");
    };
    // Coins and the online reward follow the day, the free car follows the week. coins is 3 while
    // the values of useUp() still hold and 0 after a new day.
    auto expectDay = [](bool newDay, bool newWeek, int coins) {
        EXPECT_EQ(LocalDB::isNewDay, newDay);
        EXPECT_EQ(LocalDB::isNewWeek, newWeek);
        EXPECT_EQ(LocalDB::freeCoinCount, coins);
        EXPECT_EQ(LocalDB::checkHasOnlineReward(2), coins == 0);
        EXPECT_EQ(LocalDB::getLimitFreeCarData().empty(), newWeek);
    };
    // 2026-03-06 is a Friday; weeks begin on Sunday.
    start(at(2026, 3, 6), [&](GameRun&) { expectDay(true, true, 0), useUp(); });
    start(at(2026, 3, 6, 20), [&](GameRun&) { expectDay(false, false, 3); });
    // A clock set back by a day brings neither a new day nor a new week, and the used values stay
    // used.
    start(at(2026, 3, 5), [&](GameRun&) { expectDay(false, false, 3); }); // set back
    start(at(2026, 3, 7), [&](GameRun&) {
        expectDay(true, false, 0);
        // The 120 added on Friday are lowered by 99 on the new day, which leaves 21 and not 0.
        EXPECT_EQ(LocalDB::curDoubleCoinTimes, 21) << "what exceeds 99 stays";
        useUp();
    });
    start(at(2026, 3, 8), [&](GameRun&) {
        expectDay(true, true, 0);
        // Once consumed, the new week must not be announced again by another init() in the same
        // process.
        LocalDB::consumeNewWeek();
        LocalDB::init(); // back in the garage
        EXPECT_FALSE(LocalDB::isNewWeek);
        LocalDB::updateLimitFreeCarData("Golf");
    });
    start(at(2027, 1, 1), [&](GameRun&) { expectDay(true, true, 0), useUp(); });
    // Both this day and the one before lie in week 1 of their years, so comparing week numbers
    // alone would miss the change.
    start(at(2028, 1, 1), [&](GameRun&) { expectDay(true, true, 0); }); // week 1 again
}

// One start with a clock that is a year ahead must not cost a year of daily goods.
TEST_F(PlayerStore, AClockThatWasWrongOnceIsForgotten) {
    auto takeAll = [] {
        LocalDB::updateLoginReward(false);
        LocalDB::updateEventDayRewardReceivedState(1, true);
    };
    auto expectNew = [](bool state) {
        EXPECT_EQ(LocalDB::hasLoginReward, state);
        EXPECT_EQ(LocalDB::getEventDayRewardReceivedState(1), !state);
    };
    start(at(2027, 3, 20), [&](GameRun&) { takeAll(); });
    // The first start after the wrong date gives nothing new, but from here on days are counted
    // from 6 March 2026 again, so the next day brings its rewards.
    start(at(2026, 3, 6), [&](GameRun&) { expectNew(false); });
    start(at(2026, 3, 7), [&](GameRun&) { expectNew(true), takeAll(); });
    start(at(2026, 3, 1), [&](GameRun&) { expectNew(false); });
    // 7 March was used up already. Going back to 1 March and forward again must not give its
    // rewards a second time.
    start(at(2026, 3, 7), [&](GameRun&) { expectNew(false); });
}

TEST_F(PlayerStore, AGamePlayedPastMidnightGetsItsDailyValuesAtTheNextStart) {
    start(at(2026, 3, 6, 23), [&](GameRun&) {
        LocalDB::updateFreeRepairCount(2);
        // Two hours after 23:00 it is 01:00 on the 7th. init() reports the new day, but the values
        // already loaded, such as the 2 repairs, stay as they are for the rest of this run.
        WallClock::advance(7200);
        LocalDB::init();
        EXPECT_TRUE(LocalDB::isNewDay);
        EXPECT_EQ(LocalDB::freeRepairCount, 2);
    });
    start(at(2026, 3, 7, 9), [&](GameRun&) {
        EXPECT_FALSE(LocalDB::isNewDay) << "the tasks of the day are drawn already";
        // The day was already announced during the night, yet the count still has to be reset. The
        // reset therefore cannot hang on isNewDay alone.
        EXPECT_EQ(LocalDB::freeRepairCount, 0);
        LocalDB::updateFreeRepairCount(1);
    });
    // The reset is done once a day: the repair counted at 9:00 is still there at 10:00.
    start(at(2026, 3, 7, 10), [&](GameRun&) { EXPECT_EQ(LocalDB::freeRepairCount, 1); });
}

TEST_F(PlayerStore, AWeekLastsAsManyNightsAsItSays) {
    start(at(2026, 12, 1), [](GameRun&) {
        // left is the number of nights the running week claims to have. It goes down by one a day,
        // and a new week must come on the day it reaches zero, neither earlier nor later. Then the
        // count is taken anew, so weeks cut short or stretched at a New Year are checked by their
        // own claim.
        for (int left = LocalDB::nightsLeft(true), day = 0; day < 800; ++day) { // over three New Years and a 29 February
            WallClock::advance(86400);
            // Takes away a flag raised on an earlier day, so that only today's check can set it.
            LocalDB::consumeNewWeek();
            LocalDB::checkNewDay();
            ASSERT_EQ(LocalDB::isNewWeek, --left == 0) << WallClock::local().year << ", day " << WallClock::local().dayOfYear;
            if (left == 0) left = LocalDB::nightsLeft(true);
        }
    });
}

TEST_F(PlayerStore, LoginRewardsComeOnceADayInACycleOfSeven) {
    for (int day = 1; day <= 8; ++day)
        start(at(2026, 3, day), [&](GameRun&) {
            EXPECT_TRUE(LocalDB::hasLoginReward);
            // Seven days in a row count from 1 to 7, and the eighth starts over at 1.
            EXPECT_EQ(LocalDB::loginDay, day == 8 ? 1 : day);
            LocalDB::updateLoginReward(false);
        });
    start(at(2026, 3, 8, 18), [&](GameRun&) { EXPECT_FALSE(LocalDB::hasLoginReward); });
}

TEST_F(PlayerStore, ThePausesOfFreeMoneyOutlastTheGame) {
    start(at(2026, 3, 2), [](GameRun&) {
        LocalDB::startFreeCoinTime();
        LocalDB::startFreeDiamondTime();
        LocalDB::startRewardAdsFreeCoinTime();
    });
    // What is stored is the moment a pause began, so the 20 s between the two processes count
    // although no game was running.
    start(at(2026, 3, 2) + 20, [](GameRun&) {
        for (const std::int64_t began :
             {LocalDB::getFreeCoinStartTime(), LocalDB::getFreeDiamondStartTime(), LocalDB::getRewardAdsFreeCoinStartTime()})
            EXPECT_EQ(WallClock::localSeconds() - began, 20);
    });
}

TEST_F(PlayerStore, DamagedTextsDoNotStopTheStart) {
    start(
        at(2026, 3, 6),
        [](GameRun&) {
            EXPECT_TRUE(LocalDB::isNewDay && LocalDB::hasLoginReward);
            // The date beside it is unreadable, but the day of the cycle is a sound number and
            // stays 4 instead of starting over or moving on.
            EXPECT_EQ(LocalDB::loginDay, 4);
            EXPECT_EQ(LocalDB::drvingTime, 0);
            EXPECT_EQ(LocalDB::nextCanWatchVideoMainTime, 0);
            // With the stored time unreadable, the local clock stands in for it.
            EXPECT_EQ(LocalDB::serverTime, WallClock::localSeconds());
            EXPECT_EQ(LocalDB::GetFirstOpenGameTime().year, 2026);
            EXPECT_FALSE(LocalDB::isCarExperiencing(0));
        },
        [] {
            // These keys hold dates, moments or numbers as text. Each gets the same unreadable
            // text, and init() has to fall back to usable values instead of failing.
            for (const char* key : {"LastDay", ".loginDate", "DrvingTime", "NextCWVMT", "EvtSevTim", "StFirstV3.0", "Car_Ex_ED0"})
                Settings::setText(key, "6/3/26 ?");
            Settings::setInt(".loginDay", 4);
        });
}

TEST_F(PlayerStore, APurchaseSurvivesAKillWholeOrNotAtAll) {
    start(at(2026, 3, 6), [](GameRun&) { LocalDB::updateGold(1000000); });
    for (int round = 0; round < 12; ++round) {
        const int end = killedInNewProcess([&] {
            GameRun game({.store = store, .scene = ""});
            SceneObject::create("Configs")->add<XGameConfigs>();
            LocalDB::init();
            // The delay grows from 20 ms in round 0 to about 97 ms in round 11, so the kills hit
            // different points of the loop, some perhaps in the middle of a save. The loop has no
            // other end.
            ualarm(static_cast<useconds_t>(20000 + 7001 * round), 0); // ends the process wherever it is
            for (int level = LocalDB::getCarHandleLevel("Golf") + 1;; ++level) {
                // Price and level are changed without a frame or a save in between. A save that
                // fell between the two calls could store the payment without the level.
                LocalDB::updateGold(-10);
                LocalDB::updateCarHandleLevel("Golf", level);
                game.frame();
                if (level % 7 == 0) LocalDB::save();
            }
        });
        ASSERT_EQ(end, -SIGALRM);
        start(at(2026, 3, 6), [](GameRun&) {
            // Each level costs 10, so both parts together must give the first balance: at level 7,
            // 999930 + 70. Whole numbers of this size are exact in a float, which allows the
            // strict comparison.
            EXPECT_EQ(LocalDB::gold + 10 * static_cast<float>(LocalDB::getCarHandleLevel("Golf")), 1000000);
            EXPECT_EQ(LocalDB::getStatisticsUpgradeCarCount(), LocalDB::getCarHandleLevel("Golf"));
        });
    }
    // At level 0 the sums above would hold as well, so this makes sure that some purchases really
    // reached the store.
    start(at(2026, 3, 6), [](GameRun&) { EXPECT_GT(LocalDB::getCarHandleLevel("Golf"), 0); });
}

// --- rules within one start

TEST_F(PlayerStore, BalancesStopAtZeroAndCountersHoldTheDifference) {
    start(at(2026, 3, 6), [](GameRun&) {
        LocalDB::updateGold(30);
        LocalDB::updateGold(-50);
        EXPECT_EQ(LocalDB::gold, 0);
        // The balance stops at 0, but the statistics keep the plain sum: 30 - 50 = -20.
        EXPECT_EQ(LocalDB::getStatisticsGainGoldCount(), -20);
        LocalDB::updateGold(0.75f);
        EXPECT_EQ(LocalDB::gold, 0.75f);
        LocalDB::updateGold(1e20f);
        LocalDB::updateGold(1e20f);
        // The counter stops at the largest int instead of overflowing.
        EXPECT_EQ(LocalDB::getStatisticsGainGoldCount(), 2147483647);
    });
}

TEST_F(PlayerStore, WearCostsLevelsAndStopsAtAHundred) {
    start(at(2026, 3, 6), [](GameRun&) {
        LocalDB::updateCarTopSpeedLevel("Golf", 3);
        const XUser user;
        XUser::CarData& car = XUser::instance->GetCarData(0);
        // Pairs of wear and the level that is left of 3. The steps lie close together: 80 still
        // gives 2 and 81 gives 1.
        const std::pair<float, int> cases[] = {{70, 3}, {75, 2}, {80, 2}, {81, 1}, {91, 0}};
        for (auto [wear, level] : cases) {
            // The call adds to the wear instead of setting it, so the distance to the wanted value
            // is passed.
            LocalDB::updateCarReducedMaintainNum("Golf", wear - LocalDB::getCarReducedMaintainNum("Golf"));
            car.updateCarProperty();
            EXPECT_EQ(car.realTopSpeedLevel, level) << wear;
            EXPECT_EQ(car.normalTopSpeedLevel, 3);
        }
        EXPECT_EQ(car.RealTopSpeed(), car.cfg->topSpeed);
        EXPECT_EQ(car.MaxTopSpeed(), car.cfg->topSpeed + 50);

        // From 91, adding 8 gives 99 and adding 5 more would give 104, which is cut to 100.
        // Reaching the limit counts as one damage.
        LocalDB::updateCarReducedMaintainNum("Golf", 8);
        LocalDB::updateCarReducedMaintainNum("Golf", 5);
        EXPECT_EQ(LocalDB::getCarReducedMaintainNum("Golf"), 100);
        EXPECT_EQ(LocalDB::getStatisticsCarDamageCount(), 1);
        LocalDB::startMaintainCar("Golf");
        // Goes far below zero to show the lower limit. With no wear left, the start time set by
        // the line before is cleared too.
        LocalDB::updateCarReducedMaintainNum("Golf", -200);
        EXPECT_EQ(LocalDB::getCarReducedMaintainNum("Golf"), 0);
        EXPECT_EQ(LocalDB::getCarStartMaintainTime("Golf"), 0);
    });
}

TEST_F(PlayerStore, StarsOpenChaptersAndRecordsDependOnTheKindOfRace) {
    start(at(2026, 3, 6), [](GameRun&) {
        XGameConfigs& config = *XGameConfigs::instance;
        config.matchLevels[1].unlockStarNum = 2;
        config.matchLevels[2].unlockStarNum = 3;
        LocalDB::updateSubLevelStar(0, 1, 3);
        // A worse result on the same level changes nothing: the total is 3, neither 5 nor 2.
        LocalDB::updateSubLevelStar(0, 1, 2);
        EXPECT_EQ(LocalDB::totalStar, 3);
        EXPECT_TRUE(LocalDB::isBigLevelUnlocked(1) && LocalDB::isBigLevelUnlocked(2) && !LocalDB::isBigLevelUnlocked(3));
        EXPECT_EQ(LocalDB::getCurMaxBigLv(), 2);

        XGameConfigs::Match match;
        // updateLevelBestTime() is not told the kind of race. It takes it from this pointer, so
        // match must live as long as it is used.
        XGlobal::curCfgMatch = &match;
        using Type = XGameConfigs::MatchType;
        // In a Classic race the shorter time is the record, in an Elimination the longer one. The
        // type also serves as the level number, so the two records do not mix.
        for (auto [type, best] : {std::pair(Type::Classic, 60.0f), {Type::Elimination, 70.0f}}) {
            match.type = type;
            const int race = static_cast<int>(type);
            LocalDB::updateLevelBestTime(0, race, 60);
            LocalDB::updateLevelBestTime(0, race, 70);
            EXPECT_EQ(LocalDB::getLevelBestTime(0, race), best);
        }
    });
}

TEST_F(PlayerStore, BestTimesOfEarlierRoadsGiveWayToTheFirstNewOnes) {
    GameRun game({.scene = ""});
    SceneObject::create("Configs")->add<XGameConfigs>();
    Settings::setFloat("BestTime12", 50);
    Settings::setInt("SubLvStar12", 3);
    Settings::setInt("LstBstTE9172_spring1", 50000);
    LocalDB::init();
    const int finished = LocalDB::getStatisticsMatchLevelCount();
    // The old times are gone, 0 and -1 meaning that there is none, but the level still counts as
    // finished.
    EXPECT_EQ(LocalDB::getLevelBestTime(1, 2), 0);
    EXPECT_EQ(LocalDB::getEventBestMillisecond("E9172_spring1"), -1);
    EXPECT_TRUE(LocalDB::wasLevelFinished(1, 2));

    // 80 is slower than the old 50 and still becomes the record; 90 then has to lose against it.
    for (float time : {80.0f, 90.0f}) LocalDB::updateLevelBestTime(1, 2, time, false);
    LocalDB::updateEventBestMillisecond(80000, "E9172_spring1");
    EXPECT_EQ(LocalDB::getLevelBestTime(1, 2), 80);
    EXPECT_EQ(LocalDB::getEventBestMillisecond("E9172_spring1"), 80000);
    EXPECT_EQ(LocalDB::getStatisticsMatchLevelCount(), finished) << "that race was counted long ago";
    EXPECT_EQ(Settings::getInt("SubLvStar12"), 3);
}

TEST_F(PlayerStore, ExtremeStoredNumbersAreHarmless) {
    using Limits = std::numeric_limits<int>;
    for (const int extreme : {Limits::max(), Limits::min()})
        start(
            at(2026, 3, 6),
            [](GameRun&) {
                EXPECT_TRUE(LocalDB::popupQueue == 0 || LocalDB::popupQueue == 1);
                EXPECT_TRUE(LocalDB::loginDay >= 1 && LocalDB::loginDay <= 7);
                // The stored count is dropped and worked out again, and this store holds no
                // finished level.
                EXPECT_EQ(LocalDB::getStatisticsMatchLevelCount(), 0) << "counted anew";
                // A start adds one to the count. If the largest int wrapped around, the result
                // would be exactly the smallest one.
                EXPECT_GT(LocalDB::openGameCount, Limits::min());
                const int licencesShown = LocalDB::driverLicenseUpgradeAnimationStep;
                EXPECT_TRUE(licencesShown >= 0 && licencesShown <= 4) << "the driver's page would open again and again";
                // Adds the stored time to itself. It is the largest signed 64-bit number, so a
                // plain sum would overflow; the result has to stay positive.
                LocalDB::updateDrivingTime(LocalDB::drvingTime);
                EXPECT_GT(LocalDB::drvingTime, 0);
            },
            [extreme] {
                for (const char* key :
                     {"PopupQueue", ".loginDay", "LvNumSt", "ModNumSt", "EnterGameCount", "LGGCt", "LstWeek", "DLUpAnRStep"})
                    Settings::setInt(key, extreme);
                Settings::setInt("VerSt", 0);
                Settings::setText("DrvingTime", "9223372036854775807");
            });
}

TEST_F(PlayerStore, AGiftFromOutsideCannotTouchThePlayersValues) {
    start(at(2026, 3, 6), [](GameRun&) {
        LocalDB::updateGold(500);
        LocalDB::updateCarTopSpeedLevel("Golf", 3);
        // Some of these ids equal keys of the store itself. Used as keys unchanged, they would
        // overwrite the gold and the level set above.
        for (const char* id : {"Gold", "TopSpdLvGolf", "", "gift-7"}) {
            XGlobal::returnGift = std::make_shared<XGlobal::ReturnGift>(XGlobal::ReturnGift{.giftID = id, .goods = {}});
            LocalDB::deleteReturnGift();
            XGlobal::VideoGift gift;
            gift.videoGiftId = id;
            gift.updateState(false);
            gift.updateState(true);
        }
        EXPECT_EQ(Settings::getFloat("Gold"), 500);
        EXPECT_EQ(LocalDB::getCarTopSpeedLevel("Golf"), 3);
        EXPECT_FALSE(Settings::hasKey(""));
        // foreignKey() turns an id from outside into a key of its own, apart from the player's
        // values.
        EXPECT_EQ(Settings::getInt(store::foreignKey("gift-7")), 1);
    });
}

} // namespace
