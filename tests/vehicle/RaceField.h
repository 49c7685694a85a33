#pragma once
// Cars on a track, without the race's controller and display: a test releases them and watches.

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/World.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/GameRun.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"

class RaceField {
public:
    GameRun game;
    RaceScene* race = nullptr;
    XRoadSystem* road = nullptr;
    XCarController* player = nullptr;
    std::vector<XCarController*> cars, traffic; // racers with the player's; traffic
    std::unique_ptr<XUser> user;

    explicit RaceField(GameOptions options = {.scene = "Route66"}, const std::string& suffix = "")
        : game((prepare(suffix), options)) {
        if (!World::first<RaceScene>()) SceneObject::create("RaceScene")->add<RaceScene>();
        race = World::first<RaceScene>(); // stays off, because the game was not started by its garage
        RaceScene::instance = race;
        GameUI::instance = SceneObject::create("GameUI")->add<GameUI>();
        GameUI::isReady = GameUI::gamePaused = GameUI::levelComplete = false;
        road = XRoadSystem::instance;
        SceneObject::create("Configs")->add<XGameConfigs>();
        user = std::make_unique<XUser>();
    }
    ~RaceField() { XUser::instance = nullptr; }

    static void prepare(const std::string& suffix) {
        static XGameConfigs::Match match;
        match.roadNameSuffix = suffix;
        match.lap = 99;
        match.antiClockwise = false;
        XGlobal::curCfgMatch = &match;
    }

    XCarController* add(const std::string& car, SceneObject* place, bool isPlayer = false) {
        SceneObject* original = Resources::loadTemplate("Cars/" + car + "/race");
        if (!original) throw std::runtime_error("no car " + car);
        SceneObject* object = clone(original, place->position() + kUp * 0.35f, place->rotation());
        auto* model = object->get<XCarController>();
        auto* driver = object->get<XAICar>();
        driver->setEnabled(driver->obstacleAI);
        int index = XGlobal::getCarIdxByName(car, -1);
        if (index >= 0) { // as sold
            const XUser::CarData& data = user->GetCarData(index);
            model->topSpeedKPH = data.RealTopSpeed();
            model->maxAcceleration = 27.78f / data.RealAcc();
            model->maxSteerAngle = data.RealHandle();
            model->nitroAddMaxSpeed = data.RealNosSpeed();
        }
        if (isPlayer) {
            LocalDB::curCarIdx = std::max(index, 0);
            model->isAI = false;
            object->add<XPlayerCar>();
            auto input = [&](const char* name) { return SceneObject::create(name, object)->add<XCarInput>(); };
            model->inputSteerL = input("Left");
            model->inputSteerR = input("Right");
            model->inputBrake = input("Brake");
            model->inputNitro = input("Nitro");
            model->inputAutoDriveDrift = input("Drift");
            model->resetInputNitro();
            player = race->playerCarEngine = model;
        } else if (driver->obstacleAI)
            traffic.push_back(model);
        else
            race->aiCtrlList.push_back(model);
        if (!driver->obstacleAI) {
            cars.push_back(model);
            race->rankedCars = cars;
        }
        return model;
    }

    void addTraffic(std::size_t count) {
        static const char* const names[] = {"Saloon", "Taxi", "Lorry"};
        for (std::size_t i = 0; i < count; ++i) {
            const auto& places = road->obstacleAiCarPoints->children();
            SceneObject* place = i < places.size() ? places[i] : road->pathNodes[i * 7].get();
            XCarController* model = add(names[i % 3], place);
            model->car->clockwise = i % 3 != 0;
        }
    }

    // The countdown, as far as cars notice it.
    void start() {
        game.run(1.2f);
        GameUI::isReady = true;
        if (player) player->curTargetIdx = road->GetNextIndex(road->GetNearestPathNode(player->trans->position(), 10));
        for (XCarController* car : cars) car->readyGo();
    }

    void run(float seconds) {
        for (float done = 0; done < seconds - 1e-4f; done += Clock::kStep) step();
    }

    // One step of 0.02 s with what the race's controller does for the cars.
    void step() {
        int lap = player ? player->curLap : 0;
        game.frame();
        if (player && player->curLap > lap)
            for (XCarController* car : traffic) car->car->resetObstacleCar(true);
        auto way = [this](const XCarController* car) {
            Vec3 target = road->nodePosition(car->curTargetIdx);
            return static_cast<float>(car->totalLapDetectList.size()) * 100 - glm::length(target - car->trans->position());
        };
        std::stable_sort(race->rankedCars.begin(), race->rankedCars.end(),
                         [&](const XCarController* a, const XCarController* b) { return way(a) > way(b); });
        for (std::size_t i = 0; i < race->rankedCars.size(); ++i) race->rankedCars[i]->updateRankIdx(static_cast<int>(i) + 1);
        if (player && !player->car->autoDrive) {
            Vec3 away = road->nodePosition(player->curTargetIdx) - player->trans->position();
            if (glm::dot(away, away) < 35 * 35) {
                player->addDetectedPoint(player->curTargetIdx);
                player->curTargetIdx = road->GetNextIndex(player->curTargetIdx);
            }
        }
    }
};
