#pragma once

// Once per frame: says in the game when the player's progress cannot be saved, when it can again, and when it was lost.
void tellOfStore();
