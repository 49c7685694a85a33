// How far the car has come in the race.

#include <algorithm>

#include "core/AudioPlayer.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "engine/Clock.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/RaceCars.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarController.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

// Physics has to be switched on before the car can drive off. A rival fires after a random wait of
// 0.5 to 3, while the player's car waits showRankDelay before rank tips may appear.
void XCarController::readyGo() {
    rigid->setKinematic(false);
    if (car) car->setEnabled(true);
    initState();
    SetState(CarState::Run);
    if (!isAI)
        after(showRankDelay, &XCarController::allowRankTips);
    else if (!isTraffic())
        run(fireAfter(rng::range(0.5f, 3.0f), false));
    if (isTraffic()) return;
    firstStartSmokeTime = 2;
    run(smokeAtStart());
}

// The field is both the wait and the gate: updateRankIdx shows no new rank until it drops below
// 0.05.
void XCarController::allowRankTips() { showRankDelay = 0; }

Task XCarController::smokeAtStart() {
    while (firstStartSmokeTime > 0) {
        co_await nextPhysicsStep();
        firstStartSmokeTime = std::max(firstStartSmokeTime - Clock::kStep, 0.0f);
        Fx();
    }
}

// curLapDetectList holds each node once and is emptied with the lap, while totalLapDetectList
// keeps growing. Meeting a known node again ends the lap once the list is full.
void XCarController::addDetectedPoint(int idx) {
    bool hasRoad = roadSystem && !roadSystem->pathNodes.empty();
    auto& passed = curLapDetectList;
    if (std::find(passed.begin(), passed.end(), idx) != passed.end()) {
        if (hasRoad && static_cast<int>(passed.size()) >= totalPathNodeCount) updateLap(1, false);
        return;
    }
    passed.push_back(idx);
    totalLapDetectList.push_back(idx);
    // More nodes than the track has: its size isn't known yet, in the first second.
    if (!hasRoad || passed.size() < 2 || static_cast<int>(passed.size()) <= totalPathNodeCount) return;
    // Both must be read now, since updateLap may clear the list. They are then added again as the
    // first nodes of the new lap.
    int a = passed[passed.size() - 2], b = passed.back();
    updateLap(1, false);
    if (curLap == 0) {
        if (tempDetectedPointIdx + 1 < idx) return;
        tempDetectedPointIdx = idx;
    }
    addDetectedPoint(a);
    addDetectedPoint(b);
}

// The lock is taken before the nodes are counted, so a refused call also blocks further ones until
// endLapUpdate. With 40 nodes, 36 passed are enough and 35 are not.
void XCarController::updateLap(int addLap, bool skipPathNodeCheck) {
    if (lapUpdating) return;
    lapUpdating = true;
    after(1, &XCarController::endLapUpdate);
    // Up to four missed nodes are forgiven.
    if (!skipPathNodeCheck && (totalPathNodeCount <= 0 || static_cast<int>(curLapDetectList.size()) < totalPathNodeCount - 4))
        return;
    curLap = std::max(curLap + addLap, 0);
    curLapDetectList.clear();
    if (!isAI && RaceCars::current) RaceCars::current->playerLapped();
}

void XCarController::endLapUpdate() { lapUpdating = false; }

void XCarController::updateRankIdx(int idx) {
    if (DriveGates::levelComplete) return;
    if (isAI) {
        rankIdx = idx;
        return;
    }
    DriverDisplay* ui = DriverDisplay::current;
    bool due = Clock::levelTime() - lastUpdateRankTime > 1;
    // rankIdx follows at once but uiShowRankIdx only when a tip is due, so a change that comes too
    // early is still shown later.
    if (!eliminated && showRankDelay < 0.05f && (idx != rankIdx || idx != uiShowRankIdx)) {
        delayShowRankTipOver = true;
        if (due) {
            lastUpdateRankTime = Clock::levelTime();
            if (ui) ui->updateRankIdx(idx, true);
            // A lower index is a better place, so the voice is heard only on gaining one.
            if (idx < uiShowRankIdx) playOneOf({"voice_bite_me", "voice_get_away_from_me", "voice_wipe_out"}, 24, 49);
            uiShowRankIdx = idx;
        }
        rankIdx = idx;
    } else if (due) {
        lastUpdateRankTime = Clock::levelTime();
        if (ui) ui->updateRankIdx(idx, false);
    }
}

void XCarController::elimination() {
    eliminated = true;
    if (isAI)
        trans->setActive(false);
    else if (RaceCars::current)
        RaceCars::current->playerIsOut();
}

float XCarController::getRunProgress() const {
    const XGameConfigs::Match* match = PlayState::curCfgMatch;
    int nodes = roadSystem ? static_cast<int>(roadSystem->pathNodes.size()) : 0,
        passed = static_cast<int>(curLapDetectList.size());
    if (!match || nodes == 0) return 0;
    // Without an end node, laps count: 10 nodes into lap 1 of 3 on a 40-node track gives (10 + 40)
    // / 120, about 0.42.
    if (match->endPathNodeIdx < 0) {
        int all = totalPathNodeCount * match->lap;
        return all > 0 ? static_cast<float>(passed + curLap * totalPathNodeCount) / static_cast<float>(all) : 0;
    }
    int span = match->endPathNodeIdx - startPathNodeIdx;
    if (roadSystem->antiClockwise) span = -span;
    // On 50 nodes, from 45 to 5 gives -40 and so 10.
    if (span <= 0) span += nodes; // from a node to itself is a whole round
    return static_cast<float>(passed) / static_cast<float>(span);
}
