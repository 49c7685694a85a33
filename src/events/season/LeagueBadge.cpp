/*
 * Draws the league's badge and the number of steps for a score, in a big and a small form, with
 * the number capped at 999.
 */
#include "events/season/LeagueBadge.h"

#include <algorithm>

#include "engine/Text.h"
#include "engine/ui/Ui.h"
#include "events/SeasonState.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

// More than anybody reaches: the server takes any score for true.
static int level(int score) { return std::min(SeasonState::getEventTotalLevel(score, true), 999); }

void showLeague(Image* badge, Text* steps, int score) {
    if (badge) badge->sprite = UiState::getEventLevelIcon_Big(SeasonState::getEventLevelType(score));
    // Two digits at least: 7 reads "07", while the small form writes "7".
    parts::write(steps, text::padded(level(score), 2));
}

void showSmallLeague(Image* badge, Text* steps, int score) {
    if (badge) badge->sprite = UiState::getEventLevelIcon(std::string(nameOf(SeasonState::getEventLevelType(score))));
    parts::write(steps, std::to_string(level(score)));
}
