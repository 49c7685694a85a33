#pragma once
// One player's way from an empty store to the career's last race, in one sitting: no new day brings him tasks or gifts.

#include <map>
#include <set>
#include <string>

#include "careertable/Workshop.h"

class Career {
public:
    struct Player {
        std::string driver, mode;
        bool shopper; // buys each better car as soon as he can; else only what the game recommends
        unsigned seed;
    };
    struct Outcome {
        bool finished = false; // every race of the last chapter has a star
        int races = 0, duels = 0, stars = 0, cars = 0;
        float hours = 0;
        int mostRepeated = 0; // races in a row that had a star already
        int mostTries = 0;    // of one race, until its first star
        int hardestChapter = 0, hardestRace = 0;
        int longestLull = 0; // races from one new car, town, mode or achievement to the next
    };

    Career(const Player& player, bool tell);
    Outcome play(float hoursAtMost);

private:
    using Place = std::pair<int, int>; // chapter and race

    const Player player;
    const bool tell;
    GameRun game;
    Menus menus{game};
    Workshop workshop{game, menus};
    Outcome outcome;
    double began = 0;
    std::map<Place, int> tries, fruitless; // all of them; those since the race last brought a star
    std::set<std::string> met;
    int repeated = 0, lull = 0;

    static std::vector<Place> openRaces();
    static const XGameConfigs::Match& match(Place place);
    static float strengthAsked(Place place);
    static int bestCarFor(Place place); // -1: none of the player's is admitted

    void shop();
    Place choose();
    void prepare(Place place);
    bool openPage(Place place);
    bool start(Place place);
    float drive();
    void race(Place place);
    void duel();
    std::string news(Place place);
};
