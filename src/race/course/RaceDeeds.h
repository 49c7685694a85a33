#pragma once

#include <string>
#include <vector>

// What the player did in one race, and what pays for driving well: common to all results, of the career and of events.
struct RaceDeeds {
    int place = 4; // 1 for the first
    float time = 0;
    bool onlyWatched = false; // never touched a control: what the car did by itself is paid neither as style nor as a record
    float flyTime = 0, driftDistance = 0; // seconds; metres
    int knockDowns = 0, flatSpins = 0, barrelRolls = 0, perfectDrifts = 0, perfectNitros = 0;
    int obstaclesHit = 0, safeDrives = 0, closePasses = 0;
    int drifts = 0, nitros = 0, wallHits = 0; // for reports

    static RaceDeeds ofPlayer(); // in the race that runs

    struct Row {
        std::string title, count; // no title: the list's own
        int coins = 0, experience = 0;
        bool isRecord = false;
    };
    std::vector<Row> styleRows() const;

    // --- books that every finished race has
    void countMissions() const;
    static void wearCar();       // by one race
    static void useUpFreeRace(); // of a car that is not owned

    // --- ways on: only in the player's own car, for another was lent for this race, and nobody pays for its upgrades
    static bool canRaceAgain();
    static bool canUpgrade();
};
