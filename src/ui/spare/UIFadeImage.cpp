/*
 * Each Play restarts a task that eases the opacity towards its end value in physics steps, then
 * disables the component so that enabling it plays again.
 */
#include "ui/spare/UIFadeImage.h"

#include "core/helpers/Tools.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/ui/Graphics.h"

REGISTER_COMPONENT(UIFadeImage);

void UIFadeImage::describe(Describe& d) {
    d.field("start", &UIFadeImage::start).field("end", &UIFadeImage::end).field("speed", &UIFadeImage::speed);
}

void UIFadeImage::created() { graph = object()->get<Graphic>(); }

void UIFadeImage::Play() {
    // Two tasks at once would both write the opacity.
    co.stop();
    co = run(CoPlay());
}

Task UIFadeImage::CoPlay() {
    if (!graph) co_return;
    for (curValue = start; !Tools::FloatEqual(curValue, end, 0.0001f); co_await nextPhysicsStep()) {
        // From 0 to 1 at speed 10 with steps of 0.02 s: 0.2, then 0.36.
        curValue += (end - curValue) * speed * Clock::kStep;
        graph->setAlpha(curValue);
    }
    graph->setAlpha(end);
    co = {};
    setEnabled(false);
}
