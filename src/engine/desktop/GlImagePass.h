#pragma once
// Carries out the effects that draw a camera's image anew.

#include <map>
#include <memory>
#include <vector>

#include "engine/desktop/GlTools.h"
#include "engine/graphics/ImageEffect.h"

namespace gl {

class ImageEffects final : private ImagePass {
public:
    // What the effect makes of the image. `scene` is what the camera drew into. Changes the context's state.
    Target& apply(ImageEffect& effect, const Camera& by, const Target& image, const Target& scene, GLuint emptyArray);

private:
    Image temporary(int width, int height) override;
    void draw(const Image& from, const Image& to, Material& material, int pass) override;
    const Program& program(const Shader& shader, unsigned textures, int pass);
    void copyDepth(const Target& scene);

    struct Spare {
        Image image;
        int unused = 0; // effects since somebody drew into it
    };
    std::vector<Spare> spares_;
    Target results_[2]; // of the last effect, and of the one before
    int result_ = 0;
    GLuint emptyArray_ = 0, depthTarget_ = 0;
    Image depthImage_;
    struct Key {
        const Shader* shader;
        unsigned textures;
        int pass;
        auto operator<=>(const Key&) const = default;
    };
    std::map<Key, std::unique_ptr<Program>> programs_;
    std::vector<std::shared_ptr<const Shader>> keptShaders_; // those of `programs_`
};

} // namespace gl
