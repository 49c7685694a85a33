// What is reported of a finished race.

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "race/GameUI.h"
#include "race/RaceResult.h"

static void reportLevel(const std::string& level, bool failed) {
    using Ai = XGlobal::AiType;
    using Score = XGlobal::ScoreType;
    if (!failed) return XGlobal::TrackLevel_Success_Pim(level);
    const Ai rivals = XGlobal::curMatchAiType;
    XGlobal::TrackLevel_Failed_Pim(level);
    XGlobal::TrackLevel_Failed_LevelScoreHighLow_Pim(level, rivals == Ai::Crazy    ? Score::Low
                                                            : rivals == Ai::Normal ? Score::Middle
                                                                                   : Score::High);
}

void RaceResult::report() const {
    if (tutorial)
        XGlobal::TrackLevel_Success_Pim("10001");
    else
        DelayInvoke::DelayDo(
            [level = std::to_string(XGlobal::careerRaceNumber() + 1), failed = stars < 1] { reportLevel(level, failed); }, 5);
    if (career) {
        if (!tutorial)
            XGlobal::TrackEvent_Firebase("race_career_all_over_today", "action,level_" + std::to_string(XGlobal::curlv + 1));
        static constexpr const char* tags[] = {"FirstLevelOver", "Level2Over", "Level3Over"};
        if (XGlobal::curlv >= 0 && XGlobal::curlv < 3)
            XGlobal::TrackGuideOnce(tags[XGlobal::curlv], "tutorial_first_level_" + std::to_string(XGlobal::curlv + 1) + "_over");
        if (XGlobal::curBigLv <= 1 && !tutorial) {
            if (win)
                GameUI::trackChapterAction("win");
            else
                reportFailure();
            if (deeds.drifts == 0) {
                GameUI::trackChapterAction("no_drift");
                GameUI::trackChapterAction(std::string("no_drift_") + XGlobal::controlName());
            }
            if (deeds.nitros == 0) GameUI::trackChapterAction("no_nitro");
            if (XGlobal::curlv == 3) XGlobal::TrackGuideOnce("first_level_4_over", "first_level_4_over");
        }
    }
    XGlobal::TrackEvent_Firebase("race_over_daily");
}

void RaceResult::reportFailure() const {
    const std::string rank = XGlobal::curMatchAiType == XGlobal::AiType::Fool ? "fail_rank_higher" : "fail_rank_lower";
    GameUI::trackChapterAction("fail");
    GameUI::trackChapterAction(rank);
    GameUI::trackChapterAction(rank + "_" + XGlobal::controlName());
    if (deeds.drifts <= 2) GameUI::trackChapterAction("fail_drift_less_3_times");
    if (deeds.nitros <= 2) GameUI::trackChapterAction("fail_nitro_less_3_times");
    if (deeds.wallHits >= 4) GameUI::trackChapterAction("fail_crash_over_3_times");
}
