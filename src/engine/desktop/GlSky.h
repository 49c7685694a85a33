#pragma once
// The sky: painted when the surroundings change, drawn behind everything, mirrored by smooth things.

#include <vector>

#include "engine/desktop/GlContext.h"

namespace gl {

class Sky {
public:
    explicit Sky(Context& context);
    void follow(const Environment& surroundings, const Light* sun); // once a frame
    void paint();                                                   // if they have changed; binds a target of its own
    std::uint64_t shows() const { return shows_; }                  // another number after each painting
    void bindMirror() const;
    void draw(const Camera& camera);

private:
    Context& context_;
    GLuint mirrorCube_ = 0, target_ = 0;
    Target backdrop_;
    std::vector<Vec4> values_; // of its shaders
    std::uint64_t shows_ = 0;
    bool isOld_ = true;
};

} // namespace gl
