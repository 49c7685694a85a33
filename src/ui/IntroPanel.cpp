/*
 * Opens a small panel through GlobalMask and closes it again, with the active flag making repeated
 * calls harmless.
 */
#include "ui/IntroPanel.h"

#include <utility>

#include "core/MsgFacade.h"
#include "engine/ui/Ui.h"
#include "ui/HighlightMasks.h"

void IntroPanel::open(RectTransform* panel) {
    if (active || !panel) return;
    active = true;
    open_ = panel;
    // The panel is active before the message, so it is raised at once instead of waiting to be
    // enabled.
    panel->object()->setActive(true);
    if (auto* control = panel->object()->get<Selectable>()) control->firstFocus = true;
    const Action beside = [self = Ref<IntroPanel>(this)] {
        if (self) self->hide();
    };
    MsgFacade::sendMsg(MsgType::SetUIHightLight, GlobalMask::HighlightUIData{panel, beside});
}

void IntroPanel::hide() {
    // Clearing the flag first ends a nested or repeated hide here.
    if (!std::exchange(active, false)) return;
    MsgFacade::sendMsg(MsgType::EndUIHightLight);
    if (open_) open_->object()->setActive(false);
}
