#pragma once

#include <memory>

#include "core/MatchKind.h"

class RaceCourse;

// A way for a race to end other than by its last lap. It watches the race, and calls the course's gameOver() or endForAll().
class RaceEnding {
public:
    static std::unique_ptr<RaceEnding> of(MatchKind::Ending ending); // null when only the line ends the race
    virtual ~RaceEnding() = default;
    virtual void frame(RaceCourse& course) = 0; // once the cars are ready, unless paused; also behind the results
};

// Used as GameUI::eliminationTime and so on.
struct EliminationClock {
    static inline float readyEliminateTime = 10; // seconds until the timer starts; -1: it has
    static inline float eliminationTime = 15;    // until the last car is out
};
