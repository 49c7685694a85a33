/*
 * Sets up a driving world around a `GameRun` and then plays the race's part in it. The constructor
 * resets the shared statics and takes the scene's road, or lays a floor and a path if there is
 * none. Cars are added next, and `start` must follow, since it releases only those already in
 * `cars`. From then on `step` advances the game by a frame, ranks the cars by their new positions
 * and moves the player's target along the path. Subclasses override `add` and `step` to put more
 * on top.
 */
#pragma once
// A bare floor to drive on: cars, and a straight path northwards. No race, no display, no player's store.

#include <algorithm>
#include <stdexcept>

#include "engine/Clock.h"
#include "engine/Layers.h"
#include "engine/io/Resources.h"
#include "testkit/GameRun.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/RaceCars.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"

class OpenRoad {
public:
    // Has to come first: the next member already creates an object, and the game must be there
    // before it and outlast it.
    GameRun game;
    RaceCars* race = SceneObject::create("Cars")->add<RaceCars>();
    XRoadSystem* road = nullptr;
    XCarController* player = nullptr;
    std::vector<XCarController*> cars; // racers with the player's

    virtual ~OpenRoad() = default;
    explicit OpenRoad(GameOptions options = {.scene = ""}) : game(std::move(options)) {
        RaceCars::current = race;
        // Statics outlive a field, so whatever the last one left is cleared before cars look at
        // it.
        DriveFeats::forgetFeats();
        DriveGates::isReady = DriveGates::gamePaused = DriveGates::levelComplete = false;
        road = XRoadSystem::instance;
        if (road) return; // of the scene
        // One metre thick with its middle at -0.5, so the surface lies at height 0. It reaches
        // from -1200 to 2800 along the path.
        addBox("Floor", "Road", {0, -0.5f, 800}, {4000, 1, 4000});
        road = SceneObject::create("Road")->add<XRoadSystem>();
        // 100 nodes 20 m apart, the last at 1980. Indices still wrap from the last node to the
        // first.
        for (int i = 0; i < 100; ++i) road->AddPathNode({0, 0, static_cast<float>(i) * 20});
        road->AddStartingPoint({-3, 0, 10});
        road->AddStartingPoint({3, 0, 10});
    }

    static SceneObject* addBox(const std::string& name, const char* layer, Vec3 middle, Vec3 size) {
        SceneObject* box = SceneObject::create(name);
        box->setLayer(Layers::index(layer));
        box->setPosition(middle);
        box->add<BoxCollider>()->size = size;
        return box;
    }
    // A barrier of 400 m along the path, `x` metres beside it.
    static void addBarrier(float x) { addBox("Barrier", "RoadSide", {x, 1, 600}, {1, 4, 400})->tag = "RoadSide"; }

    // Wheels find a box as large as the floor only roughly, and lose it now and then.
    void pave() {
        constexpr unsigned kSide = 21;
        MeshData tiles;
        // Vertex i stands in column i / 21 and row i % 21, 200 m apart: vertex 22 is column 1, row
        // 1, at (-1800, 0, -1800). This gives 20 by 20 squares from -2000 to 2000, still beyond
        // the last node.
        for (unsigned i = 0; i < kSide * kSide; ++i) {
            tiles.positions.push_back(Vec3(i / kSide, 0, i % kSide) * 200.0f - Vec3(2000, 0, 2000));
            // Vertices on the far edges are needed by their neighbours, but begin no square of
            // their own.
            if (i / kSide + 1 == kSide || i % kSide + 1 == kSide) continue;
            // Two triangles for each square, both wound so that they face upwards.
            for (unsigned corner : {i, i + 1, i + kSide, i + kSide, i + 1, i + kSide + 1}) tiles.indices.push_back(corner);
        }
        // The old floor goes first, or both would lie at the same height and the wheels could
        // still meet the box.
        destroyNow(game.find("Floor"));
        SceneObject* floor = SceneObject::create("Floor");
        floor->setLayer(Layers::index("Road"));
        floor->add<MeshCollider>()->setTriangles(tiles);
    }

    // Clones a car a little above its place and files it by role: the player's car and rivals go
    // into `cars` and are ranked, obstacle cars are not. Throws if there is no such car.
    virtual XCarController* add(const std::string& car, const SceneObject* place, bool isPlayer = false) {
        SceneObject* original = Resources::loadTemplate("Cars/" + car + "/race");
        if (!original) throw std::runtime_error("no car " + car);
        SceneObject* object = clone(original, place->position() + kUp * 0.35f, place->rotation());
        auto* model = object->get<XCarController>();
        auto* driver = object->get<XAICar>();
        // Only obstacle cars begin with their driver switched on.
        driver->setEnabled(driver->obstacleAI);
        model->topSpeedKPH = 204; // as the middle of the range is sold
        model->maxAcceleration = 4.7f;
        model->maxSteerAngle = 17.2f;
        model->driftSteerRate = 1.5f;
        if (isPlayer) {
            model->isAI = false;
            object->add<XPlayerCar>();
            // Bare inputs as children of the car, without keys or buttons behind them: a test
            // writes their values directly.
            auto input = [&](const char* name) { return SceneObject::create(name, object)->add<XCarInput>(); };
            model->takeInputs({.inputSteerL = input("Left"),
                               .inputSteerR = input("Right"),
                               .inputBrake = input("Brake"),
                               .inputNitro = input("Nitro"),
                               .inputAutoDriveDrift = input("Drift")});
            player = race->playerCarEngine = model;
        } else if (!driver->obstacleAI)
            race->aiCtrlList.push_back(model);
        if (!driver->obstacleAI) {
            cars.push_back(model);
            // Starts the ranking again in the order of adding; the next step sorts it.
            race->rankedCars = cars;
        }
        return model;
    }

    // The countdown, as far as cars notice it.
    void start() {
        game.run(1.2f);
        DriveGates::isReady = true;
        // The target is the node after the nearest one, so the player doesn't begin by turning
        // back.
        if (player) player->curTargetIdx = road->GetNextIndex(road->GetNearestPathNode(player->trans->position(), 10));
        for (XCarController* car : cars) car->readyGo();
    }

    void run(float seconds) {
        // The small allowance absorbs rounding in the sum: 0.5 s is 25 steps, where a total of
        // 0.4999999 would otherwise add another.
        for (float done = 0; done < seconds - 1e-4f; done += Clock::kStep) step();
    }

    // One step of 0.02 s with what a race does for the cars.
    virtual void step() {
        game.frame();
        // Each node passed is worth 100, less the distance to the next: 3 nodes with 15 m to go
        // make 285, 4 nodes with 20 m make 380. As nodes lie much closer than 100 m, one node more
        // outweighs the distance left.
        auto way = [this](const XCarController* car) {
            Vec3 target = road->nodePosition(car->curTargetIdx);
            return static_cast<float>(car->totalLapDetectList.size()) * 100 - glm::length(target - car->trans->position());
        };
        // Stable, so that cars equally far along keep their order and don't swap ranks at every
        // step. Ranks count from 1.
        std::stable_sort(race->rankedCars.begin(), race->rankedCars.end(),
                         [&](const XCarController* a, const XCarController* b) { return way(a) > way(b); });
        for (std::size_t i = 0; i < race->rankedCars.size(); ++i) race->rankedCars[i]->updateRankIdx(static_cast<int>(i) + 1);
        if (player && !player->car->autoDrive) {
            Vec3 away = road->nodePosition(player->curTargetIdx) - player->trans->position();
            // A node counts as reached within 35 m, compared in squares. At most one is taken in a
            // step. A car on autopilot is left out here.
            if (glm::dot(away, away) < 35 * 35) {
                player->addDetectedPoint(player->curTargetIdx);
                player->curTargetIdx = road->GetNextIndex(player->curTargetIdx);
            }
        }
    }
};
