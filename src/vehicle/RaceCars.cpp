/*
 * Finds the player's car through the current race, if any.
 */
#include "vehicle/RaceCars.h"

#include "vehicle/XCarController.h"

XCarController* RaceCars::player() { return current ? current->playerCarEngine.get() : nullptr; }
