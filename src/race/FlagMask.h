#pragma once

#include "core/Action.h"
#include "engine/Component.h"

// The flag that covers the screen for a moment when a race starts; survives scene changes.
class FlagMask : public Component {
public:
    static inline Ref<FlagMask> instance;
    Ref<SceneObject> flagObj; // the picture
    float showTime = -1;      // seconds left; -1: idle
    Action hideEvent;

    static void describe(Describe& d);
    void created() override;
    void frame() override;
    void show(float time, Action hideEvent); // ignored while it is shown
    void hide();
};
