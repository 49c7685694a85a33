#pragma once

#include "engine/Component.h"

// The race's chase camera. NOT BUILT YET: it comes with the vehicles.
class XCarCamera : public Component {
public:
    static inline Ref<XCarCamera> instance; // null outside races
    void updateBloomState(bool) {}
};
