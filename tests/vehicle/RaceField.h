/*
 * Extends the open road with a match, a user and the cars' real figures, on a track from the
 * game's scenes. The match must exist before the scene loads, the user before the first car is
 * added. `add` lets the base class build the car and then overwrites its figures, and `step` sends
 * the traffic to new places whenever the player completes a lap.
 */
#pragma once
// Cars as sold, with traffic, on a track of the game.

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "vehicle/OpenRoad.h"

class RaceField : public OpenRoad {
public:
    std::vector<XCarController*> traffic;
    std::unique_ptr<XUser> user;

    // The comma expression makes `prepare` run before the base class loads the scene, so the road
    // finds its match settings on waking.
    explicit RaceField(GameOptions options = {.scene = "Route66"}, const std::string& suffix = "")
        : OpenRoad((prepare(suffix), options)) {
        SceneObject::create("Configs")->add<XGameConfigs>();
        user = std::make_unique<XUser>();
    }
    // Runs before `user` is destroyed, so the static no longer points to it by then.
    ~RaceField() { XUser::instance = nullptr; }

    static void prepare(const std::string& suffix) {
        // Static, since the global pointer outlives the call.
        static XGameConfigs::Match match;
        match.roadNameSuffix = suffix;
        match.lap = 99;
        match.antiClockwise = false;
        XGlobal::curCfgMatch = &match;
    }

    XCarController* add(const std::string& car, const SceneObject* place, bool isPlayer = false) override {
        XCarController* model = OpenRoad::add(car, place, isPlayer);
        int index = XGlobal::getCarIdxByName(car, -1);
        if (index >= 0) { // as sold
            const XUser::CarData& data = user->GetCarData(index);
            model->topSpeedKPH = data.RealTopSpeed();
            // Divided, so a smaller figure means a quicker car: 5 gives 5.56 m/s².
            model->maxAcceleration = 27.78f / data.RealAcc();
            model->maxSteerAngle = data.RealHandle();
            model->nitroAddMaxSpeed = data.RealNosSpeed();
        }
        if (isPlayer) LocalDB::curCarIdx = std::max(index, 0);
        if (model->car->obstacleAI) traffic.push_back(model);
        return model;
    }

    void addTraffic(std::size_t count) {
        static const char* const names[] = {"Saloon", "Taxi", "Lorry"};
        for (std::size_t i = 0; i < count; ++i) {
            const auto& places = road->obstacleAiCarPoints->children();
            // Marked places are used first, then path nodes seven apart, wrapping at the end: with
            // 100 nodes, number 20 goes to 140 % 100 = 40.
            SceneObject* place = i < places.size() ? places[i] : road->pathNodes[i * 7 % road->pathNodes.size()].get();
            XCarController* model = add(names[i % 3], place);
            // Every third car, beginning with the first, goes the other way. The names follow the
            // same count, so these are the Saloons.
            model->car->clockwise = i % 3 != 0;
        }
    }

    void step() override {
        // Read before the step, to notice a lap completed within it.
        int lap = player ? player->curLap : 0;
        OpenRoad::step();
        if (player && player->curLap > lap)
            for (XCarController* car : traffic) car->car->resetObstacleCar(true);
    }
};
