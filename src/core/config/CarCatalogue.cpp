/*
 * Looks up cars and parts in the loaded configuration and reduces a car with its levels to one
 * performance number. The base performance underlies the other calculations: upgrades are added to
 * it, the nearest car is searched by it, and an opponent's level is derived from it. Cars are
 * passed around as positions in the list, so reordering the list changes what a stored index
 * means. The part functions return pointers into the configuration and positions within such a
 * list.
 */
#include "core/config/CarCatalogue.h"

#include <cmath>

#include "core/store/StoreCars.h"

using namespace catalogue;
using Car = XGameConfigs::Car;
using CarRange = XGameConfigs::CarRange;
using ModConfig = XGameConfigs::ModConfig;

int CarCatalogue::getCarIdxByName(const std::string& carName, int defaultIdx) {
    for (int i = carCount() - 1; i >= 0; --i)
        if (carAt(i)->name == carName) return i;
    return defaultIdx;
}
std::string CarCatalogue::getCarNameByIdx(int carIdx) { return carAt(carIdx) ? carAt(carIdx)->name : ""; }
// Compares addresses, not names: a copy of a listed car counts as not listed and gives 0, which is
// also the index of the first car.
int CarCatalogue::getCarIdx(const Car& car) {
    for (int i = 0; i < carCount(); ++i)
        if (carAt(i) == &car) return i;
    return 0;
}
CarRange CarCatalogue::getCarRange(const std::string& rangeStr) {
    for (CarRange range : {CarRange::S, CarRange::A, CarRange::B, CarRange::C, CarRange::D})
        if (nameOf(range) == rangeStr) return range;
    return CarRange::None;
}
std::string CarCatalogue::GetCarShadowTexture(int carIdx) { return carAt(carIdx) ? carAt(carIdx)->carShadowTex : ""; }

// --- performance

float CarCatalogue::getCarBasePerformance(int carIdx, bool ignoreCarIdxPerformance) {
    const Car* car = carAt(carIdx);
    if (!car) return 0;
    const float stats = car->topSpeed + car->acc + car->nosSpeed + car->handle;
    if (ignoreCarIdxPerformance) return stats;
    // A placePoints of 0 is a real value and adds nothing; only a negative one falls back to the
    // index. The car at index 3 with -1 gets 120 points.
    return stats + (car->placePoints >= 0 ? car->placePoints : 40 * static_cast<float>(carIdx));
}

float CarCatalogue::calcCarPerformance(int carIdx, int accLv, int nosSpdLv, int topSpdLv, int handleLv,
                                       bool ignoreCarIdxPerformance) {
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config) return 0;
    auto gain = [](float perLevel, int level) { return perLevel * static_cast<float>(level); };
    // The weights 3 and 6 and the form 3 - accPerLevel must match those in getCarPerformanceLevel,
    // or opponents get levels that miss their target. An index without a car has a base of 0 but
    // still collects the gains of its levels.
    return getCarBasePerformance(carIdx, ignoreCarIdxPerformance) + gain(config->topSpeedPerLevel, topSpdLv) +
           gain(3 - config->accPerLevel, accLv) + gain(3 * config->nosSpeedPerLevel, nosSpdLv) +
           gain(6 * config->handlePerLevel, handleLv);
}

float CarCatalogue::CalcCarMaxPerformance(int carIdx) {
    // The number of upgrade prices is the highest level, applied to all four stats. Without a car
    // both levels and base are 0, and so is the result.
    const int full = carAt(carIdx) ? static_cast<int>(carAt(carIdx)->upgradePrices.size()) : 0;
    return calcCarPerformance(carIdx, full, full, full, full, false);
}

int CarCatalogue::getCarIdxByPerference(float score, CarRange range) {
    int best = 0;
    float distance = 99999;
    for (int i = 0; i < carCount(); ++i) {
        const float d = std::abs(score - getCarBasePerformance(i));
        // On a tie the earlier car stays: for a score of 520, a car of 500 wins over a later one
        // of 540. When no car has the class asked for, index 0 is returned whatever its class.
        if ((range != CarRange::None && carAt(i)->carRangeId != range) || d >= distance) continue;
        best = i;
        distance = d;
    }
    return best;
}

// Searches downwards for the first level that does not exceed the target, so the result is rounded
// towards the weaker side. With a base of 300 and a gain of 10, a target of 345 gives level 4
// (340) and a target of 285 gives -2 (280). Negative levels make a generated opponent weaker than
// the plain car.
int CarCatalogue::getCarPerformanceLevel(int carIdx, float targetPerform) {
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config) return 0;
    const float base = getCarBasePerformance(carIdx);
    // What one level of all four stats adds together, in the weights of calcCarPerformance.
    const float gain =
        config->topSpeedPerLevel + (3 - config->accPerLevel) + 3 * config->nosSpeedPerLevel + 6 * config->handlePerLevel;
    const bool up = targetPerform > base;
    int level = up ? AIMaxUpgradeLevel : 0;
    const int lowest = up ? 0 : AIMinUpgradeLevel;
    while (level >= lowest && base + static_cast<float>(level) * gain > targetPerform) --level;
    return level;
}

// In single precision: a wear of 80 costs one level, not two.
int CarCatalogue::getCarReducedLevel(int carIndex) {
    const float worn = StoreCars::getCarReducedMaintainNum(getCarNameByIdx(carIndex)) / 100;
    // The bounds themselves belong to the milder step: 0.7 costs nothing, 0.75 one level, 0.85 two
    // and 0.95 three.
    return worn > 0.9f ? -3 : worn > 0.8f ? -2 : worn > 0.7f ? -1 : 0;
}

// --- parts

int CarCatalogue::getCarDefColorSaveKey(int carIdx) {
    if (!carAt(carIdx)) return 0;
    const auto& paints = XGameConfigs::instance->normal_Color;
    const auto found = std::ranges::find(paints, carAt(carIdx)->color, &XGameConfigs::ColorModConfig::color);
    // The position serves as the save key, which holds only while each paint's saveKey equals its
    // place in the list. A colour missing from the list gives the first paint.
    return found == paints.end() ? 0 : static_cast<int>(found - paints.begin());
}

// The pointers lead into the configuration and into the given car, so both must outlive the result
// and their lists must not grow meanwhile. Pass the listed car, not a temporary copy. The
// configuration has to be loaded; a kind without a case gives an empty list.
std::vector<const ModConfig*> catalogue::partsOf(UpStateCar kind, const Car& car) {
    std::vector<const ModConfig*> parts;
    // Generic because the lists hold different record types; each derives from ModConfig, so its
    // address fits the common pointer.
    auto add = [&](const auto& list) {
        for (const ModConfig& part : list) parts.push_back(&part);
    };
    const XGameConfigs& config = *XGameConfigs::instance;
    switch (kind) {
    case UpStateCar::COLOR:
        add(config.normal_Color);
        break;
    case UpStateCar::TAIL:
        add(car.mod_Spoiler);
        break;
    case UpStateCar::WHEEL:
        add(config.normal_Wheel);
        break;
    case UpStateCar::Hood:
        add(car.mod_Hood);
        break;
    case UpStateCar::BumpersF:
        add(car.mod_BumpersF);
        break;
    case UpStateCar::BumpersR:
        add(car.mod_BumpersR);
        break;
    case UpStateCar::Exhaust:
        add(car.mod_Exhaust);
        break;
    case UpStateCar::SideSkirts:
        add(car.mod_SideSkirts);
        break;
    case UpStateCar::Decal:
        add(config.normal_Decal);
        add(car.mod_Decal);
        break;
    case UpStateCar::NitroFx:
        add(config.normal_NitroFx);
        break;
    case UpStateCar::License:
        add(config.normal_License);
        break;
    }
    return parts;
}
// Needed because key and position differ for a car's own decals: after 20 shared decals, the first
// own one stands at position 20 while its key lies at kOwnDecals or above.
int catalogue::positionOf(const std::vector<const ModConfig*>& parts, int saveKey, int fallback) {
    const auto found = std::ranges::find(parts, saveKey, [](const ModConfig* part) { return part->saveKey; });
    return found == parts.end() ? fallback : static_cast<int>(found - parts.begin());
}
