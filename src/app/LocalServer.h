#pragma once
// The server that the game runs for itself when the settings name none: the player is on a list among others, gets mail and
// redeems codes, with no network at all. Its records lie beside his store.

class LocalServer {
public:
    // Lets the title start it. Whoever does not ask, such as most tests, plays without one.
    static void allow() { allowed_ = true; }
    static void start(); // returns at once; the game signs in when it is ready
    static void stop();

private:
    static void look(); // each frame, until it is ready
    static inline bool allowed_ = false;
};
