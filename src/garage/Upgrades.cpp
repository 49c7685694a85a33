/*
 * Works out and stores the upgrade levels of a car's four figures. One table ties a figure to its
 * saved level, its fields in the configuration and its report name, and the functions below go
 * through it instead of branching on the figure. Levels live in LocalDB under the car's name; the
 * number of entries in the car's price list is the highest level. raise and raiseAll take no
 * payment: they write the level and then pass the news on to missions, reports and experience, so
 * the caller must have charged first.
 */
#include "garage/Upgrades.h"

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "core/services/Analytics.h"
#include "economy/EconomyState.h"
#include "engine/io/Settings.h"
#include "garage/GarageState.h"

namespace upgrades {

namespace {

struct StatInfo {
    int (*read)(const std::string&);
    void (*write)(const std::string&, int);
    float Car::*base;
    float XGameConfigs::*perLevel;
    float XGameConfigs::*most; // full scale of the bar
    float XGameConfigs::Price::*price;
    const char *unit, *event;
};

// The table is indexed by the enum's number, so its rows must keep the order TopSpeed, Acc,
// NosSpeed, Handle. A new stat needs its row in the same place.
const StatInfo& info(Stat stat) {
    using C = XGameConfigs;
    static const StatInfo all[] = {
        {&LocalDB::getCarTopSpeedLevel, &LocalDB::updateCarTopSpeedLevel, &Car::topSpeed, &C::topSpeedPerLevel, &C::maxTopSpeed,
         &C::Price::topSpeed, "km/h", "UpgradeTop"},
        {&LocalDB::getCarAccLevel, &LocalDB::updateCarAccLevel, &Car::acc, &C::accPerLevel, &C::maxAcc, &C::Price::acc, "s",
         "UpgradeAcc"},
        {&LocalDB::getCarNosSpeedLevel, &LocalDB::updateCarNosSpeedLevel, &Car::nosSpeed, &C::nosSpeedPerLevel, &C::maxNosSpeed,
         &C::Price::nosSpeed, "km/h", "UpgradeNos"},
        {&LocalDB::getCarHandleLevel, &LocalDB::updateCarHandleLevel, &Car::handle, &C::handlePerLevel, &C::maxHandle,
         &C::Price::handle, "s", "UpgradeHandle"},
    };
    return all[static_cast<std::size_t>(stat)];
}

} // namespace

int most(const Car& car) { return static_cast<int>(car.upgradePrices.size()); }
int level(const Car& car, Stat stat) { return info(stat).read(car.name); }
// The zero floor keeps a saved level above the price list from cancelling steps missing elsewhere:
// with 5 steps and levels 5, 3, 6, 0 the sum is 0 + 2 + 0 + 5 = 7.
int levelsLeft(const Car& car) {
    int left = 0;
    for (Stat stat : kStats) left += std::max(0, most(car) - level(car, stat));
    return left;
}
// Also true for a car without any price steps, which is why markFull asks for most(car) > 0 as
// well.
bool isFull(const Car& car) { return levelsLeft(car) == 0; }

float value(const Car& car, Stat stat, int level) {
    const StatInfo& its = info(stat);
    return car.*its.base + XGameConfigs::instance->*its.perLevel * static_cast<float>(level);
}

float share(Stat stat, float value) {
    const float full = XGameConfigs::instance->*info(stat).most;
    // Fewer seconds must give a longer bar: 5 s becomes 27.78 / 5 = 5.56, so maxAcc is compared in
    // m/s². The floor of 0.1 s prevents a division by zero.
    if (stat == Stat::Acc) value = 27.78f / std::max(value, 0.1f); // from seconds to 100 km/h to m/s²
    return full > 0 ? maths::clamp01(value / full) : 0;
}

const char* unit(Stat stat) { return info(stat).unit; }
const char* eventName(Stat stat) { return info(stat).event; }
// Five significant digits without trailing zeros, which also hides float noise such as 6.5000002.
std::string figure(float value) { return fmt::format("{:.5g}", value); }

// Entry 0 pays for the step from level 0 to 1. From the highest level there is no further step,
// and the result is 0.
float price(const Car& car, Stat stat, int level) {
    return level >= 0 && level < most(car) ? car.upgradePrices[static_cast<std::size_t>(level)].*info(stat).price : 0;
}
XGameConfigs::PriceType currency(const Car& car, int level) {
    return level >= 0 && level < most(car) ? car.upgradePrices[static_cast<std::size_t>(level)].priceType
                                           : XGameConfigs::PriceType::Gold;
}

int experienceLeft(const Car& car) {
    const int carIdx = GarageState::getCarIdx(car);
    int left = 0;
    for (Stat stat : kStats)
        left += GarageState::getCarAllUpgradeExp(carIdx) - GarageState::getCarAllUpgradeGotExp(carIdx, level(car, stat));
    return left;
}

void raise(const Car& car, Stat stat) {
    // The level is read back from storage, so two calls in a row raise it by two, up to the limit.
    const int next = level(car, stat) + 1;
    if (next > most(car)) return;
    const Settings::Group together;
    info(stat).write(car.name, next);
    LocalDB::updateUpgradeGuideState(false); // learnt
    // Must follow the write, because it reads the levels again to see whether this was the last
    // missing one.
    markFull(car);
    EconomyState::updateUpgradeCarMission();
    AnalyticsState::TrackEvent_Car(GarageState::getCarIdx(car), car.name, eventName(stat), 1);
    GarageState::calculateAllGotExp(true, false);
}

void raiseAll(const Car& car) {
    const Settings::Group together;
    // Counted before the writes, since afterwards nothing is left to count. With 5 steps and
    // levels 2, 5, 0, 5 the mission advances by 3 + 5 = 8, while the report gets a single event.
    const int levels = levelsLeft(car);
    if (levels == 0) return;
    for (Stat stat : {Stat::Acc, Stat::Handle, Stat::NosSpeed, Stat::TopSpeed}) info(stat).write(car.name, most(car));
    LocalDB::updateUpgradeGuideState(false);
    markFull(car);
    EconomyState::countMission(XGameConfigs::MissionType::UpgradeCar, levels);
    AnalyticsState::TrackEvent_Car(GarageState::getCarIdx(car), car.name, "UpgradeMax", 1);
    GarageState::calculateAllGotExp(true, false);
}

void markFull(const Car& car) {
    if (most(car) > 0 && isFull(car) && !LocalDB::isCarFullLv(car.name)) LocalDB::updateCarFullLv(car.name, true, true);
}

bool isForVideo(int carIdx, Stat stat) {
    // The saved type is one higher than the enum, 1 for TopSpeed to 4 for Handle, so a stored 0
    // matches no figure.
    return LocalDB::hasRewardADToUpgrade && !LocalDB::upgradeGuideState && EconomyState::hasRewardVideos() &&
           LocalDB::GetADUpgradeType(carIdx) == static_cast<int>(stat) + 1;
}

} // namespace upgrades
