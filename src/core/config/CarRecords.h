#pragma once
// The car catalogue and its parts. Used as XGameConfigs::Car and so on.
// Pictures, models and textures are named by their resource path.

#include <string>
#include <vector>

#include "core/Enums.h"
#include "engine/Maths.h"

class Describe;

struct CarRecords : ConfigEnums {
    // What one level of each stat costs.
    struct Price {
        static void describe(Describe& d);
        PriceType priceType = PriceType::Gold;
        float topSpeed = 0, acc = 0, nosSpeed = 0, handle = 0;
    };

    struct CarPrice {
        static void describe(Describe& d);
        PriceType priceType = PriceType::Gold;
        float price = 0;
    };

    struct FreeCarConfig {
        static void describe(Describe& d);
        bool canFreeUnlock = false; // by watching videos
        int videoCount = 10;
    };

    struct DefaultDecalConfig {
        static void describe(Describe& d);
        DecalType decalType = DecalType::Normal;
        int defaultDecalIdx = 0; // within the shared or the car's own decals
    };

    struct ModConfig {
        static void describe(Describe& d);
        std::string modName;
        int saveKey = -1; // equals the position in its list, for ever
        std::string sprite;
        PriceType priceType = PriceType::Diamond;
        int price = 2;
        UnlockType unlockType = UnlockType::None;
        DisplayState displayState = DisplayState::Normal;
        int battlePassVersion = 0; // season that grants the part
    };

    struct BumperRModConfig : ModConfig {
        static void describe(Describe& d);
        std::vector<int> canUseExhausts; // exhausts that fit this bumper
    };

    struct ColorModConfig : ModConfig {
        static void describe(Describe& d);
        Color color{0};
    };

    struct DecalMaterialProperty {
        static void describe(Describe& d);
        std::string decal;       // texture path
        std::string decalABName; // texture in the decal bundles
        bool isDynamic = false;  // drawn with the moving decal material
        Color color{1, 1, 1, 0};
        Vec2 decal_Tiling{1, 1};
        float u_Speed = 0.2f, v_Speed = 0.2f; // texture widths a second
        std::string distortionABName;
        std::string distortion;
        Vec2 distortion_Tiling{1, 1};
        float distortion_Power = 1;
        bool rotation_Auto = false;
        bool useDecalColor = false; // in events the car shows decalColor_event in place of its paint
        Color decalColor_event{1, 1, 1, 0};
    };

    struct DecalModConfig : ModConfig {
        static void describe(Describe& d);
        DecalMaterialProperty decalProperty;
    };

    struct CarMaterialConfig {
        static void describe(Describe& d);
        std::string material;
        std::string abName, materialName; // where it lies in the content bundles
    };

    struct Car {
        static void describe(Describe& d);
        std::string name;                                         // identity in the player's data
        std::string showName;                                     // what the player reads; see XGameConfigs::carShowName
        std::string abName, carRacePrefabName, carShowPrefabName; // content bundle with the car's models
        std::string carShadowTex, carIconImg;
        float topSpeed = 0;       // km/h
        float acc = 0;            // seconds from 0 to 100 km/h
        float nosSpeed = 0;       // km/h gained under nitro
        float handle = 0;         // largest steering angle, degrees
        float driftSteerRate = 0; // steering factor while drifting
        float placePoints = -1;   // of its strength, for its place among the cars; below 0: 40 for each car before it
        CarRange carRangeId = CarRange::A;
        UnlockType unlockType = UnlockType::None;
        CarPrice unlockPrice;
        DisplayState displayState = DisplayState::Normal;
        int season = -1; // that grants the car
        FreeCarConfig freeCarCnfig;
        std::vector<Price> upgradePrices; // entry L raises a stat from level L to L + 1; the length is the highest level
        CarPrice fullUpgradePrice;
        Color color{0};                // default paint; occurs in the shared paint list
        std::string standard, lowpoly; // templates of the garage and the race model
        std::vector<ModConfig> mod_Spoiler, mod_Hood, mod_BumpersF;
        std::vector<BumperRModConfig> mod_BumpersR;
        std::vector<ModConfig> mod_Exhaust, mod_SideSkirts;
        std::vector<DecalModConfig> mod_Decal; // numbered after the shared decals
        DefaultDecalConfig defaultDecal;
    };
};
