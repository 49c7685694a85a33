/*
 * Drives tweens, timers and sequences with frames of a tenth of a second and compares values and
 * callbacks at known times. Time moves only through run(), so nothing depends on the real clock.
 * Each motion belongs to a scene object and ends with it.
 */
#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/SceneObject.h"
#include "engine/motion/Tween.h"

namespace {
void run(int frames) {
    while (frames-- > 0) Engine::frame(0.1);
}
} // namespace

TEST(Tween, RunsToItsEndAndCompletesOnce) {
    auto* o = SceneObject::create("o");
    int completed = 0;
    // Two frames use up the delay and five more make half of the second, hence x = 5.
    tween::moveLocal(o, {10, 0, 0}, 1).ease(Ease::Linear).delay(0.2f).onComplete([&] { ++completed; });
    run(2);
    EXPECT_FLOAT_EQ(o->localPosition().x, 0);
    run(5);
    EXPECT_NEAR(o->localPosition().x, 5, 0.01f);
    o->setActive(false); // goes on while inactive
    run(10);
    EXPECT_FLOAT_EQ(o->localPosition().x, 10);
    EXPECT_EQ(completed, 1);
}

TEST(Tween, NothingCompletesInsideTheCreatingCallOrAfterADeath) {
    auto* o = SceneObject::create("o");
    std::string story;
    // Even a timer of length 0 has to wait for the next frame, so the caller can finish setting it
    // up.
    tween::timer(o, 0, [&] { story += "timer "; });
    EXPECT_EQ(story, "");
    run(1);
    EXPECT_EQ(story, "timer ");
    Tween killed = tween::timer(o, 0.1f, [&] { story += "killed "; });
    tween::kill(o);
    tween::timer(o, 0.1f, [&] { story += "dead "; });
    destroyNow(o);
    run(5);
    EXPECT_EQ(story, "timer ");
    EXPECT_FALSE(killed.isRunning());
    // A handle may outlive its tween and its object; killing it again must do nothing.
    killed.kill();
}

TEST(Tween, ScaledOnesStandStillWhilePaused) {
    auto* o = SceneObject::create("o");
    float scaled = 0, real = 0;
    tween::value(o, 0, 1, 1, [&](float v) { scaled = v; });
    tween::value(o, 0, 1, 1, [&](float v) { real = v; }).unscaled();
    Clock::setScale(0);
    run(20);
    // The scale is shared by all tests and has to be set back.
    Clock::setScale(1);
    EXPECT_EQ(scaled, 0);
    EXPECT_EQ(real, 1);
}

TEST(Tween, EasesStartAtZeroAndEndAtOne) {
    // Walks through the enum by number, so an ease placed after InOutFlash would not be checked.
    for (int i = 0; i <= static_cast<int>(Ease::InOutFlash); ++i) {
        EXPECT_NEAR(easeAt(static_cast<Ease>(i), 0), 0, 0.002f) << i;
        EXPECT_NEAR(easeAt(static_cast<Ease>(i), 1), 1, 0.002f) << i;
    }
    // 0.75 is 1 - 0.5 * 0.5, the curve that slows down towards its end.
    EXPECT_FLOAT_EQ(easeAt(Ease::Default, 0.5f), 0.75f);
    EXPECT_FLOAT_EQ(easeAt(Ease::InQuad, 0.5f), 0.25f);
}

TEST(Sequence, PlaysInOrderForwardsAndBackwards) {
    auto* o = SceneObject::create("o");
    std::string story;
    float value = -1;
    Sequence s(o);
    s.append(tween::value(o, 0, 10, 1, [&](float v) { value = v; }).ease(Ease::Linear)).call([&] { story += "middle "; });
    s.append(tween::value(o, 10, 20, 1, [&](float v) { value = v; }).ease(Ease::Linear));
    // Two loops of 2 seconds, the second one backwards. After 0.5, 1.5, 2.5, 3.5 and 4.5 seconds
    // the value is 5, 15, 15, 5 and 0. The call at 1 second is passed once in each direction,
    // while the end is told only once.
    s.loops(2, Loop::Yoyo).onComplete([&] { story += "end "; });
    EXPECT_FLOAT_EQ(s.length(), 2);
    run(5);
    EXPECT_NEAR(value, 5, 0.01f);
    run(10);
    EXPECT_NEAR(value, 15, 0.01f);
    run(10);
    EXPECT_NEAR(value, 15, 0.01f);
    run(10);
    EXPECT_NEAR(value, 5, 0.01f);
    run(10);
    EXPECT_NEAR(value, 0, 0.01f);
    EXPECT_EQ(story, "middle middle end ");
}
