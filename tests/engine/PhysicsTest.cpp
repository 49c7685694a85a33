/*
 * Runs small scenes through Engine::frame and compares where bodies end up, and which callbacks
 * they got, with values worked out by hand. Tests build their objects with helpers such as
 * fixedBox, box and wheeledCar, let time pass with steps(), and then read the Diary on a body or a
 * trigger. Reading a Diary empties its text, so a check covers what came since the check before.
 * The box helper turns interpolation off, so that positions are those of the physics; the tests
 * about drawing turn it on again. The last test needs no physics and holds a Spline against a
 * circle.
 */
#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/motion/Spline.h"

namespace {

constexpr int kCar = 1, kRoad = 2, kWall = 3, kGhost = 4;

// Writes down what its object touches.
struct Diary : Component {
    std::string text;
    int stays = 0;
    Vec3 relativeVelocity{0}, normal{0};
    void contactBegin(const Contact& c) override {
        text += "+" + c.object->name + " ";
        if (relativeVelocity != Vec3(0)) return; // keeps the first impact
        relativeVelocity = c.relativeVelocity;
        normal = c.points.at(0).normal;
    }
    void contactStay(const Contact&) override { ++stays; }
    // The other object may be destroyed by the time its contact ends; c.object is null then and
    // "?" stands for its name.
    void contactEnd(const Contact& c) override { text += "-" + (c.object ? c.object->name : "?") + " "; }
    void triggerEnter(Collider& other) override { text += "in:" + other.object()->name + " "; }
    void triggerExit(Collider& other) override { text += "out:" + other.object()->name + " "; }
    // Hands out the text and leaves it empty; stays, relativeVelocity and normal keep their
    // values.
    std::string read() { return std::exchange(text, {}); }
};

// A frame of exactly kStep holds one physics step, 0.02 s, so steps(50) is one second.
void steps(int count) {
    for (int i = 0; i < count; ++i) Engine::frame(Clock::kStep);
}

SceneObject* fixedBox(const char* name, Vec3 position, Vec3 size, int layer = kRoad) {
    SceneObject* o = SceneObject::create(name);
    o->setLayer(layer);
    o->setPosition(position);
    o->add<BoxCollider>()->size = size;
    return o;
}

RigidBody* box(const char* name, Vec3 position, Vec3 size = Vec3(1), float mass = 1) {
    SceneObject* o = SceneObject::create(name);
    o->setLayer(kCar);
    o->setPosition(position);
    auto* body = o->add<RigidBody>();
    body->mass = mass;
    body->interpolate = false;
    o->add<BoxCollider>()->size = size;
    o->add<Diary>();
    return body;
}

// Its wheels carry it 0.27 m above the ground or so.
RigidBody* wheeledCar(Vec3 position) {
    RigidBody* car = box("car", position, {1.8f, 0.6f, 4.2f}, 1500);
    // The body spans 0.5 to 1.1 m above the car's origin, which keeps it clear of the road while
    // the wheels carry it.
    car->object()->get<BoxCollider>()->center = {0, 0.8f, 0};
    car->centerOfMass = {0, 0.4f, 0};
    for (int i = 0; i < 4; ++i) {
        SceneObject* o = SceneObject::create("wheel", car->object());
        // i % 2 picks the side and i < 2 the axle: wheel 0 sits at x = -0.8, z = 1.3 and wheel 3
        // at x = 0.8, z = -1.3.
        o->setLocalPosition({i % 2 ? 0.8f : -0.8f, 0.35f, i < 2 ? 1.3f : -1.3f});
        o->add<WheelSuspension>();
    }
    return car;
}

// A wall of many triangles along z, its face towards -x.
void meshWall(float x) {
    MeshData mesh;
    // Point 2i is the lower and 2i + 1 the upper one at z = 5i - 100, so the wall reaches from z =
    // -100 to 900.
    for (int i = 0; i <= 200; ++i)
        for (float y : {-1.0f, 4.0f}) mesh.positions.push_back({x, y, static_cast<float>(i) * 5 - 100});
    // Two triangles for each pair of neighbouring columns, for i = 0 these are 0, 3, 1 and 0, 2,
    // 3. Their corner order gives the normal along -x; swapping two corners would turn the face
    // away from the cars.
    for (unsigned i = 0; i < 200; ++i)
        for (unsigned k : {0u, 3u, 1u, 0u, 2u, 3u}) mesh.indices.push_back(i * 2 + k);
    SceneObject* o = SceneObject::create("wall");
    o->setLayer(kWall);
    o->add<MeshCollider>()->setTriangles(mesh);
}

} // namespace

TEST(Physics, BoxFallsLandsAndTellsOfIt) {
    fixedBox("road", {0, -0.5f, 0}, {20, 1, 20});
    RigidBody* body = box("crate", {0, 5.5f, 0});
    auto* diary = body->object()->get<Diary>();
    steps(50); // 5 m take 1.01 s
    // One second of fall is 4.9 m, which leaves the crate at about 0.6, just above the 0.5 at
    // which it will rest. So the diary must still be empty.
    EXPECT_NEAR(body->object()->position().y, 5.5f - 0.5f * 9.81f, 0.1f);
    EXPECT_EQ(diary->read(), "");
    steps(50);
    EXPECT_TRUE(diary->read().starts_with("+road "));
    // A fall of 5 m ends at sqrt(2 * 9.81 * 5) = 9.9 m/s downwards; the road's 0 minus -9.9 gives
    // +9.9.
    EXPECT_NEAR(diary->relativeVelocity.y, 9.9f, 0.3f) << "from before the impact, the other's minus its own";
    EXPECT_NEAR(diary->normal.y, 1, 1e-3f) << "points from the road to the crate";
    EXPECT_NEAR(body->object()->position().y, 0.5f, 0.02f);
    EXPECT_GT(diary->stays, 40);
    destroyNow(World::find("road"));
    steps(10);
    EXPECT_EQ(diary->read(), "-? ");
    // Ten steps of free fall are about 0.2 m, so the crate must not stay hanging where the road
    // was.
    EXPECT_LT(body->object()->position().y, 0.45f);
}

TEST(Physics, FastCarSlidesAlongAMeshWallAndNeverPassesIt) {
    fixedBox("road", {0, -0.5f, 400}, {100, 1, 2000});
    meshWall(5);
    for (float towards : {5.0f, 15.0f, 40.0f}) {
        RigidBody* car = box("car", {0, 0.35f, -50}, {1.8f, 0.7f, 4.4f}, 1500);
        car->continuous = true;
        car->constraints = RigidBody::FreezeRotationX | RigidBody::FreezeRotationZ; // the game keeps cars upright at barriers
        float highest = 0, slowest = 100;
        for (int i = 0; i < 200; ++i) {
            // Only x and z are renewed. The upward speed stays as the physics left it, so that
            // climbing the wall would show in highest.
            car->setVelocity({towards, car->velocity().y, 50}); // keeps pressing, as the game does
            car->setAngularVelocity(Vec3(0));
            steps(1);
            highest = std::max(highest, car->object()->position().y);
            // The car's side has 4.1 m to go to the wall. At 15 and 40 m/s that takes at most 14
            // steps, so for these the first impact is left out and the slide along the wall is
            // measured.
            if (i > 30) slowest = std::min(slowest, car->velocity().z);
        }
        EXPECT_LT(car->object()->position().x, 5) << towards;
        EXPECT_LT(highest, 1.0f) << towards;
        EXPECT_GT(slowest, 40) << towards;
        destroyNow(car->object());
    }
    // A step at this speed is 2 m long, and the twenty starts are spread over 2.09 m, so the car
    // meets the wall at many different points within a step. The wall has no thickness that could
    // catch a car which jumped across.
    for (int i = 0; i < 20; ++i) { // square on, at 100 m/s, from different distances
        RigidBody* car = box("car", {-8 - 0.11f * static_cast<float>(i), 0.5f, 0}, {1.8f, 0.7f, 4.4f}, 1500);
        car->continuous = true;
        car->setVelocity({100, 0, 0});
        steps(12);
        EXPECT_LT(car->object()->position().x, 5) << i;
        destroyNow(car->object());
    }
}

TEST(Physics, OneContactAndOneTriggerForAWholeBody) {
    RigidBody* car = box("car", {0, 0, 0});
    SceneObject* rear = SceneObject::create("rear", car->object());
    rear->setLocalPosition({0, 0, -1});
    rear->add<BoxCollider>();
    car->useGravity = false;
    SceneObject* gate = fixedBox("gate", {0, 0, 6}, {4, 4, 1});
    gate->get<Collider>()->isTrigger = true;
    auto* post = gate->add<Diary>();
    car->setVelocity({0, 0, 10});
    // At 0.2 m a step the car is now at z = 7. Its rear box, at z = 6, is still in the middle of
    // the gate, so the body as a whole has not left.
    steps(35);
    auto* diary = car->object()->get<Diary>();
    EXPECT_EQ(diary->read(), "in:gate ");
    steps(40);
    EXPECT_EQ(diary->read(), "out:gate ");
    // The gate is told of colliders, and names the one that came in first and the one that went
    // out last, with nothing in between.
    EXPECT_EQ(post->read(), "in:car out:rear ");
    EXPECT_NEAR(car->velocity().z, 10, 1e-3f);

    // Switching kinematic inside neither ends nor renews; off and on again does; a kinematic car enters nothing.
    car->object()->setPosition({0, 0, 6});
    car->setVelocity(Vec3(0));
    steps(2);
    EXPECT_EQ(diary->read(), "in:gate ");
    car->setKinematic(true);
    steps(3);
    car->setKinematic(false);
    steps(3);
    gate->get<Collider>()->setEnabled(true);
    steps(2);
    EXPECT_EQ(diary->read(), "");
    // No step lies between off and on, and still the next one must report both an exit and a new
    // entry.
    gate->get<Collider>()->setEnabled(false);
    gate->get<Collider>()->setEnabled(true);
    steps(1);
    EXPECT_EQ(diary->read(), "out:gate in:gate ");
    car->object()->setPosition({50, 0, 0});
    steps(1);
    EXPECT_EQ(diary->read(), "out:gate ");
    car->setKinematic(true);
    car->object()->setPosition({0, 0, 6});
    steps(2);
    EXPECT_EQ(diary->read(), "");
}

TEST(Physics, LayersActAtOnce) {
    Physics::setCollides(kGhost, kCar, false);
    RigidBody* a = box("a", {0, 0, 0});
    RigidBody* b = box("b", {0, 0, 0.98f});
    a->useGravity = b->useGravity = false;
    auto* diary = a->object()->get<Diary>();
    // At 0.98 m apart the two boxes of 1 m overlap by 2 cm. Both are put back before each step,
    // because the contact pushes them apart.
    auto press = [&] {
        a->object()->setPosition({0, 0, 0});
        b->object()->setPosition({0, 0, 0.98f});
        steps(1);
    };
    press();
    EXPECT_EQ(diary->read(), "+b ");
    b->object()->setLayer(kGhost);
    press();
    EXPECT_EQ(diary->read(), "-b ");
    // The pair was switched off as (kGhost, kCar); the order of the layers makes no difference.
    Physics::setCollides(kCar, kGhost, true);
    press();
    EXPECT_EQ(diary->read(), "+b ");
    // Unlike a destroyed object, one that is only inactive still has its name when the contact
    // ends.
    b->object()->setActive(false);
    press();
    EXPECT_EQ(diary->read(), "-b ");
}

TEST(Physics, KeepsWhatWasSetWhileInactiveAndDropsFrozenMovement) {
    RigidBody* body = box("body", {0, 3, 0});
    steps(5);
    body->object()->setActive(false);
    body->object()->setPosition({7, 3, 0});
    body->setVelocity({1, 0, 0});
    steps(5);
    EXPECT_EQ(body->object()->position(), Vec3(7, 3, 0));
    body->constraints = RigidBody::FreezePositionY | RigidBody::FreezeRotationY;
    body->object()->setActive(true);
    // Of these only the speed along x may remain. In one second it takes the body from 7 to 8,
    // while the frozen y holds off both the -5 and gravity.
    body->setVelocity({1, -5, 0});
    body->setAngularVelocity({0, 3, 0});
    steps(50);
    EXPECT_NEAR(body->object()->position().x, 8, 1e-3f);
    EXPECT_EQ(body->object()->position().y, 3);
    EXPECT_EQ(body->velocity().y, 0);
    EXPECT_EQ(body->angularVelocity(), Vec3(0));
    body->setKinematic(true);
    body->setVelocity({9, 9, 9});
    // A velocity given to a kinematic body is dropped, not kept for the time when it moves freely
    // again.
    body->setKinematic(false);
    EXPECT_EQ(body->velocity(), Vec3(0));
}

TEST(Physics, DrawnBetweenStepsAndMovedByTheGame) {
    RigidBody* body = box("body", Vec3(0));
    body->useGravity = false;
    body->interpolate = true;
    body->setVelocity({0, 0, 50}); // a metre a step
    steps(3);
    float before = body->object()->position().z;
    // Half a step of time has to move what is drawn by half a metre, whether or not a physics step
    // falls into the frame.
    Engine::frame(Clock::kStep / 2);
    EXPECT_NEAR(body->object()->position().z - before, 0.5f, 0.01f);
    Engine::frame(Clock::kStep / 2);
    EXPECT_NEAR(body->object()->position().z - before, 1, 0.01f);
    // A place set by the game ends the blending: the next frame shows 500 itself and no point
    // between there and the old place.
    body->object()->setPosition({0, 0, 500});
    Engine::frame(Clock::kStep / 2);
    EXPECT_NEAR(body->object()->position().z, 500, 1e-3f) << "not drawn on the way there";
    Engine::frame(Clock::kStep / 2);
    EXPECT_NEAR(body->object()->position().z, 500.5f, 0.51f);
}

TEST(Physics, CarRestsOnItsWheels) {
    fixedBox("road", {0, -0.5f, 0}, {50, 1, 50});
    RigidBody* car = wheeledCar({0, 0.6f, 0});
    auto wheels = car->object()->getAllInChildren<WheelSuspension>();
    steps(1);
    // Dropped from 0.6 m, the car is still in the air after one step, so the wheels find the road
    // only by coming down to it.
    EXPECT_FALSE(wheels[0]->isGrounded());
    steps(150);
    for (WheelSuspension* wheel : wheels) {
        EXPECT_TRUE(wheel->isGrounded());
        EXPECT_EQ(wheel->ground()->name, "road");
        // Each wheel bears a quarter of the weight, 3679 N; divided by 40000 that is 0.092 m.
        EXPECT_NEAR(wheel->compression(), 1500 * 9.81f / 4 / 40000, 0.003f);
        EXPECT_NEAR(wheel->wheelPosition().y, wheel->radius, 0.003f);
    }
    EXPECT_EQ(car->object()->get<Diary>()->read(), "") << "the body itself touches nothing";
    // The explosion lies 2 m below the car, so it pushes upwards and has to lift the wheels off
    // the road.
    car->addExplosionForce(20000, car->object()->position() - kUp * 2.0f, 5, 1);
    steps(20);
    EXPECT_FALSE(wheels[0]->isGrounded());
}

TEST(Physics, WhatStandsStillNoticesChangesAroundIt) {
    struct Case {
        const char* name;
        void (*change)(SceneObject* plate, RigidBody* crate, RigidBody* car);
        float crate, car; // heights two seconds later
    };
    // Without the plate the lower ground at y = -2 catches both bodies: the crate's middle comes
    // to -2 + 0.5 = -1.5 and the car to about -2. The bridge has its top at 4.5, so they rest at 5
    // and 4.5.
    const Case cases[] = {
        {"nothing", [](SceneObject*, RigidBody*, RigidBody*) {}, 0.5f, 0},
        {"ground gone", [](SceneObject* plate, RigidBody*, RigidBody*) { destroy(plate); }, -1.5f, -2},
        {"ground off", [](SceneObject* plate, RigidBody*, RigidBody*) { plate->setActive(false); }, -1.5f, -2},
        {"ground sinks",
         [](SceneObject* plate, RigidBody*, RigidBody*) {
             plate->translate({0, -1, 0});
         },
         -0.5f, -1},
        {"ground no obstacle", [](SceneObject* plate, RigidBody*, RigidBody*) { plate->get<Collider>()->isTrigger = true; },
         -1.5f, -2},
        {"ground comes",
         [](SceneObject*, RigidBody* crate, RigidBody* car) {
             for (RigidBody* body : {crate, car}) body->object()->translate({0, 5, 0});
             fixedBox("bridge", {0, 4, 0}, {20, 1, 20});
         },
         5, 4.5f},
        {"far away",
         [](SceneObject*, RigidBody* crate, RigidBody* car) {
             for (RigidBody* body : {crate, car}) body->object()->translate({500, 2, 0});
         },
         0.5f, 0},
    };
    for (bool mesh : {false, true})
        for (const Case& c : cases) {
            SCOPED_TRACE(std::string(c.name) + (mesh ? ", mesh" : ", box"));
            // Both kinds of ground have their surface at y. The quad reaches size to each side,
            // the box only half of that.
            auto ground = [&](float x, float y, float size) {
                if (!mesh) return fixedBox("ground", {x, y - 0.5f, 0}, {size, 1, size});
                MeshData quad;
                quad.positions = {{-size, 0, -size}, {-size, 0, size}, {size, 0, size}, {size, 0, -size}};
                quad.indices = {0, 1, 2, 0, 2, 3};
                SceneObject* o = SceneObject::create("ground");
                o->setPosition({x, y, 0});
                o->add<MeshCollider>()->setTriangles(quad);
                return o;
            };
            SceneObject* plate = ground(0, 0, 20);
            ground(0, -2, 40);
            ground(500, 0, 20);
            RigidBody* crate = box("crate", {5, 0.5f, 0});
            RigidBody* upper = box("upper", {5, 1.5f, 0});
            RigidBody* car = wheeledCar({0, 0, 0});
            // Four seconds let everything come to rest, so that the change has to reach bodies
            // which no longer move by themselves.
            steps(200);
            c.change(plate, crate, car);
            steps(100);
            EXPECT_NEAR(crate->object()->position().y, c.crate, 0.05f);
            EXPECT_NEAR(car->object()->position().y, c.car, 0.15f);
            // Where the ground changes, upper stays on the crate, 1 m above it. In the cases
            // "ground comes" and "far away" the crate is carried off instead, and upper drops onto
            // the plate, to about 0.5.
            if (crate->object()->position().x < 10 && c.crate < 1) {
                EXPECT_NEAR(upper->object()->position().y, c.crate + 1, 0.05f);
            } else
                EXPECT_LT(upper->object()->position().y, 0.6f) << "its support was taken away";
            // Goes through a copy of the roots, as destroyNow takes objects out of the world
            // during the loop. The next case then starts in an empty world.
            for (SceneObject* o : std::vector(World::roots())) destroyNow(o);
        }
}

TEST(Physics, MovingTriggersFindBodiesAtRest) {
    fixedBox("road", {0, -0.5f, 0}, {20, 1, 20});
    auto* diary = box("crate", {0, 0.5f, 0})->object()->get<Diary>();
    SceneObject* gate = fixedBox("gate", {5, 0.5f, 0}, Vec3(1));
    gate->get<Collider>()->isTrigger = true;
    steps(200);
    EXPECT_EQ(diary->read(), "+road ");
    // Only the gate moves, and it has no body. The crate has rested for almost four seconds and
    // must be told all the same, one step later.
    gate->setPosition({0.5f, 0.5f, 0});
    steps(1);
    EXPECT_EQ(diary->read(), "in:gate ");
    steps(5);
    gate->setPosition({5, 0.5f, 0});
    steps(1);
    EXPECT_EQ(diary->read(), "out:gate ");
}

TEST(Physics, ASleepingBodyKeepsItsContactAndFollowsTheGame) {
    const struct {
        const char* what;
        void (*change)(RigidBody&, SceneObject& road);
        int within; // steps
    } changes[] = {
        {"a push",
         [](RigidBody& crate, SceneObject&) {
             crate.addForce({0, 900, 0});
         },
         1},
        {"a speed",
         [](RigidBody& crate, SceneObject&) {
             crate.setVelocity({0, 3, 0});
         },
         1},
        {"a place",
         [](RigidBody& crate, SceneObject&) {
             crate.object()->setPosition({0, 3, 0});
         },
         1},
        {"no road", [](RigidBody&, SceneObject& road) { road.setActive(false); }, 1},
        {"a size", [](RigidBody& crate, SceneObject&) { crate.object()->get<BoxCollider>()->size = Vec3(0.5f); }, 16},
    };
    for (const auto& [what, change, within] : changes) {
        SceneObject* road = fixedBox("road", {0, -0.5f, 0}, {20, 1, 20});
        RigidBody* crate = box("crate", {0, 0.5f, 0});
        steps(200);
        EXPECT_EQ(crate->object()->get<Diary>()->read(), "+road ") << what;
        // Exactly zero and not merely small: the crate has to be asleep, or the change would not
        // show that it wakes.
        ASSERT_EQ(crate->velocity(), Vec3(0)) << what;
        change(*crate, *road);
        steps(within);
        // One step of free fall already gives 9.81 * 0.02 = 0.2 m/s, so 0.1 is passed within a
        // single step even when only the road vanishes.
        EXPECT_GT(std::abs(crate->velocity().y), 0.1f) << what;
        destroyNow(crate->object());
        destroyNow(road);
    }
}

TEST(Physics, TurnsThatTheGameMakesAreDrawnEvenly) {
    struct Turner : Component {
        void physicsStep() override { object()->setEuler({0, object()->euler().y + 2, 0}); }
    };
    RigidBody* car = box("car", Vec3(0), {1.8f, 0.6f, 4.2f}, 1500);
    car->useGravity = false;
    car->interpolate = true;
    car->object()->add<Turner>();
    float last = 0;
    for (int i = 0; i < 12; ++i) { // frames that take one or two steps each
        // 0.03 s are one and a half steps of 2 degrees each. Drawn evenly, that is 3 degrees a
        // frame and not 2 and 4 by turns.
        Engine::frame(0.03);
        float now = car->object()->euler().y;
        if (i > 2) {
            EXPECT_NEAR(now - last, 3, 0.05f) << i;
        }
        last = now;
    }
}

TEST(Physics, WhatAContactMovesIsStillDrawnEvenly) {
    struct Pushed : Component { // as a car that keeps off a barrier
        void contactStay(const Contact&) override { object()->setPosition(object()->position() + Vec3(0.01f, 0, 0)); }
    };
    // Without friction on either side the speed stays at 50 m/s, so that uneven movement can only
    // come from the drawing.
    fixedBox("road", {0, -0.5f, 0}, {50, 1, 500})->get<Collider>()->material = PhysicsMaterial{.friction = 0};
    RigidBody* car = box("car", {0, 0.5f, 0});
    car->object()->get<Collider>()->material = PhysicsMaterial{.friction = 0};
    car->interpolate = true;
    car->object()->add<Pushed>();
    car->setVelocity({0, 0, 50});
    steps(20);
    Vec3 last = car->object()->position();
    for (int i = 0; i < 40; ++i) { // frames with and without a step
        // Three quarters of a step are 0.75 m along z and 0.0075 m of the pushes along x. A place
        // set inside a step is thus blended like any movement, not shown as a jump.
        Engine::frame(0.75 * Clock::kStep);
        const Vec3 now = car->object()->position();
        if (i > 2) {
            EXPECT_NEAR(now.z - last.z, 0.75f, 0.02f) << i;
            EXPECT_NEAR(now.x - last.x, 0.0075f, 0.002f) << i;
        }
        last = now;
    }
}

TEST(Physics, RaysSeeLayersButNoTriggers) {
    fixedBox("gate", {0, 0, 2}, Vec3(1), kRoad)->get<Collider>()->isTrigger = true;
    fixedBox("road", {0, 0, 5}, Vec3(1), kRoad);
    fixedBox("wall", {0, 0, 8}, Vec3(1), kWall);
    RayHit hit;
    // The direction has length 3, yet the distance is in metres: 4.5 to the near face of the road.
    // The gate, whose face is at 1.5, is passed through.
    ASSERT_TRUE(Physics::rayCast(Vec3(0), {0, 0, 3}, 20, ~0u, &hit));
    EXPECT_EQ(hit.object->name, "road");
    EXPECT_NEAR(hit.distance, 4.5f, 1e-3f);
    EXPECT_NEAR(hit.normal.z, -1, 1e-3f);
    ASSERT_TRUE(Physics::rayCast(Vec3(0), kForward, 20, 1u << kWall, &hit));
    EXPECT_EQ(hit.object->name, "wall");
    // The near face of the wall is at 7.5, just out of reach.
    EXPECT_FALSE(Physics::rayCast(Vec3(0), kForward, 7, 1u << kWall));
}

TEST(Spline, FollowsACircle) {
    SceneObject* o = SceneObject::create("track");
    o->setPosition({100, 0, 0});
    auto* spline = o->add<Spline>();
    EXPECT_EQ(spline->length(), 0);
    std::vector<Vec3> points;
    constexpr float kRadius = 200;
    for (int i = 0; i < 24; ++i) {
        float angle = static_cast<float>(i) / 24 * 2 * kPi;
        points.push_back(Vec3(std::sin(angle), 0, std::cos(angle)) * kRadius);
    }
    spline->setPoints(points);
    // Straight lines between the 24 points would add up to 1253.1 instead of 1256.6 and fail here.
    // The curve has to be round, and closed from the last point to the first.
    EXPECT_NEAR(spline->length(), 2 * kPi * kRadius, 2);
    for (float t : {0.0f, 0.1f, 0.47f, 0.999f}) {
        Vec3 expected = Vec3(100, 0, 0) + Vec3(std::sin(t * 2 * kPi), 0, std::cos(t * 2 * kPi)) * kRadius;
        EXPECT_LT(glm::length(spline->position(t) - expected), 0.5f) << t;
        // The circle starts at +z and runs towards +x, which is yaw 90. deltaAngle takes out whole
        // turns: at t = 0.999 the expected 449.64 is the same as 89.64.
        EXPECT_NEAR(maths::deltaAngle(maths::eulerAngles(spline->rotation(t)).y, 90 + t * 360), 0, 0.5f) << t;
        float found = spline->nearest(expected + Vec3(0, 3, 0));
        // Compares places and not t itself, because t near 0 and t near 1 lie side by side on a
        // closed curve.
        EXPECT_LT(glm::length(spline->position(found) - spline->position(t)), 0.1f) << t;
    }
}
