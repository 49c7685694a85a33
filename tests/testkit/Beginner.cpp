#include "testkit/Beginner.h"

#include <cmath>

#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

static XCarController& player() { return *RaceScene::instance->playerCarEngine; }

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

void Beginner::watch() {
    using State = XCarController::CarState;
    const auto state = player().state;
    if (static_cast<int>(state) != lastState) {
        drove.crashes += state == State::PlayerCrash;
        drove.knockDowns += state == State::PlayerDestroyAI;
        lastState = static_cast<int>(state);
    }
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
        wanted = look();
    }
    decided.push_back(wanted);
    if (static_cast<float>(decided.size()) * step > reaction) {
        const Key next = decided.front();
        decided.pop_front();
        if (next != held) {
            if (held != Key::None) game.release(held);
            if (next != Key::None) game.hold(next);
            held = next;
        }
    }
    if (player().totalNitro > 25 && (nitroIn -= step) <= 0) { // a while after there is some
        for (auto act : {&GameRun::hold, &GameRun::release}) {
            (game.*act)(Key::Space);
            game.frame(step);
        }
        nitroIn = 1 + 5 * share(chance);
    }
    game.frame(step);
    watch();
}

void Beginner::letGo() {
    if (held != Key::None) game.release(held);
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
    if (driver == "good") reaction = 0.1f, aimError = 1.5f;
}
