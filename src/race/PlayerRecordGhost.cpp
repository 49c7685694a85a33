// The replay of an opponent's run.

#include <cmath>

#include <fmt/format.h>

#include "core/DelayInvoke.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"
#include "race/GameUI.h"
#include "race/GhostCar.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "race/spare/CarTint.h"
#include "vehicle/XCarController.h"

// Moves the opponent's ghost along the loaded run. updateStartState ties the race's clock to that
// of the run, replay takes the samples that are due off the front of timeList and carDataList and
// works out a pose for the step, and drawGhost places the car between the last two such poses. The
// front of the lists is the next sample to come and taken_ the last one passed, so headPose needs
// lists that are not empty. Once the samples are used up, the ghost is destroyed.
static constexpr float kJump = 10; // m between two samples: it was put back onto the road, and nothing is drawn on the way

void PlayerRecord::updateStartState(bool state) {
    startRecord = startRestore = state;
    restoreTimeDis_ = 0;
    endFlagAdded_ = false;
    Log::info(fmt::format("update player record state: {}, time: {}", state ? "True" : "False", Clock::levelTime()));
    if (!state || timeList.empty()) return;
    // Makes the first sample due now, whatever time it carries: with 3.2 at the front and a level
    // time of 5.0 the offset is -1.8, so a step at 6.0 asks for the run's 4.2.
    restoreTimeDis_ = timeList.front() - Clock::levelTime();
    // Without this the first step would blend from a default pose or from one left by an earlier
    // run.
    taken_ = stepped_ = lastStepped_ = headPose();
    Log::info(fmt::format("start restore track data, time: {}, time list[0]: {}, restoreTimeDis: {}", Clock::levelTime(),
                          timeList.front(), restoreTimeDis_));
}

void PlayerRecord::initCar() {
    destroyNow(opponentCarTrans);
    RaceScene* race = RaceScene::instance;
    XCarController* car = race ? race->makeOpponentCar() : nullptr;
    if (!car) return;
    car->nightLightOn = race->isNight;
    opponentCarTrans = car->trans;
    GhostCar::make(*car)->setOpacity(1);
    setOpponentCarToStartPos();
}

void PlayerRecord::setOpacity(float share) {
    if (opponentCarTrans) opponentCarTrans->get<GhostCar>()->setOpacity(share);
}

// --- where it is

PlayerRecord::Pose PlayerRecord::headPose() const {
    auto value = [this](Value at) { return carDataList[at].front(); };
    return {timeList.front(),
            {value(CAR_POS_X), value(CAR_POS_Y), value(CAR_POS_Z)},
            maths::euler(value(CAR_ANGLE_X), value(CAR_ANGLE_Y), value(CAR_ANGLE_Z))};
}

PlayerRecord::Pose PlayerRecord::poseAt(float time) const {
    if (timeList.empty()) return taken_;
    const Pose next = headPose();
    const float way = next.time - taken_.time;
    // Equal times would divide by zero below, and after a jump the ghost waits at the old pose
    // until the next sample is taken. Otherwise the share of the way counts: taken at 4.00, next
    // at 4.10, a time of 4.025 gives 0.25.
    if (way <= 0 || glm::distance(next.position, taken_.position) > kJump) return taken_;
    const float part = maths::clamp01((time - taken_.time) / way);
    return {time, maths::lerp(taken_.position, next.position, part), maths::slerp(taken_.rotation, next.rotation, part)};
}

void PlayerRecord::takeSample() {
    taken_ = headPose();
    if (auto* car = opponentCarTrans->get<GhostCar>())
        car->updateFx(maths::truncToInt(carDataList[CAR_BRAKE].front()) == 1, maths::truncToInt(carDataList[CAR_NITRO].front()));
    // A time leaves together with its ten values, or the lists would no longer match; the effects
    // above are read before that.
    timeList.pop_front();
    for (std::deque<float>& values : carDataList) values.pop_front();
}

void PlayerRecord::replay() {
    if (!opponentCarTrans || !startRestore) return;
    // Asked before samples are taken: the step that takes the last one still poses the car, and
    // the next step removes it.
    if (timeList.empty()) return DestroyOpponent();
    const float now = curTime_ + restoreTimeDis_;
    while (!timeList.empty() && timeList.front() < now) takeSample();
    lastStepped_ = stepped_;
    stepped_ = poseAt(now);
}

// Like the other cars: between the last two steps.
void PlayerRecord::drawGhost() {
    if (!opponentCarTrans || !startRestore) return;
    const float part = maths::clamp01((Clock::levelTime() - curTime_) / Clock::kStep);
    // A jump between two steps is shown at its end at once instead of as a glide.
    const Pose& from = glm::distance(lastStepped_.position, stepped_.position) > kJump ? stepped_ : lastStepped_;
    opponentCarTrans->setPlace(maths::lerp(from.position, stepped_.position, part),
                               maths::slerp(from.rotation, stepped_.rotation, part));
}

// Both races begin at the same place: a ghost that starts inside the player's car comes to light as they part.
void PlayerRecord::fadeGhost() {
    const XCarController* player = RaceScene::player();
    if (opponentCarTrans && player && player->trans) opponentCarTrans->get<GhostCar>()->makeWayFor(*player->trans);
}

void PlayerRecord::setOpponentCarToStartPos() {
    if (!opponentCarTrans || timeList.empty()) return;
    const Pose start = headPose();
    opponentCarTrans->setPlace(start.position, start.rotation);
}

// --- who leads

int PlayerRecord::checkMyselfRank(int myselfPathCount, int myselfTargetDis) const {
    if (timeList.empty()) return 2; // it has finished
    if (!trackDataVerifyOk) return 1;
    const int nodes = maths::truncToInt(carDataList[CAR_PATH_COUNT].front());
    // The higher node count leads; at equal counts the smaller distance does, and a tie goes to
    // the player. With 12 against 14 the player is second; with 12 each, 80 for the ghost and 95
    // for the player, second again.
    if (myselfPathCount != nodes) return myselfPathCount < nodes ? 2 : 1;
    return carDataList[CAR_TARGET_DIS].front() < static_cast<float>(myselfTargetDis) ? 2 : 1;
}

void PlayerRecord::DestroyOpponent() {
    destroy(opponentCarTrans);
    opponentCarTrans = nullptr;
    clearRun();
    if (playerRecordData.empty() || !GameUI::levelComplete) return;
    clearing_ = run(DelayInvoke::RunIgnoreTimeScale([this] { playerRecordData.clear(); }, 5)); // until then it can be uploaded
}

// Spare: nothing in the game calls these.

void PlayerRecord::setOpponentCarShader(bool, Color color, const std::string& shaderName, bool setOtherMod, float) {
    if (!opponentCarTrans) return;
    for (MeshRenderer* part : opponentCarTrans->get<GhostCar>()->colorMeshRenderers) {
        const auto material = part ? part->material() : nullptr;
        // An empty name, or a material for which setShader fails, leaves the part's colour
        // unpainted too.
        if (material && !shaderName.empty() && material->setShader(shaderName)) cartint::paintPart(part, color, shaderName);
    }
    if (setOtherMod) cartint::whitenWheels(*opponentCarTrans, color.a, shaderName);
}

void PlayerRecord::updateOpponentCarColor(Color color, bool setWheel) {
    if (!opponentCarTrans) return;
    for (MeshRenderer* part : opponentCarTrans->get<GhostCar>()->colorMeshRenderers) {
        if (!part) Log::error("colorMeshRendererscolorMeshRenderersnull");
        cartint::paintPart(part, color);
    }
    if (setWheel) cartint::whitenWheels(*opponentCarTrans, color.a);
    cartint::whitenTail(*opponentCarTrans, color.a);
}
