/*
 * Drives delayed callbacks frame by frame, in steps of 0.1 s, and compares how often they finished
 * (done) with how often they reported progress (updates).
 */
#include <gtest/gtest.h>

#include "core/DelayInvoke.h"
#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/World.h"

namespace {

struct TimedCallbacks : testing::Test {
    int done = 0, updates = 0;
    TaskHandle start(float delay, bool realTime) {
        return DelayInvoke::DelayDo([this] { ++done; }, delay, realTime, [this] { ++updates; });
    }
    void frames(int count) {
        for (int i = 0; i < count; ++i) Engine::frame(0.1);
    }
};

TEST_F(TimedCallbacks, NoDelayCompletesInsideTheCall) {
    start(0, false);
    start(-1, true);
    EXPECT_EQ(done, 2);
    EXPECT_EQ(updates, 0);
}

TEST_F(TimedCallbacks, ScaledOnesWaitWhileTheGameIsPausedRealOnesDoNot) {
    Clock::setScale(0);
    start(0.95f, false);
    start(0.95f, true);
    // Nine frames make 0.9 s, just short of 0.95. Both tasks report in each frame, the paused one
    // too, hence at least 9 x 2 = 18 updates.
    frames(9);
    EXPECT_EQ(done, 0);
    EXPECT_GE(updates, 18);
    frames(2);
    EXPECT_EQ(done, 1);
    Clock::setScale(1);
    frames(11);
    EXPECT_EQ(done, 2);
}

TEST_F(TimedCallbacks, AStoppedOneDoesNothingMore) {
    TaskHandle handle = start(0.5f, false);
    frames(2);
    const int before = updates;
    DelayInvoke::StopDelayCoroutine(handle);
    DelayInvoke::StopDelayCoroutine({});
    frames(10);
    EXPECT_EQ(done, 0);
    EXPECT_EQ(updates, before);
}

TEST_F(TimedCallbacks, OnlyTheSharedHostSurvivesItsStarter) {
    SceneObject* window = SceneObject::create("Window");
    auto* owner = window->add<DelayInvoke>();
    owner->run(DelayInvoke::Run([this] { done += 10; }, 0.5f));
    // Forgetting the shared host makes start() set up another one, outside the window. After 1 s
    // the window's +10 must be missing, so done is 1 and not 11.
    DelayInvoke::instance = nullptr;
    DelayInvoke::hasInit = false;
    start(0.5f, false);
    destroyNow(window);
    frames(10);
    EXPECT_EQ(done, 1);
}

} // namespace
