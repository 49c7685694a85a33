// What the player feels: drift, nitro, jumps, crashes, resets and laps.
#include <gtest/gtest.h>

#include "vehicle/RaceField.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

namespace {

// Each test gets a car that the start has already released and that has had half a second more to
// settle on its wheels. The helpers below write straight into the car's body and inputs, and what
// they set stays until the next call.
class DrivingModel : public testing::Test {
protected:
    OpenRoad field;
    // Initialised from `field`, so it has to stay declared after it.
    XCarController* car = field.add("Camaro", field.road->startingPoints[0], true);

    void SetUp() override {
        field.start();
        field.run(0.5f);
    }
    // Replaces the speed over the ground but keeps the vertical part, so a fall goes on as before.
    // 150 km/h becomes 150 / 3.6 = 41.7 m/s. `runningForward` is set as well, so that the
    // direction of travel agrees with the body.
    void drive(float kph) {
        Vec3 velocity = car->trans->forward() * (kph / 3.6f);
        car->rigid->setVelocity({velocity.x, car->rigid->velocity().y, velocity.z});
        car->runningForward = car->trans->forward();
    }
    // Splits one signed value over two one-sided inputs: 0.8 gives left 0 and right 0.8, and 0
    // clears both.
    void steer(float value) {
        car->inputSteerL->inputValue = std::max(-value, 0.0f);
        car->inputSteerR->inputValue = std::max(value, 0.0f);
    }
    void brake(float value) {
        car->inputBrake->inputValue = value;
        car->inputBrake->pressed = value > 0;
    }
};

} // namespace

TEST_F(DrivingModel, DriftStartsAboveItsSpeedAndPaysInNitro) {
    // The two speeds lie on either side of the threshold, with the same full lock and light brake.
    // The state goes back to Run first, so the second case owes nothing to the first.
    for (auto [kph, expected] : {std::pair{58.0f, CarState::Run}, {62.0f, CarState::Drift}}) {
        car->SetState(CarState::Run);
        drive(kph);
        steer(1);
        brake(0.1f);
        field.step();
        EXPECT_EQ(car->state, expected) << kph;
        steer(0);
        brake(0);
    }
    car->SetState(CarState::Run);
    drive(150);
    steer(1);
    brake(0.1f);
    field.step();
    brake(0);
    // With an empty gauge, what it holds later is what the drift earned since `start`.
    car->totalNitro = 0;
    Vec3 start = car->trans->position();
    field.run(0.6f);
    EXPECT_EQ(car->state, CarState::Drift);
    EXPECT_GT(car->carAngle, 15);
    // About one unit for each metre. 0.6 s at 150 km/h is some 25 m, and the tolerance also takes
    // in the curve being longer than the straight line measured here.
    EXPECT_NEAR(car->totalNitro, glm::length(car->trans->position() - start), 2);
    // Kept to tell one drift from two: a distance counted anew would hold just one step's length,
    // less than a metre, when it is compared below.
    float distance = car->curDriftDis;
    steer(0);
    field.step();
    EXPECT_EQ(car->state, CarState::DriftOver);
    steer(1); // taken up again before the body is straight: the same drift goes on
    field.step();
    EXPECT_EQ(car->state, CarState::Drift);
    EXPECT_GT(car->curDriftDis, distance);
    steer(0);
    field.run(2);
    EXPECT_EQ(car->state, CarState::Run);
    EXPECT_LT(car->carAngleABS, 1);
}

TEST_F(DrivingModel, AResetWhileBrakingPutsTheLampsOut) {
    drive(100);
    brake(1);
    field.step();
    ASSERT_TRUE(car->brakeLightL->isActive());
    car->resetCar();
    // 15 steps are 0.3 s. The comparison comes before the step, so the moment right after the
    // reset is checked too.
    for (int i = 0; i < 15; ++i) {
        EXPECT_EQ(car->nightLightL->isEnabled(), car->carAllRenders[0]->isEnabled()) << "no lamps without a car";
        field.step();
    }
    // The test itself never lets go of the brake, so it is the reset that puts the lamp out.
    EXPECT_FALSE(car->brakeLightL->isActive());
}

TEST_F(DrivingModel, NitroBurnsInTwoStepsDownToNothing) {
    drive(100);
    // A trace this small is not enough to light the nitro, although the gauge isn't quite zero.
    car->totalNitro = 0.0005f;
    car->inputNitro->FirePressDown();
    EXPECT_EQ(car->nitroState, NosState::None);
    car->totalNitro = 50;
    car->SetState(CarState::DriftOver);
    car->inputNitro->FirePressDown();
    EXPECT_EQ(car->nitroState, NosState::Step1);
    EXPECT_EQ(car->state, CarState::Run) << "nitro ends a drift";
    field.run(1);
    // The first step burns about 10 units a second: 50 becomes 40.
    EXPECT_NEAR(car->totalNitro, 40, 0.5f);
    car->inputNitro->FirePressDown();
    EXPECT_EQ(car->nitroState, NosState::Step2);
    field.run(1);
    // The second step burns twice as fast, 40 to 20 in a second, and adds twice
    // `nitroAddMaxSpeed`. That value is in km/h and the top speed in m/s, hence the division by
    // 3.6.
    EXPECT_NEAR(car->totalNitro, 20, 0.7f);
    EXPECT_NEAR(car->topSpeed() - car->originTopSpeed_, 2 * car->nitroAddMaxSpeed / 3.6f, 0.01f);
    // The 20 units left last about one second, so 1.2 s surely empties the gauge. The exact
    // comparisons below demand that it stops at zero and that no extra speed remains.
    field.run(1.2f);
    EXPECT_EQ(car->nitroState, NosState::None);
    EXPECT_EQ(car->totalNitro, 0);
    EXPECT_EQ(car->topSpeed(), car->originTopSpeed_);
}

TEST_F(DrivingModel, CrashRunsInRealTimeButWaitsForThePauseDialog) {
    drive(200);
    // Frozen beforehand, to show that the crash frees the body to tumble.
    car->rigid->constraints = RigidBody::FreezePositionY | RigidBody::FreezeRotationY;
    car->SetState(CarState::PlayerCrash);
    EXPECT_EQ(car->rigid->constraints, RigidBody::FreezeNone);
    EXPECT_FLOAT_EQ(Clock::scale(), 0.1f);
    // The crash ends between 1.5 s and 2.1 s of real time. Counted in game time at a scale of 0.1,
    // 2.1 s would be just 0.21 s and the state would not change below.
    field.game.run(1.5f);
    DriveGates::gamePaused = true;
    Clock::setScale(0);
    // Five seconds would be more than enough to end the crash, so the state shows that its timer
    // stands still. The scale must stay at 0 as well, or the crash would set the game going behind
    // the dialog.
    field.game.run(5);
    EXPECT_EQ(car->state, CarState::PlayerCrash);
    EXPECT_EQ(Clock::scale(), 0);
    DriveGates::gamePaused = false;
    // The test restores the scale itself, in place of the dialog. The slow motion of the next
    // phase comes with the change of state.
    Clock::setScale(1);
    field.game.run(0.6f);
    EXPECT_EQ(car->state, CarState::PlayerCrashOver);
    EXPECT_FLOAT_EQ(Clock::scale(), 0.5f);
    field.game.run(1.1f);
    EXPECT_EQ(car->state, CarState::Run);
    EXPECT_EQ(Clock::scale(), 1);
}

TEST_F(DrivingModel, FliesLandsAndIsPutBackWhenItFallsOffTheTrack) {
    drive(120);
    car->trans->translate({0, 6, 0});
    steer(0.8f);
    float nitro = car->totalNitro;
    field.run(0.3f);
    EXPECT_TRUE(car->floating);
    EXPECT_EQ(car->state, CarState::Empty);
    // The steering asked for above is taken away while the car flies.
    EXPECT_LE(car->inputSteerR->inputValue, 0.01f);
    EXPECT_GT(car->totalNitro, nitro + 1.5f);
    float highest = 0;
    // For 1.5 s the height is noted only in steps where the car counts as being on the ground, so
    // the flight itself doesn't spoil the measure.
    for (int i = 0; i < 75; ++i) {
        field.step();
        if (!car->floating) highest = std::max(highest, car->trans->position().y);
    }
    EXPECT_FALSE(car->floating);
    EXPECT_LT(highest - field.road->nodePosition(car->curTargetIdx).y, 0.2f) << "it lands and stays down";
    EXPECT_EQ(car->state, CarState::Run);

    // Far outside the floor, which ends 2000 m to the side, so nothing catches the car.
    car->trans->setPosition({5000, -50, 5000});
    field.run(2.5f);
    EXPECT_LT(car->trans->position().y, -100) << "not before three seconds of falling";
    // Read before the reset, because the car is expected at the node before the one it was heading
    // for.
    int target = car->curTargetIdx;
    // Puts the timer past the three seconds, so that the very next step brings the car back and
    // its place can be checked before it drives on.
    car->curFlyTime = 3.1f;
    const SceneObject* flames = car->curNitroFxs.emplace_back(SceneObject::create("Flames"));
    field.step();
    Vec3 node = field.road->nodePosition(field.road->GetPrevIndex(target));
    EXPECT_LT(glm::length(car->trans->position() - node), 1);
    // Compared as a difference of angles, since 359 and 0 degrees are nearly the same heading.
    EXPECT_NEAR(maths::deltaAngle(car->trans->euler().y, field.road->yawAt(node)), 0, 1);
    EXPECT_TRUE(car->flashing);
    EXPECT_FALSE(flames->activeSelf()) << "no nitro burns behind a car that is not to be seen";
    field.run(2.1f);
    EXPECT_FALSE(car->flashing);
    EXPECT_TRUE(flames->activeSelf());
}

TEST_F(DrivingModel, ABarrelRollHappensInTheAir) {
    drive(120);
    auto* ramp = SceneObject::create("Ramp")->add<TrackItem>();
    car->trans->translate({0, 4, 0});
    // One step in the air first, then a spin about the long axis, and only then the question
    // whether this is a trick: the check needs the car as it flies.
    field.step();
    car->rigid->setAngularVelocity(car->trans->forward() * 2.0f);
    car->checkFlySkill(ramp);
    ASSERT_EQ(car->state, CarState::BarrelRool);
    // Measured on the body, not on the whole car, and without a sign: 350 degrees count as 10.
    auto roll = [&] { return std::abs(maths::deltaAngle(0, car->carBody->localEuler().z)); };
    float inTheAir = 0, highest = 0;
    for (int i = 0; i < 250; ++i) {
        field.step();
        if (car->floating) inTheAir = std::max(inTheAir, roll());
        // Five seconds are run in all. The height counts only after the first two, by when the car
        // must be down again.
        if (i > 100) highest = std::max(highest, car->trans->position().y);
    }
    EXPECT_GT(inTheAir, 45);
    EXPECT_LT(highest, 0.5f) << "it doesn't come down on its side";
    EXPECT_EQ(car->state, CarState::Run);
    EXPECT_LT(roll(), 1) << "the turn is finished, and no other one begins";
}

TEST_F(DrivingModel, ACarLeftAloneSteersButDoesNotRace) {
    field.add("Golf", field.road->startingPoints[1]);
    XCarController& rival = *field.cars.back();
    car->car->updateAutoDriveState(true);
    field.run(20);
    EXPECT_TRUE(car->car->isLeftAlone());
    // A boost that comes from the track, not from the player, must not count as a sign of life.
    car->totalNitro = 10;
    car->setNitroState(XCarController::NosState::Step1, false); // as a speed pad does
    field.run(0.5f);
    EXPECT_TRUE(car->car->isLeftAlone());
    field.run(1);
    EXPECT_LT(car->currentSpeed, 0.6f * car->topSpeed());
    // Sets up a rival in front that could hold back for the player. Waiting would show as an
    // `extraSpeed` below zero.
    rival.AiType = RacerRole::Middle;
    rival.rankIdx = 1;
    rival.extraSpeed = 0;
    field.run(5);
    EXPECT_GE(rival.extraSpeed, 0) << "nobody waits for a car that nobody drives";
    // Held for a single step of 0.02 s, then the car has eight seconds to get back to racing
    // speed.
    car->inputAutoDriveDrift->pressed = true;
    field.step();
    car->inputAutoDriveDrift->pressed = false;
    field.run(8);
    EXPECT_GT(car->currentSpeed, 0.7f * car->topSpeed()) << "a touch is enough";
}

TEST_F(DrivingModel, BrakingFromStandstillDrivesBackwards) {
    // The car stood on the old floor, so it gets half a second to settle on the new one.
    field.pave();
    field.run(0.5f);
    drive(0);
    // `drive(0)` leaves the vertical speed alone; this clears that too, for a true standstill.
    car->rigid->setVelocity(Vec3(0));
    brake(1);
    Vec3 start = car->trans->position(), forward = car->trans->forward();
    field.run(2);
    EXPECT_EQ(car->state, CarState::Reverse);
    // The way projected on the first heading: below -1 means more than a metre backwards, whatever
    // the car did sideways.
    EXPECT_LT(glm::dot(car->trans->position() - start, forward), -1);
    EXPECT_LT(car->currentSpeed, 0);
    brake(0);
    field.run(3);
    EXPECT_EQ(car->state, CarState::Run);
    EXPECT_GT(car->currentSpeed, 3);
}

TEST_F(DrivingModel, LapsForgiveFourMissedNodes) {
    const int nodes = static_cast<int>(field.road->pathNodes.size());
    // With the 100 nodes of this road, 96 make a lap and 95 don't. The ones left out are the
    // first.
    for (auto [missed, laps] : {std::pair{0, 1}, {4, 1}, {5, 0}}) {
        car->curLap = 0;
        car->curLapDetectList.clear();
        for (int i = missed; i < nodes; ++i) car->addDetectedPoint(i);
        car->updateLap(1, false); // the finish line
        EXPECT_EQ(car->curLap, laps) << missed;
        car->updateLap(1, true);
        EXPECT_EQ(car->curLap, laps) << "twice within a second counts once";
        // Lets the second pass in which another crossing is ignored, so the next case counts.
        // `field.run` would also detect nodes on its own, `game.run` doesn't.
        field.game.run(1.1f);
    }
    car->curLap = 0;
    // Crossing the line backwards takes no lap below zero and discards the nodes gathered so far.
    car->updateLap(-1, true);
    EXPECT_EQ(car->curLap, 0);
    EXPECT_TRUE(car->curLapDetectList.empty());
}

TEST_F(DrivingModel, ProgressAlsoFromTheFinishToItself) {
    // Static, because the global pointer still points to it after the test has ended.
    static XGameConfigs::Match match;
    XGlobal::curCfgMatch = &match;
    const int nodes = static_cast<int>(field.road->pathNodes.size());
    car->curLapDetectList = {0, 1, 2, 3};
    struct Case {
        int start, end;
        bool antiClockwise;
        int span;
    };
    // Four nodes are done, so progress is 4 divided by the span. On a ring of 100, from 30 to 10
    // is 80 one way and 20 the other: 0.05 or 0.2. Equal start and end mean a whole round, not a
    // span of zero.
    for (auto [start, end, antiClockwise, span] : {Case{10, 30, false, 20},
                                                   {30, 10, false, nodes - 20},
                                                   {30, 10, true, 20},
                                                   {10, 10, true, nodes},
                                                   {10, 10, false, nodes}}) {
        match.endPathNodeIdx = end;
        car->startPathNodeIdx = start;
        field.road->antiClockwise = antiClockwise;
        EXPECT_FLOAT_EQ(car->getRunProgress(), 4.0f / static_cast<float>(span)) << start << " " << end << " " << antiClockwise;
    }
}

TEST(JumpBoards, ThrowACarAndDoNotStopIt) {
    RaceField field;
    XCarController* car = field.add("Camaro", field.road->startingPoints[0], true);
    field.start();
    field.run(0.5f);
    const SceneObject* boards = field.road->object()->child("JumpBoards");
    ASSERT_GT(boards->childCount(), 0);
    for (SceneObject* item : boards->children()) {
        const Vec3 ahead = maths::euler(0, field.road->yawAt(item->position()), 0) * kForward;
        // The car starts 12 m before the board, on the heading of the road there. At 150 km/h it
        // arrives after about 0.3 s of the one second that is run.
        Vec3 place = item->position() - ahead * 12.0f;
        place.y = field.road->nodePosition(field.road->GetNearestPathNode(place, 30)).y + 0.4f;
        car->trans->setPlace(place, maths::lookRotation(ahead));
        car->runningForward = ahead;
        car->rigid->setVelocity(ahead * (150 / 3.6f));
        float highest = 0;
        for (int i = 0; i < 50; ++i) {
            field.step();
            // The shadow's height is relative to the car and goes below zero as the car rises, so
            // its negative is the clearance.
            highest = std::max(highest, -car->spShadow->height); // it stays on the ground
        }
        EXPECT_GT(highest, 0.5f) << item->name;
        EXPECT_GT(car->currentSpeedKPH, 120) << item->name;
    }
}

TEST(DrivingModelStart, NoBlinkingBeforeTheRaceAndOneFullGauge) {
    OpenRoad field;
    // The first car gets the full gauge and uses the gift up: the second one, added later, has the
    // usual 30.
    XGlobal::fullNitroStart = true;
    XCarController* first = field.add("Golf", field.road->startingPoints[0], true);
    // `field.start` isn't called anywhere here, so no car gets its `readyGo` and the race never
    // counts as begun.
    field.game.run(0.1f);
    EXPECT_EQ(first->totalNitro, 100);
    first->resetCar();
    EXPECT_FALSE(first->flashing);
    XCarController* second = field.add("Golf", field.road->startingPoints[1], true);
    field.game.run(1.2f);
    EXPECT_NEAR(second->totalNitro, 30, 0.1f);
    EXPECT_TRUE(second->rigid->isKinematic()) << "cars wait for the start";
}
