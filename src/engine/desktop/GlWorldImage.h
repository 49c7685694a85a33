#pragma once
// The image that cameras draw into when it is not the window's own, and its way into the window through their effects.

#include <vector>

#include "engine/desktop/GlContext.h"
#include "engine/desktop/GlImagePass.h"

namespace gl {

class WorldImage {
public:
    explicit WorldImage(Context& context) : context_(context) {}
    bool beginFrame(); // false: cameras may as well draw into the window
    Target& target();
    void bringIn();
    std::uint64_t looks() const { return looks_; } // of all that changes on its way into the window
    bool glows() const { return glows_; }          // which goes on changing for a moment when the world stands still
    void forgetGlow() { glowFrame_ = shownFrame_ = -2; }
    std::vector<unsigned> comingMixtures() const; // of effects: what the scene's cameras may ask for
    void warmUp(unsigned mixture);

private:
    struct Effects;
    unsigned smoothing() const;
    void drawRing(unsigned kinds, const Effects& effects, float inner, float outer);
    void bindImages(const Target& image);
    void drawGlow(const Target& image, float threshold);

    Context& context_;
    Target world_, resolved_, glow_, glowBefore_;
    ImageEffects imageEffects_;
    std::uint64_t looks_ = 0;
    bool glows_ = false;
    float share_ = 1;              // of the image's usual size, while an effect needs no more
    std::int64_t glowFrame_ = -2;  // when `glow_` was made
    std::int64_t shownFrame_ = -2; // when `world_` was brought in
};

} // namespace gl
