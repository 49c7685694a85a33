/*
 * Ties the members of the car records to their names in the JSON files. Each describe hands pairs
 * of name and member to a Describe, and reading a configuration goes through these pairs. A member
 * left out here is not filled from the data, and a changed text no longer matches the existing
 * files. Car gathers the smaller records, and the special kinds of part extend the common part
 * record.
 */
#include "core/config/CarRecords.h"

#include "engine/Describe.h"

// One price type covers all four stats of a level; the stats differ only in their amounts.
void CarRecords::Price::describe(Describe& d) {
    d.field("priceType", &Price::priceType)
        .field("topSpeed", &Price::topSpeed)
        .field("acc", &Price::acc)
        .field("nosSpeed", &Price::nosSpeed)
        .field("handle", &Price::handle);
}

void CarRecords::CarPrice::describe(Describe& d) { d.field("priceType", &CarPrice::priceType).field("price", &CarPrice::price); }

void CarRecords::FreeCarConfig::describe(Describe& d) {
    d.field("canFreeUnlock", &FreeCarConfig::canFreeUnlock).field("videoCount", &FreeCarConfig::videoCount);
}

// The index has meaning only together with decalType, which tells whether it counts in the shared
// decals or in the car's own.
void CarRecords::DefaultDecalConfig::describe(Describe& d) {
    d.field("decalType", &DefaultDecalConfig::decalType).field("defaultDecalIdx", &DefaultDecalConfig::defaultDecalIdx);
}

// saveKey is read from the data, not derived from the order. Inserting a part in the middle of a
// list therefore breaks the match between key and position that getCarDefColorSaveKey relies on
// for paints.
void CarRecords::ModConfig::describe(Describe& d) {
    d.field("modName", &ModConfig::modName)
        .field("saveKey", &ModConfig::saveKey)
        .field("sprite", &ModConfig::sprite)
        .field("priceType", &ModConfig::priceType)
        .field("price", &ModConfig::price)
        .field("unlockType", &ModConfig::unlockType)
        .field("displayState", &ModConfig::displayState)
        .field("battlePassVersion", &ModConfig::battlePassVersion);
}

void CarRecords::BumperRModConfig::describe(Describe& d) {
    // This describe hides the one of ModConfig, so the common fields have to be added by an
    // explicit call. Without it, name, save key and price of a bumper would not be read.
    ModConfig::describe(d);
    d.field("canUseExhausts", &BumperRModConfig::canUseExhausts);
}

void CarRecords::ColorModConfig::describe(Describe& d) {
    ModConfig::describe(d);
    d.field("color", &ColorModConfig::color);
}

// The speeds are in texture widths a second: at the default of 0.2 the pattern takes five seconds
// to move by one full width.
void CarRecords::DecalMaterialProperty::describe(Describe& d) {
    d.field("decal", &DecalMaterialProperty::decal)
        .field("decalABName", &DecalMaterialProperty::decalABName)
        .field("isDynamic", &DecalMaterialProperty::isDynamic)
        .field("color", &DecalMaterialProperty::color)
        .field("decal_Tiling", &DecalMaterialProperty::decal_Tiling)
        .field("u_Speed", &DecalMaterialProperty::u_Speed)
        .field("v_Speed", &DecalMaterialProperty::v_Speed)
        .field("distortionABName", &DecalMaterialProperty::distortionABName)
        .field("distortion", &DecalMaterialProperty::distortion)
        .field("distortion_Tiling", &DecalMaterialProperty::distortion_Tiling)
        .field("distortion_Power", &DecalMaterialProperty::distortion_Power)
        .field("rotation_Auto", &DecalMaterialProperty::rotation_Auto)
        .field("useDecalColor", &DecalMaterialProperty::useDecalColor)
        .field("decalColor_event", &DecalMaterialProperty::decalColor_event);
}

void CarRecords::DecalModConfig::describe(Describe& d) {
    // The common fields come from the base; the look of the decal is a nested record with a
    // describe of its own.
    ModConfig::describe(d);
    d.field("decalProperty", &DecalModConfig::decalProperty);
}

void CarRecords::CarMaterialConfig::describe(Describe& d) {
    d.field("material", &CarMaterialConfig::material)
        .field("abName", &CarMaterialConfig::abName)
        .field("materialName", &CarMaterialConfig::materialName);
}

// Records nested here, such as unlockPrice or the part lists, bring their own describe. The length
// of upgradePrices is more than a price matter: CalcCarMaxPerformance takes it as the top level of
// every stat, so three entries mean three levels.
void CarRecords::Car::describe(Describe& d) {
    // getCarIdxByName searches by name, so a name used twice leads to the later car. The texts are
    // the keys of the data and have to stay as spelled, freeCarCnfig included.
    d.field("name", &Car::name)
        .field("showName", &Car::showName)
        .field("abName", &Car::abName)
        .field("carRacePrefabName", &Car::carRacePrefabName)
        .field("carShowPrefabName", &Car::carShowPrefabName)
        .field("carShadowTex", &Car::carShadowTex)
        .field("carIconImg", &Car::carIconImg)
        .field("topSpeed", &Car::topSpeed)
        .field("acc", &Car::acc)
        .field("nosSpeed", &Car::nosSpeed)
        .field("handle", &Car::handle)
        .field("driftSteerRate", &Car::driftSteerRate)
        .field("placePoints", &Car::placePoints)
        .field("carRangeId", &Car::carRangeId)
        .field("unlockType", &Car::unlockType)
        .field("unlockPrice", &Car::unlockPrice)
        .field("displayState", &Car::displayState)
        .field("season", &Car::season)
        .field("freeCarCnfig", &Car::freeCarCnfig)
        .field("upgradePrices", &Car::upgradePrices)
        .field("fullUpgradePrice", &Car::fullUpgradePrice)
        .field("color", &Car::color)
        .field("standard", &Car::standard)
        .field("lowpoly", &Car::lowpoly)
        .field("mod_Spoiler", &Car::mod_Spoiler)
        .field("mod_Hood", &Car::mod_Hood)
        .field("mod_BumpersF", &Car::mod_BumpersF)
        .field("mod_BumpersR", &Car::mod_BumpersR)
        .field("mod_Exhaust", &Car::mod_Exhaust)
        .field("mod_SideSkirts", &Car::mod_SideSkirts)
        .field("mod_Decal", &Car::mod_Decal)
        .field("defaultDecal", &Car::defaultDecal);
}
