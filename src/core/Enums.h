/*
 * Names the choices that configuration and player data share, such as prices, car classes, match
 * types and missions. A member without a number takes the one after its predecessor, so inserting
 * or removing one in the middle shifts those behind it up to the next explicit number.
 */
#pragma once
// Enumerations of the configuration and the player store. Numbers and names are stored: they never change.

#include "engine/Names.h"

// D to S are 0 to 4 here and in CarRange, but None is -1 here and 5 there, so a plain cast between
// the two fails for None.
NAMED_ENUM(DrivingLicense, D, C, B, A, S, None = -1)

NAMED_ENUM(LanguageId, ChineseSimp = 1, ChineseTrad, Japanese, English, Arabic, German, Spanish, French, Hindi, Indonesian,
           Portuguese, Russian, Turkish, Korean)

// Used as XGameConfigs::PriceType and so on.
struct ConfigEnums {
    // The explicit numbers leave gaps: 2 has no name in PriceType or UnlockType, nor have 50 and
    // 55 in MissionType. A stored number may therefore match no member.
    NESTED_ENUM(PriceType, Gold, Diamond, DailyGift = 3, Video, BattlePassLimit, BattlePassOverDue, DKey, CKey, BKey, AKey, SKey)
    NESTED_ENUM(CarRange, D, C, B, A, S, None)
    NESTED_ENUM(UnlockType, None, BattlePass = 2, ChestLimit)
    NESTED_ENUM(DisplayState, Normal, Hide)
    NESTED_ENUM(DecalType, Normal, Special) // one of the shared decals, or of the car's own
    NESTED_ENUM(MatchType, Classic, Elimination, OneVsOne, TimeTrail, TestDrive, DriftMode)
    NESTED_ENUM(ChestType, None, D_Chest, C_Chest, B_Chest, A_Chest, S_Chest, VideoMain_Chest)
    NESTED_ENUM(EventLevelType, Branze, Silver, Gold, Platinum, Diamond, Champion, GrandChampion)
    NESTED_ENUM(MissionType, TotalMatch, Classic, Vs, Elimination, Timer, TestDrive, UpgradeCar, PaintCar, MaintenanceCar,
                RewriteRecord, DriftDistance, FlyTime, BrushPast, SafeDrive, SRangeCar, ARangeCar, BRangeCar, CRangeCar,
                DRangeCar, TotalCar, FullLevelCar, UnlockLevel2, UnlockLevel3, UnlockLevel4, UnlockLevel5, PerfectLevel1,
                PerfectLevel2, PerfectLevel3, PerfectLevel4, PerfectLevel5, Rank1st, TotalStar, Vip1, Vip2, Vip3, Vip4, Vip5,
                CompleteTask, TotalKnockDownCar, OneLevelKnockDown3Car, Login, WatchRewardAd, ShareGame, CollectNitro,
                PerfectNitro, RefitCar, TotalEvent, TotalCareer, WinEvent, OneLevelKnockDownCar, CollectTimeReward = 51,
                PurchaseInShop, EventScore, RaceInActivityLevel, CollectLoginReward = 56)
};

// Used as LocalDB::UpStateCar and LocalDB::ControlMode.
struct StoreEnums {
    // No member has an explicit number, so order alone fixes them: COLOR is 0, License 10.
    NESTED_ENUM(UpStateCar, COLOR, TAIL, WHEEL, Hood, BumpersF, BumpersR, Exhaust, SideSkirts, Decal, NitroFx, License)
    NESTED_ENUM(ControlMode, Touch, Tilt, AutoDrive)
};
