/*
 * Makes the extra ending that a kind of race asks for, or null where the finish line alone
 * decides. The one ending here counts down in frame() on static clocks that other code can read,
 * and reports to the course's listener.
 */
#include "race/course/RaceEndings.h"

#include "engine/Clock.h"
#include "race/RaceScene.h"
#include "race/course/RaceCourse.h"

namespace {

// After 10 s of grace the last car is out every 15 s. The race ends when that is the player's, or when one is left.
class LastCarOut : public RaceEnding, EliminationClock {
public:
    // The clocks are static and outlive a race, so a new ending must set both or it would go on
    // from the last race's values.
    LastCarOut() {
        readyEliminateTime = 10;
        eliminationTime = kPeriod;
    }

    void frame(RaceCourse& course) override {
        const int racers = course.race().getRacerCount();
        if (racers < 2) return;
        // Grace ends once: the -1 keeps later frames out of this branch, and the period loses
        // nothing in the frame that ends it.
        if (readyEliminateTime > 0) {
            readyEliminateTime -= Clock::delta();
            if (readyEliminateTime > 0.01f) return;
            readyEliminateTime = -1;
            return course.listener().timerStarts();
        }
        eliminationTime -= Clock::delta();
        course.listener().timerRuns(eliminationTime);
        if (eliminationTime >= 0.01f) return;
        eliminationTime = kPeriod;
        course.listener().timerStarts();
        course.race().eliminateCar();
        // Passes the number of racers from before the elimination, 4 when the fourth car goes.
        course.listener().carIsOut(racers);
    }

private:
    static constexpr float kPeriod = 15;
};

} // namespace

std::unique_ptr<RaceEnding> RaceEnding::of(MatchKind::Ending ending) {
    switch (ending) {
    case MatchKind::Ending::AtTheLine:
        break;
    case MatchKind::Ending::LastCarOut:
        return std::make_unique<LastCarOut>();
    }
    return nullptr;
}
