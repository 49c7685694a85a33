#pragma once
// Pictures, their sizes and road pictures by game data: data/Data/Pictures.json. Used as XGlobal::roadPics and so on.
// Pictures are named by their resource path.

#include <string>
#include <vector>

#include "core/Goods.h"
#include "core/config/CarRecords.h"
#include "engine/Maths.h"

class Describe;

struct PictureTables {
    struct CarRangeIcon {
        static void describe(Describe& d);
        std::string d_sprite, c_sprite, b_sprite, a_sprite, s_sprite, none_sprite;
    };
    // A league's badge: loaded from EventLevelIconFolder + its name.
    struct EventLevelIcon {
        static void describe(Describe& d);
        std::string branzeName, silverName, goldName, platinumName, diamondName, championName, grandChampionName;
    };
    struct GoodIcon {
        static void describe(Describe& d);
        std::string gold, diamond;
    };
    struct KeyIcon {
        static void describe(Describe& d);
        std::string dKey, cKey, bKey, aKey, sKey;
    };
    struct ChestIcon {
        static void describe(Describe& d);
        ConfigEnums::ChestType chestType = ConfigEnums::ChestType::None;
        std::string sprite;
    };
    struct ChestIconSize {
        static void describe(Describe& d);
        ConfigEnums::ChestType chestType = ConfigEnums::ChestType::None;
        Vec2 size{100};
    };
    struct GoodIconSize {
        static void describe(Describe& d);
        Goods::NewGoodsType newGoodsType{};
        Vec2 size{100};
    };
    struct MatchTypeSprite {
        std::string classic, elimination, oneVsOne, timeTrail, testDrive; // names of icons, as MatchKind has them
    };
    struct RoadNameSprite {
        static void describe(Describe& d);
        std::string roadSuffix;  // variant of the track; with "a" or "s" it counts as a reverse one
        std::string spriteName;  // mini-map
        std::string roadImgName; // loading picture, below RaceFieldTextures/
    };
    struct SceneRoad {
        static void describe(Describe& d);
        std::string sceneName, sceneFolder;
        std::vector<RoadNameSprite> roadSprite;
    };
    struct AvatarInfo {
        static void describe(Describe& d);
        std::string name, sprite;
        CarRecords::CarPrice price;
        DrivingLicense needDrivingLicenseLevel = DrivingLicense::D; // from which the player may use it
        int saveKey = -1;                                           // its position in the list, for ever; 0 is free for all
    };
    struct BrandInfo : AvatarInfo {
        static void describe(Describe& d);
        std::string icon;
    };

    static inline CarRangeIcon carRangeIcon;
    static inline std::vector<std::string> countryImgs;      // the files' names begin with the country's code
    static inline std::vector<std::string> majorCountryImgs; // flags of generated opponents
    static inline std::string globalCountry;                 // for all other codes
    static inline EventLevelIcon eventLevelIcon, eventLevelIcon_Big;
    static inline GoodIcon goodIcon;
    static inline KeyIcon keyIcon, keyIcon_UnlockCar;
    static inline std::vector<ChestIcon> chestIcon;
    static inline std::vector<ChestIconSize> chestIconSize;
    static inline std::vector<GoodIconSize> goodIconSize, goodIconSize_getChest, goodIconSize_BattlePassIntro,
        goodIconSize_ActivityReward, goodIconSize_Mail;
    static inline MatchTypeSprite matchSprite;
    static inline std::vector<SceneRoad> roadPics;
    static inline std::vector<AvatarInfo> defAvatarSpriteList;
    static inline std::vector<BrandInfo> brandList;

    static void loadPictureTables(); // throws when the file is missing or broken
};
