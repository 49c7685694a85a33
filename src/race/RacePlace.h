#pragma once

#include <string>

#include "core/MatchKind.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "race/RaceState.h"
#include "ui/UiState.h"
#include "vehicle/XCarController.h"

// The player's place at the end: by the clock in a time trial, where 4 means that no limit was kept.
inline int racePlace(const XCarController& player) {
    const XGameConfigs::Match* match = PlayState::curCfgMatch;
    if (!match || !match->kind().byTheClock) return player.rankIdx;
    const int place = RaceState::getTimeTrailPlace(*match, player.totalRunTime);
    return place > 0 ? place : 4;
}

// "1st", "2nd", "3rd", "4th"
inline std::string placeText(int place) {
    const std::string text = UiState::getStarRankDetail(place);
    return text.empty() ? std::to_string(place) + "th" : text;
}
