/*
 * Maps the lists of shared parts to the field names of their JSON asset and hands out copies of
 * them by kind, so callers may reorder or trim what they get without changing the loaded lists.
 */
#include "garage/NormalModDataConfig.h"

#include "core/ConfigAsset.h"
#include "engine/Log.h"

void NormalModDataConfig::describe(Describe& d) {
    using N = NormalModDataConfig;
    d.field("wheels", &N::wheels)
        .field("nitroFxs", &N::nitroFxs)
        .field("licenses", &N::licenses)
        .field("decals", &N::decals)
        .field("colors", &N::colors);
}
std::shared_ptr<NormalModDataConfig> NormalModDataConfig::load(const std::string& path) {
    return readAsset<NormalModDataConfig>(path);
}
std::shared_ptr<NormalModDataConfig> NormalModDataConfig::GetData() {
    auto data = Resources::load<NormalModDataConfig>("PIMData/NormalModDataConfig");
    if (!data) Log::error("Get NormalModDataConfig Fail!!!");
    return data;
}

// Decals and paint have element types of their own, so they fall to the default and give an empty
// list; their own getters serve them.
std::vector<CarRecords::ModConfig> NormalModDataConfig::GetCloneData(StoreEnums::UpStateCar kind) const {
    switch (kind) {
    case StoreEnums::UpStateCar::WHEEL:
        return wheels;
    case StoreEnums::UpStateCar::NitroFx:
        return nitroFxs;
    case StoreEnums::UpStateCar::License:
        return licenses;
    default:
        return {};
    }
}
