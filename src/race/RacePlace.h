#pragma once

#include "core/XGlobal.h"
#include "vehicle/XCarController.h"

// The player's place at the end: by the clock in a time trial, where 4 means that no limit was kept.
inline int racePlace(const XCarController& player) {
    const XGameConfigs::Match* match = XGlobal::curCfgMatch;
    if (!match || match->type != XGameConfigs::MatchType::TimeTrail) return player.rankIdx;
    const int place = XGlobal::getTimeTrailPlace(*match, player.totalRunTime);
    return place > 0 ? place : 4;
}
