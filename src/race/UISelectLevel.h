#pragma once

#include <string>

// The career's chapters and races.
class UISelectLevel {
public:
    // Moves on to the race after the one played last, when that one has been finished since and the next is open.
    // `subLv` is chapter and race written together; `bigLvForceUnlocked`: the chapter was bought, so stars don't matter.
    static void autoCheckNextLevel(int& bigLv, std::string& subLv, bool bigLvForceUnlocked);
};
