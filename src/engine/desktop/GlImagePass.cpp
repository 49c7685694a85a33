/*
 * Runs image effects, which read the picture so far and write a new one. apply lends the picture
 * to the effect as a texture, copies the depth if it is wanted, and calls onImage; the effect then
 * calls draw, through temporary images if it needs them, and without a target the drawing goes to
 * the result. GL is set directly here, not through Context, whose remembered state no longer holds
 * afterwards.
 */
#include "engine/desktop/GlImagePass.h"

#include <algorithm>

namespace gl {
namespace {

// A texture of the renderer's own that materials can name for a while.
struct Lent {
    std::shared_ptr<RenderTexture> image;
    Lent(int width, int height, GLuint texture, GLuint framebuffer) : image(RenderTexture::create(width, height)) {
        auto device = std::make_shared<TextureDevice>();
        device->texture = texture;
        device->framebuffer = framebuffer;
        image->device = {device, image->version};
    }
    // The names still belong to the lender. Clearing them means an image the effect has kept no
    // longer refers to them.
    ~Lent() {
        auto& device = *static_cast<TextureDevice*>(image->device.data.get());
        device.texture = device.framebuffer = 0;
    }
};

} // namespace

Target& ImageEffects::apply(ImageEffect& effect, const Camera& by, const Target& image, const Target& scene, GLuint emptyArray) {
    emptyArray_ = emptyArray;
    camera = &by;
    // Two results take turns, so the result of one effect can be the input of the next without
    // being read and written at once. The call after next overwrites it.
    result_ = 1 - result_;
    results_[result_].resize(image.width, image.height, 0, false);
    if (effect.needsDepth()) copyDepth(scene);
    const Lent lent(image.width, image.height, image.texture, image.framebuffer);
    source = lent.image;
    depth = effect.needsDepth() ? depthImage_ : nullptr;
    effect.onImage(*this);
    source = depth = nullptr;
    // Counts effects run, not frames: a spare goes when its count reaches 61 without being asked
    // for again. An image still held elsewhere lives on through its own pointer.
    std::erase_if(spares_, [](Spare& spare) { return ++spare.unused > 60; });
    return results_[result_];
}

ImagePass::Image ImageEffects::temporary(int width, int height) {
    for (Spare& spare : spares_)
        if (spare.image.use_count() == 1 && spare.image->width == width && spare.image->height == height) {
            spare.unused = 0;
            return spare.image;
        }
    spares_.push_back({RenderTexture::create(width, height)});
    return spares_.back().image;
}

// The scene's own depth cannot be read while it may have several samples.
void ImageEffects::copyDepth(const Target& scene) {
    if (!depthImage_ || depthImage_->width != scene.width || depthImage_->height != scene.height) {
        auto device = std::make_shared<TextureDevice>();
        glGenTextures(1, &device->texture);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, device->texture);
        // A depth blit needs the same depth format on both sides, so this has to agree with the
        // scene's target.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, scene.width, scene.height, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                     nullptr);
        // Mixing neighbouring depths would give values that belong to no surface.
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        glGenFramebuffers(1, &device->framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, device->framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, device->texture, 0);
        // There is no colour attachment, so drawing and reading colour are switched off for this
        // framebuffer.
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
        // A bare name; the device held by depthImage_ keeps it together with the texture.
        depthTarget_ = device->framebuffer;
        depthImage_ = RenderTexture::create(scene.width, scene.height);
        depthImage_->device = {device, depthImage_->version};
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, scene.framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, depthTarget_);
    // GL allows only GL_NEAREST for depth, and equal rectangles when the source has several
    // samples.
    glBlitFramebuffer(0, 0, scene.width, scene.height, 0, 0, scene.width, scene.height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

const Program& ImageEffects::program(const Shader& shader, unsigned textures, int pass) {
    // The shader is keyed by address; keptShaders_ keeps it alive so that no other shader can take
    // that address.
    auto& entry = programs_[{&shader, textures, pass}];
    if (entry) return *entry;
    entry = std::make_unique<Program>();
    Program& made = *entry;
    const std::string precise = isDesktop() ? "" : "precision highp sampler2D;\n"; // depth needs it
    // The pass is compiled in as PASS, giving a program for each pass drawn. The position runs
    // from -1 to 1 and is mapped to 0 to 1 for the image.
    const std::string text = precise + "#define PASS " + std::to_string(pass) + "\nin vec2 at;\nout vec4 result;\n" +
                             surfaceText(shader, textures) + "\nvoid main() { result = image(at * 0.5 + 0.5); }\n";
    made.id = link(shader.name, readShader("engine/screen.vert"), text);
    if (!made.id) return made;
    glUseProgram(made.id);
    // Units start at 0, as no mirror or shadow texture is kept bound for these programs.
    int unit = 0;
    for (const Shader::Property& p : shader.properties) {
        Program::Value value{p.name, glGetUniformLocation(made.id, p.name.c_str()), -1, -1};
        if (value.location < 0) continue;
        if (p.isTexture) {
            value.unit = unit++;
            value.scale = glGetUniformLocation(made.id, (p.name + "_ST").c_str());
            glUniform1i(value.location, value.unit);
        }
        made.values.push_back(value);
    }
    return made;
}

void ImageEffects::draw(const Image& from, const Image& to, Material& material, int pass) {
    // Set before the textures are counted, because it decides which bits are set and so which
    // program is chosen.
    material.setTexture(from);
    const std::shared_ptr<const Shader> shader = material.shader();
    if (std::ranges::find(keptShaders_, shader) == keptShaders_.end()) keptShaders_.push_back(shader);
    // The same places as in textureVariant, but starting at 1: first and third set gives 5.
    unsigned textures = 0, bit = 1;
    for (const Shader::Property& p : shader->properties) {
        if (!p.isTexture) continue;
        if (const auto texture = material.getTexture(p.name)) {
            prepare(*texture); // may bind another target
            textures |= bit;
        }
        bit <<= 1;
    }
    const GLuint target = to ? prepare(*to).framebuffer : results_[result_].framebuffer;
    if (to) prepare(*to).shows = newNumber();
    const Program& with = program(*shader, textures, pass);
    // When the shader doesn't compile, nothing is drawn and the target keeps what it held.
    if (!with.id) return;
    // Bound after the textures and the target are prepared, since preparing may bind another
    // framebuffer.
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glViewport(0, 0, to ? to->width : results_[result_].width, to ? to->height : results_[result_].height);
    glUseProgram(with.id);
    for (const Program::Value& value : with.values) {
        if (value.unit < 0) {
            const Vec4 vector = material.getVector(value.name);
            glUniform4fv(value.location, 1, &vector.x);
            continue;
        }
        const auto texture = material.getTexture(value.name);
        const GLuint name = prepare(texture ? *texture : *Texture::white()).texture;
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(value.unit));
        glBindTexture(GL_TEXTURE_2D, name);
        const Vec4 scale = material.getTextureScale(value.name);
        glUniform4fv(value.scale, 1, &scale.x);
    }
    glBindVertexArray(emptyArray_);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace gl
