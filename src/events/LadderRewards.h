#pragma once
// What the ladder of matches pays and costs. Each operation does all of it or nothing.

class ActivityMatchData;

namespace ladder {

bool isWon(const ActivityMatchData& series, int level); // the player has climbed beyond it
bool isUnclaimed(const ActivityMatchData& series, int level);
bool claimReward(const ActivityMatchData& series, int level); // false: there is none to claim
// Goes on after three lost races: for the pass, which every player has; or for diamonds. False: the player has too few.
void rejoin(ActivityMatchData& series);
bool buyReplay(ActivityMatchData& series);

} // namespace ladder
