#pragma once
// Draws the rectangles of the interface, as many at once as can be.

#include <vector>

#include "engine/desktop/GlContext.h"
#include "engine/graphics/Renderer.h"

namespace gl {

class Interface {
public:
    explicit Interface(Context& context);
    void beginFrame();
    // For a target of that size. `spreadsPictures`: new ones may come a few frames late.
    void arrange(const UiBatch& batch, int width, int height, bool spreadsPictures);
    std::uint64_t looks() const; // of what was arranged
    void draw();                 // it, into the bound target

private:
    // As in data/Shaders/engine/interface.vert.
    struct Record {
        Vec4 rect, radii, shape, uv, axes, rest;
        std::uint32_t bottom, top, border, padding;
    };
    // Quads with the same texture, clip and shader are drawn at once; quads without a texture join any run.
    struct Run {
        std::size_t first, count;
        const Texture* texture;
        const Material* material;
        Rect clip;
        bool clips, plain;
        bool alone = false;       // a large one
        float rim = 0, inset = 0; // pixels: only so much along its edge, or all but that
    };
    static bool joins(const Run& run, const Run& last, bool large);
    void add(const UiQuad& q, bool spreadsPictures);
    bool mustWait(const Texture& picture, bool fillsWindow);
    GLuint useProgramOf(const Run& run);

    Context& context_;
    GLuint array_ = 0, buffer_ = 0;
    std::vector<Record> records_;
    std::vector<Run> runs_;
    int width_ = 0, height_ = 0;
    std::size_t newPictures_ = 0; // bytes brought in this frame
    std::int64_t lastFrame_ = -10;
    bool flows_ = false; // this frame follows on one that was drawn
};

} // namespace gl
