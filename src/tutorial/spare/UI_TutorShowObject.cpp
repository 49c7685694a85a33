/*
 * Plays the authored entry or exit animation on the component's own object and keeps the entry's
 * tween, so that leaving can stop it.
 */
#include "tutorial/spare/UI_TutorShowObject.h"

#include "engine/Describe.h"

using Pim::UI_TutorShowObject;
REGISTER_COMPONENT(UI_TutorShowObject);

void UI_TutorShowObject::describe(Describe& d) {
    d.field("EnterAction_", &UI_TutorShowObject::EnterAction_)
        .field("OutAction_", &UI_TutorShowObject::OutAction_)
        .handler("RunEnterAction", &UI_TutorShowObject::RunEnterAction)
        .handler("RunOutAction", &UI_TutorShowObject::RunOutAction);
}

void UI_TutorShowObject::RunEnterAction() {
    if (EnterAction_) EnterTween_ = EnterAction_->Run(object());
}

void UI_TutorShowObject::RunOutAction() {
    // Stopped first, or an unfinished entry would go on beside the exit animation.
    if (EnterTween_.state()) EnterTween_.kill();
    if (OutAction_) OutAction_->Run(object());
}
