#pragma once
// The economy's share of XGlobal. Goods and how they are granted, prices, missions, videos, timers: each has a header of its own.

#include "core/Goods.h"
#include "economy/Granting.h"
#include "economy/Missions.h"
#include "economy/RewardTimers.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"

struct EconomyState : Goods, Granting, Spending, Missions, RewardVideos, RewardTimers {};
