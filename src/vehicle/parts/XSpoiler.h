#pragma once

#include "engine/motion/Animator.h"

// A rear spoiler that rises at speed.
class XSpoiler : public Component {
public:
    Ref<Animator> animator;
    bool spoilerOpenFlag = false;

    void started() override;
    void setSpoilerState(bool state);
};
