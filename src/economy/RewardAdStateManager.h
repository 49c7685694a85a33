#pragma once

#include "engine/Component.h"

// Watches whether videos can be shown, for all buttons that offer one.
class RewardAdStateManager : public Component {
public:
    static inline Ref<RewardAdStateManager> instance;
    void init() {}
    void clear() {} // NOT BUILT YET: forgets the registered buttons
};
