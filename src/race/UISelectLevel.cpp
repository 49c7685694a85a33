/*
 * Moves the career selection on by one race when RatingDlg::bookRace() has left its mark. Both
 * arguments are changed only after the last check, so a refusal leaves them as they were.
 */
#include "race/UISelectLevel.h"

#include <cstdlib>

#include "core/LocalDB.h"
#include "core/XGameConfigs.h"

void UISelectLevel::autoCheckNextLevel(int& bigLv, std::string& subLv, bool bigLvForceUnlocked) {
    const auto& chapters = XGameConfigs::instance->matchLevels;
    // The first character is the chapter, the rest is the race: "12" gives race 2.
    const int race = subLv.empty() ? 0 : std::atoi(subLv.c_str() + 1);
    if (bigLv < 0 || bigLv >= static_cast<int>(chapters.size()) || !LocalDB::canAutoNextLevel(bigLv, race)) return;
    LocalDB::updateAutoNextLevel(bigLv, race, false);

    auto racesOf = [&](int chapter) { return static_cast<int>(chapters[static_cast<std::size_t>(chapter)].matches.size()); };
    int nextChapter = bigLv, nextRace = race + 1;
    // Past a chapter's last race comes race 0 of the next chapter. If there is none, the same race
    // stays chosen.
    if (nextRace >= racesOf(bigLv)) {
        const bool hasNext = bigLv + 1 < static_cast<int>(chapters.size()) && racesOf(bigLv + 1) > 0;
        nextChapter = hasNext ? bigLv + 1 : bigLv;
        nextRace = hasNext ? 0 : race;
    }
    if (nextRace >= racesOf(nextChapter) || !LocalDB::isBigLevelUnlocked(nextChapter)) return;
    const auto& next = chapters[static_cast<std::size_t>(nextChapter)].matches[static_cast<std::size_t>(nextRace)];
    if (!bigLvForceUnlocked && LocalDB::totalStar < next.unlockStarNum) return;
    bigLv = nextChapter;
    subLv = std::to_string(nextChapter) + std::to_string(nextRace);
}
