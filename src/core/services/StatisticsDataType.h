/*
 * Names and numbers the kinds of player statistics.
 */
#pragma once

#include "engine/Names.h"

/* Entries without a number count on: SpendGold is 4, EventLevel 31. One put in between shifts
   those after it. */
NAMED_ENUM(StatisticsDataType, MatchLevelCount = 1, GainGold = 3, SpendGold, GainDiamond = 6, SpendDiamond, GainDKey = 9,
           SpendDKey, GainCKey = 12, SpendCKey, GainBKey = 15, SpendBKey, GainAKey = 18, SpendAKey, GainSKey = 21, SpendSKey,
           CarCount = 25, UpgradeCarCount, ModPartCount, CarDamageCount, CarMaintainCount, MatchStarCount, EventLevel)
