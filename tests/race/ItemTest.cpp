// Things on the track, driven over by the player's car.

#include <gtest/gtest.h>

#include "CareerRace.h"
#include "engine/Layers.h"
#include "race/Item.h"

using MatchType = CareerRace::MatchType;
using ItemType = Item::ItemType;
using NosState = XCarController::NosState;

namespace {

// A race at speed on the first straight, with an item of our own ahead of the player.
struct ItemRace : CareerRace {
    // The other cars on the road are removed before the start, and the track's own speed pads are
    // switched off after it, so that what the player meets is the item under test. Three seconds
    // bring him up to speed.
    ItemRace() : CareerRace(MatchType::TimeTrail) {
        match.obstacleAiCars.clear();
        start();
        game.run(3);
        scene().SpeedUpItem->setActive(false);
    }
    // Puts an item on the player's line, or behind him if ahead is negative. It is built while
    // inactive and switched on last, so type, collider and body are complete when it comes to
    // life.
    Item* place(ItemType type, float ahead = 30, bool solid = false) {
        SceneObject* object = SceneObject::create("Test item");
        object->setActive(false);
        const Vec3 at = player().trans->position() + player().runningForward * ahead;
        // The height comes from the road node the car is heading for, not from the car, so that
        // the item sits just above the road.
        object->setPlace({at.x, scene().roadSystem->nodePosition(player().curTargetIdx).y + 0.7f, at.z},
                         player().trans->rotation());
        auto* box = object->add<BoxCollider>();
        box->isTrigger = !solid;
        // A trigger is 20 units wide, so the car cannot pass beside it. A solid item is a cube of
        // one unit, with a body that can be pushed.
        box->size = solid ? Vec3(1) : Vec3(20, 4, 4);
        if (solid) object->add<RigidBody>()->mass = 40;
        auto* item = object->add<Item>();
        item->iType = type;
        item->guidePostType = GuidePostType::Left;
        object->setActive(true);
        return item;
    }
    void untilHit(const Item* item) {
        // Some items hide when touched and others only set beHit, so either one ends the wait.
        game.runUntil([&] { return item->beHit || !item->object()->activeSelf(); }, 5, "the touch");
    }
};

} // namespace

TEST(Items, NitroFillsTheGaugeAndComesBack) {
    ItemRace race;
    race.player().totalNitro = 90;
    Item* bottle = race.place(ItemType::NitroBlue);
    race.untilHit(bottle);
    EXPECT_EQ(race.player().totalNitro, 100);
    EXPECT_FALSE(bottle->object()->activeSelf());
    // The bottle is back within 0.8 seconds, with beHit cleared so that it can be taken again.
    race.game.run(0.8f);
    EXPECT_TRUE(bottle->object()->activeSelf());
    EXPECT_FALSE(bottle->beHit);
    for (const Item* item : race.scene().NosItem->getAllInChildren<Item>())
        EXPECT_FALSE(item->hitCarSndName.empty()) << item->object()->name << " is silent";
}

TEST(Items, PickUpsAreThoseOfTheMatchAndItsRoad) {
    struct Case {
        MatchType match;
        const char* road;
        bool speedPads;
    };
    // A classic race must have nitro and no speed pads, and a time trial on the road with suffix
    // "s" the reverse.
    for (const Case& c : {Case{MatchType::Classic, "", false}, Case{MatchType::TimeTrail, "s", true}})
        inNewProcess([&] {
            SCOPED_TRACE(nameOf(c.match));
            CareerRace race(c.match);
            race.match.scene = "Iceland"; // one sees far there
            race.match.roadNameSuffix = c.road;
            race.load();
            const XRoadSystem& road = *XRoadSystem::instance;
            int count = 0;
            for (const Item* item : World::all<Item>()) {
                const bool pad = item->iType == ItemType::SpeedUP;
                // Barrels, signs and flags are neither counted nor judged.
                if (!pad && item->iType != ItemType::NitroBlue && item->iType != ItemType::NitroYellow) continue;
                ++count;
                EXPECT_EQ(pad, c.speedPads) << item->object()->name;
                const Vec3 at = item->object()->position();
                // The position is projected onto the road's spline and back to a point, so this is
                // the distance from the line of the road.
                EXPECT_LT(glm::distance(at, road.getPositionOnSpline(road.getPassedTimeOnSpline(at, 5))), 18)
                    << item->object()->name << " hangs in the fields";
            }
            // Without a minimum, a road with no pick-ups at all would pass.
            EXPECT_GE(count, 5);
        });
}

TEST(Items, SpeedPadBurnsNitroForNothingUntilTwoSecondsAfterIt) {
    ItemRace race;
    XCarController& player = race.player();
    // Any nitro still burning is stopped first, so that Step1 can only come from the pad.
    player.setNitroState(NosState::None, true);
    player.totalNitro = 50;
    race.untilHit(race.place(ItemType::SpeedUP));
    EXPECT_EQ(player.nitroState, NosState::Step1);
    // The two looks lie on either side of the limit. After 1.5 seconds the burst still runs and
    // the gauge has not sunk below 50; after 3 seconds the usual consumption of 10 is back and the
    // gauge falls.
    race.game.run(1.5f);
    EXPECT_EQ(player.nitroState, NosState::Step1);
    EXPECT_GE(player.totalNitro, 50);
    race.game.run(1.5f);
    EXPECT_EQ(player.nitro1Consume, 10);
    EXPECT_LT(player.totalNitro, 50);
}

TEST(Items, ObstacleFliesVanishesAndStandsAgain) {
    ItemRace race;
    Item* barrel = race.place(ItemType::Obstacle, 25, true);
    race.untilHit(barrel);
    EXPECT_EQ(GameUI::instance->cityBreakCount, 1);
    // The barrel must be thrown by the hit, not just marked as hit.
    EXPECT_GT(glm::length(barrel->rigid->velocity()), 3);
    // Gone after 2.1 seconds and back on its old place two seconds later.
    race.game.run(2.1f);
    EXPECT_FALSE(barrel->object()->activeSelf());
    race.game.run(2);
    EXPECT_TRUE(barrel->object()->activeSelf());
    EXPECT_LT(glm::distance(barrel->object()->position(), barrel->originPos), 1);
}

TEST(Items, BumperThatGoesThroughTheBarrierDoesNotFallForEver) {
    ItemRace race;
    // Placed behind the car, so that nothing but the fall moves it. Then it is set 40 units to the
    // right of its place, while originPos still names the spot on the road.
    Item* bumper = race.place(ItemType::None, -25, true);
    bumper->object()->setPosition(bumper->originPos + race.player().trans->rotation() * kRight * 40.0f);
    race.game.run(2.5f);
    // The test needs a real drop. If there were ground here, the bumper would lie on it and the
    // return below would prove nothing.
    ASSERT_LT(bumper->object()->position().y, bumper->originPos.y - 10) << "there is no ground beside the road";
    race.game.run(4);
    EXPECT_LT(glm::distance(bumper->object()->position(), bumper->originPos), 1);
}

// A flat nose keeps it there. Rivals would push it along for seconds.
TEST(Items, BumperThatACarPushesAlongReturnsToItsPlace) {
    struct Case {
        bool rival;
        float metres;
        bool returns;
    };
    // The limits lie between the paired distances: from 28 to 32 for the player's car, from 6 to
    // 10 for a rival's.
    for (const Case& c : {Case{false, 28, false}, Case{false, 32, true}, Case{true, 6, false}, Case{true, 10, true}})
        inNewProcess([&] {
            ItemRace race;
            Item* bumper = race.place(ItemType::None, 15, true);
            race.untilHit(bumper);
            XCarController& car = race.player();
            // The same car plays both parts; the flag alone makes it a rival.
            car.isAI = c.rival;
            const Vec3 ahead = car.runningForward, at = bumper->originPos + ahead * c.metres;
            bool returned = false;
            for (int frame = 0; frame < 30 && !returned; ++frame) {
                // Car and bumper are put back and stopped before every frame, 2.8 units apart. So
                // the distance from the bumper's place stays at the case's value, whatever the
                // collision does to them.
                car.trans->setPosition(at - ahead * 2.8f);
                car.rigid->setVelocity(Vec3(0));
                bumper->object()->setPosition(at);
                bumper->rigid->setVelocity(Vec3(0));
                race.game.frame();
                // Each case holds the bumper at least 6 units away, so being within 1 of its place
                // after a frame means that it was returned.
                returned = glm::distance(bumper->object()->position(), bumper->originPos) < 1;
            }
            EXPECT_EQ(returned, c.returns) << (c.rival ? "rival, " : "player, ") << c.metres << " m";
        });
}

TEST(Items, FinishCountsOnlyWholeLapsAndTheOtherOneAny) {
    ItemRace race;
    // Five laps, so that the one counted below does not end the race.
    race.match.lap = 5;
    Item* finish = race.place(ItemType::EndFlag);
    race.game.run(2);
    // The car has not driven a whole lap, so the plain finish neither counts nor is used up. The
    // other kind counts the same crossing.
    EXPECT_EQ(race.player().curLap, 0);
    EXPECT_FALSE(finish->beHit);
    race.place(ItemType::EndFlagPlus);
    race.game.run(2);
    EXPECT_EQ(race.player().curLap, 1);
}

TEST(Items, SignShowsWhileThePlayerPassesIt) {
    struct Ear : MsgMediator {
        std::string heard;
        void handleMsg(MsgType id, const MsgBody& body, const Action&, const Action&) override {
            // Writes down showing as "+" and hiding as "-", each with the side of the post. A
            // message that carries no side would appear as None and fail the comparison.
            if (id == MsgType::ShowGuidePost || id == MsgType::HideGuidePost)
                heard += std::string(id == MsgType::ShowGuidePost ? "+" : "-") +
                         std::string(nameOf(body.valueOr(GuidePostType::None)));
        }
    };
    ItemRace race;
    Ear ear;
    MsgFacade::registorMediator(&ear);
    Item* sign = race.place(ItemType::GuidePost);
    race.game.run(3);
    EXPECT_EQ(ear.heard, "+Left-Left");
    // A sign is not used up by being passed.
    EXPECT_FALSE(sign->beHit);
    // For a car that is driven by the computer a sign sends nothing, so the record must not grow.
    race.player().isAI = true; // after the finish
    race.place(ItemType::GuidePost);
    race.game.run(2);
    EXPECT_EQ(ear.heard, "+Left-Left");
    // The listener lives on this test's stack and must be taken off the list before it goes.
    MsgFacade::removeMediator(&ear);
}

TEST(Items, ResetPutsTheCarBackAndADriftPointServesOnce) {
    ItemRace race;
    race.place(ItemType::ResetCar, 40);
    Vec3 before = race.player().trans->position();
    // The car's position is compared from frame to frame. Driving does not cover more than 5 units
    // in one frame, so such a step is the reset.
    race.game.runUntil(
        [&] {
            const Vec3 now = race.player().trans->position();
            const bool jumped = glm::distance(now, before) > 5;
            before = now;
            return jumped;
        },
        5, "the reset");
    Item* point = race.place(ItemType::DriftPoint);
    race.game.run(5);
    EXPECT_TRUE(point->beHit);
}
