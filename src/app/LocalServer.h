#pragma once
// The server that the game runs for itself when the settings name none: the player is on a list among others, gets mail and
// redeems codes, with no network at all. Its records lie beside his store.

#include <cstdint>
#include <string>

class LocalServer {
public:
    // Lets the title start it. Whoever does not ask, such as most tests, plays without one.
    // `seed`: of the players' ids, for games that have to go the same way each time; 0: nobody can foresee them.
    static void allow(std::uint64_t seed = 0) { allowed_ = true, seed_ = seed; }
    static inline std::string bundles; // folder of the cars and tracks that it offers; "" none
    static void start();               // returns at once; the game signs in when it is ready
    static void stop();

private:
    static void look(); // each frame, until it is ready
    static inline bool allowed_ = false;
    static inline std::uint64_t seed_ = 0;
};
