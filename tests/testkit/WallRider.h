#pragma once
// Steers the player's car into one barrier all along. Barriers may slow a car down, never stop it at once: where that happens
// something stands out.

#include <array>

#include "race/RaceScene.h"
#include "testkit/GameRun.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarController.h"

class WallRider {
public:
    WallRider(GameRun& played, Key towards) : game(played), side(towards) {}
    ~WallRider() { game.release(side); }
    WallRider(const WallRider&) = delete;

    // Plays one and gives the km/h that were lost within a sixth of a second, where they were many and it was no car's doing.
    // What stands in the outside of bends costs up to 80.
    float frame() {
        if (count % 40 == 0) game.hold(side);
        if (count % 40 == 5) game.release(side);
        game.frame(0.02f);
        const XCarController& car = *RaceScene::instance->playerCarEngine;
        float& before = speeds[count++ % speeds.size()];
        const float now = glm::length(car.rigid->velocity()) * 3.6f, lost = before - now;
        before = now;
        const bool cars = car.isCrashed() || car.flashing || car.car->hittedCar;
        if (cars || lost >= 40) speeds.fill(0);
        return cars || lost < 40 ? 0 : lost;
    }

private:
    GameRun& game;
    Key side;
    std::array<float, 8> speeds{}; // km/h, of the last frames
    std::size_t count = 0;
};
