/*
 * Runs the developer scenes one by one, each in a GameRun of its own, and watches them from
 * outside: through log messages, public fields, the time scale and the name of the current scene.
 * Objects are looked up only after the scene has run for a moment. Many checks depend on when they
 * are made, so the lengths of the runs belong to what is tested.
 */
#include <gtest/gtest.h>

#include "core/XGlobal.h"
#include "core/config/XGameConfigs.h"
#include "devtools/CameraController.h"
#include "devtools/CollisionTestMove.h"
#include "devtools/TestScripts.h"
#include "effects/spare/SceneMarks.h"
#include "engine/Clock.h"
#include "engine/World.h"
#include "engine/motion/Director.h"
#include "garage/showroom/CarView.h"
#include "testkit/Garage.h"

namespace {

TEST(DeveloperScenes, CountdownShowsItsNumbersBetweenFlashes) {
    GameRun game({.scene = "Developers/Countdown"});
    game.run(0.1f);
    auto* show = World::first<Pim::Car::CameraController>();
    ASSERT_TRUE(show);
    int done = 0;
    std::vector<std::string> seen;
    // Begins with the dark state and then notes changes only: one false at the start plus three
    // pairs of true and false make 7.
    std::vector<bool> flashes{false};
    show->StartCountDown([&] { ++done; });
    for (int i = 0; i < 300; ++i) {
        std::string shown;
        for (const SceneObject* text : show->countDown->children())
            if (text->isActive()) shown += text->name;
        if (!shown.empty() && (seen.empty() || seen.back() != shown)) seen.push_back(shown);
        const bool white = show->bgMask->object()->isActive() && show->bgMask->alpha() > 0.99f;
        if (white != flashes.back()) flashes.push_back(white);
        game.frame();
    }
    EXPECT_EQ(seen, (std::vector<std::string>{"3", "2", "1", "GO"}));
    EXPECT_EQ(flashes.size(), 7u); // three times white and back
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(show->countDown->isActive());
}

TEST(DeveloperScenes, ABodyBouncesInSlowMotion) {
    GameRun game({.scene = "Developers/Collision"});
    game.run(0.1f);
    auto* box = World::first<CollisionTestMove>();
    ASSERT_TRUE(box);
    game.press(Key::Space);
    game.runUntil([&] { return game.logged("Enter:::Far"); }, 3);
    // The log line marks the hit. By then the direction is already reversed and time stands still;
    // the scale has to come back to 1 without further input.
    EXPECT_LT(box->speedZ, 0);
    EXPECT_EQ(Clock::scale(), 0);
    game.runUntil([&] { return Clock::scale() == 1; }, 10);
}

TEST(DeveloperScenes, MenuLeadsToAScene) {
    GameRun game({.scene = "Developers/Menu"});
    game.run(0.3f);
    game.tap("Canvas/Menu/Loading");
    game.tap("Canvas/Menu/Delay");
    game.tap("Canvas/Menu/LoadA");
    game.runUntil([] { return World::sceneName() == "Developers/Loading"; }, 1);
    // The loading scene must still be there after 1.5 seconds and give way within one more, so it
    // can be neither skipped nor endless.
    game.run(1.5f);
    EXPECT_EQ(World::sceneName(), "Developers/Loading");
    game.runUntil([] { return World::sceneName() == "Developers/SceneA"; }, 1);
}

TEST(DeveloperScenes, ScriptsTellWhatTheySee) {
    GameRun game({.scene = "Developers/Scripts"});
    game.run(0.1f);
    World::first<PlayableDirector>()->Play();
    // Long enough for the third task and too short for the fourth: a longer run would break the
    // check on task 4 below.
    game.run(2.5f);
    for (const char* message : {"task 3", "became visible", "OnBehaviourPlay", "OnGraphStop", ":::Film"})
        EXPECT_TRUE(game.logged(message)) << message;
    EXPECT_FALSE(game.logged("task 4"));

    // Added while the scene is running, so its messages can only come from the frames after this
    // line.
    World::find("Seen")->add<TestMat>();
    game.run(0.1f);
    EXPECT_TRUE(game.logged("++\nthe object is drawn"));
    EXPECT_FALSE(game.logged("the camera draws"));
    EXPECT_GT(World::first<ListAutoScrollTest>()->posIdx, 50);
}

TEST(DeveloperScenes, ArrowsChangeTheCarInTheGarage) {
    GameRun game({.scene = "Developers/Orbit"});
    waitForGarage(game);
    auto* helper = World::first<CameraHelper>();
    ASSERT_TRUE(helper);
    const int last = static_cast<int>(XGameConfigs::instance->cars.size()) - 1;
    // Starting from car 0 makes the step to the left wrap around to the last one.
    CarView::Instance()->updateCurCar(0, true, true, false);
    game.press(Key::Left);
    EXPECT_EQ(helper->curCarIdx, last);
}

} // namespace
