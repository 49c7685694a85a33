/*
 * Fills the static picture tables from one data file. The describe functions pair the keys in the
 * data with the members, for the reading in loadPictureTables(). The tables are shared by all
 * their users and stay empty or at their defaults until that call, so it has to come before the
 * first use. matchSprite is the exception: its names come from MatchKind and not from the file.
 */
#include "ui/PictureTables.h"

#include <stdexcept>

#include "core/GoodsTypes.h"
#include "core/MatchKind.h"
#include "engine/Describe.h"

// The keys are the short names in the data and differ from the members: "D" fills d_sprite. A
// member can be renamed freely, a key only together with the data.
void PictureTables::CarRangeIcon::describe(Describe& d) {
    d.field("D", &CarRangeIcon::d_sprite)
        .field("C", &CarRangeIcon::c_sprite)
        .field("B", &CarRangeIcon::b_sprite)
        .field("A", &CarRangeIcon::a_sprite)
        .field("S", &CarRangeIcon::s_sprite)
        .field("None", &CarRangeIcon::none_sprite);
}
// Serves the normal and the big badges alike. Keys must match the data letter by letter, "Branze"
// included.
void PictureTables::EventLevelIcon::describe(Describe& d) {
    d.field("Branze", &EventLevelIcon::branzeName)
        .field("Silver", &EventLevelIcon::silverName)
        .field("Gold", &EventLevelIcon::goldName)
        .field("Platinum", &EventLevelIcon::platinumName)
        .field("Diamond", &EventLevelIcon::diamondName)
        .field("Champion", &EventLevelIcon::championName)
        .field("GrandChampion", &EventLevelIcon::grandChampionName);
}
void PictureTables::GoodIcon::describe(Describe& d) { d.field("Gold", &GoodIcon::gold).field("Diamond", &GoodIcon::diamond); }
void PictureTables::KeyIcon::describe(Describe& d) {
    d.field("DKey", &KeyIcon::dKey)
        .field("CKey", &KeyIcon::cKey)
        .field("BKey", &KeyIcon::bKey)
        .field("AKey", &KeyIcon::aKey)
        .field("SKey", &KeyIcon::sKey);
}
void PictureTables::ChestIcon::describe(Describe& d) {
    d.field("chestType", &ChestIcon::chestType).field("sprite", &ChestIcon::sprite);
}
void PictureTables::ChestIconSize::describe(Describe& d) {
    d.field("chestType", &ChestIconSize::chestType).field("size", &ChestIconSize::size);
}
// Five lists share this layout, so the same goods can have another size in each place that shows
// them.
void PictureTables::GoodIconSize::describe(Describe& d) {
    d.field("newGoodsType", &GoodIconSize::newGoodsType).field("size", &GoodIconSize::size);
}
void PictureTables::RoadNameSprite::describe(Describe& d) {
    d.field("roadSuffix", &RoadNameSprite::roadSuffix)
        .field("spriteName", &RoadNameSprite::spriteName)
        .field("roadImgName", &RoadNameSprite::roadImgName);
}
// Nested: each scene carries its own list of RoadNameSprite entries, one for each variant of the
// track.
void PictureTables::SceneRoad::describe(Describe& d) {
    d.field("sceneName", &SceneRoad::sceneName)
        .field("sceneFolder", &SceneRoad::sceneFolder)
        .field("roadSprite", &SceneRoad::roadSprite);
}
void PictureTables::AvatarInfo::describe(Describe& d) {
    d.field("name", &AvatarInfo::name)
        .field("sprite", &AvatarInfo::sprite)
        .field("price", &AvatarInfo::price)
        .field("needDrivingLicenseLevel", &AvatarInfo::needDrivingLicenseLevel)
        .field("saveKey", &AvatarInfo::saveKey);
}
// Static functions do not chain by themselves. Without this call a brand would read its icon only,
// and lose the name, price and saveKey that it has as an avatar.
void PictureTables::BrandInfo::describe(Describe& d) {
    AvatarInfo::describe(d);
    d.field("icon", &BrandInfo::icon);
}

// Reads straight into the shared tables, in the order below. An error halfway leaves the earlier
// tables filled and the later ones as they were.
void PictureTables::loadPictureTables() {
    std::optional<DataNode> file = Resources::loadData("Data/Pictures");
    if (!file) throw std::runtime_error("the list of pictures is missing: Data/Pictures.json");
    // Generic in the table's type, so one helper reads single strings, structs and lists. Each
    // name must stand at the top level of the file.
    auto take = [&](const char* name, auto& table) {
        const DataNode* node = file->find(name);
        // Relies on fail() not returning, since the node is dereferenced next.
        if (!node) file->fail(std::string("'") + name + "' is missing");
        fields::read(table, *node, {});
    };
    take("carRangeIcon", carRangeIcon);
    take("countryImgs", countryImgs);
    take("majorCountryImgs", majorCountryImgs);
    take("globalCountry", globalCountry);
    take("eventLevelIcon", eventLevelIcon);
    take("eventLevelIcon_Big", eventLevelIcon_Big);
    take("goodIcon", goodIcon);
    take("keyIcon", keyIcon);
    take("keyIcon_UnlockCar", keyIcon_UnlockCar);
    take("chestIcon", chestIcon);
    take("chestIconSize", chestIconSize);
    take("goodIconSize", goodIconSize);
    take("goodIconSize_getChest", goodIconSize_getChest);
    take("goodIconSize_BattlePassIntro", goodIconSize_BattlePassIntro);
    take("goodIconSize_ActivityReward", goodIconSize_ActivityReward);
    take("goodIconSize_Mail", goodIconSize_Mail);
    using enum MatchKind::Type;
    // Filled by position, so the order must be that of the members in MatchTypeSprite. All are
    // strings, and the compiler would not notice two that are swapped.
    matchSprite = {MatchKind::of(Classic).icon, MatchKind::of(Elimination).icon, MatchKind::of(OneVsOne).icon,
                   MatchKind::of(TimeTrail).icon, MatchKind::of(TestDrive).icon};
    take("roadPics", roadPics);
    take("defAvatarSpriteList", defAvatarSpriteList);
    take("brandList", brandList);
}
