#pragma once
// The configured cars and their parts: which is which, and how strong.

#include <algorithm>
#include <vector>

#include "core/config/XGameConfigs.h"

namespace catalogue {

using UpStateCar = StoreEnums::UpStateCar;

inline std::vector<XGameConfigs::Car>& cars() {
    static std::vector<XGameConfigs::Car> none;
    return XGameConfigs::instance ? XGameConfigs::instance->cars : none;
}
inline int carCount() { return static_cast<int>(cars().size()); }
inline XGameConfigs::Car* carAt(int idx) { return XGameConfigs::carAt(idx); }
inline XGameConfigs::Car* nearestCar(int idx) {
    return carAt(std::clamp(idx, 0, std::max(0, carCount() - 1)));
} // null without cars

constexpr int kOwnDecals = 10000; // save keys of decals that belong to one car begin here

// The parts of a kind that fit the car, in their order; its own decals follow the shared ones.
std::vector<const XGameConfigs::ModConfig*> partsOf(UpStateCar kind, const XGameConfigs::Car& car);
int positionOf(const std::vector<const XGameConfigs::ModConfig*>& parts, int saveKey, int fallback);

} // namespace catalogue

// Used as XGlobal::getCarIdxByName and so on. A car's index is its position in the catalogue.
struct CarCatalogue {
    static int getCarIdxByName(const std::string& carName, int defaultIdx); // the last car of that name
    static std::string getCarNameByIdx(int carIdx);                         // "" out of range
    static int getCarIdx(const XGameConfigs::Car& car);                     // 0 for a record that is not listed
    static XGameConfigs::CarRange getCarRange(const std::string& rangeStr); // of "S", "A", ...
    static std::string GetCarShadowTexture(int carIdx);                     // path; "" out of range

    // --- performance: one number for a car and its levels, the unit of what races ask for
    static float getCarBasePerformance(int carIdx, bool ignoreCarIdxPerformance = false); // later cars count as stronger
    static float calcCarPerformance(int carIdx, int accLv, int nosSpdLv, int topSpdLv, int handleLv,
                                    bool ignoreCarIdxPerformance);
    static float CalcCarMaxPerformance(int carIdx);                              // fully upgraded
    static int getCarIdxByPerference(float score, XGameConfigs::CarRange range); // car of the nearest base performance
    static int getCarPerformanceLevel(int carIdx, float targetPerform); // level of all stats that reaches the performance
    static inline int AIMaxUpgradeLevel = 50, AIMinUpgradeLevel = -50;  // of generated opponents

    static int getCarReducedLevel(int carIndex); // levels that wear costs, 0 to -3
    static int getCarDefColorSaveKey(int carIdx);

    // Spare: nothing in the game calls these.
    static float getCarBasePerformanceForShow(int carIdx) { return static_cast<float>(carIdx) * 30; }
};
