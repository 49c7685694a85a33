#pragma once

#include "core/Enums.h"

// The shop for paint and parts. NOT BUILT YET: the window itself.
struct ModShopDlg {
    struct EnterModShopData { // where it opens
        StoreEnums::UpStateCar upState = StoreEnums::UpStateCar::COLOR;
        int saveKey = 0; // of the part that is chosen there
    };
};
