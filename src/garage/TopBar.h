#pragma once

#include "engine/Component.h"

// The garage's top bar.
class TopBar : public Component {
public:
    static inline Ref<TopBar> instance;                                        // null outside the garage
    static inline int inventoryNewCount = 0;                                   // items of the inventory not yet seen
    static void setInventoryNewCount(int count) { inventoryNewCount = count; } // NOT BUILT YET: refreshes the markers

    // NOT BUILT YET: the bar comes with the garage screen.
    void OnBack() {}
    void RefreshTopBarRedPointState() {}
    void UpdateTopBarAvatarImg() {}
    void UpdateTopBarBackBtnState(bool) {}
};
