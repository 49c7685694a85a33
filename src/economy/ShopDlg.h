#pragma once

#include "engine/Names.h"

// The pop-up "Shop"; its data is the tab to open on.
struct ShopDlg {
    NESTED_ENUM(ShopTabState, None, Gold, Diamond, Vip, CarGift, NoGold, NoDiamond)
};
