#include "testkit/Beginner.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

static XCarController& player() { return *RaceScene::instance->playerCarEngine; }

// Degrees from one direction to another, seen from above; positive to the right.
static float turnBetween(Vec3 from, Vec3 to) {
    return maths::deltaAngle(glm::degrees(std::atan2(from.x, from.z)), glm::degrees(std::atan2(to.x, to.z)));
}

// By how many degrees the road turns within the next seconds.
static float bendAhead(float seconds) {
    const XRoadSystem& road = *RaceScene::instance->roadSystem;
    const int first = road.GetPrevIndex(player().curTargetIdx);
    int last = first;
    for (float way = 0; way < seconds * player().currentSpeed; last = road.GetNextIndex(last))
        way += glm::length(road.GetPathNodeDirection(last));
    return turnBetween(road.GetPathNodeDirection(first), road.GetPathNodeDirection(last));
}

// The middle of the road beside a place, or so many metres further on.
struct RoadSpot {
    Vec3 middle, right;

    explicit RoadSpot(Vec3 place, float further = 0) {
        const XRoadSystem& road = *RaceScene::instance->roadSystem;
        const float t = road.getPassedTimeOnSpline(place, 1) + (road.antiClockwise ? -further : further) / road.splineLength;
        middle = road.getPositionOnSpline(t);
        right = road.getRotationOnSpline(t) * kRight;
    }
    float across(Vec3 way) const { return glm::dot(way, right); }
};

// Metres beside the middle: where the traffic of the next seconds leaves most room, and not far from where the car is.
static float freeLane() {
    const XCarController& car = player();
    const Vec3 at = car.trans->position();
    const RoadSpot here(at);
    const float now = here.across(at - here.middle);
    std::map<float, float> costs;
    for (float lane = -7.5f; lane <= 7.5f; lane += 2.5f) costs[lane] = 0.2f * std::abs(lane) + 0.1f * std::abs(lane - now);
    for (const XAICar* other : RaceScene::instance->obstacleAiCars) {
        const Vec3 place = other->trans->position(), goes = other->rigid->velocity();
        const float seconds = glm::length(place - at) / glm::dot(car.rigid->velocity() - goes, glm::normalize(place - at));
        if (!other->actived || !other->trans->isActive() || !(seconds > 0 && seconds < 2.5f)) continue;
        const RoadSpot there(place);
        const float its = there.across(place - there.middle + goes * std::min(seconds, 1.0f));
        for (auto& [lane, cost] : costs) {
            const float own = glm::mix(now, lane, std::min(seconds / 1.5f, 1.0f));
            cost += 3 * std::max(0.0f, 5.5f - std::abs(own - its));
        }
    }
    return std::ranges::min_element(costs, {}, [](const auto& lane) { return lane.second; })->first;
}

// Keeps to a free lane, and lets go of the key in time: the car turns on for a while, and more so out of a drift.
Key Beginner::holdLane() {
    const XCarController& car = player();
    const Vec3 at = car.trans->position();
    const RoadSpot ahead(at, std::max(30.0f, car.currentSpeed * 1.1f));
    float angle = turnBetween(car.runningForward, ahead.middle + ahead.right * freeLane() - at) + error;
    if (car.isDrifting())
        angle -= 0.25f * car.carAngle;
    else if (car.isSteering)
        angle -= 0.35f * car.steerAngleSpeed;
    const float slack = car.isDrifting() && car.totalNitro > 60 ? 7 : 1.5f; // degrees; any key keeps a drift going
    return angle > slack ? Key::Right : angle < -slack ? Key::Left : Key::None;
}

// The side on which the road goes on, some 1.5 s ahead.
Key Beginner::look() {
    const XRoadSystem& road = *RaceScene::instance->roadSystem;
    const Vec3 at = player().trans->position();
    int node = player().curTargetIdx;
    const float ahead = std::max(30.0f, player().currentSpeed * 1.2f);
    for (int i = 0; i < 8 && glm::length(road.nodePosition(node) - at) < ahead; ++i) node = road.GetNextIndex(node);
    const Vec3 there = player().trans->toLocal(road.nodePosition(node));
    const float angle = glm::degrees(std::atan2(there.x, there.z)) + error;
    return angle > 5 ? Key::Right : angle < -5 ? Key::Left : Key::None;
}

// In bouts of some seconds, with short pulls at the wheel.
Key Beginner::lean(Key otherwise) {
    const float owed = drove.time / 3 - drove.touching;
    if (std::abs(owed) > 3) leaning = owed > 0;
    if (!leaning) return otherwise;
    return std::fmod(drove.time, 0.8f) < 0.4f ? Key::Right : Key::None;
}

// A tap on the brake while steering into a bend. A car that steers itself drifts for as long as the key is down.
void Beginner::driftThroughBends() {
    const XCarController& car = player();
    if (braking > 0) {
        if ((braking -= step) <= 0) game.release(Key::Down);
        return;
    }
    const float bend = bendAhead(1.5f);
    const bool intoBend = std::abs(bend) > 15 && held == (bend > 0 ? Key::Right : Key::Left) && held == wanted;
    if (!intoBend || car.isDrifting() || car.currentSpeedKPH < 120 || car.totalNitro > 20) return;
    game.hold(Key::Down);
    braking = car.car->autoDrive ? 1 : 0.06f;
}

void Beginner::burnNitro() {
    const XCarController& car = player();
    if (car.totalNitro <= 25) return;
    if (skilled) { // the second press where the road stays straight
        if (braking > 0 || car.isDrifting() || car.nitroState == XCarController::NosState::Step2) return;
        if (car.nitroAccelerating && std::abs(bendAhead(3)) > 15) return;
    }
    if ((nitroIn -= step) > 0) return; // a while after there is some
    for (auto act : {&GameRun::hold, &GameRun::release}) {
        (game.*act)(Key::Space);
        game.frame(step);
    }
    nitroIn = skilled ? 2 * reaction : 1 + 5 * std::uniform_real_distribution<float>(0, 1)(chance);
}

void Beginner::watch() {
    using State = XCarController::CarState;
    const auto state = player().state;
    if (static_cast<int>(state) != lastState) {
        drove.crashes += state == State::PlayerCrash;
        drove.knockDowns += state == State::PlayerDestroyAI;
        lastState = static_cast<int>(state);
    }
    drove.time += step;
    if (player().isDrifting()) drove.drifting += step;
    if (player().hitLeftRoadSide || player().hitRightRoadSide) drove.touching += step;
    drove.topSpeed = std::max(drove.topSpeed, player().currentSpeedKPH);
    drove.wrongWays += RaceScene::instance->reverseDir && !wrongWay;
    wrongWay = RaceScene::instance->reverseDir;
}

void Beginner::frame() {
    std::normal_distribution<float> miss(0, aimError);
    std::uniform_real_distribution<float> share(0, 1);
    if ((thinkAgain -= step) <= 0) {
        thinkAgain = 0.08f + 0.17f * share(chance);
        error = 0.6f * error + 0.8f * miss(chance);
        wanted = skilled && !player().car->autoDrive ? holdLane() : look();
    }
    decided.push_back(scrapes ? lean(wanted) : wanted);
    if (static_cast<float>(decided.size()) * step > reaction) {
        const Key next = decided.front();
        decided.pop_front();
        if (next != held) {
            if (held != Key::None) game.release(held);
            if (next != Key::None) game.hold(next);
            held = next;
        }
    }
    if (skilled) driftThroughBends();
    burnNitro();
    game.frame(step);
    watch();
}

void Beginner::letGo() {
    if (held != Key::None) game.release(held);
    if (std::exchange(braking, 0.0f) > 0) game.release(Key::Down);
    held = Key::None;
    decided.clear();
}

float Beginner::drive(float limit) {
    float time = 0;
    for (; time < limit && !GameUI::levelComplete; time += step) frame();
    letGo();
    return time;
}

void Beginner::driveAs(const std::string& driver) {
    if (driver == "clumsy") reaction = 0.3f, aimError = 7;
    if (driver == "ordinary") reaction = 0.17f, aimError = 3;
    if (driver == "good") reaction = 0.1f, aimError = 1.5f, skilled = true;
    if (driver == "scraper") scrapes = true;
}
