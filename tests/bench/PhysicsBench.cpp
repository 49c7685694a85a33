/*
 * Times whole engine frames of one physics step each, with cars kept at racing speed by hand
 * instead of by a driving model. The road and its walls are built as triangle meshes, the cars as
 * bodies with boxes and wheels. Before each frame every car is turned along the ring and given its
 * speed again, so contacts and suspension stay busy for the whole run.
 */
#include <benchmark/benchmark.h>

#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/SceneObject.h"
#include "engine/physics/Physics.h"

// 26 cars circle on a hilly ring road of 30,000 triangles between walls.
static void physicsStepOfARace(benchmark::State& state) {
    constexpr float kRadius = 400, kTurn = 2 * kPi;
    constexpr unsigned kAround = 1500, kAcross = 10;
    // A place on the ring: `out` is the distance from the middle line, positive away from the
    // centre. The height swings four times around the ring, by 3 up and down.
    auto point = [](float angle, float out, float up) {
        return Vec3(std::sin(angle) * (kRadius + out), up + 3 * std::sin(angle * 4), std::cos(angle) * (kRadius + out));
    };
    // Builds a closed strip from rows of across + 1 points, where `at` gives the place for an
    // angle and a column. The road gets 1500 * 10 * 2 = 30,000 triangles.
    auto ring = [&](const char* name, unsigned across, auto&& at) {
        MeshData mesh;
        for (unsigned i = 0; i < kAround; ++i)
            for (unsigned k = 0; k <= across; ++k)
                mesh.positions.push_back(at(static_cast<float>(i) / kAround * kTurn, static_cast<float>(k)));
        for (unsigned i = 0; i < kAround; ++i)
            for (unsigned k = 0; k < across; ++k) {
                // The modulo joins the last row to the first: for i = 1499, b lies in row 0, which
                // closes the ring.
                unsigned a = i * (across + 1) + k, b = (i + 1) % kAround * (across + 1) + k;
                for (unsigned corner : {a, b, b + 1, a, b + 1, a + 1}) mesh.indices.push_back(corner);
            }
        SceneObject::create(name)->add<MeshCollider>()->setTriangles(mesh);
    };
    ring("road", kAcross, [&](float angle, float k) { return point(angle, 15 - k * 3, 0); });
    // The outer wall runs from top to bottom and the inner one from bottom to top, so that both
    // turn the same side of their triangles to the road as its surface turns upwards.
    ring("outer", 1, [&](float angle, float k) { return point(angle, 15, 10 - k * 10); });
    ring("inner", 1, [&](float angle, float k) { return point(angle, -15, k * 10); });

    std::vector<RigidBody*> cars;
    for (int i = 0; i < 26; ++i) {
        SceneObject* car = SceneObject::create("car");
        float angle = static_cast<float>(i) * 0.02f;
        // 0.02 radians at a radius of 400 put the cars 8 apart, in five lanes from -8 to 8. Adding
        // 90 degrees to the angle points them along the ring.
        car->setPlace(point(angle, static_cast<float>(i % 5) * 4 - 8, 0.4f), maths::euler(0, 90 + angle * kRadToDeg, 0));
        auto* body = car->add<RigidBody>();
        body->mass = 1500;
        // Only the first car has this set.
        body->continuous = i == 0;
        body->centerOfMass = {0, 0.4f, 0};
        for (float z : {-1.1f, 1.1f}) {
            auto* box = SceneObject::create("box", car)->add<BoxCollider>();
            box->center = {0, 0.8f, z};
            box->size = {1.8f, 0.8f, 2.2f};
        }
        for (int w = 0; w < 4; ++w) {
            SceneObject* wheel = SceneObject::create("wheel", car);
            wheel->setLocalPosition({w % 2 ? 0.8f : -0.8f, 0.35f, w < 2 ? 1.3f : -1.3f});
            wheel->add<WheelSuspension>();
        }
        cars.push_back(body);
    }
    float time = 0;
    int fallen = 0;
    for (auto _ : state) {
        time += Clock::kStep;
        for (std::size_t i = 0; i < cars.size(); ++i) {
            RigidBody* car = cars[i];
            Vec3 at = car->object()->position();
            // The direction along the ring at the car's present place, with a sway of up to 8
            // degrees that is shifted from car to car, so they drift into each other and the
            // walls.
            float yaw = std::atan2(at.x, at.z) * kRadToDeg + 90 + 8 * std::sin(time + static_cast<float>(i));
            car->object()->setEuler({car->object()->euler().x, yaw, car->object()->euler().z});
            car->setAngularVelocity(Vec3(0));
            Vec3 velocity = car->object()->forward() * (45 + static_cast<float>(i % 7));
            // The vertical speed is kept, so that gravity and the hills still act on the car.
            car->setVelocity({velocity.x, car->velocity().y, velocity.z});
            // The road never goes below -3. This counts steps, not cars: one car below for 100
            // steps adds 100.
            fallen += at.y < -10;
        }
        Engine::frame(Clock::kStep);
    }
    state.counters["fallen"] = fallen;
    Engine::shutDown();
}
// A fixed number of steps, so that each run times the same stretch of the race.
BENCHMARK(physicsStepOfARace)->Unit(benchmark::kMicrosecond)->Iterations(3000);
