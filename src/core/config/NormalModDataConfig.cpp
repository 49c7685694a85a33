/*
 * Ties the part lists to their data fields, reads them through the asset helpers and hands out
 * copies by part kind. XGameConfigs::Init takes those copies for its own lists, so later changes
 * there do not reach this object.
 */
#include "core/config/NormalModDataConfig.h"

#include "core/config/ConfigAsset.h"

void NormalModDataConfig::describe(Describe& d) {
    using N = NormalModDataConfig;
    d.field("normal_Wheel", &N::normal_Wheel)
        .field("normal_NitroFx", &N::normal_NitroFx)
        .field("normal_License", &N::normal_License)
        .field("normal_Decal", &N::normal_Decal)
        .field("normal_Color", &N::normal_Color);
}
std::shared_ptr<NormalModDataConfig> NormalModDataConfig::load(const std::string& path) {
    return readAsset<NormalModDataConfig>(path);
}
std::shared_ptr<NormalModDataConfig> NormalModDataConfig::GetData() {
    return sharedAsset<NormalModDataConfig>("PIMData/NormalModDataConfig", "Get NormalModDataConfig Fail!!!");
}

std::vector<CarRecords::ModConfig> NormalModDataConfig::GetCloneData(StoreEnums::UpStateCar kind) const {
    switch (kind) {
    case StoreEnums::UpStateCar::WHEEL:
        return normal_Wheel;
    case StoreEnums::UpStateCar::NitroFx:
        return normal_NitroFx;
    case StoreEnums::UpStateCar::License:
        return normal_License;
    case StoreEnums::UpStateCar::COLOR: // as plain parts
        // The range constructor converts each colour record to a ModConfig, so whatever
        // ColorModConfig adds to that type is dropped; GetCloneData_Color keeps it.
        return {normal_Color.begin(), normal_Color.end()};
    default:
        // Decals have no case of their own above.
        return {};
    }
}
