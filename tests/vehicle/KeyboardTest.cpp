// A player with a keyboard, through the race's display, in the three control modes.
#include <gtest/gtest.h>

#include "../race/CareerRace.h"
#include "race/PauseDlg.h"
#include "race/lessons/GuideItem.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;
using Mode = LocalDB::ControlMode;

// Each mode has a process to itself, so that statics such as the control mode and the state of the
// race can't carry over from one to the next.
TEST(Keyboard, DrivesInAllControlModes) {
    for (Mode mode : {Mode::Touch, Mode::Tilt, Mode::AutoDrive})
        inNewProcess([mode] {
            SCOPED_TRACE(nameOf(mode));
            CareerRace race;
            LocalDB::controlMode = mode;
            // Other cars could push the player and change the angles measured below.
            race.match.racers.clear();
            race.match.obstacleAiCars.clear();
            race.start();
            XCarController& car = race.player();
            // No key is held during this time, so the speed comes from the car alone.
            race.game.run(4.5f);
            EXPECT_GT(car.currentSpeedKPH, 60) << "the throttle is always open";

            auto toMiddleOfRoad = [&] { // the keys are the matter here, not the line
                const XRoadSystem& road = *XRoadSystem::instance;
                Vec3 node = road.nodePosition(road.GetNearestPathNode(car.trans->position(), 10));
                car.trans->setPlace(node + kUp * 0.1f, maths::euler(0, road.yawAt(node), 0));
                // Set after the new place, because `forward()` must already be the road's
                // direction. The car keeps its speed.
                car.rigid->setVelocity(car.trans->forward() * car.currentSpeed);
                race.game.run(0.2f);
            };
            // The angle is read while the key is still down; the 0.4 s afterwards let the car
            // straighten before the next measurement. Right is positive, left negative.
            auto turned = [&](Key key, float seconds) {
                float before = car.trans->euler().y;
                race.game.hold(key);
                race.game.run(seconds);
                float turn = maths::deltaAngle(before, car.trans->euler().y);
                race.game.release(key);
                race.game.run(0.4f);
                return turn;
            };
            EXPECT_GT(turned(Key::Right, 0.4f), 2);
            EXPECT_LT(turned(Key::Left, 0.6f), -2);

            race.game.press(Key::Space);
            race.game.run(0.1f);
            EXPECT_EQ(car.nitroState, NosState::Step1);
            race.game.press(Key::Space);
            race.game.run(0.1f);
            EXPECT_EQ(car.nitroState, NosState::Step2);
            race.game.run(3);

            toMiddleOfRoad();
            race.game.hold(Key::Right);
            // With touch and tilt the car must first be turning, then a tap on the brake starts
            // the drift, and steering alone keeps it up. In AutoDrive, Down itself asks for the
            // drift and stays held until after the check.
            if (mode != Mode::AutoDrive) race.game.run(0.15f);
            race.game.hold(Key::Down); // brakes, or drifts
            race.game.run(0.1f);
            if (mode != Mode::AutoDrive) race.game.release(Key::Down);
            race.game.run(0.1f);
            EXPECT_TRUE(car.isDrifting());
            race.game.release(Key::Right);
            race.game.release(Key::Down);
            race.game.run(1.5f);
            EXPECT_EQ(car.state, CarState::Run);
        });
}

TEST(Keyboard, InAWindowKeysMoveItsFocusAndDriveNothing) {
    CareerRace race;
    LocalDB::controlMode = Mode::Touch;
    race.start();
    race.game.run(3);
    const XCarController& car = race.player();
    const SceneObject& pause = *GameUI::instance->pauseDlg->object();
    race.game.press(Key::Escape);
    for (const Key key : {Key::W, Key::Up, Key::Down, Key::Right}) {
        // Asserted before each key, so that a key which closes the window is noticed at once.
        ASSERT_TRUE(pause.isActive());
        race.game.press(key);
        race.game.run(0.1f);
    }
    race.game.press(Key::Escape);
    race.game.run(0.3f);
    // None of the keys may have reached the car, neither while the window was open nor after it
    // closed.
    EXPECT_EQ(car.nitroState, NosState::None);

    race.game.press(Key::Escape);
    // Space closes the window and stays down. The same key fires the nitro, and this press is
    // already spent.
    race.game.hold(Key::Space); // "Continue" has the focus
    race.game.run(0.3f);
    ASSERT_FALSE(pause.isActive());
    EXPECT_EQ(car.nitroState, NosState::None);
    // Once released, Space counts as a new press at the end of the test.
    race.game.release(Key::Space);
    race.game.run(0.1f);

    race.game.press(Key::Escape);
    // Unlike Space, a steering key held through the closing of the window takes effect: it states
    // a wish that lasts.
    race.game.hold(Key::Right); // who makes ready to steer on steers
    race.game.press(Key::Escape);
    race.game.run(0.1f);
    EXPECT_TRUE(car.inputSteerR->pressed);
    race.game.press(Key::Space);
    race.game.run(0.1f);
    EXPECT_EQ(car.nitroState, NosState::Step1);
}

TEST(Keyboard, WhoAnswersWhetherToSkipTheLessonsTakesNone) {
    GameRun game({.firstRace = true});
    game.runUntil([&] { return game.isShown("Guide/Control-Option/Touch"); }, 60, "the choice of the controls");
    game.run(0.6f);
    game.tap("Guide/Control-Option/Touch");
    game.runUntil([] { return GuideItem::curGuideType == GuideItem::GuideType::TurnRight; }, 20, "the first lesson");
    game.run(0.6f);
    const XCarInput& steer = *RaceScene::player()->inputSteerR;
    // Opens the question while the first lesson waits for a right turn, so Right is the very key
    // that could complete it by mistake.
    game.press(Key::Escape);
    game.hold(Key::Right);
    game.run(0.2f);
    ASSERT_TRUE(game.isShown("Guide/SkipTip"));
    EXPECT_FALSE(steer.pressed);
    // Released before the question is closed, as a key still held would steer from then on and
    // finish the lesson.
    game.release(Key::Right);
    game.press(Key::Escape);
    game.run(0.2f);
    EXPECT_EQ(GuideItem::curGuideType, GuideItem::GuideType::TurnRight);
}
