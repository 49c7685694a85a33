#pragma once
#include "Baker.h"

BakeKind trackKind(); // data/Tracks/NAME.json: the scene NAME with its meshes and pictures
