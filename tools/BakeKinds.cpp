#include "Baker.h"

std::vector<BakeKind> bakeKinds() { return {}; }
