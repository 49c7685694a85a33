#pragma once
// Pictures that repeat over ground, walls and asphalt, from data/Grains/. They hold no colours: each of their four channels is a
// pattern around 0.5 that a shader lays over the colours of a theme.

#include "Baker.h"

BakeKind grainKind();
