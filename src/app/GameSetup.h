#pragma once
// What every run of the game needs before its first scene, with or without a window.

#include <string>

#include "engine/desktop/Window.h"

struct GameFolders {
    std::string data;       // authored files
    std::string pack;       // baked assets; "" none
    std::string persistent; // player data; "" the user's own folder
};

// Mounts the resources, names the layers and what collides with what, and opens the player's store. Throws when the data is
// missing or the store is unavailable.
void setUpGame(const GameFolders& folders);

// For those who try things out: a new player has the first race behind him, and a car.
void skipFirstRace();

// The player's choice of the full screen, by whichever way, holds at the next start too. Whoever asks for a size gets a window.
void keepFullScreen(Window::Options& window);
