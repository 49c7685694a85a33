// A street with 60 objects and 30,000 triangles at 1280x720, and a full interface screen.

#include <benchmark/benchmark.h>

#include "engine/Engine.h"
#include "engine/Memory.h"
#include "engine/World.h"
#include "engine/desktop/GlRenderer.h"
#include "engine/desktop/Window.h"
#include "engine/graphics/Renderer.h"
#include "engine/io/Resources.h"
#include "testkit/Paths.h"
#include "testkit/StreetScene.h"

namespace {

// Sets up drawing for one benchmark and takes it down again. The window is declared before the
// renderer and so is destroyed after this struct has let go of the renderer.
struct Stage {
    std::unique_ptr<Window> window;
    std::shared_ptr<GlRenderer> renderer;
    Stage() {
        Memory::keepAtHand();
        Resources::mountFolder(dataFolder());
        window = std::make_unique<Window>(Window::Options{.title = "benchmark", .hidden = true});
        renderer = std::make_shared<GlRenderer>();
        Renderer::use(renderer);
    }
    // Resolution, anti-aliasing and the interface drawer are global and would carry over into the
    // next benchmark. The drawer of drawInterfaceQuads also refers to a local batch, so it must
    // not outlast that function.
    ~Stage() {
        Engine::shutDown();
        Screen::setResolution(Screen::width(), Screen::height());
        Screen::setAntiAliasing(0);
        Renderer::setInterfaceDrawer(nullptr);
        Renderer::use(nullptr);
    }
    void frame() {
        Engine::frame(1.0 / 30);
        window->show();
        glFinishByReading();
    }
    void glFinishByReading() { // the rasteriser works on while the next frame is prepared: wait for it
        UiBatch nothing;
        static auto pixel = RenderTexture::create(1, 1);
        // An empty batch gives the renderer a target of a single pixel, which keeps the cost of
        // reading it back small.
        renderer->drawInterface(nothing, pixel.get());
        pixel->readBack();
    }
};

// Share of the window's height that the world is drawn at in percent, and samples per pixel.
void drawStreet(benchmark::State& state) {
    Stage stage;
    street::build();
    auto percent = static_cast<int>(state.range(0));
    // The second run draws at 80 percent, 1024x576, the third at 60 percent, 768x432.
    Screen::setResolution(1280 * percent / 100, 720 * percent / 100);
    Screen::setAntiAliasing(static_cast<int>(state.range(1)));
    // One frame outside the timing takes whatever has to be done only once.
    stage.frame();
    for (auto _ : state) stage.frame();
}
// Real time, because the wait for the rasteriser hardly shows in the processor time of this
// thread.
BENCHMARK(drawStreet)->Args({100, 0})->Args({80, 0})->Args({60, 2})->Unit(benchmark::kMillisecond)->UseRealTime();

void drawInterfaceQuads(benchmark::State& state) {
    Stage stage;
    UiBatch batch;
    for (int i = 0; i < 150; ++i) { // a panel and twelve glyphs each
        UiQuad quad;
        // 15 columns by 10 rows: panel 16 is in column 1, row 1, at 90, 78. The last one ends at
        // 1270, 698, still inside the window.
        quad.rect = {static_cast<float>(i % 15) * 85 + 5, static_cast<float>(i / 15) * 70 + 8, 75, 60};
        quad.radii = Vec4(8);
        quad.slant = 6;
        quad.bottom = {0.05f, 0.07f, 0.12f, 0.9f};
        quad.top = {0.1f, 0.13f, 0.2f, 0.9f};
        quad.border = 1.5f;
        quad.borderColor = {0.3f, 0.5f, 0.8f, 1};
        batch.quads.push_back(quad);
        for (int k = 0; k < 12; ++k) {
            UiQuad glyph;
            // The twelfth glyph starts 64.5 from the panel's left edge and ends at 69.5, within
            // its width of 75.
            glyph.rect = {quad.rect.x + 4 + static_cast<float>(k) * 5.5f, quad.rect.y + 25, 5, 9};
            glyph.texture = Texture::white().get();
            batch.quads.push_back(glyph);
        }
    }
    Renderer::setInterfaceDrawer([&](Renderer& renderer, const Camera* camera) {
        // Calls that come with a camera are passed over; the batch is drawn only for those without
        // one.
        if (!camera) renderer.drawInterface(batch);
    });
    stage.frame();
    for (auto _ : state) stage.frame();
}
BENCHMARK(drawInterfaceQuads)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
