// Milestones of a player's first days.

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Tools.h"

namespace {
// The steps must ascend, because the first one not reached ends the loop: with 1200 points, {500,
// 1000, 1500} reports 500 and 1000 and stops at 1500. Day and step together form the mark, so 500
// in 3 days is sent once.
void reportExperience(int day, std::initializer_list<int> steps) {
    for (int exp : steps) {
        if (XGlobal::allGotExp < exp) return;
        if (LocalDB::GetExpDottingState(day, exp)) continue;
        LocalDB::UpdateExpDottingState(day, exp, true);
        XGlobal::TrackEvent_Firebase("XP" + std::to_string(exp) + "_in" + std::to_string(day) + "days");
    }
}
} // namespace

void XGlobal::ExpDoting() {
    constexpr float day = 86400;
    const auto elapsed = static_cast<float>(Tools::convertCurDateTimeToSecond() -
                                            Tools::ConvertDateTimeToTimeStamp(LocalDB::GetFirstOpenGameTime()));
    if (elapsed <= 3 * day) {
        reportExperience(3, {500, 1000, 1500});
        reportOnce(XGlobal::CheckSceneHasDownloaded("Route66"), "Route66DL", "route66_in3days");
        reportOnce(XGlobal::GetAchievementCompletedCount() > 9, "Ach10", "achievements_10_in3days");
        reportOnce(XGlobal::GetCarCount_AlreadyHave() > 2, "GetCar", "unlock_3_cars_in3days");
    }
    // This span includes the first three days, so 2000 points on day two count here already.
    if (elapsed <= 5 * day) reportExperience(5, {2000, 3000});
}
