/*
 * Covers the screen with a flag for a set number of seconds: show() starts the countdown, frame()
 * runs it down, and hide() returns to idle before the stored action runs.
 */
#include "race/FlagMask.h"

#include <utility>

#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(FlagMask);

void FlagMask::describe(Describe& d) { d.field("flagObj", &FlagMask::flagObj); }

void FlagMask::created() {
    if (instance) {
        destroy(object());
        return;
    }
    instance = this;
    object()->keepAcrossScenes();
    hide();
}

void FlagMask::show(float time, Action whenHidden) {
    if (object()->activeSelf()) return;
    object()->setActive(true);
    if (flagObj) flagObj->setActive(true);
    showTime = time;
    hideEvent = std::move(whenHidden);
}

void FlagMask::hide() {
    showTime = -1;
    object()->setActive(false);
    if (flagObj) flagObj->setActive(false);
}

void FlagMask::frame() {
    if (showTime <= 0) return;
    const bool over = showTime < Clock::delta();
    showTime -= Clock::delta();
    if (!over) return;
    hide();
    // The action is taken out first, so it may itself call show() with a new one.
    callIfSet(std::exchange(hideEvent, {}));
}
