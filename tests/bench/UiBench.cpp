/*
 * Times Engine::frame for an interface that is already built and laid out, where only one text
 * changes from frame to frame. The scene is made by hand between two shutdowns, so it neither
 * inherits objects from an earlier benchmark nor leaves any to the next.
 */
#include <benchmark/benchmark.h>

#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Ui.h"

// A full screen once shown: 150 controls, 60 of them with a text, in rows that lay themselves out. At most 2 ms a frame.
static void fullScreen(benchmark::State& state) {
    Engine::shutDown();
    Renderer::use(std::make_shared<RecordingRenderer>());
    Screen::setSize(1280, 720);
    auto* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    canvas->add<HitTester>();
    SceneObject::create("Events")->add<EventSystem>();
    Text* counter = nullptr;
    for (int y = 0; y < 15; ++y) {
        auto* row = SceneObject::create("Row", canvas);
        // The rows lie 40 apart, from -300 to 260, and leave a gap of 2 at their height of 38.
        row->add<RectTransform>()->setAnchoredPosition({0, static_cast<float>(y) * 40 - 300});
        row->get<RectTransform>()->setSize({1200, 38});
        row->add<HorizontalGroup>()->expandWidth = true;
        for (int x = 0; x < 10; ++x) {
            auto* button = SceneObject::create("Button", row);
            button->add<RectTransform>();
            button->add<Shape>()->glow = 4;
            button->add<Button>();
            auto* part = SceneObject::create("Part", button);
            part->add<RectTransform>()->setAnchor(UiAnchor::Stretch);
            // Columns 0, 1, 5 and 6 get a text, which makes 4 * 15 = 60; the other 90 get an icon.
            // `counter` ends up at the last text made, "Upgrade 146".
            if (x % 5 < 2)
                (counter = part->add<Text>())->text = "Upgrade " + std::to_string(y * 10 + x);
            else
                part->add<Icon>()->icon = "wrench";
        }
    }
    InputEvent move;
    move.kind = InputEvent::Kind::PointerMove;
    move.position = {640, 360};
    // Pushed once and taken up by the frame before the loop, which also does the first layout; the
    // timed frames get no further input.
    Input::push(move);
    Engine::frame(0.02);
    int tick = 0;
    for (auto _ : state) {
        counter->text = std::to_string(++tick); // a clock that runs
        Engine::frame(0.02);
    }
    Engine::shutDown();
}
BENCHMARK(fullScreen)->Unit(benchmark::kMicrosecond)->Name("interface: frame with 150 controls and 60 texts");
