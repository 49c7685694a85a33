/*
 * Checks what cars ask of a road and how keys become steering. The road tests cover which variant
 * stays in a scene, where dust rises and how the ring of nodes is searched in both directions. The
 * input tests hold keys through a `GameRun` and follow the values over time, as both kinds of
 * input ramp up instead of jumping. Only the dust test needs a real track, the others build the
 * few objects they use.
 */
#include <gtest/gtest.h>

#include "race/lessons/GuideItem.h"
#include "vehicle/RaceField.h"
#include "vehicle/XCarButtonInput.h"
#include "vehicle/XCarTiltInput.h"
#include "vehicle/XInputDevice.h"

TEST(Road, OnlyTheVariantOfTheMatchSurvives) {
    struct Case {
        const char *name, *suffix;
        bool survives;
    };
    // A road stays only if its mark fits the match. Where a name carries two marks, the last one
    // decides: "Road@s@x" stays for "x" and goes for "s".
    for (auto [name, suffix, survives] : {Case{"Road", "", true},
                                          {"Road@s", "s", true},
                                          {"Road@s", "", false},
                                          {"Road", "s", false},
                                          {"Road@s@x", "x", true},
                                          {"Road@s@x", "s", false}}) {
        RaceField::prepare(suffix);
        SceneObject* holder = SceneObject::create();
        // Under an inactive holder the road doesn't wake until its name and both components are in
        // place; activating the holder then lets it decide.
        holder->setActive(false);
        SceneObject* road = SceneObject::create(name, holder);
        road->add<Spline>();
        road->add<XRoadSystem>();
        holder->setActive(true);
        EXPECT_EQ(road->get<XRoadSystem>() != nullptr, survives) << name << " " << suffix;
        EXPECT_EQ(road->isActive(), survives) << name << " " << suffix;
        destroyNow(holder);
    }
}

TEST(Road, WheelsRaiseDustBesideTheAsphaltOnly) {
    RaceField field;
    // Takes a point `aside` metres across the road from a node. The index handed over is three
    // nodes too far on purpose, so the answer can't depend on an exact one.
    const auto dusty = [&](int node, float aside) {
        const Vec3 at = field.road->nodePosition(node), along = maths::normalized(field.road->GetPathNodeDirection(node));
        return field.road->vergeAt(at + glm::cross(kUp, along) * aside, node + 3) != nullptr;
    };
    for (float side : {-1.0f, 1.0f}) {
        // At this node the asphalt ends between 11.5 and 12.5 m from the middle, on either side.
        EXPECT_TRUE(dusty(115, 12.5f * side));
        EXPECT_FALSE(dusty(115, 11.5f * side));
        EXPECT_FALSE(dusty(60, 12.5f * side)) << "the road is wider there";
        EXPECT_FALSE(dusty(150, 18.5f * side)) << "a paved street";
    }
}

TEST(Road, RingOfNodes) {
    auto* road = SceneObject::create("Road")->add<XRoadSystem>();
    // A road without nodes answers -1 to both questions instead of failing.
    EXPECT_EQ(road->getSplineLength(), -1);
    float distance = 0;
    EXPECT_EQ(road->GetNearestPathNodeDis(Vec3(0), distance), -1);
    for (int i = 0; i < 10; ++i) road->AddPathNode({static_cast<float>(i) * 10, i == 5 ? 8.0f : 0.0f, 0});
    EXPECT_EQ(road->GetNextIndex(9), 0);
    EXPECT_EQ(road->GetPrevIndex(0), 9);
    // The 2 limits the difference in height, not the distance. Node 5 is 1 m off along the road
    // but 8 m up, so node 6 wins at 9 m.
    EXPECT_EQ(road->GetNearestPathNode({51, 0, 0}, 2), 6) << "node 5 lies on a bridge above";
    EXPECT_EQ(road->GetNearestPathNode({15, 0, 0}, 2), 1) << "of two equally near the lower one";
    // 30 m up, every node is out of reach in height.
    EXPECT_EQ(road->GetNearestPathNode({15, 30, 0}, 2), -1);
    // The point falls between nodes 1 and 2 and is projected onto that stretch, which drops its
    // height and sideways offset.
    EXPECT_EQ(road->GetNearestPointOnPath(2, {14, 3, 7}), Vec3(14, 0, 0));
    // The flag alone turns the ring round: next and previous swap, and the direction at node 2
    // points to node 1. Its length is the spacing, not 1.
    road->antiClockwise = true;
    EXPECT_EQ(road->GetNextIndex(0), 9);
    EXPECT_EQ(road->GetPrevIndex(9), 0);
    EXPECT_EQ(road->GetPathNodeDirection(2), Vec3(-10, 0, 0));
}

TEST(Input, ButtonsRampAndKeysPressThem) {
    GameRun game({.scene = ""});
    auto* button = SceneObject::create("left")->add<XCarButtonInput>();
    auto* keys = button->object()->add<XInputDevice>();
    keys->keycode = {Key::Left, Key::A};
    struct Ear : Component {
        int downs = 0, ups = 0;
        void down(XCarInput*) { ++downs; }
        void up(XCarInput*) { ++ups; }
    };
    auto* ear = SceneObject::create("ear")->add<Ear>();
    button->OnPressDown.add(ear, &Ear::down);
    button->OnPressDown.add(ear, &Ear::down); // bound once
    button->OnPressUp.add(ear, &Ear::up);
    game.frame();
    // The second key of the list, to show that either one works the button.
    game.hold(Key::A);
    game.run(0.26f);
    EXPECT_TRUE(button->pressed);
    // The value climbs by about 2 a second, so half a second leads to full lock. Further on it
    // stays at exactly 1, and after release it comes down to exactly 0.
    EXPECT_NEAR(button->inputValue, 0.5f, 0.06f);
    game.run(0.5f);
    EXPECT_EQ(button->inputValue, 1);
    game.release(Key::A);
    game.run(0.6f);
    EXPECT_EQ(button->inputValue, 0);
    EXPECT_EQ(ear->downs, 1);
    game.press(Key::Left); // down and up between two frames
    // Two frames, so that both the press and the release of such a short tap are reported.
    game.frame();
    game.frame();
    EXPECT_EQ(ear->downs, 2);
    EXPECT_EQ(ear->ups, 2);
    button->setEnabled(false);
    // A disabled button takes no notice of its keys, so the count stays at 2.
    game.hold(Key::Left);
    game.run(0.1f);
    EXPECT_EQ(ear->downs, 2);
}

TEST(Input, TiltKeysTurnTheDeviceHalfWay) {
    GameRun game({.scene = ""});
    SceneObject* panel = SceneObject::create("panel");
    auto* tilt = panel->add<XCarTiltInput>();
    tilt->leftInput = SceneObject::create("left", panel)->add<XCarInput>();
    tilt->rightInput = SceneObject::create("right", panel)->add<XCarInput>();
    game.hold(Key::Right);
    game.run(0.1f);
    // After 0.1 s the turn has begun but is under half; it takes until the next check to reach
    // full lock.
    EXPECT_GT(tilt->rightInput->inputValue, 0.1f);
    EXPECT_LT(tilt->rightInput->inputValue, 0.5f) << "not at once at full lock";
    game.run(0.5f);
    EXPECT_NEAR(tilt->rightInput->inputValue, 1, 0.01f);
    EXPECT_TRUE(tilt->rightInput->pressed);
    game.release(Key::Right);
    game.run(0.3f);
    EXPECT_EQ(tilt->rightInput->inputValue, 0);
    EXPECT_FALSE(tilt->rightInput->pressed);

    // The tutorial's left turn counts although the left input isn't shown.
    tilt->leftInput->object()->setActive(false);
    game.hold(Key::Left);
    game.run(0.5f);
    // A hidden input gets no value, even with the key held.
    EXPECT_EQ(tilt->leftInput->inputValue, 0);
    GuideItem::forceGuiding = true;
    GuideItem::curGuideType = GuideItem::GuideType::TurnLeft;
    game.frame();
    EXPECT_EQ(tilt->leftInput->inputValue, 1);
    // Left is still held. Once the lesson no longer asks for a left turn, the exception ends with
    // the next frame.
    GuideItem::curGuideType = GuideItem::GuideType::TurnRight;
    game.frame();
    EXPECT_EQ(tilt->leftInput->inputValue, 0);
}
