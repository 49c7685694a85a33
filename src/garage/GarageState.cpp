#include "core/XGlobal.h"

#include <algorithm>
#include <cmath>

#include "core/LocalDB.h"
#include "core/StoreKeys.h"

using UpStateCar = StoreEnums::UpStateCar;
using CarRange = XGameConfigs::CarRange;

namespace {

const std::vector<XGameConfigs::Car>& allCars() {
    static const std::vector<XGameConfigs::Car> none;
    return XGameConfigs::instance ? XGameConfigs::instance->cars : none;
}
const XGameConfigs::Car* carAt(int idx) {
    return idx >= 0 && idx < static_cast<int>(allCars().size()) ? &allCars()[static_cast<std::size_t>(idx)] : nullptr;
}

template <typename Part> int positionOf(const std::vector<Part>& list, int saveKey, int fallback) {
    auto found = std::ranges::find(list, saveKey, &Part::saveKey);
    return found == list.end() ? fallback : static_cast<int>(found - list.begin());
}

} // namespace

// --- the catalogue

int GarageState::getCarIdxByName(const std::string& carName, int defaultIdx) {
    for (int i = static_cast<int>(allCars().size()) - 1; i >= 0; --i)
        if (carAt(i)->name == carName) return i;
    return defaultIdx;
}
std::string GarageState::getCarNameByIdx(int carIdx) { return carAt(carIdx) ? carAt(carIdx)->name : ""; }
std::string GarageState::GetCarShadowTexture(int carIdx) { return carAt(carIdx) ? carAt(carIdx)->carShadowTex : ""; }
int GarageState::GetCarCount_AlreadyHave() { return LocalDB::getTotalUnlockedCarCount(); }

float GarageState::getCarBasePerformance(int carIdx, bool ignoreCarIdxPerformance) {
    const XGameConfigs::Car* car = carAt(carIdx);
    if (!car) return 0;
    const float stats = car->topSpeed + car->acc + car->nosSpeed + car->handle;
    return ignoreCarIdxPerformance ? stats : stats + 40 * static_cast<float>(carIdx);
}

float GarageState::calcCarPerformance(int carIdx, int accLv, int nosSpdLv, int topSpdLv, int handleLv,
                                      bool ignoreCarIdxPerformance) {
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config) return 0;
    auto gain = [](float perLevel, int level) { return perLevel * static_cast<float>(level); };
    return getCarBasePerformance(carIdx, ignoreCarIdxPerformance) + gain(config->topSpeedPerLevel, topSpdLv) +
           gain(3 - config->accPerLevel, accLv) + gain(3 * config->nosSpeedPerLevel, nosSpdLv) +
           gain(6 * config->handlePerLevel, handleLv);
}

int GarageState::getCarIdxByPerference(float score, CarRange range) {
    int best = 0;
    float distance = 99999;
    for (int i = 0; const auto& car : allCars()) {
        const float d = std::abs(score - getCarBasePerformance(i));
        if ((range == CarRange::None || car.carRangeId == range) && d < distance) {
            best = i;
            distance = d;
        }
        ++i;
    }
    return best;
}

int GarageState::getCarPerformanceLevel(int carIdx, float targetPerform) {
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config) return 0;
    const float base = getCarBasePerformance(carIdx);
    const float gain =
        config->topSpeedPerLevel + (3 - config->accPerLevel) + 3 * config->nosSpeedPerLevel + 6 * config->handlePerLevel;
    const bool up = targetPerform > base;
    int level = up ? XGlobal::AIMaxUpgradeLevel : 0;
    const int lowest = up ? 0 : XGlobal::AIMinUpgradeLevel;
    while (level >= lowest && base + static_cast<float>(level) * gain > targetPerform) --level;
    return level;
}

// In single precision: a wear of 80 costs one level, not two.
int GarageState::getCarReducedLevel(int carIndex) {
    const float worn = LocalDB::getCarReducedMaintainNum(getCarNameByIdx(carIndex)) / 100;
    return worn > 0.9f ? -3 : worn > 0.8f ? -2 : worn > 0.7f ? -1 : 0;
}

// --- experience and licence

int GarageState::getCarID_BaseRange(int carIdx) {
    if (allCars().empty()) return -1;
    carIdx = std::clamp(carIdx, 0, static_cast<int>(allCars().size()) - 1);
    int first = 0;
    while (carAt(first)->carRangeId != carAt(carIdx)->carRangeId) ++first;
    return carIdx - first;
}

int GarageState::getCarExp(CarRange carRange, int carIdx) {
    struct Worth {
        int first, step;
    };
    static constexpr Worth worths[] = {{100, 10}, {500, 50}, {1700, 170}, {5000, 500}, {18000, 1800}};
    const auto range = static_cast<std::size_t>(carRange);
    return range < std::size(worths) ? worths[range].first + worths[range].step * getCarID_BaseRange(carIdx) : 0;
}

bool GarageState::isCarUpgradeFull(int carIdx) {
    const XGameConfigs::Car* car = carAt(carIdx);
    if (!car) return false;
    const int full = static_cast<int>(car->upgradePrices.size());
    return std::min({LocalDB::getCarTopSpeedLevel(car->name), LocalDB::getCarAccLevel(car->name),
                     LocalDB::getCarNosSpeedLevel(car->name), LocalDB::getCarHandleLevel(car->name)}) >= full;
}
void GarageState::initLimitFreeCar(const std::string&) {} // NOT BUILT YET
void GarageState::fix_Car_Alfieri_NameChangeDataLost() {} // NOT BUILT YET

// --- parts

int GarageState::getCarDefColorSaveKey(int carIdx) {
    if (!carAt(carIdx)) return 0;
    auto found =
        std::ranges::find(XGameConfigs::instance->normal_Color, carAt(carIdx)->color, &XGameConfigs::ColorModConfig::color);
    return found == XGameConfigs::instance->normal_Color.end()
               ? 0
               : static_cast<int>(found - XGameConfigs::instance->normal_Color.begin());
}

int GarageState::getModIdxBySaveKey(UpStateCar upState, const std::string& carName, int saveKey) {
    const XGameConfigs* config = XGameConfigs::instance;
    const XGameConfigs::Car* car = carAt(getCarIdxByName(carName, 0));
    if (!config || !car) return 0;
    switch (upState) {
    case UpStateCar::COLOR:
        return positionOf(config->normal_Color, saveKey, 0);
    case UpStateCar::WHEEL:
        return positionOf(config->normal_Wheel, saveKey, 0);
    case UpStateCar::NitroFx:
        return positionOf(config->normal_NitroFx, saveKey, 0);
    case UpStateCar::License:
        return positionOf(config->normal_License, saveKey, 0);
    case UpStateCar::TAIL:
        return positionOf(car->mod_Spoiler, saveKey, 0);
    case UpStateCar::Hood:
        return positionOf(car->mod_Hood, saveKey, 0);
    case UpStateCar::BumpersF:
        return positionOf(car->mod_BumpersF, saveKey, 0);
    case UpStateCar::BumpersR:
        return positionOf(car->mod_BumpersR, saveKey, 0);
    case UpStateCar::Exhaust:
        return positionOf(car->mod_Exhaust, saveKey, 0);
    case UpStateCar::SideSkirts:
        return positionOf(car->mod_SideSkirts, saveKey, 0);
    case UpStateCar::Decal: {
        const int own = carName.empty() ? -1 : positionOf(car->mod_Decal, saveKey, -1);
        return own >= 0 ? own + XGameConfigs::getNormalDecalCount() : positionOf(config->normal_Decal, saveKey, 0);
    }
    }
    return 0;
}

void GarageState::initMod() {
    for (const auto& car : allCars()) {
        if (!LocalDB::getModInitState(car.name)) continue;
        LocalDB::updateModInitState(car.name, false);
        LocalDB::initCarCurState(car.name);
    }
}
void GarageState::readDecalAB() {}                                                                               // NOT BUILT YET
SceneObject* GarageState::setCarMod(UpStateCar, int, SceneObject*, bool, const std::string&) { return nullptr; } // NOT BUILT YET
