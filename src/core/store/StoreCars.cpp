/*
 * Keeps what the player has done to each car in the key-value settings: upgrade levels, ownership,
 * fitted parts, wear, repairs, video upgrades and timed trials. Most functions read or write a
 * single key built from a car name, so there is hardly any state in memory besides
 * hasRewardADToUpgrade and the two current indexes. Unlocking cars and parts also reports to
 * missions, statistics and the count of new parts, which is why the old state is read before the
 * new one is written. A few values are keyed by catalogue position, and followCarOrder must
 * realign those before anything reads them.
 */
#include "core/store/StoreCars.h"

#include <algorithm>
#include <cmath>

#include "core/RoomCalls.h"
#include "core/config/CarCatalogue.h"
#include "core/config/RemoteConfig.h"
#include "core/services/Analytics.h"
#include "core/services/UserDataStatisticsManager.h"
#include "core/store/StoreKeys.h"
#include "core/store/StoreMoney.h"
#include "engine/Log.h"

using namespace store;

using UpStateCar = StoreEnums::UpStateCar;
using CarRange = XGameConfigs::CarRange;
using MissionType = XGameConfigs::MissionType;

namespace {

// The key word starts the key of the fitted part and also goes into the ownership key, so changing
// one cuts players off from what they have saved under it.
struct PartKind {
    std::string_view keyWord;
    int stockPart; // fitted while nothing is stored
    bool shared;   // owned for every car at once
};
// The table is indexed by the number of the enumerator, so its rows must stay in the order of
// UpStateCar. A swapped row would read and write the keys of another kind.
const PartKind* kindOf(UpStateCar kind) {
    static constexpr PartKind kinds[] = {
        {"carupstatecolor", -1, false},  {"carupstatetail", 0, false},       {"carupstatewheel", -1, true},
        {"carupstatehood", 0, false},    {"carupstatebumpersF", 0, false},   {"carupstatebumpersR", 0, false},
        {"carupstateexhaust", 0, false}, {"carupstatesideskirts", 0, false}, {"carupstateDecal", -1, false},
        {"carupstateNitroFx", 0, true},  {"carupstateLicense", 0, true},
    };
    // A negative number turns into a huge one in this cast, so the single comparison rejects both
    // ends. Callers get null for an unknown kind and store nothing under it.
    const auto index = static_cast<std::size_t>(kind);
    return index < std::size(kinds) ? &kinds[index] : nullptr;
}

// Level 0 is written but not counted, so resetting a car does not pass for an upgrade.
void storeLevel(const Int& key, const std::string& carName, int level) {
    write(key, level, carName);
    if (level > 0) StoreMoney::updateStatisticsUpgradeCarCount(1, true);
}

// Empty for a part that all cars share.
std::string ownerOf(UpStateCar kind, const std::string& carName, int part) {
    // Decals are split by number: those below kOwnDecals are shared, while kOwnDecals itself and
    // higher ones belong to the one car. The table cannot express that, so its decal row says not
    // shared and the test here adds the rest.
    const PartKind* known = kindOf(kind);
    const bool shared = (known && known->shared) || (kind == UpStateCar::Decal && part < catalogue::kOwnDecals);
    return shared ? std::string() : carName;
}

// Paints have no place in the inventory.
bool isNewInInventory(UpStateCar kind, const std::string& carName, int part) {
    // A part counts only while it is both owned and flagged as new. Code that changes either
    // condition compares this result before and after to correct the count.
    return kind != UpStateCar::COLOR && StoreCars::isCarStateUnlocked(carName, part, kind) &&
           StoreCars::isInventoryItemNew(kind, carName, part);
}

} // namespace

int StoreCars::getCarTopSpeedLevel(const std::string& carName) { return read(keys::topSpeedLevel, carName); }
int StoreCars::getCarAccLevel(const std::string& carName) { return read(keys::accLevel, carName); }
int StoreCars::getCarNosSpeedLevel(const std::string& carName) { return read(keys::nosSpeedLevel, carName); }
int StoreCars::getCarHandleLevel(const std::string& carName) { return read(keys::handleLevel, carName); }
void StoreCars::updateCarTopSpeedLevel(const std::string& carName, int level) { storeLevel(keys::topSpeedLevel, carName, level); }
void StoreCars::updateCarAccLevel(const std::string& carName, int level) { storeLevel(keys::accLevel, carName, level); }
void StoreCars::updateCarNosSpeedLevel(const std::string& carName, int level) { storeLevel(keys::nosSpeedLevel, carName, level); }
void StoreCars::updateCarHandleLevel(const std::string& carName, int level) { storeLevel(keys::handleLevel, carName, level); }

bool StoreCars::isCarFullLv(const std::string& carName) { return read(keys::fullyUpgraded, carName); }
// The previous value is not checked, so each call with full and updateTask set counts the mission
// once more. Call it that way only when the car becomes full.
void StoreCars::updateCarFullLv(const std::string& carName, bool full, bool updateTask) {
    write(keys::fullyUpgraded, full, carName);
    if (full && updateTask) RoomCalls::countMission(MissionType::FullLevelCar);
}

// Ownership may be recorded under the position or under the name, and either is enough.
// updateCarUnlocked writes the name; records by position are kept with their car by
// followCarOrder.
bool StoreCars::isCarUnlocked(int idx, const std::string& carName) {
    return read(keys::carUnlocked, idx) || read(keys::carUnlocked, carName);
}

void StoreCars::updateCarUnlocked(int carIdx, const std::string& carName, bool unlock, bool updateTaskAchieve) {
    std::string name = CarCatalogue::getCarNameByIdx(carIdx);
    if (!carName.empty()) {
        name = carName;
        carIdx = CarCatalogue::getCarIdxByName(carName, 0);
    }
    // Must be read before the write below. It keeps a repeated unlock from counting the missions,
    // the win and the analytics again.
    const bool owned = isCarUnlocked(carIdx, name);
    if (unlock && updateTaskAchieve && !owned) {
        RoomCalls::countMission(MissionType::TotalCar);
        // A car that is not in the catalogue or has no range counts for TotalCar alone. Otherwise
        // the range number is subtracted: range number 1 gives the mission numbered one below
        // DRangeCar.
        if (const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx); car && car->carRangeId != CarRange::None) {
            // The mission numbers run from S down to D.
            RoomCalls::countMission(
                static_cast<MissionType>(static_cast<int>(MissionType::DRangeCar) - static_cast<int>(car->carRangeId)));
            AnalyticsState::TrackEvent_Firebase("unlock_car", "action," + std::string(nameOf(car->carRangeId)) + "_" + name);
        }
        if (carIdx >= 0) RoomCalls::carWon(name);
        UserDataStatisticsManager::Instance().UploadSingleStatistics(StatisticsDataType::CarCount, getTotalUnlockedCarCount(),
                                                                     {});
    }
    if (name.empty()) return;

    if (!owned && unlock && (name == "Golf" || name == "Camaro" || name == "M3"))
        AnalyticsState::reportSecondDay("unlock_car_" + name);
    write(keys::carUnlocked, unlock, name);
    if (!owned) RoomCalls::carsChanged();
}

int StoreCars::getTotalUnlockedCarCount() {
    int cars = 0;
    // Without a catalogue the count is 0. The position advances for locked cars too, as it must
    // stay in step with the name beside it.
    if (const XGameConfigs* config = XGameConfigs::instance)
        for (int idx = 0; const auto& car : config->cars)
            if (isCarUnlocked(idx++, car.name)) ++cars;
    return cars;
}

// The fitted part is stored for each car, even for kinds that are owned by all cars. With nothing
// stored, a hood gives 0 and a wheel -1; an unknown kind gives -1 as well.
int StoreCars::getCarCurState(const std::string& carName, UpStateCar upstate) {
    const PartKind* kind = kindOf(upstate);
    return kind ? Settings::getInt(keyText(kind->keyWord, carName), kind->stockPart) : -1;
}

// Fitting a part also ends its time as new. Ownership is not checked here, so the caller must have
// made sure of it.
void StoreCars::updateCarCurSTATE(const std::string& carName, int Idx, UpStateCar upstate) {
    if (const PartKind* kind = kindOf(upstate)) Settings::setInt(keyText(kind->keyWord, carName), Idx);
    if (!isInventoryItemNew(upstate, carName, Idx)) return;
    // Has to be taken before the flag is cleared, because it reads that flag. An unowned part or a
    // paint loses its flag without lowering the count, as it was never in it.
    const bool counted = isNewInInventory(upstate, carName, Idx);
    updateInventoryItemNewState(upstate, carName, Idx, false);
    if (counted) RoomCalls::newPartsChanged(-1);
}

bool StoreCars::isCarStateUnlocked(const std::string& carName, int stateIdx, UpStateCar state) {
    const PartKind* kind = kindOf(state);
    return kind && read(keys::partOwned, kind->keyWord, ownerOf(state, carName, stateIdx), stateIdx);
}

void StoreCars::updateCarStateUnlocked(const std::string& carName, int stateIdx, bool unlock, UpStateCar state,
                                       bool uploadStatistics) {
    if (unlock && uploadStatistics) AnalyticsState::TrackEvent_Firebase("refit_car");
    // Comparing before and after moves the count only on a real change. For a flagged hood,
    // unlocking goes from false to true and adds 1, unlocking it again adds nothing, and locking
    // it takes 1 off.
    const bool counted = isNewInInventory(state, carName, stateIdx);
    if (const PartKind* kind = kindOf(state))
        write(keys::partOwned, unlock, kind->keyWord, ownerOf(state, carName, stateIdx), stateIdx);
    if (isNewInInventory(state, carName, stateIdx) != counted) RoomCalls::newPartsChanged(counted ? -1 : 1);
    if (unlock) StoreMoney::updateStatisticsModPartCount(1, uploadStatistics);
}

bool StoreCars::isInventoryItemNew(UpStateCar UpState, const std::string& carName, int modIdx) {
    // For these three kinds, number 0 is an ordinary item that can be new. For the other known
    // kinds, 0 is the stock part and never new.
    const bool hasStockPart = UpState != UpStateCar::COLOR && UpState != UpStateCar::WHEEL && UpState != UpStateCar::Decal;
    if (modIdx == 0 && hasStockPart && kindOf(UpState)) return false;
    // The separators keep numbers apart: without them, shared kind 1 with part 12 and kind 11 with
    // part 2 would both end in 112. The kind is saved as a number, so renumbering UpStateCar would
    // attach old flags to other parts.
    return read(keys::itemNew, static_cast<int>(UpState), "_", ownerOf(UpState, carName, modIdx), "_", modIdx);
}
void StoreCars::updateInventoryItemNewState(UpStateCar UpState, const std::string& carName, int modIdx, bool state) {
    write(keys::itemNew, state, static_cast<int>(UpState), "_", ownerOf(UpState, carName, modIdx), "_", modIdx);
}

// Each part is unlocked before it is fitted. If a part is flagged as new, unlocking adds 1 to the
// count and fitting takes it off again, so a fresh car leaves no new parts behind.
void StoreCars::initCarCurState(const std::string& carName) {
    const int color = CarCatalogue::getCarDefColorSaveKey(CarCatalogue::getCarIdxByName(carName, 0));
    updateCarCurSTATE(carName, color, UpStateCar::COLOR);
    updateCarStateUnlocked(carName, color, true, UpStateCar::COLOR, false);
    for (UpStateCar kind :
         {UpStateCar::BumpersF, UpStateCar::BumpersR, UpStateCar::Decal, UpStateCar::Exhaust, UpStateCar::Hood,
          UpStateCar::SideSkirts, UpStateCar::TAIL, UpStateCar::License, UpStateCar::WHEEL, UpStateCar::NitroFx}) {
        updateCarStateUnlocked(carName, 0, true, kind, false);
        updateCarCurSTATE(carName, 0, kind);
    }
    // The eleven unlocks above were counted with uploading switched off. Adding 0 with it switched
    // on leaves the number alone and sends it once.
    StoreMoney::updateStatisticsModPartCount(0, true);
}
bool StoreCars::getModInitState(const std::string& carName) { return read(keys::waitsForParts, carName); }
void StoreCars::updateModInitState(const std::string& carName, bool state) { write(keys::waitsForParts, state, carName); }

float StoreCars::getCarReducedMaintainNum(const std::string& carName) { return read(keys::wear, carName); }

// A negative amount repairs. Damage is judged by the wear before this call: 98 plus 1 counts as
// damage, 97 plus 3 does not, although 100 is stored. Wear above 100 is cut, so 99 plus 5 also
// gives 100.
void StoreCars::updateCarReducedMaintainNum(const std::string& carName, float reducedMaintainNum, bool uploadStatistics) {
    const float old = getCarReducedMaintainNum(carName);
    float worn = old + reducedMaintainNum;
    if (worn <= 0) {
        // A car without wear has nothing left to repair, so the running repair ends with it.
        maintainCarComplete(carName);
        worn = 0;
    } else if (reducedMaintainNum > 0 && old + 2 >= 100)
        StoreMoney::updateStatisticsCarDamageCount(1, uploadStatistics);
    write(keys::wear, std::min(worn, 100.0f), carName);
}

void StoreCars::startMaintainCar(const std::string& carName) {
    write(keys::repairStart, WallClock::localSeconds(), carName);
    StoreMoney::updateStatisticsCarMaintainCount(1, true);
}
// Clears the start time only and leaves the wear as it is. Lowering the wear to 0 through
// updateCarReducedMaintainNum ends up here by itself.
void StoreCars::maintainCarComplete(const std::string& carName) { write(keys::repairStart, 0, carName); }
std::int64_t StoreCars::getCarStartMaintainTime(const std::string& carName) { return read(keys::repairStart, carName); }

int StoreCars::getCarWatchVideoCount(const std::string& carName) { return read(keys::carVideos, carName); }
void StoreCars::updateCarWatchVideoCount(const std::string& carName, int count) {
    write(keys::carVideos, plus(getCarWatchVideoCount(carName), count), carName);
}
bool StoreCars::getCarCanFreePlayState(const std::string& carName) { return read(keys::carFreePlay, carName); }
void StoreCars::updateCarCanFreePlayState(const std::string& carName, bool state) { write(keys::carFreePlay, state, carName); }

void StoreCars::updateDailyADUpgradeInfo(bool state) {
    if (state) {
        // With a limit of 3, the first two uses leave the offer open and the third closes it.
        // While no remote limit is there, uses are still counted, so initRemoteConfig can judge
        // them later.
        const int used = plus(read(keys::videoUpgrades), 1);
        write(keys::videoUpgrades, used);
        if (RemoteConfigState::upgrade_video_config && used >= RemoteConfigState::upgrade_video_config->Value)
            hasRewardADToUpgrade = false;
        return;
    }
    // A new day also forgets the upgrade chosen for each car, so GetADUpgradeType draws again.
    hasRewardADToUpgrade = true;
    write(keys::videoUpgrades, 0);
    if (const XGameConfigs* config = XGameConfigs::instance)
        for (int i = 0; i < static_cast<int>(config->cars.size()); ++i) write(keys::videoUpgradeStat, 0, i);
}

// Rebuilds the flag from the saved count, so a restart does not give back videos already used
// today. Without a limit from the remote config nothing is offered.
void StoreCars::initRemoteConfig() {
    hasRewardADToUpgrade =
        RemoteConfigState::upgrade_video_config && read(keys::videoUpgrades) < RemoteConfigState::upgrade_video_config->Value;
}

int StoreCars::GetADUpgradeType(int carIndex) {
    // The draw is saved, so asking again shows the same upgrade instead of rolling a new one. A
    // stored 0 means no draw yet, which is why the upgrades are numbered from 1.
    const int chosen = read(keys::videoUpgradeStat, carIndex);
    if (chosen > 0) return chosen;
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIndex);
    if (!car) return 5;
    const int levels[] = {getCarTopSpeedLevel(car->name), getCarAccLevel(car->name), getCarNosSpeedLevel(car->name),
                          getCarHandleLevel(car->name)};
    // An upgrade is open while its level is below the number of prices. With 5 prices and levels
    // 5, 2, 5, 1, the list holds 2 and 4 and one of them is drawn. With an empty list the answer
    // is 5, which is not saved.
    std::vector<int> open;
    for (int i = 0; i < 4; ++i)
        if (levels[i] < static_cast<int>(car->upgradePrices.size())) open.push_back(i + 1);
    if (open.empty()) return 5;
    const int stat = open[static_cast<std::size_t>(rng::range(0, static_cast<int>(open.size())))];
    write(keys::videoUpgradeStat, stat, carIndex);
    return stat;
}

// Some values go by a car's place in the catalogue. When cars came or went, they move to where their car is now.
void StoreCars::followCarOrder() {
    // Compares the list of names saved last time with today's. An empty catalogue is ignored,
    // since it would make every car look gone and drop its values.
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config || config->cars.empty()) return;
    std::vector<std::string> names;
    for (const auto& car : config->cars) names.push_back(car.name);
    const std::string order = text::join(names, "\n"), known = read(keys::carOrder);
    if (order == known) return;

    const Settings::Group together;
    // The first run has no earlier order to translate from, so it just records today's.
    write(keys::carOrder, order);
    if (known.empty()) return;
    const std::vector<std::string> before = text::split(known, "\n");
    // If the order was A, B, C and is now B, C, D, then 0 gives -1, 1 gives 0 and 2 gives 1.
    auto placeNow = [&](int old) { // -1: it has gone
        if (old < 0 || old >= static_cast<int>(before.size())) return -1;
        const auto found = std::ranges::find(names, before[static_cast<std::size_t>(old)]);
        return found == names.end() ? -1 : static_cast<int>(found - names.begin());
    };
    // All old entries are collected and deleted before any is written. With a new car in front, A
    // moves from 0 to 1, and writing at once would destroy B's value there before it was read.
    auto move = [&](const auto& key) {
        std::vector<std::pair<int, decltype(read(key))>> moved;
        for (int old = 0; old < static_cast<int>(before.size()); ++old) {
            // Skips cars with nothing stored, so that defaults are not turned into saved values.
            if (!Settings::hasKey(keyText(key.text, old))) continue;
            moved.emplace_back(placeNow(old), read(key, old));
            Settings::deleteKey(keyText(key.text, old));
        }
        for (const auto& [place, value] : moved)
            if (place >= 0) write(key, value, place);
    };
    // Any further value keyed by catalogue position needs its own line here, or it will pass to
    // another car when the order changes.
    move(keys::videoUpgradeStat);
    move(keys::trialEnd);
    move(keys::carUnlocked);
    // Here the position is the value and not part of the key, so it is translated directly. If the
    // selected car has gone, -1 is raised to 0, the first car.
    write(keys::curCar, std::max(placeNow(read(keys::curCar)), 0));
}

void StoreCars::loadCars() {
    curN2oEffectIdx = read(keys::nitroEffect);
    curLicensePlateIdx = read(keys::licensePlate);
}

// Spare: nothing in the game calls these.

void StoreCars::updateDefN2oEffect(int effectIdx) { keep(keys::nitroEffect, curN2oEffectIdx, effectIdx); }
void StoreCars::updateDefLicensePlate(int licensePlateIdx) { keep(keys::licensePlate, curLicensePlateIdx, licensePlateIdx); }
bool StoreCars::isN2oEffectUnlocked(int idx) { return read(keys::nitroEffectUnlocked, idx); }
void StoreCars::updateN2oEffectUnlockedState(int idx, bool state) { write(keys::nitroEffectUnlocked, state, idx); }
bool StoreCars::isLicensePlateUnlocked(int idx) { return read(keys::licensePlateUnlocked, idx); }
void StoreCars::updateLicensePlateUnlockedState(int idx, bool state) { write(keys::licensePlateUnlocked, state, idx); }
float StoreCars::getCurCarRepairValue(const std::string& carname) { return read(keys::repairValue, carname); }
void StoreCars::updateCurCarRepairValue(const std::string& carname, float value) { write(keys::repairValue, value, carname); }

// No stored end means no trial. Text that cannot be read as a date is logged and also counts as no
// trial. The end is kept in local time and read back as such.
bool StoreCars::isCarExperiencing(int idx) {
    const std::string end = read(keys::trialEnd, idx);
    if (end.empty()) return false;
    const std::optional<WallClock::Date> date = parseDate(end);
    if (!date) Log::error("isCarExperiencing: no date: " + end);
    return date && WallClock::since(*WallClock::localSeconds(*date)) <= 0;
}

// Hours may be fractional and are cut to whole seconds: 1.5 gives 5400. The end counts from now,
// so a new call replaces an earlier trial and does not extend it.
void StoreCars::updateCarExperiencing(int idx, float experiencingTime_hour) {
    write(keys::trialEnd, dateText(WallClock::local(WallClock::now() + maths::truncToInt(experiencingTime_hour * 3600))), idx);
}
