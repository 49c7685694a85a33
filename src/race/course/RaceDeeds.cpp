/*
 * Copies what the player achieved in a race and works out from it what is paid and what is booked.
 * ofPlayer() has to run while the scene and the DriveFeats counters still hold that race;
 * styleRows() and countMissions() then read only the copy. The static functions leave the copy
 * alone and act on the current car as XGlobal and LocalDB know it.
 */
#include "race/course/RaceDeeds.h"

#include <cmath>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "race/RacePlace.h"
#include "race/RaceScene.h"
#include "race/RaceTime.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XPlayerCar.h"

RaceDeeds RaceDeeds::ofPlayer() {
    RaceDeeds deeds;
    // Without a player car the place stays 4 and the time 0, yet the DriveFeats counters below are
    // copied all the same.
    if (const XCarController* player = RaceScene::player()) {
        deeds.place = racePlace(*player);
        deeds.time = player->totalRunTime;
        deeds.drifts = player->trackEventDriftCount;
        if (const XPlayerCar* car = RaceScene::instance->playerCar) {
            deeds.wallHits = car->trackEventCollisionRoadSideCount;
            deeds.onlyWatched = !car->wasDriven;
        }
    }
    deeds.flyTime = DriveFeats::totalFlyTime;
    deeds.driftDistance = DriveFeats::totalDriftDis;
    deeds.knockDowns = DriveFeats::knockDownCount;
    deeds.flatSpins = DriveFeats::flatSpinCount;
    deeds.barrelRolls = DriveFeats::barrelRollCount;
    deeds.perfectDrifts = DriveFeats::perfectDrift;
    deeds.perfectNitros = DriveFeats::perfectNitroCount;
    deeds.obstaclesHit = DriveFeats::cityBreakCount;
    deeds.safeDrives = DriveFeats::safeDriveCount;
    deeds.closePasses = DriveFeats::brushPastCount;
    deeds.nitros = DriveFeats::trackEventNitroCount;
    return deeds;
}

std::vector<RaceDeeds::Row> RaceDeeds::styleRows() const {
    if (onlyWatched) return {};
    std::vector<Row> rows;
    // Rounded to tenths first, so that the number shown and the coins agree: 2.34 s becomes 2.3,
    // and 2.3 * 5 = 11.5 pays 11 coins. A flight that rounds to 0.1 gets no row.
    const float flown = static_cast<float>(std::nearbyint(static_cast<double>(flyTime) * 10) / 10);
    if (flown > 0.1f)
        rows.push_back({translate(LanguageTerm::飞行时间), "x " + shortDecimal(flown), maths::truncToInt(flown * 5)});
    // A count of zero leaves no row. Coins are count times worth, so three cars knocked down at 20
    // make 60.
    auto add = [&rows](const std::string& title, int count, int worth) {
        if (count > 0) rows.push_back({title, "x " + std::to_string(count), count * worth});
    };
    add(translate(LanguageTerm::撞翻), knockDowns, 20);
    add(translate(LanguageTerm::水平螺旋), flatSpins, 50);
    add(translate(LanguageTerm::桶滚), barrelRolls, 50);
    add("", perfectDrifts, 10);
    add(translate(LanguageTerm::完美氮气), perfectNitros, 10);
    add(translate(LanguageTerm::城市破坏), obstaclesHit, 10);
    add(translate(LanguageTerm::安全行驶), safeDrives, 10);
    add(translate(LanguageTerm::惊险超车), closePasses, 10);
    return rows;
}

void RaceDeeds::countMissions() const {
    using Mission = XGameConfigs::MissionType;
    XGlobal::countMission(Mission::TotalMatch);
    // Fractions are cut off: 950.8 m count as 950. Unlike styleRows(), nothing here asks for
    // onlyWatched, so a watched race counts too.
    XGlobal::countMission(Mission::DriftDistance, maths::truncToInt(driftDistance));
    XGlobal::countMission(Mission::FlyTime, maths::truncToInt(flyTime));
    XGlobal::countMission(Mission::BrushPast, closePasses);
    XGlobal::countMission(Mission::SafeDrive, safeDrives);
}

void RaceDeeds::wearCar() {
    XGlobal::wearCurCar(5);
    // Wear starts with its lesson.
    if (LocalDB::dynamicMaintainGuideState) LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), -100, false);
}

void RaceDeeds::useUpFreeRace() {
    const std::string car = XGlobal::getCurCarName();
    // An owned car, or one without the free-play state, leaves the books untouched.
    if (XGlobal::ownsCurCar() || !LocalDB::getCarCanFreePlayState(car)) return;
    LocalDB::updateCarCanFreePlayState(car, false);
    LocalDB::updateCarWatchVideoCount(car, 1);
}

// Ownership is asked first, so a lent car fails before its maintenance is looked at.
bool RaceDeeds::canRaceAgain() { return XGlobal::ownsCurCar() && XGlobal::CheckCarCanUse_Maintain(LocalDB::curCarIdx); }
bool RaceDeeds::canUpgrade() { return XGlobal::ownsCurCar() && !XGlobal::isCarUpgradeFull(LocalDB::curCarIdx); }
