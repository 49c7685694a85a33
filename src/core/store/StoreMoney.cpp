/*
 * Keeps the player's balances and lifetime counters, in the store and partly in memory. An update
 * of one of the seven currencies from gold to the S key goes through change, which reports it,
 * moves a counter and then stores the new balance; snowballs take a shorter way without report or
 * counter. The statistics counters have no copy in memory: they are read, added to and written
 * back at each change. loadMoney has to run before the first update, because the balances start at
 * 0 in memory and an update would store a sum built on that 0 over the saved one.
 */
#include "core/store/StoreMoney.h"

#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "core/services/UserDataStatisticsManager.h"
#include "core/store/StoreCareer.h"
#include "core/store/StoreCars.h"
#include "core/store/StoreKeys.h"

using namespace store;

namespace {

// Adds to the stored counter, stopping at the limits of int, and stores it before any upload. A
// negative addNum lowers the counter, which may pass below 0. The upload carries the new total,
// not the change: a counter of 100 with addNum -30 stores 70 and sends 70.
void addToCounter(const Int& key, int addNum, bool uploadData, StatisticsDataType type) {
    const int value = plus(read(key), addNum);
    write(key, value);
    if (uploadData) UserDataStatisticsManager::Instance().UploadSingleStatistics(type, value, {});
}

using Counter = void (*)(int, bool);

// Reports the change, counts it and stores the new balance.
void change(const Float& key, float& balance, float addNum, bool uploadStatistics, const std::string& earnText,
            const std::string& spendText, Counter gain, Counter spend) {
    // The report and the counter take whole numbers, while the balance below moves by the full
    // addNum, fraction included.
    const int amount = maths::truncToInt(addNum);
    // The text ends in a no-break space, which is part of what analytics receives. Trimming it
    // would send a different pool name.
    const std::string pool = "VC_Pool\u00A0";
    // An addNum of 0 is neither reported nor counted, but the balance is still written below.
    if (addNum > 0) {
        AnalyticsState::TrackEvent_Pim("Virtual_Currency", pool, earnText, amount);
        gain(amount, uploadStatistics);
    } else if (addNum < 0) {
        // The sign is turned, so that a spend of 80 is reported as 80.
        AnalyticsState::TrackEvent_Pim("Virtual_Currency", pool, spendText, maths::truncToInt(-addNum));
        // The amount stays negative here, since the counter is shared with the gains and has to
        // fall.
        spend(amount, uploadStatistics);
    }
    // A spend larger than the balance empties it: 50 with addNum -80 gives -30, stored as 0, while
    // the report and the counter have taken the full 80. Callers who need the price to be covered
    // must compare it with the balance first.
    const float sum = balance + addNum;
    keep(key, balance, sum > 0 ? sum : 0.0f);
}

} // namespace

// This and the six methods below differ just in the key, the balance, the two event texts and the
// pair of counter methods. The key and the balance must belong together, as change adds to the one
// in memory and writes the sum under the other. The spend text for gold ends in a no-break space,
// which the other currencies' texts lack.
void StoreMoney::updateGold(float addNum, bool uploadStatistics) {
    change(keys::gold, gold, addNum, uploadStatistics, "VC_CoinPool_Earn", "VC_CoinPool_Spend\u00A0",
           updateStatisticsGainGoldCount, updateStatisticsSpendGoldCount);
}
void StoreMoney::updateDiamond(float addNum, bool uploadStatistics) {
    change(keys::diamond, diamond, addNum, uploadStatistics, "VC_GemPool_Earn", "VC_GemPool_Spend",
           updateStatisticsGainDiamondCount, updateStatisticsSpendDiamondCount);
}
void StoreMoney::updateDKey(float addNum, bool uploadStatistics) {
    change(keys::dKey, dKey, addNum, uploadStatistics, "VC_DKeyPool_Earn", "VC_DKeyPool_Spend", updateStatisticsGainDKeyCount,
           updateStatisticsSpendDKeyCount);
}
void StoreMoney::updateCKey(float addNum, bool uploadStatistics) {
    change(keys::cKey, cKey, addNum, uploadStatistics, "VC_CKeyPool_Earn", "VC_CKeyPool_Spend", updateStatisticsGainCKeyCount,
           updateStatisticsSpendCKeyCount);
}
void StoreMoney::updateBKey(float addNum, bool uploadStatistics) {
    change(keys::bKey, bKey, addNum, uploadStatistics, "VC_BKeyPool_Earn", "VC_BKeyPool_Spend", updateStatisticsGainBKeyCount,
           updateStatisticsSpendBKeyCount);
}
void StoreMoney::updateAKey(float addNum, bool uploadStatistics) {
    change(keys::aKey, aKey, addNum, uploadStatistics, "VC_AKeyPool_Earn", "VC_AKeyPool_Spend", updateStatisticsGainAKeyCount,
           updateStatisticsSpendAKeyCount);
}
void StoreMoney::updateSKey(float addNum, bool uploadStatistics) {
    change(keys::sKey, sKey, addNum, uploadStatistics, "VC_SKeyPool_Earn", "VC_SKeyPool_Spend", updateStatisticsGainSKeyCount,
           updateStatisticsSpendSKeyCount);
}

// Replaces the amount that is due and does not add to it, so 0 clears it.
void StoreMoney::updateUnclaimedGold(int unclaimed) { write(keys::unclaimedGold, unclaimed); }
// Pays the stored amount through updateGold, so it is reported and counted like other earnings.
// Clearing it afterwards makes a second call return early; without that the same gold would be
// paid again.
void StoreMoney::payUnclaimedGold() {
    const int unclaimed = read(keys::unclaimedGold);
    if (unclaimed <= 0) return;
    // Lives until the method returns, so that it spans both the payment and the clearing.
    const Settings::Group together;
    updateGold(static_cast<float>(unclaimed));
    updateUnclaimedGold(0);
}

void StoreMoney::updateStatisticsGainGoldCount(int addNum, bool uploadData) {
    addToCounter(keys::goldGained, addNum, uploadData, StatisticsDataType::GainGold);
}
// Expects a negative addNum, as change passes it; a positive one would raise the counter shared
// with the gains. The spend methods of the other currencies follow the same rule.
void StoreMoney::updateStatisticsSpendGoldCount(int addNum, bool uploadData) {
    addToCounter(keys::goldGained, addNum, uploadData, StatisticsDataType::SpendGold);
}
void StoreMoney::updateStatisticsGainDiamondCount(int addNum, bool uploadData) {
    addToCounter(keys::diamondsGained, addNum, uploadData, StatisticsDataType::GainDiamond);
}
void StoreMoney::updateStatisticsSpendDiamondCount(int addNum, bool uploadData) {
    addToCounter(keys::diamondsGained, addNum, uploadData, StatisticsDataType::SpendDiamond);
}
void StoreMoney::updateStatisticsGainDKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::dKeysGained, addNum, uploadData, StatisticsDataType::GainDKey);
}
void StoreMoney::updateStatisticsSpendDKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::dKeysGained, addNum, uploadData, StatisticsDataType::SpendDKey);
}
void StoreMoney::updateStatisticsGainCKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::cKeysGained, addNum, uploadData, StatisticsDataType::GainCKey);
}
void StoreMoney::updateStatisticsSpendCKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::cKeysGained, addNum, uploadData, StatisticsDataType::SpendCKey);
}
void StoreMoney::updateStatisticsGainBKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::bKeysGained, addNum, uploadData, StatisticsDataType::GainBKey);
}
void StoreMoney::updateStatisticsSpendBKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::bKeysGained, addNum, uploadData, StatisticsDataType::SpendBKey);
}
void StoreMoney::updateStatisticsGainAKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::aKeysGained, addNum, uploadData, StatisticsDataType::GainAKey);
}
void StoreMoney::updateStatisticsSpendAKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::aKeysGained, addNum, uploadData, StatisticsDataType::SpendAKey);
}
void StoreMoney::updateStatisticsGainSKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::sKeysGained, addNum, uploadData, StatisticsDataType::GainSKey);
}
void StoreMoney::updateStatisticsSpendSKeyCount(int addNum, bool uploadData) {
    addToCounter(keys::sKeysGained, addNum, uploadData, StatisticsDataType::SpendSKey);
}
void StoreMoney::updateStatisticsMatchLevelCount(int addNum, bool uploadData) {
    addToCounter(keys::racesWithTime, addNum, uploadData, StatisticsDataType::MatchLevelCount);
}
int StoreMoney::getStatisticsMatchLevelCount() { return read(keys::racesWithTime); }
void StoreMoney::updateStatisticsUpgradeCarCount(int addNum, bool uploadData) {
    addToCounter(keys::upgradesBought, addNum, uploadData, StatisticsDataType::UpgradeCarCount);
}
void StoreMoney::updateStatisticsModPartCount(int addNum, bool uploadData) {
    addToCounter(keys::partsOwned, addNum, uploadData, StatisticsDataType::ModPartCount);
}
void StoreMoney::updateStatisticsCarDamageCount(int addNum, bool uploadData) {
    addToCounter(keys::carsWornOut, addNum, uploadData, StatisticsDataType::CarDamageCount);
}
void StoreMoney::updateStatisticsCarMaintainCount(int addNum, bool uploadData) {
    addToCounter(keys::repairsStarted, addNum, uploadData, StatisticsDataType::CarMaintainCount);
}

// Adds without the floor that change has: 5 with a count of -8 leaves -3.
void StoreMoney::updateSnowBall(int count) { keep(keys::snowBall, snowBall, snowBall + static_cast<float>(count)); }

// The version is stored once an upload of all statistics has succeeded, so this stays false after
// a failed one.
bool StoreMoney::statisticsDataHasInit() { return read(keys::statisticsVersion) > 0; }

// Derives two counters from the saved game, finished races and owned parts, and leaves the others
// as they are. Both are written as totals, not added, so a repeated run does not count anything
// twice. Without a config the counting is skipped, but the upload still goes out.
void StoreMoney::initStatisticsData() {
    if (const XGameConfigs* config = XGameConfigs::instance) {
        int races = 0;
        for (int chapter = 0; const auto& level : config->matchLevels) {
            // Chapter and race are positions in the config, counted from 0, and serve as the
            // indices for the career lookup.
            for (int race = 0; race < static_cast<int>(level.matches.size()); ++race)
                if (StoreCareer::wasLevelFinished(chapter, race)) ++races;
            ++chapter;
        }
        write(keys::racesWithTime, races);

        int parts = 0;
        for (int idx = 0; const auto& car : config->cars) {
            // The index moves on inside the test, so it keeps step with the list even when a
            // locked car is skipped.
            if (!StoreCars::isCarUnlocked(idx++, car.name)) continue;
            // Asks for 20 parts of 10 kinds, 200 lookups for an unlocked car. These bounds are
            // fixed here and do not follow the config.
            for (int part = 0; part < 20; ++part)
                for (int kind = 0; kind < 10; ++kind) // plates are not counted
                    if (StoreCars::isCarStateUnlocked(car.name, part, static_cast<StoreEnums::UpStateCar>(kind))) ++parts;
        }
        write(keys::partsOwned, parts);
    }
    // The callback captures nothing, so it does not depend on this method still running when the
    // answer comes.
    UserDataStatisticsManager::Instance().UploadAllStatistics({}, [](bool success) {
        if (success) write(keys::statisticsVersion, curStatisticsVersion);
    });
}

// A sum that does not fit in 64 bits is dropped, and both the stored time and its mirror keep the
// old value. The counters in int stop at their limit instead.
void StoreMoney::updateDrivingTime(std::int64_t seconds) {
    std::int64_t sum;
    if (!__builtin_add_overflow(drvingTime, seconds, &sum)) keep(keys::drivingTime, drvingTime, sum);
}
void StoreMoney::updateGet1stCount(int count) { keep(keys::firstPlaces, get1stCount, plus(get1stCount, count)); }

// Fills the mirrors without writing anything. The statistics counters and the unclaimed gold are
// absent because they are read from the store when needed.
void StoreMoney::loadMoney() {
    gold = read(keys::gold);
    diamond = read(keys::diamond);
    dKey = read(keys::dKey);
    cKey = read(keys::cKey);
    bKey = read(keys::bKey);
    aKey = read(keys::aKey);
    sKey = read(keys::sKey);
    snowBall = read(keys::snowBall);
    get1stCount = read(keys::firstPlaces);
    drvingTime = read(keys::drivingTime);
}

// Spare: nothing in the game calls these.

int StoreMoney::getStatisticsGainGoldCount() { return read(keys::goldGained); }
// Reads the same counter as the getter for gains: after 500 earned and 200 spent, both return 300.
// The pairs below work alike.
int StoreMoney::getStatisticsSpendGoldCount() { return read(keys::goldGained); }
int StoreMoney::getStatisticsGainDiamondCount() { return read(keys::diamondsGained); }
int StoreMoney::getStatisticsSpendDiamondCount() { return read(keys::diamondsGained); }
int StoreMoney::getStatisticsGainDKeyCount() { return read(keys::dKeysGained); }
int StoreMoney::getStatisticsSpendDKeyCount() { return read(keys::dKeysGained); }
int StoreMoney::getStatisticsGainCKeyCount() { return read(keys::cKeysGained); }
int StoreMoney::getStatisticsSpendCKeyCount() { return read(keys::cKeysGained); }
int StoreMoney::getStatisticsGainBKeyCount() { return read(keys::bKeysGained); }
int StoreMoney::getStatisticsSpendBKeyCount() { return read(keys::bKeysGained); }
int StoreMoney::getStatisticsGainAKeyCount() { return read(keys::aKeysGained); }
int StoreMoney::getStatisticsSpendAKeyCount() { return read(keys::aKeysGained); }
int StoreMoney::getStatisticsGainSKeyCount() { return read(keys::sKeysGained); }
int StoreMoney::getStatisticsSpendSKeyCount() { return read(keys::sKeysGained); }
int StoreMoney::getStatisticsUpgradeCarCount() { return read(keys::upgradesBought); }
int StoreMoney::getStatisticsModPartCount() { return read(keys::partsOwned); }
int StoreMoney::getStatisticsCarDamageCount() { return read(keys::carsWornOut); }
int StoreMoney::getStatisticsCarMaintainCount() { return read(keys::repairsStarted); }
// Separate from updateSnowBall, which does not touch this number; the sum runs on until
// resetCurrentEventSnowBall.
void StoreMoney::updateThisEventGotSnowBall(int count) { thisEventGotSnowBall = plus(thisEventGotSnowBall, count); }
void StoreMoney::resetCurrentEventSnowBall() { thisEventGotSnowBall = 0; }
