#pragma once
// Finds its way through the garage's windows as a player does: by clicks on what is really there, by Enter and Escape.

#include <functional>
#include <string>

#include "testkit/GameRun.h"

class Menus {
public:
    explicit Menus(GameRun& played) : game(played) {}

    static std::string top();   // the window in front
    static std::string focus(); // the name of what Enter would press
    static bool touring();
    static bool inGarage();

    bool wait(const std::function<bool()>& condition, float limit);
    // False when it is not there or something lies over it. Afterwards the game has `rest` seconds to answer.
    bool click(SceneObject* control, float rest = 0.8f);
    bool click(const std::string& path, float rest = 0.8f) { return game.isShown(path) && click(game.find(path), rest); }
    void press(Key key, float rest = 0.6f);
    void followTour();

    // Takes what the windows in front give, and closes them until this one is on top.
    void settle(const std::string& window = "Garage");
    std::function<bool()> wantsOffer; // asked when a car is offered after its test drive

    bool showCar(int car); // on the garage's floor
    void claimMissions();
    void claimSeason();

private:
    GameRun& game;

    void answer(const std::string& window, int tries);
    SceneObject* nextClaim(SceneObject& page);
};
