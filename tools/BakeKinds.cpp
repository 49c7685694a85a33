#include "Baker.h"
#include "SoundBake.h"

std::vector<BakeKind> bakeKinds() { return {soundKind(), musicKind()}; }
