/*
 * Three independent components: one destroys its object after a delay, one keeps it through scene
 * changes, one passes an animation event's id on to VornSdk.
 */
#include "core/spare/SmallComponents.h"

#include "core/services/VornSdk.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(DestorySelf);
REGISTER_COMPONENT(DontDestroyed);
REGISTER_COMPONENT(AnimatorUmengEvent);

void DestorySelf::describe(Describe& d) { d.field("destorySelfTime", &DestorySelf::destorySelfTime); }
Task DestorySelf::waitAndDestroy() {
    // Waits as a coroutine, so the frame is not held up.
    co_await seconds(destorySelfTime);
    destroy(object());
}

void DontDestroyed::created() { object()->keepAcrossScenes(); }

void AnimatorUmengEvent::describe(Describe& d) { d.handler("TrackEvent", &AnimatorUmengEvent::TrackEvent); }
void AnimatorUmengEvent::TrackEvent(std::string eventId) { VornSdk::UM_onEvent(eventId); }
