/*
 * Shows a score as a league icon with its total number of steps, those earned past the last
 * configured one included; a null badge is skipped, and the number is written all the same.
 */
#include "events/LeagueBadge.h"

#include "engine/Text.h"
#include "engine/Ui.h"
#include "events/SeasonState.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

void showLeague(Image* badge, Text* steps, int score) {
    if (badge) badge->sprite = UiState::getEventLevelIcon_Big(SeasonState::getEventLevelType(score));
    parts::write(steps, text::padded(SeasonState::getEventTotalLevel(score, true), 2));
}

void showSmallLeague(Image* badge, Text* steps, int score) {
    if (badge) badge->sprite = UiState::getEventLevelIcon(std::string(nameOf(SeasonState::getEventLevelType(score))));
    parts::write(steps, std::to_string(SeasonState::getEventTotalLevel(score, true)));
}
