#include "engine/desktop/GlWorldImage.h"

#include <algorithm>
#include <utility>

#include "engine/Clock.h"
#include "engine/SceneObject.h"

namespace gl {
namespace {

// Effects over the world's image, one program for each mixture.
enum : unsigned { Glow = 1, Blur = 2, Tone = 4, Noise = 8, Smooth = 16 };
std::string definesOf(unsigned kinds) {
    std::string text;
    for (const char* name : {"BLOOM", "BLUR", "TONE", "NOISE", "SMOOTH"}) {
        if (kinds & 1) text += std::string("#define ") + name + "\n";
        kinds >>= 1;
    }
    return text;
}

} // namespace

// What the cameras of the window ask for now.
struct WorldImage::Effects {
    Vec4 blur{0}, filter{0}, amounts{0}; // as in data/Shaders/engine/effects.frag
    float threshold = 1;
    bool any = false, smooth = false;
    std::vector<std::pair<Camera*, ImageEffect*>> redrawn;

    Effects() {
        for (Camera* camera : Camera::all()) {
            if (camera->target) continue;
            for (Component* component : camera->object()->components()) {
                auto* effect = dynamic_cast<CameraEffect*>(component);
                if (!effect || !effect->isActive() || effect->amount <= 0) continue;
                any = true;
                if (auto* radial = dynamic_cast<RadialBlur*>(effect))
                    blur = {radial->amount, radial->center.x, radial->center.y, 0};
                else if (auto* photo = dynamic_cast<PhotoFilter*>(effect))
                    filter = Vec4(Vec3(photo->color), maths::clamp01(photo->amount));
                else if (auto* bloom = dynamic_cast<Bloom*>(effect))
                    amounts.y = bloom->amount, amounts.z = bloom->lensDirt, threshold = bloom->threshold;
                else if (dynamic_cast<Grayscale*>(effect))
                    amounts.x = maths::clamp01(effect->amount);
                else if (dynamic_cast<NoiseEffect*>(effect))
                    amounts.w = effect->amount;
                else if (auto* own = dynamic_cast<ImageEffect*>(effect))
                    redrawn.emplace_back(camera, own);
                else if (dynamic_cast<EdgeSmoothing*>(effect))
                    smooth = true;
            }
        }
    }
};

bool WorldImage::beginFrame() {
    const Effects effects;
    share_ = 1;
    for (const auto& [camera, effect] : effects.redrawn) share_ = std::min(share_, effect->resolution);
    return effects.any || Screen::worldScale() < 0.999f || !context_.software;
}

// A graphics card smooths edges at every quality; several samples per pixel cost the processor more than a smaller image saves.
Target& WorldImage::target() {
    const float share = Screen::worldScale() * share_;
    auto scaled = [share](int pixels) { return std::max(1, static_cast<int>(std::lround(static_cast<float>(pixels) * share))); };
    world_.resize(scaled(Screen::width()), scaled(Screen::height()), context_.software ? 0 : 4, true);
    return world_;
}

bool WorldImage::warmUp() {
    const unsigned plain = Glow | (context_.software ? Smooth : 0u);
    for (unsigned kinds : {plain, plain | Blur, plain | Tone}) {
        if (!warm_.insert(kinds).second) continue;
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, 0, 0); // nothing shows of it
        context_.flatState();
        context_.full(context_.screenProgram("effects", definesOf(kinds)));
        return true;
    }
    return false;
}

// Into `glow_`.
void WorldImage::drawGlow(const Target& image, float threshold) {
    int w = std::max(1, image.width / 8), h = std::max(1, image.height / 8);
    for (Target* target : {&glow_, &glowBefore_}) target->resize(w, h, 0, false);
    GLuint id = context_.screenProgram("glow");
    context_.use(id);
    glViewport(0, 0, w, h);
    glUniform1i(context_.place(id, "image"), 0);
    glUniform1i(context_.place(id, "before"), 1);
    glUniform3f(context_.place(id, "pixel"), 1 / static_cast<float>(w), 1 / static_cast<float>(h), threshold);
    glBindTexture(GL_TEXTURE_2D, image.texture);
    glActiveTexture(GL_TEXTURE1);
    bool goesOn = std::exchange(glowFrame_, Clock::frame()) + 1 == Clock::frame();
    for (int i = goesOn ? 1 : 12; i; --i) { // after a gap it has to settle anew
        std::swap(glow_, glowBefore_);
        glBindFramebuffer(GL_FRAMEBUFFER, glow_.framebuffer);
        glBindTexture(GL_TEXTURE_2D, glowBefore_.texture);
        context_.full(id);
    }
    glActiveTexture(GL_TEXTURE0);
}

void WorldImage::bringIn() {
    Target* image = &world_;
    if (world_.samples) {
        resolved_.resize(world_.width, world_.height, 0, false);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, world_.framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved_.framebuffer);
        glBlitFramebuffer(0, 0, world_.width, world_.height, 0, 0, world_.width, world_.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        image = &resolved_;
    }
    const auto [blur, filter, amounts, threshold, any, wantsSmooth, redrawn] = Effects();
    const bool smooth = wantsSmooth && !world_.samples && !Screen::antiAliasing(); // not at medium quality
    context_.flatState();
    for (const auto& [camera, effect] : redrawn)
        image = &imageEffects_.apply(*effect, *camera, *image, world_, context_.emptyArray);
    if (!redrawn.empty()) {
        context_.forgetState();
        context_.flatState();
    }
    glActiveTexture(GL_TEXTURE0);
    if (amounts.y > 0) drawGlow(*image, threshold);
    unsigned on = (amounts.y > 0 ? Glow : 0u) | (blur.x > 0 ? Blur : 0u) | (amounts.x > 0 || filter.w > 0 ? Tone : 0u) |
                  (amounts.w > 0 ? Noise : 0u) | (smooth ? Smooth : 0u);
    std::string defines = definesOf(on);
    GLuint id = context_.screenProgram("effects", defines);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, Screen::width(), Screen::height());
    context_.use(id);
    glUniform1i(context_.place(id, "image"), 0);
    glUniform1i(context_.place(id, "glow"), 1);
    glUniform4fv(context_.place(id, "blur"), 1, &blur.x);
    glUniform4fv(context_.place(id, "filterBy"), 1, &filter.x);
    glUniform4fv(context_.place(id, "amounts"), 1, &amounts.x);
    glUniform2f(context_.place(id, "size"), static_cast<float>(Screen::width()), static_cast<float>(Screen::height()));
    glUniform1f(context_.place(id, "now"), static_cast<float>(std::fmod(Clock::realTime(), 100.0)));
    if (amounts.y > 0) {
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, glow_.texture);
        glActiveTexture(GL_TEXTURE0);
    }
    glBindTexture(GL_TEXTURE_2D, image->texture);
    if (warm_.insert(on).second) { // what may come next is made ready too, and drawn over at once
        for (unsigned next : {Blur, Tone})
            if (warm_.insert(on | next).second) context_.full(context_.screenProgram("effects", definesOf(on | next)));
    }
    context_.full(id);
}

} // namespace gl
