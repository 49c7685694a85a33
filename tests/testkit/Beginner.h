#pragma once
// Drives the player's car as somebody does who has just met the game: late, in pulses, never quite where they aim.
// Sees only the road ahead, uses only the keys.

#include <deque>
#include <random>

#include "testkit/GameRun.h"

class Beginner {
public:
    float reaction = 0.25f; // seconds between seeing and pressing
    float aimError = 5;     // degrees, as a standard deviation
    bool skilled = false;   // passes the traffic, drifts when the nitro is gone, and burns it without delay
    bool scrapes = false;   // leans on a barrier for a third of the time
    float step = 0.02f;     // seconds of a frame

    explicit Beginner(GameRun& played, unsigned seed = 1) : game(played), chance(seed) {}
    void driveAs(const std::string& driver); // scraper, clumsy, ordinary or good; anybody else is a beginner

    void frame();             // decides, presses, and plays one frame
    float drive(float limit); // to the player's end; the seconds that it took
    void letGo();             // takes the hands off the keys

    struct Drive {
        float time = 0, touching = 0, drifting = 0; // seconds: in all, along barriers, in drifts
        int crashes = 0, knockDowns = 0, wrongWays = 0;
        float topSpeed = 0; // km/h
    } drove;

private:
    GameRun& game;
    std::mt19937 chance;
    std::deque<Key> decided; // one for each frame of the reaction time
    Key wanted = Key::None, held = Key::None;
    float thinkAgain = 0, error = 0, nitroIn = 2;
    int lastState = 0;
    bool wrongWay = false, leaning = false;
    float braking = 0; // seconds for which the key stays down

    Key look();
    Key holdLane();
    Key lean(Key otherwise);
    void driftThroughBends();
    void burnNitro();
    void watch();
};
