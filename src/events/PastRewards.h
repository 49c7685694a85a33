#pragma once

#include <deque>

#include "core/Goods.h"

// A season or a ladder that is over cannot be opened any more.
struct PastRewards {
    // Gives the player all that he had reached and not claimed in the last ones that he raced in. Each reward has its mark of
    // its own, so a clock that goes back and forth pays nothing twice, and ends no season that still runs.
    static std::deque<Goods::NewGoodsData> claimPastRewards(); // what he got; empty when nothing was left
};
