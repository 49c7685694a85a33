/*
 * Declares the lists of shared parts, filled from data and given out by value, so a caller may
 * change what it gets without touching the lists here.
 */
#pragma once

#include <memory>
#include <vector>

#include "core/config/CarRecords.h"

// The parts that all cars share: data/PIMData/NormalModDataConfig.json.
class NormalModDataConfig {
public:
    static void describe(Describe& d);
    static std::shared_ptr<NormalModDataConfig> load(const std::string& path);
    static std::shared_ptr<NormalModDataConfig> GetData();

    // Colours come back too, cut down to ModConfig; a kind without a list gives an empty vector,
    // not an error.
    std::vector<CarRecords::ModConfig> GetCloneData(StoreEnums::UpStateCar kind) const; // wheels, nitro effects or plates
    std::vector<CarRecords::DecalModConfig> GetCloneData_Decal() const { return normal_Decal; }
    std::vector<CarRecords::ColorModConfig> GetCloneData_Color() const { return normal_Color; }

    std::vector<CarRecords::ModConfig> normal_Wheel, normal_NitroFx, normal_License;
    std::vector<CarRecords::DecalModConfig> normal_Decal;
    std::vector<CarRecords::ColorModConfig> normal_Color;
};
