#pragma once
// What a player buys, through the garage's windows.

#include "careertable/Menus.h"
#include "core/config/XGameConfigs.h"

class Workshop {
public:
    Workshop(GameRun& played, Menus& windows) : game(played), menus(windows) {}

    static int cars();
    static const XGameConfigs::Car& car(int index);
    static bool owns(int index);
    static bool licensed(int index);
    static bool affords(int index); // with the diamonds changed into gold, if need be
    static float strength(int index);

    bool buy(int index);
    void upgrade(int index, float strengthWanted); // the cheapest figure first, as far as the money goes
    void upgradeForLicence();                      // where experience is cheapest

private:
    GameRun& game;
    Menus& menus;

    bool haveGold(float price); // changes diamonds for what is missing
};
