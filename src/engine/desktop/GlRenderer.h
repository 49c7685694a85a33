#pragma once
// Draws with OpenGL ES 3.0 (or 3.3 core). Needs a current context from its making to its end: see Window.

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "engine/ui/WorldCover.h"

class GlRenderer final : public Renderer, public WorldPreparer {
public:
    GlRenderer();
    ~GlRenderer() override;

    void beginFrame() override;
    void drawCamera(const CameraView& view) override;
    void drawInterface(const UiBatch& batch, const RenderTexture* target = nullptr) override;
    void endFrame() override;
    bool prepare(const CameraView& view) override;
    bool isPrepared() const override;
    bool readBack(RenderTexture& texture) override;
    std::string version() const override;
    int shaderLevel() const override;

    // The window's image, before it is shown: RGBA, the lower row first.
    std::vector<std::uint8_t> pixels() const;
    bool screenshot(const std::string& pngFile) const;
    // Frames that look like those before them are not drawn: for a window that is left as it is while isStill().
    bool restsWhenStill = false;
    bool isStill() const; // the last frame was not drawn
    void drawAnew();      // the next one is, whatever it looks like: the window may have lost its picture

    std::vector<std::string> takeNewShaders(); // made since the last call, for the first time in this run
    void finish() const;                       // waits until everything is drawn

private:
    struct Gl;
    std::unique_ptr<Gl> gl_;
};
