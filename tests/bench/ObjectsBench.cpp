/*
 * Times Engine::frame while three ways of moving an object are at work together: a step in each
 * frame, a tween and a coroutine. None of them ends by itself, so the load stays the same however
 * many frames are timed.
 */
#include <benchmark/benchmark.h>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/motion/Tween.h"

namespace {

struct Spinner : Component {
    void frame() override { object()->rotate({0, 1, 0}); }
    Task wander() {
        while (true) {
            // Hands control back until the next frame; without it the loop would never return.
            co_await nextFrame();
            object()->translate({0.01f, 0, 0});
        }
    }
};

// 500 objects with frame steps, 200 tweens, 100 tasks: what a busy screen keeps going.
void objectsTweensAndTasks(benchmark::State& state) {
    SceneObject* root = SceneObject::create("root");
    for (int i = 0; i < 500; ++i) {
        SceneObject* object = SceneObject::create("o", root);
        auto* spinner = object->add<Spinner>();
        if (i < 200)
            tween::moveLocal(object, {1, 2, 3}, 1).loops(-1, Loop::Yoyo);
        else if (i < 300)
            spinner->run(spinner->wander());
    }
    for (auto _ : state) Engine::frame(0.02);
    destroyNow(root);
}
BENCHMARK(objectsTweensAndTasks)->Unit(benchmark::kMicrosecond);

} // namespace
