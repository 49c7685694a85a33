// Cars against barriers and against each other, driven into them.
#include <algorithm>

#include <gtest/gtest.h>

#include "engine/World.h"
#include "vehicle/RaceField.h"

using CarState = XCarController::CarState;

namespace {

// Sets a car going from a known state. The place comes first, because the forward direction that
// runningForward and the velocity are taken from depends on it.
void send(XCarController* car, Vec3 place, float yaw, float kph) {
    car->trans->setPlace(place, maths::euler(0, yaw, 0));
    car->runningForward = car->trans->forward();
    car->rigid->setVelocity(car->runningForward * (kph / 3.6f));
    car->SetState(CarState::Run);
}

// An open road with a barrier 12 to either side. Node 30 is the common point of reference, where
// the road runs along +z at a yaw of 0. The barriers are there before any test starts the race,
// and tests that need more cars add them before that too.
struct Contacts : testing::Test {
    OpenRoad field;
    XCarController* player = field.add("Camaro", field.road->startingPoints[0], true);
    const Vec3 node = field.road->nodePosition(30), along = kForward;
    const float yaw = 0;

    Contacts() {
        for (float side : {-12.0f, 12.0f}) field.addBarrier(side);
    }
};

} // namespace

TEST_F(Contacts, OnlyAFastSquareHitWrecksThePlayer) {
    field.start();
    // Speed and angle must both be high: 175 km/h head on is too slow, and 190 km/h at 60 degrees
    // is too slanting.
    for (auto [kph, angle, wrecked] : {std::tuple{190.0f, 90.0f, true}, {175.0f, 90.0f, false}, {190.0f, 60.0f, false}}) {
        send(player, node + kUp * 0.1f, yaw + angle, kph);
        float highest = 0;
        bool crashed = false;
        for (int i = 0; i < 60; ++i) {
            field.step();
            // Collected over all steps, since the state may have moved on by the time the loop
            // ends.
            crashed |= player->state == CarState::PlayerCrash;
            highest = std::max(highest, player->trans->position().y - node.y);
        }
        EXPECT_EQ(crashed, wrecked) << kph << " km/h, " << angle;
        if (!wrecked) {
            EXPECT_LT(highest, 1) << kph << " km/h, " << angle;
        }
        field.game.run(4); // the wreck is put back
        EXPECT_FALSE(player->isCrashed());
        EXPECT_EQ(Clock::scale(), 1);
    }
}

TEST_F(Contacts, GrazingABarrierCostsLittle) {
    field.start();
    // At 12 degrees only about a fifth of the speed, some 31 km/h, goes into the barrier.
    send(player, node + kUp * 0.1f, yaw + 12, 150);
    bool touched = false;
    for (int i = 0; i < 100; ++i) {
        field.step();
        touched |= player->car->hittedRoadSide;
    }
    EXPECT_TRUE(touched);
    EXPECT_GT(player->currentSpeedKPH, 110);
    EXPECT_LT(std::abs(maths::deltaAngle(player->trans->euler().y, yaw)), 15) << "turned along the barrier";
}

// Barriers of the game's own tracks cost time, but a car that is steered into one slides on along it.
TEST(TrackBarriers, SlowACarDownAndDoNotStopIt) {
    RaceField field;
    XCarController* player = field.add("Golf", field.road->startingPoints[0], true);
    field.start();
    for (float side : {-1.0f, 1.0f}) {
        SCOPED_TRACE(side);
        const Vec3 from = field.road->nodePosition(111), along = maths::normalized(field.road->nodePosition(112) - from);
        const Vec3 right = glm::cross(kUp, along);
        // Yaw is measured from +z towards +x, hence atan2 with x first. The added 24 degrees point
        // the car at the barrier on the chosen side.
        const float yaw = std::atan2(along.x, along.z) * kRadToDeg + side * 24;
        send(player, from + right * (side * 9) + kUp * 0.3f, yaw, 175);
        // The key on the barrier's side is held, so the car keeps being steered into it and has to
        // slide along against that.
        XCarInput* hand = side < 0 ? player->inputSteerL.get() : player->inputSteerR.get();
        hand->pressed = true;
        int touched = 0;
        float slowest = 175;
        for (int i = 0; i < 50; ++i) {
            hand->inputValue = 0.5f;
            field.step();
            touched += player->car->hittedRoadSide;
            slowest = std::min(slowest, player->currentSpeedKPH);
        }
        // Let go before the other side is tried, or both keys would be held there.
        hand->release();
        EXPECT_GT(touched, 10);
        EXPECT_GT(slowest, 50);
        EXPECT_LT(player->currentSpeedKPH, 130);
    }
}

// Lorries are taller than barriers and touch their tops, which lean as the road does. That swung them round, and over the
// barrier.
TEST_F(Contacts, OnlyABarriersSideTurnsACarAlongIt) {
    XCarController* racer = field.add("Golf", field.road->startingPoints[1]);
    field.start();
    racer->car->setEnabled(true);
    SceneObject* barrier = SceneObject::create("barrier");
    barrier->tag = "RoadSide";
    // The first normal points almost straight up, as on a barrier's top; the second points
    // sideways, as on its face towards the road.
    const ContactPoint top{node + Vec3(2, 1.6f, 2), {0, 0.9999f, -0.01f}}, face{node + Vec3(1, 0.5f, 2), {-1, 0, 0}};
    struct Case {
        std::vector<ContactPoint> points;
        float yaw; // afterwards
    };
    // The top alone must leave the car at its 10 degrees. In the second row it comes before the
    // face, so a reaction that looked only at the first point would fail.
    for (const Case& c : {Case{{top}, 10}, {{top, face}, 0}, {{face}, 0}}) {
        send(racer, node, 10, 80);
        Contact touch;
        touch.object = barrier;
        touch.points = c.points;
        // Reported by hand and without a physics step, so any turn comes from the handler alone.
        racer->trans->get<XAICar>()->contactBegin(touch);
        EXPECT_NEAR(maths::deltaAngle(c.yaw, racer->trans->euler().y), 0, 1) << c.points.size() << " points";
    }
}

TEST_F(Contacts, EveryTakedownThrowsTheRacerUpAndBringsItBack) {
    XCarController* racer = field.add("Golf", field.road->startingPoints[1]);
    field.start();
    int count = 0;
    std::vector<float> heights;
    for (float kph : {190.0f, 210.0f, 230.0f})
        for (float aside : {-1.2f, 0.0f, 0.7f}) {
            SCOPED_TRACE(testing::Message() << kph << " km/h, " << aside << " m aside");
            // The racer is 8 metres ahead and at least 130 km/h slower, which is about 36 m/s, so
            // the player is on it within a quarter of a second.
            send(racer, node + Vec3(aside, 0.1f, 8), yaw, 60);
            send(player, node + kUp * 0.1f, yaw, kph);
            player->flashCar(false);
            racer->flashCar(false);
            float highest = 0;
            bool knockedDown = false;
            for (int i = 0; i < 400; ++i) {
                field.step();
                // Both states have to be seen in the same step; one car crashing by itself is no
                // takedown.
                knockedDown |= player->state == CarState::PlayerDestroyAI && racer->state == CarState::AICrash;
                highest = std::max(highest, racer->trans->position().y - node.y);
            }
            EXPECT_TRUE(knockedDown);
            // Goes up by exactly one for each pass, so a hit that lasts several steps must not
            // count twice.
            EXPECT_EQ(DriveFeats::knockDownCount, ++count);
            EXPECT_GT(highest, 0.6f);
            heights.push_back(highest);
            // By the end of the 400 steps the racer must be driving again, with its body free to
            // move and turn, near the ground and with time at normal speed.
            EXPECT_EQ(racer->state, CarState::Run);
            EXPECT_EQ(racer->rigid->constraints, RigidBody::FreezeNone);
            EXPECT_LT(racer->trans->position().y - node.y, 3);
            EXPECT_EQ(Clock::scale(), 1);
        }
    // The middle one of nine sorted heights is above 1.5 when at least five are. A single flight
    // may stay lower, as long as it passes 0.6.
    std::ranges::sort(heights);
    EXPECT_GT(heights[heights.size() / 2], 1.5f) << "most fly high";
}

// Two cars that lean on each other, and one that catches up with a slower one: shoved, not stopped.
TEST_F(Contacts, TouchingARacerShovesAndDoesNotStop) {
    XCarController* racer = field.add("Golf", field.road->startingPoints[1]);
    field.start();
    const Vec3 right = maths::euler(0, yaw, 0) * kRight;
    struct Case {
        Vec3 place;
        float turn, kph, least;
    };
    // The first two rows put the racer on the right and on the left, turned in towards the player.
    // In the third it is straight ahead and slower. The last figure is the speed that the player
    // must not fall to, from 150.
    for (const Case& c :
         {Case{right * 2.1f + along, -8, 160, 115}, {right * -2.1f + along * 3.0f, 10, 160, 115}, {along * 6.0f, 0, 100, 85}}) {
        send(player, node + kUp * 0.1f, yaw, 150);
        send(racer, node + c.place + kUp * 0.1f, yaw + c.turn, c.kph);
        bool touched = false;
        float slowest = 150;
        for (int i = 0; i < 75; ++i) {
            field.step();
            touched |= player->car->hittedCar;
            slowest = std::min(slowest, player->currentSpeedKPH);
        }
        EXPECT_TRUE(touched);
        EXPECT_GT(slowest, c.least);
        EXPECT_FALSE(player->flashing);
        // Gives the cars time to come apart before the next row places them again.
        field.run(3);
    }
}

TEST_F(Contacts, ALongPushPutsACarBackOnce) {
    field.start();
    player->curTargetIdx = 33;
    player->car->setEnabled(true);
    Contact touch;
    SceneObject* other = SceneObject::create("other");
    // The other object carries the layer of an ordinary car and stands on the right, so the normal
    // points from it to the left, towards the player.
    other->setLayer(player->carNormalLayer);
    other->setPosition(player->trans->position() + player->trans->right());
    touch.object = other;
    touch.points.push_back({player->trans->position(), -player->trans->right()});
    player->trans->get<XPlayerCar>()->contactBegin(touch);
    EXPECT_NE(player->rigid->constraints, RigidBody::FreezeNone);
    int lowest = 33;
    // The touch is reported anew in each frame. Going back once takes the target from 33 to 32,
    // and a second time would show as 31.
    for (int i = 0; i < 100; ++i) {
        player->trans->get<XPlayerCar>()->contactStay(touch);
        field.game.frame();
        lowest = std::min(lowest, player->curTargetIdx);
    }
    EXPECT_EQ(lowest, 32);
    player->SetState(CarState::PlayerCrash);
    // Sets up the combination by hand, because the end of a touch has to lift the lock in this
    // state as well.
    player->rigid->constraints = RigidBody::FreezePositionY;
    player->trans->get<XPlayerCar>()->contactEnd(touch);
    EXPECT_EQ(player->rigid->constraints, RigidBody::FreezeNone) << "also at the end of a touch in the middle of a crash";
}

TEST_F(Contacts, TrafficThatWasHitVanishesUntilTheNextLap) {
    XCarController* taxi = field.add("Taxi", field.road->pathNodes[34]);
    field.start();
    taxi->car->activeDis = 1000;
    // Brings the taxi onto the road at once, with an active distance wide enough for it to stay
    // there.
    taxi->car->resetObstacleCar(true);
    field.run(0.1f);
    send(taxi, node + along * 6.0f + kUp * 0.1f, yaw, 40);
    send(player, node + kUp * 0.1f, yaw, 120);
    // Halfway through the three seconds the taxi must still be there: it goes some time after the
    // hit, not at the hit itself.
    field.run(1.5f);
    EXPECT_TRUE(taxi->trans->isActive());
    EXPECT_EQ(player->state, CarState::Run);
    field.run(1.5f);
    EXPECT_FALSE(taxi->trans->isActive());
    // No passing of time brings it back here; the reset does.
    taxi->car->resetObstacleCar(true);
    EXPECT_TRUE(taxi->trans->isActive());
}

// They get under a nose as they tumble, and threw cars onto the barrier.
TEST(TrackBumpers, SlowACarDownAndDoNotLiftIt) {
    RaceField field;
    XCarController* player = field.add("Vortex", field.road->startingPoints[0], true);
    field.start();
    // Height above the road right below a place, as this track is not level. The ray starts 4
    // higher, so a place slightly under the surface still finds it, and where there is no road the
    // answer is 0.
    auto heightOf = [](Vec3 place) {
        RayHit road;
        return Physics::rayCast(place + kUp * 4.0f, -kUp, 12, Layers::mask("Road"), &road) ? place.y - road.point.y : 0;
    };
    int slowed = 0, count = 0;
    for (const RigidBody* body : World::all<RigidBody>()) {
        SceneObject* bumper = body->object();
        if (!bumper->name.starts_with("Bumper")) continue;
        const Vec3 place = bumper->position();
        const Quat turn = bumper->rotation();
        const int node = field.road->GetNearestPathNode(place, 20);
        const Vec3 along = field.road->GetPathNodeDirection(node), away = place - field.road->nodePosition(node);
        if (std::abs(away.y) > 2) continue; // of a road that crosses this one
        // Tells on which side of the path the bumper lies, so that the car comes at it from the
        // road, heading outwards by 10 or 20 degrees.
        const float outwards = glm::dot(away, glm::cross(kUp, along)) > 0 ? 1.0f : -1.0f;
        for (const float angle : {10.0f, 20.0f}) {
            const float yaw = std::atan2(along.x, along.z) * kRadToDeg + outwards * angle;
            // Goes back 10 from the bumper along the heading, so the car's line leads straight
            // through it. The next line sets the start down on the road.
            Vec3 start = place - maths::euler(0, yaw, 0) * kForward * 10.0f;
            start.y -= heightOf(start);
            player->curTargetIdx = field.road->GetNextIndex(node);
            send(player, start, yaw, 260);
            float highest = 0, slowest = 260;
            for (int i = 0; i < 50; ++i) {
                field.step();
                highest = std::max(highest, heightOf(player->trans->position()));
                slowest = std::min(slowest, player->currentSpeedKPH);
            }
            EXPECT_LT(highest, 0.4f) << bumper->name << ", " << angle << " degrees";
            slowed += slowest < 220;
            ++count;
            if (player->isCrashed()) field.run(4);
            // The run has knocked the bumper away. It needs its old place and no speed left over,
            // or the next angle would miss it.
            bumper->setPlace(place, turn);
            bumper->get<RigidBody>()->setVelocity(Vec3(0));
        }
    }
    // At least nine runs in ten must fall below 220 from 260. With no bumpers found, zero would be
    // compared with zero and the test would fail too.
    EXPECT_GT(slowed, 0.9f * static_cast<float>(count)) << "of " << count;
}

TEST_F(Contacts, WhatLiesUnderACarDoesNotLiftIt) {
    XCarController* racer = field.add("Golf", field.road->startingPoints[1]);
    field.start();
    // The player's car and a computer-driven one are both tried.
    for (XCarController* car : {player, racer}) {
        SceneObject* box = OpenRoad::addBox("Box", "Item", node + kUp * 0.6f, Vec3(1.1f));
        box->add<RigidBody>()->mass = 250;
        // The car starts at the same node as the box, so the two overlap from the first step on.
        send(car, node + kUp * 0.05f, yaw, 150);
        float highest = 0;
        for (int i = 0; i < 50; ++i) {
            field.step();
            highest = std::max(highest, car->trans->position().y - node.y);
        }
        EXPECT_LT(highest, 0.4f) << car->trans->name;
        // Removed at once, since the second car's box is made in the same spot.
        destroyNow(box);
    }
}
