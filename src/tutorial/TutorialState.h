/*
 * Names the menu tutorials and keeps two values of that kind for the whole program, a current and
 * a next one, both None at the start.
 */
#pragma once

#include "engine/Names.h"

// The menu tutorials. Used as XGlobal::UIGuideType.
struct TutorialState {
    // None is the second name, after Force, so set it by name and don't count on it being the
    // first.
    NESTED_ENUM(UIGuideType, Force, None, MaintainOut, MaintainInner, EventGuide, ModGuide, EventLeaderboardGuide,
                EventRevengeGuide, DriverLicense, DriverLicense_FB, Upgrade, DriverLicensePart2, DriverLicenseForOldP1,
                DriverLicenseForOldP2, MissionGuide, BattlePassGuide, InventoryGuide, BuyCar, UpgradeCar, RepairCar, Task, Mod,
                EventLeaderboard, EventBattlePass, Event, DriverInfo)
    static inline UIGuideType curDynamicGuideType = UIGuideType::None, nextDynamicGuideType = UIGuideType::None;
};
