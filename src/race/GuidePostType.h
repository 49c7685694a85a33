#pragma once

#include "engine/Names.h"

// Road signs that the race shows before a bend.
NAMED_ENUM(GuidePostType, None, Left, Right, Left_Big, Right_Big, U_BendR, S_BendR, Continuous_Bend_Left, Continuous_Bend_Right,
           RingR, U_BendL, S_BendL, RingL)
