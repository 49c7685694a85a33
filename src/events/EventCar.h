#pragma once

#include "garage/ModParameter.h"

class ParsePlayer;

// The parts of the car that a player drove in his event, with his name on the plate.
ModParameter eventParts(const ParsePlayer& player);
