#pragma once
// One race of the season, against nobody: for the runs that computer players are met in, and for tables of how long players take.

#include <string>

struct SeasonRace {
    int match = 0;   // of the season
    std::string car; // its name
    int tuned = 0;   // steps of each figure
    // "beginner", "ordinary", "good": with keys, as players do at first, after some days and after some weeks; "assisted": as
    // good with the automatic steering; "computer": as the racers.
    std::string driver;
    unsigned seed = 1;
    std::string recording = {}; // file for the run, as it ships with the game; "": none

    struct Outcome {
        int time = 0;     // ms; 0: he did not arrive
        int strength = 0; // of the car
    };
    Outcome play() const; // needs a process of its own
};
