#pragma once
// What the ladder of matches pays and costs. Each operation does all of it or nothing.

#include "economy/Granting.h"

class ActivityMatchData;

namespace ladder {

bool isWon(const ActivityMatchData& series, int level); // the player has climbed beyond it
bool isUnclaimed(const ActivityMatchData& series, int level);
bool claimReward(const ActivityMatchData& series, int level); // false: there is none to claim
// Marks it as claimed; what comes back is to be given in the same Settings::Group.
Granting::GetGoodTipDataPack take(const ActivityMatchData& series, int level);
// Goes on after three lost races: for the pass, which every player has; or for diamonds. False: the player has too few.
void rejoin(ActivityMatchData& series);
bool buyReplay(ActivityMatchData& series);

} // namespace ladder
