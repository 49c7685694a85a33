#pragma once
// An action after a delay. What DelayDo starts survives scene changes; a component that wants its callback to end with it
// starts the task itself: run(DelayInvoke::Run(...)).

#include "core/Action.h"
#include "engine/Component.h"

class DelayInvoke : public Component {
public:
    // `updateAction` runs now and in every frame until the delay is over. Delays of 0 and less complete inside the call.
    static TaskHandle DelayDo(Action completeAction, float delayTime, bool ignoreTimeScale = false, Action updateAction = {});
    static void StopDelayCoroutine(TaskHandle cor); // only for handles of DelayDo

    static Task Run(Action completeAction, float delayTime, Action updateAction = {});                // scaled seconds
    static Task RunIgnoreTimeScale(Action completeAction, float delayTime, Action updateAction = {}); // real seconds

    static void init(); // makes the lasting host object, once
    void created() override;

    static inline bool hasInit = false;
    static inline Ref<DelayInvoke> instance;
};
