#pragma once

#include <optional>

#include "engine/Component.h"
#include "engine/motion/Tween.h"
#include "tutorial/spare/TweenActions.h"

namespace Pim {

// Something that comes in and leaves with an authored animation. Handlers of controls call the two operations.
class UI_TutorShowObject : public Component {
public:
    static void describe(Describe& d);
    Tween EnterTween_;
    std::optional<ActionSequence> EnterAction_, OutAction_;
    void RunEnterAction();
    void RunOutAction();
};

} // namespace Pim
