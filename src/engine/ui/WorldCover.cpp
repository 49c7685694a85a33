/*
 * Finds the cover that currently hides the world, by climbing from each listed cover through its
 * canvases and groups, and tells whether the renderer has finished preparing what comes next.
 */
#include "engine/ui/WorldCover.h"

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(WorldCover);

void WorldCover::describe(Describe& d) { d.field("calm", &WorldCover::calm).field("thorough", &WorldCover::thorough); }

void WorldCover::onEnabled() {
    Listed::onEnabled();
    since_ = Clock::realTime();
}

bool WorldCover::isCalm() const { return Clock::realTime() - since_ < calm; }

// Fading windows and hidden canvases show what is behind them.
bool WorldCover::covers() const {
    // Without a canvas on the object or above it the cover doesn't count, since nothing would show
    // it.
    bool below = false;
    for (const SceneObject* o = object(); o; o = o->parent()) {
        if (auto* canvas = o->get<Canvas>()) {
            if (!canvas->isEnabled()) return false;
            below = true;
        }
        if (auto* group = o->get<CanvasGroup>(); group && group->isEnabled() && group->alpha < 1) return false;
    }
    return below;
}

const WorldCover* WorldCover::current() {
    for (const WorldCover* cover : all())
        if (cover->covers()) return cover;
    return nullptr;
}

bool WorldCover::isWorldReady() {
    // With a renderer that is no WorldPreparer the cast gives null, and the answer is true, so
    // nobody waits for work that won't come.
    auto* renderer = dynamic_cast<const WorldPreparer*>(Renderer::current());
    return !renderer || renderer->isPrepared();
}
