#pragma once
// Which of the game's keys the player pressed, whatever script he writes in.

#include "engine/Input.h"

// `symbol`: what the key types, as SDL numbers it; `place`: its SDL_Scancode. Letters are as the player's layout has them. All
// else goes by its place, also the letter keys of who types no Latin letter with them.
Key keyOf(int symbol, int place);
