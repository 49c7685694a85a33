// What is reported of a finished race.

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/PlayState.h"
#include "core/services/Analytics.h"
#include "race/GameUI.h"
#include "race/RaceResult.h"
#include "race/RaceState.h"

// Sends the analytics events of a rated race and changes nothing in the result. RaceResult::rate
// calls report once, after saving; the level's success or failure goes out through reportLevel, at
// once for the tutorial and delayed for other races. Career races add their own events, and a race
// of the first chapters that was not won adds its likely reasons through reportFailure.
static void reportLevel(const std::string& level, bool failed) {
    using Ai = PlayState::AiType;
    using Score = AnalyticsState::ScoreType;
    if (!failed) return AnalyticsState::TrackLevel_Success_Pim(level);
    const Ai rivals = PlayState::curMatchAiType;
    AnalyticsState::TrackLevel_Failed_Pim(level);
    AnalyticsState::TrackLevel_Failed_LevelScoreHighLow_Pim(level, rivals == Ai::Crazy    ? Score::Low
                                                                   : rivals == Ai::Normal ? Score::Middle
                                                                                          : Score::High);
}

// The delayed call gets copies of level and outcome, so it does not depend on this result still
// existing. Failed means without a star here: a third place outside a duel is a success for the
// level, yet reportFailure below still runs for it, as that goes by the win.
void RaceResult::report() const {
    if (tutorial)
        AnalyticsState::TrackLevel_Success_Pim("10001");
    else
        DelayInvoke::DelayDo(
            [level = std::to_string(RaceState::careerRaceNumber() + 1), failed = stars < 1] { reportLevel(level, failed); }, 5);
    if (career) {
        if (!tutorial)
            AnalyticsState::TrackEvent_Firebase("race_career_all_over_today",
                                                "action,level_" + std::to_string(PlayState::curlv + 1));
        static constexpr const char* tags[] = {"FirstLevelOver", "Level2Over", "Level3Over"};
        // Keeps the index within the three tags; a curlv of 0 sends FirstLevelOver with
        // tutorial_first_level_1_over.
        if (PlayState::curlv >= 0 && PlayState::curlv < 3)
            AnalyticsState::TrackGuideOnce(tags[PlayState::curlv],
                                           "tutorial_first_level_" + std::to_string(PlayState::curlv + 1) + "_over");
        if (PlayState::curBigLv <= 1 && !tutorial) {
            if (win)
                GameUI::trackChapterAction("win");
            else
                reportFailure();
            if (deeds.drifts == 0) {
                GameUI::trackChapterAction("no_drift");
                GameUI::trackChapterAction(std::string("no_drift_") + AnalyticsState::controlName());
            }
            if (deeds.nitros == 0) GameUI::trackChapterAction("no_nitro");
            if (PlayState::curlv == 3) AnalyticsState::TrackGuideOnce("first_level_4_over", "first_level_4_over");
        }
    }
    AnalyticsState::TrackEvent_Firebase("race_over_daily");
}

void RaceResult::reportFailure() const {
    const std::string rank = PlayState::curMatchAiType == PlayState::AiType::Fool ? "fail_rank_higher" : "fail_rank_lower";
    GameUI::trackChapterAction("fail");
    GameUI::trackChapterAction(rank);
    GameUI::trackChapterAction(rank + "_" + AnalyticsState::controlName());
    // Two or fewer is the "less than 3" of the name, just as four or more wall hits are its "over
    // 3".
    if (deeds.drifts <= 2) GameUI::trackChapterAction("fail_drift_less_3_times");
    if (deeds.nitros <= 2) GameUI::trackChapterAction("fail_nitro_less_3_times");
    if (deeds.wallHits >= 4) GameUI::trackChapterAction("fail_crash_over_3_times");
}
