#pragma once

#include "engine/Component.h"

class RectTransform;

// Base of what tells about a reward before it is earned: a small panel over the darkened screen. A press beside it, a press on
// it, and Enter close it.
class IntroPanel : public Component {
public:
    bool active = false;
    virtual void show() = 0;
    virtual void hide();
    void switchState() { active ? hide() : show(); }

    void onDisabled() override { hide(); }

protected:
    void open(RectTransform* panel);

private:
    Ref<RectTransform> open_;
};
