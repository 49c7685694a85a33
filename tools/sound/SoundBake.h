#pragma once
#include "Baker.h"

BakeKind soundKind(); // data/Sounds: effects, engine loops
BakeKind musicKind(); // data/Music: songs
