/*
 * Drives an animator by hand with frames of fixed length and watches a small component that it
 * animates. Curves and events find their targets by name, so the component has to describe its
 * field and handler and be registered first. The first test follows a state from its start through
 * its curves and event to the state after it; the second checks a looping clip whose events sit on
 * its two ends.
 */
#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Transform.h"

namespace {

struct Panel : Component {
    float alpha = 1;
    // Calls are strung together in the order they come, so a missing or doubled one shows up.
    std::string events;
    static void describe(Describe& d) { d.field("alpha", &Panel::alpha).handler("Ended", &Panel::Ended); }
    void Ended(std::string which) { events += which + " "; }
};
REGISTER_COMPONENT(Panel);

} // namespace

TEST(Animator, StatesMoveFieldsFollowParametersAndCallTheirEvents) {
    auto* window = SceneObject::create("window");
    window->add<RectTransform>();
    auto* panel = window->add<Panel>();
    auto* child = SceneObject::create("Child", window);
    auto* animator = window->add<Animator>();
    // A straight line from 0 at the start to 1 after one second, so a value equals the time
    // played.
    Curve up{{{0, 0, 1, 1}, {1, 1, 1, 1}}};
    animator->states = {{"Idle", 0, false, "", {}, {}},
                        {"Show", 1, false, "Idle", {{"", "Panel.alpha", up}, {"Child", "pos.y", up}}, {{1, "Ended", "show"}}}};
    animator->transitions = {{"", "Show", "state", 1}, {"Idle", "Show", "Open", 1}};
    // The states were given after the animator was added; switching it off and on makes it begin
    // with them, in the first one.
    animator->setEnabled(false);
    animator->setEnabled(true);
    EXPECT_EQ(animator->state(), "Idle");
    // Neither name is known, and both calls leave the animator able to go on from Idle.
    animator->setTrigger("Missing");
    animator->play("Missing");

    Clock::setScale(0); // goes on while the game is paused
    animator->setInteger("state", 1);
    for (int i = 0; i < 5; ++i) Engine::frame(0.1);
    EXPECT_EQ(animator->state(), "Show");
    EXPECT_NEAR(panel->alpha, 0.5f, 1e-4f);
    EXPECT_NEAR(child->localPosition().y, 0.5f, 1e-4f);
    // Set back before Show ends, because the transition from any state would otherwise start it
    // again.
    animator->setInteger("state", 0);
    // The total of 1.1 seconds passes the end: the field keeps its last value and Idle follows.
    for (int i = 0; i < 6; ++i) Engine::frame(0.1);
    EXPECT_EQ(panel->alpha, 1);
    EXPECT_EQ(panel->events, "show "); // once
    EXPECT_EQ(animator->state(), "Idle");
    animator->setTrigger("Open");
    Engine::frame(0.1);
    EXPECT_EQ(animator->state(), "Show");
}

TEST(Animator, EventsAtBothEndsOfAClipComeInEveryRun) {
    auto* object = SceneObject::create("sign");
    auto* panel = object->add<Panel>();
    auto* animator = object->add<Animator>();
    animator->states = {{"Blink", 0.5f, true, "", {}, {{0, "Ended", "on"}, {0.5f, "Ended", "off"}}}};
    animator->play("Blink");
    // Four quarter seconds are two whole runs of 0.5, so both events have come twice. The next
    // start is told of only in the following frame.
    for (int i = 0; i < 4; ++i) Engine::frame(0.25); // lands exactly on the end
    EXPECT_EQ(panel->events, "on off on off ");
    Engine::frame(0.25);
    EXPECT_EQ(panel->events, "on off on off on ");
}
