// The driver's experience, and the licence that it brings.

#include <algorithm>
#include <array>

#include "core/Enums.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "garage/GarageState.h"
#include "ui/UIManager.h"

using CarRange = XGameConfigs::CarRange;

// Adds up the experience from owned cars, their upgrades and fully won races, and derives the
// driving licence from the sum. The value of a car depends on its class and on its place in that
// class, which this method counts from the first car of the class; it relies on cars of one class
// standing together in the list. calculateAllGotExp() is the way in: it refreshes the partial
// sums, sets the licence and then announces changes.
int GarageState::getCarID_BaseRange(int carIdx) {
    const XGameConfigs::Car* car = catalogue::nearestCar(carIdx);
    if (!car) return -1;
    const auto first = std::ranges::find(catalogue::cars(), car->carRangeId, &XGameConfigs::Car::carRangeId);
    return static_cast<int>(car - &*first);
}

int GarageState::getCarExp(CarRange carRange, int carIdx) {
    struct Worth {
        int first, step;
    };
    // One row per class: the third car of class 1 has place 2 and is worth 500 + 50 * 2 = 600.
    static constexpr Worth worths[] = {{100, 10}, {500, 50}, {1700, 170}, {5000, 500}, {18000, 1800}};
    // A negative class turns into a huge number here, so the one comparison below rejects both
    // ends.
    const auto range = static_cast<std::size_t>(carRange);
    return range < std::size(worths) ? worths[range].first + worths[range].step * getCarID_BaseRange(carIdx) : 0;
}

int GarageState::getCarNextUpgradeLevelExp(int carIdx, int curUpgradeLevel) {
    const XGameConfigs::Car* car = catalogue::nearestCar(carIdx);
    // Levels count from 0, and at the highest level there is no next one, hence 0.
    if (!car || curUpgradeLevel < 0 || curUpgradeLevel >= static_cast<int>(car->upgradePrices.size())) return 0;
    struct Worth {
        float first, step; // of a level, and more for each later car of the class
    };
    static constexpr Worth worths[] = {{50, 5}, {250, 25}, {850, 85}, {2500, 250}, {3600, 360}};
    const auto range = static_cast<std::size_t>(car->carRangeId);
    if (range >= std::size(worths)) return 0;
    const float worth = worths[range].first + worths[range].step * static_cast<float>(getCarID_BaseRange(carIdx));
    // Each level adds half of the base worth: the third car of class 0 has 50 + 5 * 2 = 60, so
    // going on from level 3 brings 2.5 * 60 = 150.
    return maths::truncToInt((1 + 0.5f * static_cast<float>(curUpgradeLevel)) * worth);
}

int GarageState::getCarAllUpgradeGotExp(int carIdx, int curUpgradeLevel) {
    int sum = 0;
    // Sums the steps already taken and leaves out the next one: with a base worth of 60, level 3
    // gives 60 + 90 + 120 = 270.
    for (int level = 0; level < curUpgradeLevel; ++level) sum += getCarNextUpgradeLevelExp(carIdx, level);
    return sum;
}
int GarageState::getCarAllUpgradeExp(int carIdx) {
    const XGameConfigs::Car* car = catalogue::nearestCar(carIdx);
    // The number of upgrade prices is the highest level, so this is the sum for one stat brought
    // to its end.
    return car ? getCarAllUpgradeGotExp(carIdx, static_cast<int>(car->upgradePrices.size())) : 0;
}

// Guards the tables below, as chapters may outnumber their five entries.
static int entry(const std::array<int, 5>& table, int index, int otherwise) {
    return index >= 0 && index < static_cast<int>(table.size()) ? table[static_cast<std::size_t>(index)] : otherwise;
}
int GarageState::getMatchBigLvExp(int bigLv) { return entry({50, 120, 400, 1000, 2000}, bigLv, 0); }
int GarageState::getMatchBigLvExpRatio(int bigLv) { return entry({6, 10, 20, 25, 40}, bigLv, 1); }
// Later races of a chapter bring more: race 4 of chapter 1 gives 120 + 4 * 10 = 160.
int GarageState::getMatchExp(int bigLv, int subLv) { return getMatchBigLvExp(bigLv) + subLv * getMatchBigLvExpRatio(bigLv); }

void GarageState::calculateCarExp() {
    // Built anew from 0 each time, so repeated calls do not add up.
    carExp = 0;
    if (!XGameConfigs::instance) return;
    for (int i = 0; const XGameConfigs::Car& car : XGameConfigs::instance->cars) {
        if (LocalDB::isCarUnlocked(i, car.name)) {
            carExp += getCarExp(car.carRangeId, i);
            // The four stats are levelled separately, and each contributes the steps it has taken.
            for (int level : {LocalDB::getCarTopSpeedLevel(car.name), LocalDB::getCarNosSpeedLevel(car.name),
                              LocalDB::getCarHandleLevel(car.name), LocalDB::getCarAccLevel(car.name)})
                carExp += getCarAllUpgradeGotExp(i, level);
        }
        // Stands outside the condition, so that the index keeps pace with the list past cars that
        // are not owned.
        ++i;
    }
}

void GarageState::calculateCareerExp() {
    careerExp = 0;
    if (!XGameConfigs::instance) return;
    for (int bigLv = 0; const auto& chapter : XGameConfigs::instance->matchLevels) {
        for (int subLv = 0; subLv < static_cast<int>(chapter.matches.size()); ++subLv)
            if (LocalDB::getSubLevelStar(bigLv, subLv) > 2) careerExp += getMatchExp(bigLv, subLv);
        ++bigLv;
    }
}

// Tested from the top down, so the first match is the highest licence. 4500 already gives C, while
// 34000 is still C and 34001 gives B.
DrivingLicense GarageState::getDriverLicense(int exp) {
    if (exp > 250000) return DrivingLicense::S;
    if (exp > 88000) return DrivingLicense::A;
    if (exp > 34000) return DrivingLicense::B;
    if (exp >= 4500) return DrivingLicense::C;
    return exp >= 0 ? DrivingLicense::D : DrivingLicense::None;
}

// These numbers repeat the bounds of getDriverLicense() and have to be changed together with them.
int GarageState::getDrivingLicenseNeedExp(DrivingLicense license) {
    switch (license) {
    case DrivingLicense::C:
        return 4500;
    case DrivingLicense::B:
        return 34000;
    case DrivingLicense::A:
        return 88000;
    case DrivingLicense::S:
        return 250000;
    default:
        return 0;
    }
}

int GarageState::getNextLevelDrivingLicenseNeedExp() {
    // Adding 1 relies on the licences being numbered in rising order from D to S. Without a
    // licence, or with S, there is no next step and the result is 0.
    return PlayState::curDrivingLicense >= DrivingLicense::D && PlayState::curDrivingLicense < DrivingLicense::S
               ? getDrivingLicenseNeedExp(static_cast<DrivingLicense>(static_cast<int>(PlayState::curDrivingLicense) + 1))
               : 0;
}

const GarageState::DrivingLicenseUIInfo& GarageState::getCurDriverLicenseUIInfo(DrivingLicense license) {
    // Static, because the method returns references to them.
    static const DrivingLicenseUIInfo d{"Sprites/classD", "classD"}, c{"Sprites/classC", "classC"}, b{"Sprites/classB", "classB"},
        a{"Sprites/classA", "classA"}, s{"Sprites/classS", "classS"};
    switch (license) {
    case DrivingLicense::D:
        return d;
    case DrivingLicense::B:
        return b;
    case DrivingLicense::A:
        return a;
    case DrivingLicense::S:
        return s;
    default:
        // Serves C and also every value without a case of its own, such as None.
        return c;
    }
}

void GarageState::calculateAllGotExp(bool reCalculateCarExp, bool reCalculateCareerExp) {
    // A part that is not recalculated enters the sum with its value from an earlier call.
    if (reCalculateCarExp) calculateCarExp();
    if (reCalculateCareerExp) calculateCareerExp();
    allGotExp = carExp + careerExp + LocalDB::GetExtraExp();
    // Stores the new licence and keeps the old one for the comparison below.
    const DrivingLicense before = std::exchange(PlayState::curDrivingLicense, getDriverLicense(allGotExp));
    LocalDB::checkHasDriverLicenseUpgradeReward();
    // None beforehand means that no licence had been worked out yet, so the first result is not
    // celebrated as a change.
    if (before != DrivingLicense::None && before != PlayState::curDrivingLicense) {
        UIManager* windows = UIManager::Instance();
        // With a tip on top, or no window manager, the window is not opened and the flag remembers
        // the animation instead.
        if (windows && windows->GetTopUIType() != UIType::Tip)
            windows->ShowUI(UIPopup::DriverInfo);
        else
            needPlayDrivingLicenseAnima = true;
        AnalyticsState::TrackEvent_Firebase("driving_level_" + std::string(nameOf(PlayState::curDrivingLicense)));
    }
    // The first call only sets the flag; the message goes out from the second one on.
    if (std::exchange(hasInitExp, true)) MsgFacade::sendMsg(MsgType::UpdateDrivingLicenseExp);
}

// Spare: nothing in the game calls these.

int GarageState::getLevelExp(int level) { return entry({50, 100, 250, 500, 600}, level, 0); }
