#pragma once
// Look-ups in the configured cars and their parts, for the files of this folder.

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
inline XGameConfigs::Car* carAt(int idx) { // null out of range
    return idx >= 0 && idx < carCount() ? &cars()[static_cast<std::size_t>(idx)] : nullptr;
}
inline XGameConfigs::Car* nearestCar(int idx) {
    return carAt(std::clamp(idx, 0, std::max(0, carCount() - 1)));
} // null without cars

// The parts of a kind that fit the car, in their order; its own decals follow the shared ones.
std::vector<const XGameConfigs::ModConfig*> partsOf(UpStateCar kind, const XGameConfigs::Car& car);
int positionOf(const std::vector<const XGameConfigs::ModConfig*>& parts, int saveKey, int fallback);

} // namespace catalogue
