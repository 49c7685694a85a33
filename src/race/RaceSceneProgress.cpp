// Who leads, where the player drives, and who is out.

#include <algorithm>
#include <cmath>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/PlayState.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/Maths.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "race/course/RaceCourse.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "vehicle/TrackGap.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"

using CarState = XCarController::CarState;

// Gives the square of the distance, which saves a root and still orders cars rightly, so callers
// must compare it with squared limits. A target index below 0 is read as node 0.
static float squaredTargetDistance(const XCarController& car, const XRoadSystem& road, Vec3 from) {
    const Vec3 away = road.nodePosition(std::max(car.curTargetIdx, 0)) - from;
    return glm::dot(away, away);
}

// An event counts as two racers however many cars are listed. Otherwise it is the AI cars plus the
// player, less those eliminated: 5 AI cars with 2 out give 4.
int RaceScene::getRacerCount() const {
    if (PlayState::eventRacing) return 2;
    return getAICarsCount() + 1 - static_cast<int>(eliminatedCars.size());
}
int RaceScene::getPlayerRankIdx() const { return playerCarEngine ? playerCarEngine->rankIdx : 0; }
int RaceScene::getPlayerCarNodeCount() const {
    return playerCarEngine ? static_cast<int>(playerCarEngine->totalLapDetectList.size()) : 0;
}
// Ten times the squared distance, not the distance: 5 units from the node gives 250. rankEventCars
// hands this to checkMyselfRank, so both sides of that comparison need the same scale.
int RaceScene::getPlayerCarTargetNodeDis10() const {
    if (!playerCarEngine || !roadSystem) return 0;
    return maths::truncToInt(10 *
                             squaredTargetDistance(*playerCarEngine, *roadSystem, playerCarEngine->rigid->object()->position()));
}

// Ranking comes before the checks for pause and level end, so it goes on while those are set. The
// player's target and the tip over the car in front come after them and stand still.
void RaceScene::physicsStep() {
    if (!playerCarEngine || !roadSystem) return;
    if (DriveGates::isReady) {
        // Has to come before the ranking below, so that a car brought in on this step is placed as
        // an arrival on the same step.
        if (nodesToDrive_ > 0) bringIn();
        ++sortInterval;
        if (PlayState::eventRacing) {
            // The counter is not set back in this branch, unlike in the one below, so 150 works as
            // a wait at the start and not as an interval.
            if (sortInterval > 150) rankEventCars();
        } else if (sortInterval > INTERVAL_TIME) {
            sortInterval = 0;
            rankCars();
        }
    }
    if (DriveGates::gamePaused || DriveGates::levelComplete) return;
    // An event waits for its own flag here, while the ranking above goes by isReady in both kinds
    // of race.
    if (PlayState::eventRacing ? !eventReady : !DriveGates::isReady) return;
    checkPlayerTarget();
    // While this delay runs the tip is left alone, but checkPlayerTarget has already run, so no
    // node is missed. chooseFrontCar reads the same delay before it takes a new car.
    if (showFrontCarDelay > 0) {
        showFrontCarDelay -= Clock::kStep;
        return;
    }
    // The tip is refreshed on every third step that gets this far.
    if (++frontCarDisInterval < 3) return;
    frontCarDisInterval = 0;
    GameUI* ui = GameUI::instance;
    if (!ui) return;
    if (PlayState::eventRacing) {
        if (!eventOpponentCarTrans) return ui->resetFrontCar(false, "", 0, 0, 0, 0); // its run is over
        const Vec3 at = eventOpponentCarTrans->position();
        ui->updateEventPlayerCarTip(at.x, at.y, at.z);
    } else if (frontCar) {
        const Vec3 at = frontCar->trans->position();
        ui->updateFrontCarTip(at.x, at.y, at.z, maths::truncToInt(calcFrontCarDis()));
    }
}

// --- the order

// Behind those who were in already: who came in since the last look, the shorter time first.
void RaceScene::placeArrivals() {
    // The first arrived_ entries are final and are never sorted again. The min keeps the iterator
    // inside the list should it have become shorter than that count.
    const auto open = rankedCars.begin() + std::min(arrived_, std::ssize(rankedCars));
    // With arrived_ at 2 and five cars, say the cars at index 3 and 4 have just finished in 61.0
    // and 60.5. They move to index 2 and 3, the 60.5 first, and arrived_ becomes 4. The car that
    // was at index 2 drops to 4. Being stable, both steps keep the old order between equals. An
    // eliminated car is never counted as an arrival, whatever its lap.
    const auto driving = std::stable_partition(
        open, rankedCars.end(), [this](const XCarController* car) { return car->curLap >= matchTotalLap && !car->eliminated; });
    std::ranges::stable_sort(open, driving, {}, &XCarController::totalRunTime);
    arrived_ = driving - rankedCars.begin();
}

// Puts the arrivals first, then orders the cars still driving by progress. rankedCarsTargetDis
// runs parallel to rankedCars, so whoever swaps entries in one must swap them in the other.
void RaceScene::sortCar() {
    placeArrivals();
    const std::size_t count = rankedCars.size();
    rankedCarsTargetDis.resize(count);
    // Starts from needCheckAllRacerCompleted, so without that request the flag stays false and the
    // sort below always runs. One car short of the full laps is enough to clear it.
    allRacerCompleted = needCheckAllRacerCompleted;
    for (std::size_t i = 0; i < count; ++i) {
        const XCarController& car = *rankedCars[i];
        rankedCarsTargetDis[i] = maths::truncToInt(squaredTargetDistance(car, *roadSystem, car.trans->position()));
        if (car.curLap < matchTotalLap) allRacerCompleted = false;
    }
    // Everybody is in, and placeArrivals has already given the final order.
    if (allRacerCompleted) return;

    // Tells whether the car at b is ahead of the one at a. Each test decides only when those
    // before it are equal: laps, nodes in total, nodes in this lap, target node, and last the
    // smaller distance to a shared target. Distances were cut to whole numbers, so a difference
    // lost there counts as a tie and leaves the order alone.
    auto isAhead = [this](std::size_t b, std::size_t a) {
        const XCarController &later = *rankedCars[b], &earlier = *rankedCars[a];
        if (later.curLap != earlier.curLap) return later.curLap > earlier.curLap;
        if (later.totalLapDetectList.size() != earlier.totalLapDetectList.size())
            return later.totalLapDetectList.size() > earlier.totalLapDetectList.size();
        if (later.curLapDetectList.size() != earlier.curLapDetectList.size())
            return later.curLapDetectList.size() > earlier.curLapDetectList.size();
        if (later.curTargetIdx == earlier.curTargetIdx) return rankedCarsTargetDis[a] > rankedCarsTargetDis[b];
        // Anticlockwise the node indices fall along the way, so there a car heading for node 11 is
        // ahead of one heading for node 12.
        return roadSystem->antiClockwise ? later.curTargetIdx < earlier.curTargetIdx : later.curTargetIdx > earlier.curTargetIdx;
    };
    for (std::size_t i = 0; i + 1 < count; ++i)
        for (std::size_t j = i + 1; j < count; ++j) {
            if (rankedCars[i]->curLap >= matchTotalLap || rankedCars[i]->eliminated) break; // a final place
            // An eliminated car never moves up, and the break above keeps it from being overtaken
            // once it is at i.
            if (rankedCars[j]->eliminated || !isAhead(j, i)) continue;
            std::swap(rankedCars[i], rankedCars[j]);
            std::swap(rankedCarsTargetDis[i], rankedCarsTargetDis[j]);
        }
}

// Ranks count from 1 and are handed out from the last car to the first. The car in front is chosen
// afterwards because it is read from the new order.
void RaceScene::rankCars() {
    sortCar();
    for (std::size_t i = rankedCars.size(); i-- > 0;) rankedCars[i]->updateRankIdx(static_cast<int>(i) + 1);
    chooseFrontCar();
}

// Ranks outside the regular interval. Against a real event player nothing happens here, and his
// order comes only from the periodic call of rankEventCars.
void RaceScene::rankAtTheLine() {
    if (!PlayState::eventRacing)
        rankCars();
    else if (!realEventPlayer)
        rankEventCars();
}

void RaceScene::letPlayerWin() {
    if (std::ranges::find(rankedCars, playerCarEngine.get()) == rankedCars.end()) return;
    // The full lap count makes placeArrivals take him as an arrival, unless he is eliminated. He
    // then belongs to the part that is not sorted again, and the first place he gets by the
    // rotation holds through rankCars. The cars he passes each drop one place and keep their
    // order.
    playerCarEngine->curLap = matchTotalLap;
    placeArrivals(); // a final place
    const auto player = std::ranges::find(rankedCars, playerCarEngine.get());
    std::rotate(rankedCars.begin(), player, player + 1);
    rankCars();
    playerCarEngine->rankIdx = 1; // at once
    for (XCarController* car : rankedCars) {
        car->totalRunTime = playerCarEngine->totalRunTime; // the films stopped only his own clock
        // The goal lies two nodes past the car that has driven the most. If that one has 40 nodes
        // the goal is 42, and a car with 35 must still pass 7 before bringIn counts it as
        // finished.
        nodesToDrive_ = std::max(nodesToDrive_, car->totalLapDetectList.size() + 2);
    }
}

void RaceScene::bringIn() {
    // Only raises the lap count. The place itself is given by placeArrivals at the next ranking,
    // and the max leaves a car alone that already has more laps.
    for (XCarController* car : rankedCars)
        if (car->totalLapDetectList.size() >= nodesToDrive_) car->curLap = std::max(car->curLap, matchTotalLap);
}

void RaceScene::rankEventCars() {
    // A real opponent is not ranked through the list: the player's place comes from his node count
    // and squared distance. This path uses playerCarEngine unchecked, so the caller must know it
    // exists.
    if (realEventPlayer)
        return playerCarEngine->updateRankIdx(
            PlayerRecord::Instance->checkMyselfRank(getPlayerCarNodeCount(), getPlayerCarTargetNodeDis10()));
    sortCar();
    for (std::size_t i = rankedCars.size(); i-- > 0;) rankedCars[i]->updateRankIdx(static_cast<int>(i) + 1);
}

void RaceScene::chooseFrontCar() {
    GameUI* ui = GameUI::instance;
    XCarController& player = *playerCarEngine;
    const auto place = std::ranges::find(rankedCars, &player); // his `rankIdx` waits until places are announced
    // Leading or not being in the list both mean nobody is in front. This stands before the delay
    // check, so the tip goes at once even while a change of car is being held back.
    if (place == rankedCars.begin() || place == rankedCars.end()) {
        frontCar = nullptr;
        if (ui) ui->resetFrontCar(false, "", 0, 0, 0, 0);
        return;
    }
    // Keeps the present car while physicsStep counts the delay down, so the tip does not jump to
    // another one meanwhile.
    if (showFrontCarDelay >= 0.05f) return;
    XCarController* candidate = *std::prev(place);
    if (candidate == frontCar.get()) return;
    // Must be set before the distance is asked for below, since calcFrontCarDis measures to
    // frontCar. It is also set when there is no UI.
    frontCar = candidate;
    if (!ui) return;
    const Vec3 at = candidate->trans->position();
    const bool hasName = candidate->playerName != player.playerName; // else the last one's would hang over it
    ui->resetFrontCar(hasName, candidate->playerName, at.x, at.y, at.z, maths::truncToInt(calcFrontCarDis()));
}

void RaceScene::playerLapped() {
    resetAllObstacleCar();
    course->playerLapped();
}

void RaceScene::playerIsOut() { course->gameOver(); }

// --- the player's way

void RaceScene::checkPlayerTarget() {
    XCarController& player = *playerCarEngine;
    // leftAlone remembers the last step, so the notice comes once when this state begins and not
    // on every step it lasts.
    const bool onlyCruises = player.car && player.car->autoDrive && player.car->isLeftAlone();
    if (onlyCruises && !leftAlone) NoticeManager::SetNotice(UINoticeType::Normal, Localization::translate("Race_LeftAlone"));
    leftAlone = onlyCruises;
    if (player.car && player.car->autoDrive) { // the driver counts the nodes, and turns round by itself
        reverseDir = false;
        reverseTime = 0;
        return;
    }
    // Counts during a crash too, so the direction may be checked on the first step after it.
    ++checkReverInterval;
    if (player.state == CarState::PlayerCrash || player.state == CarState::PlayerCrashOver ||
        player.state == CarState::PlayerDestroyAI)
        return;
    auto node = [this](int i) { return roadSystem->pathNodes[static_cast<std::size_t>(i)].get(); };
    curTarget = node(player.curTargetIdx);
    if (reverseDir)
        drivingWrongWay(player);
    else {
        // At most one node is passed per step. The node is recorded before the target moves on,
        // because both use the same index.
        if (squaredTargetDistance(player, *roadSystem, player.trans->position()) < sqrDetectDis) {
            player.addDetectedPoint(player.curTargetIdx);
            player.curTargetIdx = roadSystem->GetNextIndex(player.curTargetIdx);
            curTarget = node(player.curTargetIdx);
        }
        if (checkReverInterval > CHECK_REVERSE_INTERVAL) {
            checkReverInterval = 0;
            // The heading is held against the direction of the track at the target node, and only
            // once per interval, so a short spin between two checks goes unnoticed.
            if (maths::angle(player.trans->forward(), roadSystem->GetPathNodeDirection(player.curTargetIdx)) > 99) {
                reverseDir = true;
                if (GameUI::instance) GameUI::instance->updateReverseState(true);
            }
        }
    }
    nextTarget = node(roadSystem->GetNextIndex(player.curTargetIdx));
}

// A negative index means there is no node to record. Otherwise the node where he turned is added
// again, as drivingWrongWay may have taken it off.
void RaceScene::turnedRightAgain(int nearest) {
    reverseDir = false;
    reverseTime = 0;
    if (GameUI::instance) GameUI::instance->updateReverseState(false);
    if (nearest >= 0) playerCarEngine->addDetectedPoint(nearest);
}

// Runs in place of the normal node count while reverseDir is set. It takes back nodes he passes
// the wrong way, and ends either by his turning round or by a reset once reverseTime exceeds its
// limit in steps.
void RaceScene::drivingWrongWay(XCarController& player) {
    const Vec3 at = player.trans->position();
    const int nearest = roadSystem->GetNearestPathNode(at, XRoadSystem::findPointDisY + (player.floating ? 20.0f : 0.0f));
    // Only a node at most 4 indices from the target counts, so a piece of track that is close in
    // space but far along the course changes nothing. With target 20, node 17 is taken and node 40
    // is not.
    const bool isNear = nearest >= 0 && std::abs(nearest - player.curTargetIdx) <= 4;
    if (++reverseTime > MAX_REVERSE_TIME) {
        player.resetCar();
        turnedRightAgain(isNear ? nearest : -1);
        return;
    }
    if (!isNear) return;
    // A local z below 0 puts the node behind the car, so he has passed it backwards. It comes off
    // his record and becomes the target he has to reach again.
    if (player.trans->toLocal(roadSystem->nodePosition(nearest)).z < 0) {
        player.removeDetectedPoint(nearest);
        player.curTargetIdx = nearest;
    }
    if (checkReverInterval <= CHECK_REVERSE_INTERVAL) return;
    checkReverInterval = 0;
    if (maths::angle(player.trans->forward(), roadSystem->GetPathNodeDirection(nearest)) < 101) turnedRightAgain(nearest);
}

// --- distances along the track

// Backwards, the last node of the ring is passed once for each lap of the lead.
static float wayBack(const TrackGap& gap) {
    // The last node in driving order, which is index 0 when the indices fall. With a lead of 3
    // laps the count is 3 if the front car is at that node, else 0.
    const int ringsEnd = gap.road.antiClockwise ? 0 : static_cast<int>(gap.road.pathNodes.size()) - 1;
    return gap.against(gap.frontNode == ringsEnd ? gap.laps : 0);
}

float RaceScene::calcFrontCarDis() {
    // Without both cars and a road the last measured value is returned, not 0.
    if (!playerCarEngine || !frontCar || !roadSystem) return frontDis;
    const TrackGap gap(*roadSystem, *playerCarEngine, *frontCar);
    int laps = gap.laps;
    float distance;
    // The front car leads by a lap in count, yet has over two nodes fewer in its present lap: it
    // has crossed the line and the player has not. The true gap is then shorter than the laps
    // suggest. On the same node one lap is taken off. Otherwise the distance turns negative and
    // the laps added below correct it: a front past of 10, a back past of 5 and a way back of 900
    // give -895, and one lap of 1000 makes it 105.
    if (laps >= 1 && playerCarEngine->curLapDetectList.size() > frontCar->curLapDetectList.size() + 2) {
        if (gap.frontNode == gap.backNode) {
            distance = std::abs(gap.backPast - gap.frontPast);
            --laps;
        } else
            distance = gap.frontPast - gap.backPast - wayBack(gap);
    } else if (static_cast<float>(std::abs(gap.frontNode - gap.backNode)) < 0.3f * static_cast<float>(pathNodesCount))
        distance = gap.straight;
    else
        distance = std::abs(gap.along() - gap.backPast + gap.frontPast);
    distance += roadSystem->splineLength * static_cast<float>(laps);
    // A negative result is shown as 1. The value is kept for calls that cannot measure, and
    // calcVsCarDis reads it too.
    return frontDis = distance < 0 ? 1 : distance;
}

// --- elimination

void RaceScene::eliminateCar() {
    const auto isOut = [this](XCarController* car) { return std::ranges::find(eliminatedCars, car) != eliminatedCars.end(); };
    // At least two cars must still be in, so the last one can never be put out: with 4 ranked and
    // 3 out, 4 is less than 5 and nothing happens.
    if (rankedCars.size() < eliminatedCars.size() + 2) return;
    // Goes from the last place upwards and takes the first car not yet out, so it relies on the
    // order of the latest ranking.
    for (std::size_t i = rankedCars.size(); i-- > 0;) {
        if (isOut(rankedCars[i])) continue;
        eliminatedCars.push_back(rankedCars[i]);
        rankedCars[i]->elimination();
        break;
    }
    // True when a single car is left. With 4 ranked cars that is at the third elimination.
    if (eliminatedCars.size() + 1 != rankedCars.size()) return;
    run(DelayInvoke::Run(
        [this] {
            // The leader is read when the delay ends, not when it was started. The flag also makes
            // sortCar keep him where he is.
            rankedCars.front()->eliminated = true;
            course->gameOver();
        },
        0.5f));
}

// --- slow devices

void RaceScene::autoCheckGameQuality(float checkFpsTime) {
    fpsChecked = false;
    after(checkFpsTime, &RaceScene::qualityChecked);
}

void RaceScene::frame() {
    // Frames with no time step or a stopped clock are left out, as the next line divides by the
    // step.
    if (fpsChecked || DriveGates::gamePaused || DriveGates::levelComplete || Clock::delta() <= 0 || Clock::scale() <= 0) return;
    // Dividing the scale by the step takes slow motion out of the rate: scale 0.5 with a step of
    // 0.01 adds 50.
    accum += Clock::scale() / Clock::delta();
    ++frames;
}

void RaceScene::qualityChecked() {
    fpsChecked = true;
    // Without a single counted frame there is nothing to average, and the settings stay as they
    // are.
    if (frames == 0) return;
    // The mean of the rates of single frames. A sum of 600 over 30 frames gives 20, which is under
    // 25 and lowers the quality.
    fps = accum / static_cast<float>(frames);
    Log::routine("checked fps: " + std::to_string(fps), LogType::Error);
    if (fps >= 25) return;
    // Has to read the settings before they are switched off below, so that the player is told only
    // if something really changes for him.
    if (LocalDB::blurState || LocalDB::isHighQuality())
        NoticeManager::SetNotice(UINoticeType::Normal, Localization::translate("Race_QualityLowered"));
    LocalDB::updateBlurState(false);
    LocalDB::updateHighQuality(false);
}

// Spare: nothing in the game calls these.

float RaceScene::calcVsCarDis(const XCarController* front, const XCarController* back) const {
    // While a front car is set, both arguments are ignored and the last measured distance comes
    // back negated.
    if (frontCar) return -frontDis;
    if (!front || !back || !roadSystem) return 0;
    const TrackGap gap(*roadSystem, *back, *front);
    const float length = roadSystem->splineLength;
    // Positive when the front car is further on in driving order. Anticlockwise, front node 10 and
    // back node 14 give -4 times -1, so 4.
    const int lead = (gap.frontNode - gap.backNode) * (roadSystem->antiClockwise ? -1 : 1); // nodes
    float distance;
    // As in calcFrontCarDis, the negative distance is set right by the laps added at the end. On
    // the same node with a lap of 1000, a back past of 5 and a front past of 20, it is -985, and
    // one lap makes it 15.
    if (gap.laps >= 1 && back->curLapDetectList.size() > front->curLapDetectList.size())
        distance = -((lead == 0 ? length : lead < 0 ? wayBack(gap) : 0) + gap.backPast - gap.frontPast);
    else if (static_cast<float>(lead) < 0.3f * static_cast<float>(roadSystem->pathNodes.size()))
        distance = gap.straight;
    else
        distance = gap.along() + gap.frontPast;
    return distance + length * static_cast<float>(gap.laps);
}
