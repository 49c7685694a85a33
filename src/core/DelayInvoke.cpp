/*
 * Runs an action after a delay, counted in scaled or in real time. DelayDo makes the host on first
 * use and starts one of the two coroutines on it, so the task belongs to the host and not to the
 * caller.
 */
#include "core/DelayInvoke.h"

#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(DelayInvoke);

void DelayInvoke::init() {
    if (hasInit) return;
    // Set before the host exists and not cleared here, so a host that is gone is not made again
    // and DelayDo returns an empty handle.
    hasInit = true;
    SceneObject* host = SceneObject::create("DelayInvoke");
    host->keepAcrossScenes();
    host->add<DelayInvoke>();
}

void DelayInvoke::created() { instance = this; }

TaskHandle DelayInvoke::DelayDo(Action completeAction, float delayTime, bool ignoreTimeScale, Action updateAction) {
    init();
    if (!instance) return {}; // the game is quitting
    return instance->run(ignoreTimeScale ? RunIgnoreTimeScale(std::move(completeAction), delayTime, std::move(updateAction))
                                         : Run(std::move(completeAction), delayTime, std::move(updateAction)));
}

void DelayInvoke::StopDelayCoroutine(TaskHandle cor) {
    init();
    cor.stop();
}

Task DelayInvoke::Run(Action completeAction, float delayTime, Action updateAction) {
    for (float elapsed = 0; elapsed < delayTime;) {
        // Adds the current frame before waiting: with frames of 0.02 s, a delay of 0.05 takes
        // three passes (0.02, 0.04, 0.06).
        elapsed += Clock::delta();
        callIfSet(updateAction);
        co_await nextFrame();
    }
    callIfSet(completeAction);
}

Task DelayInvoke::RunIgnoreTimeScale(Action completeAction, float delayTime, Action updateAction) {
    const double deadline = Clock::realTime() + static_cast<double>(delayTime);
    while (Clock::realTime() < deadline) {
        callIfSet(updateAction);
        co_await nextFrame();
    }
    callIfSet(completeAction);
}
