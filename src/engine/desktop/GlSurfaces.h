#pragma once
// Draws the things of the world, each with the variant of its shader that its material and the light around it ask for.

#include "engine/desktop/GlLighting.h"

namespace gl {

class Surfaces {
public:
    Surfaces(Context& context, const Lighting& lighting) : context_(context), lighting_(lighting) {}
    void draw(const DrawItem& item);

private:
    Context& context_;
    const Lighting& lighting_;
};

} // namespace gl
