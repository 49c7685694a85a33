/*
 * Checks how a computer-driven car picks its manoeuvres and mood, how its speed is tied to the
 * player's progress, and on which side traffic drives. Most cases write ranks, speeds and places
 * by hand and then make a single call into the driver or the car, so that one decision can be seen
 * alone. The waiting rival and the traffic are judged over seconds of simulated driving instead.
 */
#include <gtest/gtest.h>

#include "race/lessons/GuideItem.h"
#include "vehicle/RaceField.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

namespace {

// Members are initialised in the order they stand in, so the field has to come before the two cars
// that are added to it. Starting the race is left to each test.
struct ComputerDriver : testing::Test {
    RaceField field;
    XCarController* player = field.add("Golf", field.road->startingPoints[0], true);
    XCarController* racer = field.add("Camaro", field.road->startingPoints[1]);
};

} // namespace

TEST_F(ComputerDriver, DriftsIntoBendsAndBurnsNitroOnStraights) {
    field.start();
    field.run(0.1f);
    GuideItem::forceGuiding = true; // no random offset beside the path
    auto* driver = racer->trans->get<XAICar>();
    struct Case {
        float degreesOff, kph;
        XAICar::AIState mood;
        CarState state;
        NosState nitro;
        bool brakes;
    };
    using Mood = XAICar::AIState;
    // The rows change one thing at a time against the first. Half the speed or 19 degrees instead
    // of 25 is not enough for a drift, a nearly straight course brings nitro, and the mood decides
    // whether the car drifts at all and whether it brakes for it.
    for (auto [off, kph, mood, state, nitro, brakes] : {Case{25, 90, Mood::Crazy, CarState::Drift, NosState::None, false},
                                                        {25, 45, Mood::Crazy, CarState::Run, NosState::None, false},
                                                        {19, 90, Mood::Crazy, CarState::Run, NosState::None, false},
                                                        {3, 90, Mood::Crazy, CarState::Run, NosState::Step2, false},
                                                        {25, 90, Mood::Fool, CarState::Drift, NosState::None, true},
                                                        {25, 90, Mood::Normal, CarState::Run, NosState::None, false}}) {
        Vec3 at = field.road->nodePosition(40) + kUp * 0.1f;
        racer->curTargetIdx = 43;
        float yaw = maths::eulerAngles(maths::lookRotation(field.road->nodePosition(43) - at)).y;
        // Taking the angle off the yaw turns the nose to the left of node 43, so the driver has to
        // steer right, which is an input of 1. At 3 degrees it leaves the wheel alone.
        racer->trans->setPlace(at, maths::euler(0, yaw - off, 0));
        racer->rigid->setVelocity(racer->trans->forward() * (kph / 3.6f));
        // Only the driver is stepped below, so the speed figures must be made to agree with the
        // velocity by hand: 90 km/h is 25 m/s.
        racer->currentSpeedKPH = kph;
        racer->currentSpeed = kph / 3.6f;
        racer->floating = false;
        racer->steerValue = 0;
        racer->SetState(CarState::Run);
        // The row before may have left nitro burning or a drift going, which would pass for this
        // row's decision.
        racer->setNitroState(NosState::None, false);
        racer->totalNitro = 50;
        driver->curOffsetLocalX = 0;
        driver->brakeInput->release();
        driver->updateState(mood);
        driver->physicsStep();
        EXPECT_EQ(racer->state, state) << off << " degrees, " << kph << " km/h";
        EXPECT_EQ(racer->nitroState, nitro) << off << " degrees, " << kph << " km/h";
        EXPECT_EQ(driver->brakeInput->pressed, brakes) << off << " degrees, " << kph << " km/h";
        EXPECT_EQ(driver->steerInput->inputValue, off > 6 ? 1 : 0) << off;
    }
}

TEST_F(ComputerDriver, MoodFollowsTheGapToThePlayer) {
    field.start();
    auto* driver = racer->trans->get<XAICar>();
    // A gap of 20 ranks still gives Crazy and 21 gives Fool. The last row is Fool at a gap of 1,
    // so the gap is not the only thing that counts.
    for (auto [playerRank, ownRank, mood] : {std::tuple{1, 5, XAICar::AIState::Crazy},
                                             {25, 5, XAICar::AIState::Crazy},
                                             {26, 5, XAICar::AIState::Fool},
                                             {41, 40, XAICar::AIState::Fool}}) {
        player->rankIdx = playerRank;
        racer->rankIdx = ownRank;
        driver->frame();
        EXPECT_EQ(driver->curState, mood) << playerRank << " " << ownRank;
    }
}

TEST_F(ComputerDriver, RubberBand) {
    field.start();
    XGlobal::ai_new_logic = false;
    struct Case {
        RacerRole type;
        int rank, playerRank;
        float metres;
        int count; // after three intervals
    };
    // Advanced is held back only when it leads by a lot, but helped at 100 metres behind. Lowest
    // is the mirror image: held back at 100 metres ahead and helped only when far behind. Middle
    // and Follower react at 10 metres already, and None never does.
    for (auto [type, rank, playerRank, metres, count] : {Case{RacerRole::Advanced, 1, 2, 200, -3},
                                                         {RacerRole::Advanced, 1, 2, 100, 0},
                                                         {RacerRole::Advanced, 2, 1, 100, 3},
                                                         {RacerRole::Lowest, 2, 1, 200, 3},
                                                         {RacerRole::Lowest, 2, 1, 100, 0},
                                                         {RacerRole::Lowest, 1, 2, 100, -3},
                                                         {RacerRole::Middle, 2, 1, 10, 3},
                                                         {RacerRole::Follower, 1, 2, 10, -3},
                                                         {RacerRole::None, 1, 2, 200, 0}}) {
        racer->setAIType(type);
        // Every row has to begin at a count of zero, or the -3 of the first would still show in
        // the second.
        racer->adjustAIArugment(0, true);
        for (int i = 0; i < 3; ++i) {
            racer->rankIdx = rank;
            player->rankIdx = playerRank;
            // The gap is made straight upwards, so it is exactly this long whatever the road does.
            player->trans->setPosition(racer->trans->position() + kUp * metres);
            // Makes the interval count as over, so each updatePhysics call moves the count by one
            // step at most.
            racer->adjustTimer = 1000;
            racer->updatePhysics();
        }
        std::string name(nameOf(type));
        EXPECT_EQ(racer->adjustCount, count) << name << " " << rank << " " << metres;
        // A count of -3 gives -9 for the speed and -0.75 for the acceleration.
        EXPECT_FLOAT_EQ(racer->extraSpeed, 3.0f * static_cast<float>(count)) << name;
        EXPECT_FLOAT_EQ(racer->extraAcceleration, 0.25f * static_cast<float>(count)) << name;
    }
    // This is the limit of the count: thirty more steps of one end at 10.
    racer->adjustArugmentCount = 10;
    for (int i = 0; i < 30; ++i) racer->adjustAIArugment(1, false);
    EXPECT_EQ(racer->adjustCount, 10);
}

TEST_F(ComputerDriver, ARivalWhoWaitsKeepsRolling) {
    field.start();
    XGlobal::ai_new_logic = false;
    field.run(3);
    racer->setAIType(RacerRole::None);
    // The limit must be raised first, or the count could not reach -30, which stands for -90 of
    // speed and -7.5 of acceleration.
    racer->adjustArugmentCount = 30;
    racer->maxAcceleration = 2;
    racer->adjustAIArugment(-30, false); // by more than its whole top speed and acceleration
    for (int second = 0; second < 8; ++second) {
        field.run(1);
        ASSERT_GT(glm::dot(racer->rigid->velocity(), racer->trans->forward()), 0.6f * racer->originTopSpeed_) << second;
    }
    EXPECT_LT(racer->currentSpeed, 0.9f * racer->originTopSpeed_);
}

TEST_F(ComputerDriver, FarLeaderTakesAWeakCar) {
    const XUser::CarData& data = field.user->GetCarData(LocalDB::curCarIdx);
    racer->adjustAiSpeedDownCount = 12;
    racer->AssignCarArguments(racer, data, XGlobal::AiType::Fool);
    // Comes out as the smaller of 80 and the top speed less 130, and the next line keeps it at 20
    // or more. A car of 180 gets 50, one of 230 gets 80 and one of 140 gets 20.
    float top = std::max(data.RealTopSpeed() - 130, 80.0f) > data.RealTopSpeed() - 130 ? data.RealTopSpeed() - 130 : 80;
    EXPECT_FLOAT_EQ(racer->topSpeedKPH, std::max(top, 20.0f));
    EXPECT_NEAR(racer->maxAcceleration, 27.78f / data.RealAcc() * 0.05f, 1e-4f);
    EXPECT_NEAR(racer->maxSteerAngle, data.RealHandle() * 0.05f, 1e-4f);
    EXPECT_FLOAT_EQ(racer->originTopSpeed_, racer->topSpeedKPH * XCarController::kKphToMs);
    // Each call adds another 10 up to the fifth, so the sixth and seventh stay at 50 above the
    // car's own figure.
    for (int i = 1; i <= 7; ++i) {
        racer->AssignCarArguments(racer, data, XGlobal::AiType::Crazy);
        EXPECT_FLOAT_EQ(racer->topSpeedKPH, data.RealTopSpeed() + 10 * static_cast<float>(std::min(i, 5)));
    }
}

TEST(Traffic, KeepsToTheRight) {
    RaceField field;
    field.add("Golf", field.road->startingPoints[0], true);
    field.addTraffic(9);
    field.start();
    for (XCarController* car : field.traffic) car->trans->get<XAICar>()->sqrActiveDis = 1e10f; // all wake up
    field.run(12);
    int checked = 0, wrong = 0;
    for (int i = 0; i < 10; ++i) {
        field.run(1);
        for (const XCarController* car : field.traffic) {
            if (!car->trans->isActive()) continue; // hit by another
            const Vec3 at = car->trans->position();
            const int node = field.road->GetNearestPathNode(at, 30);
            if (node < 0) continue;
            const Vec3 along = field.road->GetPathNodeDirection(node), right = glm::normalize(glm::cross(kUp, along));
            // Cars that drive against the path have their right on its left, hence the change of
            // sign: such a car at -3 gets +3 and is on its proper side.
            const float side = glm::dot(at - field.road->nodePosition(node), right) * (car->car->clockwise ? 1.0f : -1.0f);
            ++checked;
            wrong += side < 0;
        }
    }
    // Cars that were hit or are far from any node are skipped, so this makes sure that enough
    // samples remain for the share below to mean something.
    EXPECT_GT(checked, 40);
    EXPECT_LT(wrong, checked / 10) << "of " << checked;
}
