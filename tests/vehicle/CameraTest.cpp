/*
 * Puts the chase camera and the skid mark mesh through staged situations and measures the result.
 * The camera cases build a RaceField, add the player's car, start the race and let it run before
 * they read the camera through its static instance. From there they either step the whole game or
 * call the camera's own frame functions, which leaves the cars where the case has put them. The
 * skid marks need no race, only engine frames that rebuild their mesh.
 */
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "vehicle/RaceField.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/wheels/XSkidmarks.h"

using NosState = XCarController::NosState;

TEST(ChaseCamera, FollowsShowsSpeedAndBlursUnderNitro) {
    RaceField field;
    XCarController* car = field.add("Camaro", field.road->startingPoints[0], true);
    XCarCamera* camera = XCarCamera::instance;
    ASSERT_TRUE(camera);
    field.start();
    field.run(2);
    // The share of the zoom grows with speed up to 50 and stays full above it: 25 gives 0.5, while
    // 50 and 80 both give 1.
    for (float speed : {25.0f, 50.0f, 80.0f}) {
        car->currentSpeed = speed;
        for (int i = 0; i < 100; ++i) camera->frame();
        float share = std::min(speed / 50, 1.0f);
        EXPECT_NEAR(camera->sceneCam->fieldOfView, maths::lerp(camera->curSet.minimumFOV, camera->curSet.maximumFOV, share),
                    0.3f);
    }
    Vec3 away = camera->object()->position() - car->trans->position();
    EXPECT_LT(glm::dot(away, car->trans->forward()), -3) << "behind the car";
    EXPECT_GT(maths::angle(camera->object()->forward(), away), 150) << "looks at it";

    auto* blur = camera->sceneCam->object()->get<RadialBlur>();
    car->totalNitro = 100;
    car->setNitroState(NosState::Step1, false);
    field.game.run(0.3f);
    float amount = blur->amount;
    EXPECT_GT(amount, 0.05f);
    car->setNitroState(NosState::Step2, false);
    field.game.frame();
    EXPECT_GE(blur->amount, amount) << "the second step keeps it";
    car->setNitroState(NosState::None, false);
    field.game.run(0.7f);
    EXPECT_FALSE(blur->isEnabled());
    LocalDB::blurState = false;
    car->setNitroState(NosState::Step1, false);
    field.game.run(0.3f);
    EXPECT_FALSE(blur->isEnabled());

    camera->updateModeSet(XCarCamera::CameraMode::Mode3);
    camera->changeCamMode();
    EXPECT_EQ(camera->curMode, XCarCamera::CameraMode::Mode1);
    camera->changeCamMode();
    EXPECT_EQ(LocalDB::camMode, 1);

    car->trans->translate({0, 0, 30});
    Vec3 before = camera->object()->position();
    DriveGates::gamePaused = true;
    // With the scale at zero no scaled time passes, so the camera can only catch up with the moved
    // car by other means.
    Clock::setScale(0);
    Engine::frame(0.001);
    Engine::frame(0.001);
    EXPECT_GT(glm::length(camera->object()->position() - before), 1) << "goes on while the race is paused";
}

TEST(ChaseCamera, NeverShowsACarFromWithin) {
    RaceField field;
    field.add("Camaro", field.road->startingPoints[0], true);
    XCarController* other = field.add("Golf", field.road->startingPoints[1]);
    field.start();
    field.run(1);
    EXPECT_TRUE(other->bodyRenderer->isEnabled());
    // Puts the camera inside the car's body. Calling lateFrame directly lets no physics step push
    // the cars apart first.
    other->trans->setPosition(XCarCamera::instance->object()->position() - kUp * 0.7f);
    XCarCamera::instance->lateFrame();
    EXPECT_FALSE(other->bodyRenderer->isEnabled());
    other->trans->translate({0, 0, 30});
    XCarCamera::instance->lateFrame();
    EXPECT_TRUE(other->bodyRenderer->isEnabled());
}

TEST(ChaseCamera, StandsStillBesideAKnockDown) {
    RaceField field;
    XCarController* car = field.add("Camaro", field.road->startingPoints[0], true);
    field.start();
    field.run(2);
    XCarCamera* camera = XCarCamera::instance;
    for (const auto* sets :
         {&camera->leftAICrashSet, &camera->rightAICrashSet, &camera->frontAICrashSet, &camera->backAICrashSet}) {
        camera->destroyAIStart(*sets);
        car->state = XCarController::CarState::PlayerDestroyAI;
        // The jump to the new set's place happens in this frame and is not measured. After it, no
        // single frame may turn the view by 5 degrees.
        field.game.frame();
        for (int i = 0; i < 40; ++i) {
            const float before = camera->object()->euler().y;
            field.game.frame();
            EXPECT_LT(std::abs(maths::deltaAngle(before, camera->object()->euler().y)), 5) << i;
        }
    }
}

TEST(ChaseCamera, StandsBehindACarThatWasPutBackOntoTheRoad) {
    RaceField field;
    XCarController* car = field.add("Camaro", field.road->startingPoints[0], true);
    field.start();
    field.run(2);
    const SceneObject* camera = XCarCamera::instance->object();
    car->trans->setRotation(car->trans->rotation() * maths::euler(0, 180, 0)); // a crash has thrown it round
    // Called while the car still faces the wrong way, so the camera must follow the heading that
    // resetCar gives afterwards, from the first frame on.
    XCarCamera::instance->standBehind();
    car->resetCar();
    for (int i = 0; i < 20; ++i) {
        field.game.frame();
        const Vec3 away = maths::normalized(camera->position() - car->trans->position());
        EXPECT_LT(glm::dot(away, car->trans->forward()), -0.8f) << i;
    }
}

TEST(SkidMarks, TheOldestGiveWay) {
    auto* marks = SceneObject::create("marks")->add<XSkidmarks>();
    Engine::frame(0.02);
    auto lay = [&](int count, int last) {
        // Each section is tied to the index returned for the one before, and -1 starts a new
        // strip.
        for (int i = 0; i < count; ++i) last = marks->AddSkidMark({0, 0, static_cast<float>(marks->numMarks)}, kUp, 3, last);
        return last;
    };
    auto quads = [&] {
        Engine::frame(0.02);
        return marks->object()->get<MeshRenderer>()->mesh->data.indices.size() / 6;
    };
    EXPECT_EQ(marks->AddSkidMark(Vec3(0), kUp, -1, -1), -1);
    int last = lay(10, -1);
    EXPECT_EQ(quads(), 9u);
    EXPECT_EQ(marks->skidmarks[5].intensity, 1);
    EXPECT_NEAR(marks->skidmarks[5].posl.x, -0.1375f, 1e-4f);
    // Without overwriting there would be 9 + 1024 = 1033 quads.
    lay(1024, last);
    EXPECT_EQ(quads(), 1022u) << "a section whose predecessor was overwritten is gone";
    // Five sections of a new strip make four quads and push out five old ones: 1022 + 4 - 5 =
    // 1021.
    lay(5, -1);
    EXPECT_EQ(quads(), 1021u);
}
