#pragma once
// Somebody who never drove: presses exactly the keys that the first race's lessons show, and Enter where they only speak.

#include <functional>
#include <vector>

#include "race/lessons/GuideItem.h"
#include "testkit/GameRun.h"

class Pupil {
public:
    explicit Pupil(GameRun& played) : game(played) {}
    std::function<void()> look; // called some times a second

    static std::vector<Key> askedFor(const GameRun& game); // the keys that the screen shows now
    static bool inGarage(const GameRun& game);
    // Until the garage comes, or `limit` seconds are over. Returns the steps that were shown.
    std::vector<GuideItem::GuideType> drive(float limit);

private:
    GameRun& game;
};
