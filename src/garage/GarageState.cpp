// The car catalogue: which car is which, how strong it is, where it may race.

#include <cmath>

#include "core/Enums.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/PlayState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/store/StoreKeys.h"
#include "engine/Text.h"
#include "engine/io/Json.h"
#include "engine/io/Settings.h"
#include "garage/GarageState.h"
#include "race/RaceState.h"

using namespace catalogue;
using Car = XGameConfigs::Car;
using CarRange = XGameConfigs::CarRange;
using PriceType = XGameConfigs::PriceType;

namespace {

// Answers which cars the player has, may race, can upgrade or could be offered, and handles lent
// and weekly free cars. Most answers filter the catalogue through the small tests at the top, with
// ownership and levels read from LocalDB. Lists hold pointers into the catalogue, not copies.
// Loans work as a pair: lendCar() remembers the player's own car and returnLentCar() puts it back.
bool owned(const Car& car) { return LocalDB::isCarUnlocked(CarCatalogue::getCarIdx(car), car.name); }
bool hidden(const Car& car) { return car.displayState == XGameConfigs::DisplayState::Hide; }
// A car whose model path is empty has nothing to show yet.
bool hasModel(const Car& car) { return !car.standard.empty(); }
bool forSale(const Car& car) {
    return car.unlockPrice.priceType == PriceType::Gold || car.unlockPrice.priceType == PriceType::Diamond;
}
// Compares the bare numbers of two enums, so a class and the licence that admits it must keep
// matching values.
bool licensed(CarRange range, DrivingLicense license) { return static_cast<int>(range) <= static_cast<int>(license); }
// There is one price for each step, so their number is the highest level.
int highestLevel(const Car& car) { return static_cast<int>(car.upgradePrices.size()); }

// The weakest of the four stats decides: a car is fully upgraded only when this one has reached
// the top.
int lowestStat(const Car& car) {
    return std::min({LocalDB::getCarTopSpeedLevel(car.name), LocalDB::getCarAccLevel(car.name),
                     LocalDB::getCarNosSpeedLevel(car.name), LocalDB::getCarHandleLevel(car.name)});
}

} // namespace

std::string GarageState::getCurCarName() { return getCarNameByIdx(LocalDB::curCarIdx); }
bool GarageState::ownsCurCar() { return LocalDB::isCarUnlocked(LocalDB::curCarIdx, getCurCarName()); }
bool GarageState::mayRace(int carIdx) {
    const Car* car = carAt(carIdx);
    // An unknown index gives false; a car that is not owned passes while its free play is on.
    return car && (owned(*car) || LocalDB::getCarCanFreePlayState(car->name));
}

void GarageState::lendCar(int carIdx) {
    // -1 means that nothing is lent. A second loan keeps the first entry: with own car 2, lending
    // 5 and then 7 still leads back to 2.
    if (LocalDB::lastCarIdx < 0) LocalDB::lastCarIdx = LocalDB::curCarIdx;
    // Assigned directly, not through updateCurCarIdx(), since a loan is not the player's choice of
    // car.
    LocalDB::curCarIdx = carIdx;
}
void GarageState::returnLentCar() {
    // Resetting to -1 makes a second call harmless and leaves room for the next loan.
    if (LocalDB::lastCarIdx >= 0) LocalDB::curCarIdx = std::exchange(LocalDB::lastCarIdx, -1);
    // Falls back on the stored choice when the car now set is neither owned nor free to play.
    if (!mayRace(LocalDB::curCarIdx)) LocalDB::curCarIdx = store::read(keys::curCar); // its race is over
}

void GarageState::startInOwnCar() {
    if (mayRace(LocalDB::curCarIdx)) return;
    // Stays -1 when no car is owned, and the current car is then left as it is. Of equally strong
    // cars the earlier one wins.
    int best = -1;
    for (const Car& car : cars())
        if (const int idx = getCarIdx(car); owned(car) && (best < 0 || getCarBasePerformance(idx) > getCarBasePerformance(best)))
            best = idx;
    if (best >= 0) LocalDB::updateCurCarIdx(best);
}

int GarageState::GetCarCount_AlreadyHave() {
    return static_cast<int>(std::ranges::count_if(cars(), [](const Car& car) { return LocalDB::isCarUnlocked(-1, car.name); }));
}

GarageState::CarList GarageState::getCarListByCarRange(CarRange range, bool exceptDailyCar, bool exceptHideCar) {
    CarList list;
    for (Car& car : cars()) {
        if (car.carRangeId != range) continue;
        const bool leftOut =
            exceptDailyCar ? car.unlockPrice.priceType == PriceType::DailyGift && !owned(car) : exceptHideCar && hidden(car);
        if (!leftOut) list.push_back(&car);
    }
    return list;
}

// --- upgrades

bool GarageState::isCarUpgradeFull(int carIdx) {
    const Car* car = carAt(carIdx);
    // An unknown car counts as not full.
    return car && lowestStat(*car) >= highestLevel(*car);
}

// --- cars for a race

GarageState::CarList GarageState::getCanUseCars(const XGameConfigs::Match* match, bool ignoreTestDrive, bool ignoreLocked,
                                                bool ignoreNeedDownload) {
    auto admitted = [&](const Car& car) {
        // ignoreLocked limits the list to owned cars and those in free play; ignoreTestDrive then
        // removes the latter. Without ignoreLocked, ownership does not matter.
        const bool available = !ignoreLocked || owned(car) || (!ignoreTestDrive && LocalDB::getCarCanFreePlayState(car.name));
        return available && (!ignoreNeedDownload || hasModel(car));
    };
    CarList list;
    // Checks for null as well, because the indices in a match may name no car.
    auto offer = [&](Car* car) {
        if (car && admitted(*car)) list.push_back(car);
    };
    // The demands of a match are tried from the narrowest to the widest: one car, a class, a list
    // of cars, and without any of them all cars that the licence admits. Only the first that
    // applies is used.
    if (match && carAt(match->needCarIdx))
        offer(carAt(match->needCarIdx));
    else if (match && match->needCarRange != CarRange::None)
        std::ranges::for_each(getCarListByCarRange(match->needCarRange, false, true), offer);
    else if (match && !match->needCarsIdx.empty())
        for (int carIdx : match->needCarsIdx) offer(carAt(carIdx));
    else
        for (Car& car : cars())
            if (licensed(car.carRangeId, PlayState::curDrivingLicense)) offer(&car);
    return list;
}

bool GarageState::checkPlayerCanPlayThisMatch(int bigLv, int subLv) {
    const XGameConfigs::Match* match = RaceState::careerMatch(bigLv, subLv);
    if (!match) return false;
    if (match->kind().lendsCar) return true; // the car is lent
    // The list may still hold cars in free play, so ownership is asked again here, together with
    // the state of repair.
    return std::ranges::any_of(getCanUseCars(match, false, true, true),
                               [](const Car* car) { return owned(*car) && CheckCarCanUse_Maintain(getCarIdx(*car)); });
}

Car* GarageState::GetRecommendCar(const XGameConfigs::Match& match, float needPerformance) {
    // Takes the first fitting car in list order, not the strongest. Up to 10 points may be
    // missing, exclusive: for 300 needed, 290.5 is enough and 290 is not.
    for (Car* car : getCanUseCars(&match, false, false, true))
        if (!owned(*car) && getCarBasePerformance(getCarIdx(*car)) + 10 > needPerformance) return car;
    return nullptr;
}

// --- cars that are free for this week

static std::string nextFreeGroup() {
    const Json groups = json::readResource("Data/LimitTFreeCar.json");
    // An empty string leads to empty lists in initLimitFreeCar(), so no car is free.
    if (!groups.is_array() || groups.empty()) return "";
    int next = LocalDB::getLimitFreeCarGroupIdx() + 1;
    // Starts over after the last group: with 3 groups, a stored 2 becomes 3 and then 0.
    if (next < 0 || next >= static_cast<int>(groups.size())) next = 0;
    const std::string cars = json::textOf(groups[static_cast<std::size_t>(next)]);
    // Index and names are stored together, so that they keep describing the same group.
    LocalDB::updateLimitFreeCarGroupIdx(next);
    LocalDB::updateLimitFreeCarData(cars);
    return cars;
}

void GarageState::initLimitFreeCar(const std::string& carData) {
    // Given names are used as they are; only an empty string moves on to the next group.
    const std::string names = carData.empty() ? nextFreeGroup() : carData;
    // Both lists are emptied and then filled in step, as the two isCarLimitFree() overloads must
    // agree.
    limitFreeCarIdx.clear();
    limitFreeCarName.clear();
    // An unknown name yields 0 and is skipped. Car 0 shares that number, so it cannot be a free
    // car.
    for (const std::string& name : text::split(names, ","))
        if (const int carIdx = getCarIdxByName(name, 0); carIdx > 0) {
            limitFreeCarIdx.push_back(carIdx);
            limitFreeCarName.push_back(name);
        }
}
bool GarageState::isCarLimitFree(int carIdx) { return std::ranges::find(limitFreeCarIdx, carIdx) != limitFreeCarIdx.end(); }
bool GarageState::isCarLimitFree(const std::string& carName) {
    return std::ranges::find(limitFreeCarName, carName) != limitFreeCarName.end();
}

// A car's configured name was corrected once: what players stored under the old one moves to the new one.
void GarageState::fix_Car_Alfieri_NameChangeDataLost() {
    static const std::string oldName = "Alfier", name = "Alfieri";
    // Lets the move happen only once, or later calls would go through it all again.
    if (LocalDB::GetAlfieri_Name_Error_dataBugState()) return;
    const Settings::Group together;
    // Set before the old name is looked up, so that players who never had the car are finished
    // too.
    LocalDB::Update_FixCar_Alfieri_Name_Error_dataBugState(true);
    if (!LocalDB::isCarUnlocked(-1, oldName)) return;
    LocalDB::updateCarUnlocked(-1, name, true);

    // Raises a level but does not lower it: an old 3 replaces a new 1, while a new 5 stays.
    auto raise = [](auto read, auto write) {
        if (const int level = read(oldName); level > read(name)) write(name, level);
    };
    raise(LocalDB::getCarTopSpeedLevel, LocalDB::updateCarTopSpeedLevel);
    raise(LocalDB::getCarAccLevel, LocalDB::updateCarAccLevel);
    raise(LocalDB::getCarNosSpeedLevel, LocalDB::updateCarNosSpeedLevel);
    raise(LocalDB::getCarHandleLevel, LocalDB::updateCarHandleLevel);

    const Car* car = carAt(getCarIdxByName(name, -1));
    if (!car) return;
    // Copies the unlocked state to the new name and leaves the old entry in place.
    auto move = [](UpStateCar kind, const XGameConfigs::ModConfig& part) {
        if (LocalDB::isCarStateUnlocked(oldName, part.saveKey, kind))
            LocalDB::updateCarStateUnlocked(name, part.saveKey, true, kind, false);
    };
    // Walks through the parts configured for the car, since the stored states can only be asked
    // for by save key.
    for (UpStateCar kind : {UpStateCar::TAIL, UpStateCar::Hood, UpStateCar::BumpersF, UpStateCar::BumpersR, UpStateCar::Exhaust,
                            UpStateCar::SideSkirts, UpStateCar::COLOR})
        for (const XGameConfigs::ModConfig* part : partsOf(kind, *car)) move(kind, *part);
    for (const auto& decal : car->mod_Decal) move(UpStateCar::Decal, decal); // shared ones belong to no car
}

// Spare: nothing in the game calls these.

GarageState::CarList GarageState::getCarListByDrivingLicense(DrivingLicense license, bool isLock) {
    // Holds cars for gold or diamonds that the licence admits; isLock narrows them to those not
    // yet owned.
    CarList list;
    for (Car& car : cars())
        if (licensed(car.carRangeId, license) && forSale(car) && !(isLock && owned(car))) list.push_back(&car);
    return list;
}

bool GarageState::CheckCarCanUpgrade() {
    // One stat below the top is enough, as the lowest of the four is compared.
    return std::ranges::any_of(cars(), [](const Car& car) { return owned(car) && lowestStat(car) < highestLevel(car); });
}

Car* GarageState::getLowestPerformanceCarForMatch(const CarList& cars, float matchPerformance) {
    Car* lowest = nullptr;
    float performance = 0;
    for (Car* car : cars) {
        const float its = getCarBasePerformance(getCarIdx(*car));
        // Skips cars that are too weak and those no weaker than the best find so far: for 300
        // needed, 280, 350 and 310 give 310.
        if (its < matchPerformance || (lowest && its >= performance)) continue;
        lowest = car;
        performance = its;
    }
    // If none is strong enough, the last car of the list is returned; null comes only from an
    // empty list.
    return lowest || cars.empty() ? lowest : cars.back();
}

int GarageState::GetCanUseCar(const std::vector<int>& carIdxs) {
    // Searches from the back, so later entries are preferred. The test comes before the decrement,
    // which keeps the unsigned index from running below 0 and copes with an empty list.
    for (std::size_t i = carIdxs.size(); i-- > 0;)
        if (const Car* car = carAt(carIdxs[i]); car && owned(*car) && CheckCarCanUse_Maintain(carIdxs[i])) return carIdxs[i];
    return -1;
}

int GarageState::getTestDriveCar(const XGameConfigs::Match& curMatch) {
    // A copy, because it is sorted and thinned out below while the match stays as configured.
    std::vector<int> candidates = curMatch.needCarsIdx;
    if (candidates.empty())
        for (int i = 0; i < carCount(); ++i)
            if (curMatch.needCarRange == CarRange::None || (carAt(i)->carRangeId == curMatch.needCarRange && !hidden(*carAt(i))))
                candidates.push_back(i);
    std::ranges::sort(candidates);
    std::erase_if(candidates, [](int i) {
        const Car* car = carAt(i);
        // The null test must stay first, for the others read the car. Only cars after the current
        // one remain that have a model, suit the licence, are for sale and are not owned.
        return !car || i <= LocalDB::curCarIdx || !hasModel(*car) || !licensed(car->carRangeId, PlayState::curDrivingLicense) ||
               owned(*car) || !forSale(*car);
    });
    // Half of the calls offer nothing even when there are candidates.
    if (rng::range(0, 100) < 50 || candidates.empty()) return -1;
    // Relies on rng::range leaving out its upper bound, or the index could point past the end.
    return candidates[static_cast<std::size_t>(rng::range(0, static_cast<int>(candidates.size())))];
}

bool GarageState::canTestDriveCar() {
    // Free of guides, the offer comes at every fourth game: at counts 0, 4, 8 and so on.
    return !LocalDB::dynamicMaintainGuideState && !LocalDB::eventGuideState && !LocalDB::upgradeGuideState &&
           !LocalDB::modGuideState && LocalDB::playGameCount % 4 == 0;
}
