#pragma once
// Look-ups in the configured cars and their parts.

#include <algorithm>
#include <vector>

#include "core/XGameConfigs.h"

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
