#pragma once

#include <memory>
#include <vector>

#include "core/CarRecords.h"

// The parts that all cars share: data/PIMData/NormalModDataConfig.json.
class NormalModDataConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<NormalModDataConfig> load(const std::string& path);
    static std::shared_ptr<NormalModDataConfig> GetData(); // null, with an error in the log, when it cannot be read

    std::vector<CarRecords::ModConfig> GetCloneData(StoreEnums::UpStateCar kind) const; // wheels, nitro effects or plates
    std::vector<CarRecords::DecalModConfig> GetCloneData_Decal() const { return decals; }
    std::vector<CarRecords::ColorModConfig> GetCloneData_Color() const { return colors; }

    std::vector<CarRecords::ModConfig> wheels, nitroFxs, licenses;
    std::vector<CarRecords::DecalModConfig> decals;
    std::vector<CarRecords::ColorModConfig> colors;
};
