// What the cars' data must give the driver, measured on a bare floor in cars as sold: a drift that can be caught, nitro that
// pays, a crash that does not end the race, steering that stays calm in fast cars.
#include <gtest/gtest.h>

#include "vehicle/RaceField.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

namespace {

struct Model {
    const char* name;
    int tuned; // steps of all four figures
    friend void PrintTo(const Model& model, std::ostream* out) { *out << model.name << model.tuned; }
};

class DrivingFeel : public testing::TestWithParam<Model> {
protected:
    RaceField field{GameOptions{.scene = ""}};
    XCarController* car = nullptr;

    void SetUp() override {
        field.pave();
        XUser::CarData& data = field.user->GetCarData(XGlobal::getCarIdxByName(GetParam().name, 0));
        data.realTopSpeedLevel = data.realAccLevel = data.realNosSpeedLevel = data.realHandleLevel = GetParam().tuned;
        car = field.add(GetParam().name, field.road->startingPoints[0], true);
        field.start();
    }

    // Straight along the path, with no key held and an empty gauge.
    void rollAt(float kph) {
        car->resetControl();
        car->setNitroState(NosState::None, true);
        car->SetState(CarState::Run);
        car->trans->setPlace({0, car->trans->position().y, 0}, Quat(1, 0, 0, 0));
        car->curTargetIdx = 2;
        car->runningForward = kForward;
        car->rigid->setVelocity(kForward * (kph / 3.6f));
        step();
        car->totalNitro = car->safeDriveTime = 0;
    }
    // Keys take half a second from nothing to full, and back.
    void step() {
        for (XCarInput* key : {car->inputSteerL.get(), car->inputSteerR.get(), car->inputBrake.get()})
            key->inputValue = maths::clamp01(key->inputValue + (key->pressed ? 2 : -2) * Clock::kStep);
        field.step();
    }
    void run(float seconds) {
        for (float done = 0; done < seconds - 1e-4f; done += Clock::kStep) step();
    }
    // Steers to the right, taps the brake after a while and keeps steering.
    void drift(float brakeAfter, float seconds) {
        car->inputSteerR->pressed = true;
        run(brakeAfter);
        car->inputBrake->pressed = true;
        run(0.1f);
        car->inputBrake->pressed = false;
        run(seconds);
    }
    // Seconds from the top speed over so many metres, with a full gauge.
    float sprint(float metres, int presses) {
        rollAt(car->topSpeedKPH);
        car->totalNitro = 100;
        for (int i = 0; i < presses; ++i) car->inputNitro->FirePressDown();
        const float end = car->trans->position().z + metres;
        float time = 0;
        for (; car->trans->position().z < end && time < 60; time += Clock::kStep) step();
        return time - (car->trans->position().z - end) / car->currentSpeed;
    }
};

} // namespace

TEST_P(DrivingFeel, SteeringAgainstADriftBringsTheCarStraight) {
    float slowest = 0, dearest = 0;
    for (float share : {0.5f, 0.65f, 0.8f, 1.0f})
        for (float brakeAfter : {0.06f, 0.3f, 0.6f})
            for (float held : {0.6f, 1.5f, 3.0f}) {
                SCOPED_TRACE(testing::Message() << share << " of the top speed, brake after " << brakeAfter << ", held " << held);
                rollAt(share * car->topSpeedKPH);
                drift(brakeAfter, held);
                ASSERT_EQ(car->state, CarState::Drift);
                ASSERT_GT(car->carAngle, 15);
                const float before = car->currentSpeed;
                car->inputSteerR->pressed = false;
                car->inputSteerL->pressed = true;
                float time = 0, least = before;
                for (; car->carAngle > 2 && time < 4; time += Clock::kStep) {
                    step();
                    least = std::min(least, car->currentSpeed);
                }
                slowest = std::max(slowest, time);
                dearest = std::max(dearest, 1 - least / before);
            }
    EXPECT_LE(slowest, 1);
    EXPECT_LT(dearest, 0.05f);
    run(0.6f);
    EXPECT_EQ(car->state, CarState::Drift) << "held on, the key leads into the drift to its own side";
    EXPECT_LT(car->carAngle, -15);
}

TEST_P(DrivingFeel, ADriftThatIsHeldKeepsItsSpeed) {
    for (float brakeAfter : {0.06f, 0.3f, 0.6f}) {
        rollAt(car->topSpeedKPH);
        drift(brakeAfter, 3);
        EXPECT_GT(car->currentSpeedKPH, 0.95f * car->topSpeedKPH) << "brake after " << brakeAfter;
    }
}

TEST_P(DrivingFeel, NitroPaysAndTheSecondPressWinsTheSprint) {
    const float plain = sprint(400, 0);
    EXPECT_LE(sprint(400, 1), 0.92f * plain);
    EXPECT_LE(sprint(400, 2), 0.86f * plain);
    EXPECT_LE(sprint(800, 2), sprint(800, 1));
}

TEST_P(DrivingFeel, ACrashCostsLittleOfTheRace) {
    rollAt(car->topSpeedKPH);
    run(2);
    const float speed = car->currentSpeed, clock = car->totalRunTime, place = car->trans->position().z;
    car->SetState(CarState::PlayerCrash);
    car->rigid->setVelocity(Vec3(0));
    float waited = 0; // by the watch, with the slow motion
    for (; waited < 60 && (car->isCrashed() || waited < 3.5f || car->currentSpeed < 0.98f * speed); waited += Clock::kStep)
        step();
    const float lost = car->totalRunTime - clock - (car->trans->position().z - place) / speed;
    EXPECT_LE(lost, 5);
    EXPECT_LE(waited, 13);
}

TEST_P(DrivingFeel, AKeyTurnsTheCarCalmlyAtEverySpeed) {
    for (float share : {0.15f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        rollAt(share * car->topSpeedKPH);
        car->inputSteerR->inputValue = 1;
        field.step();
        EXPECT_GT(car->steerAngleSpeed, 15) << share << " of the top speed"; // degrees a second
        EXPECT_LT(car->steerAngleSpeed, 35) << share << " of the top speed";
    }
}

// Of each class the most sluggish car, and those that turn fastest.
INSTANTIATE_TEST_SUITE_P(Cars, DrivingFeel,
                         testing::Values(Model{"Golf", 0}, Model{"Tarrow", 10}, Model{"Camaro", 0}, Model{"Solvik", 10},
                                         Model{"M3", 0}, Model{"Quillon", 10}, Model{"Merrowe", 0}, Model{"Vanteur", 10},
                                         Model{"Vortex", 0}, Model{"Aurelion", 10}));
