#pragma once

#include "engine/Component.h"

// Raises XGlobal::showOtherPageAD every 20 s.
class Ad20sTimer : public Component {
public:
    static inline float timer = 0; // seconds
    void frame() override;
};
