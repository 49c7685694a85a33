#include "Baker.h"
#include "CarKind.h"
#include "DecalKind.h"
#include "SoundBake.h"
#include "SpriteBake.h"
#include "TrackKind.h"

std::vector<BakeKind> bakeKinds() { return {soundKind(), musicKind(), trackKind(), carKind(), wheelKind(), decalKind(), plateKind(), spriteKind()}; }
