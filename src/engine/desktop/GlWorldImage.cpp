#include "engine/desktop/GlWorldImage.h"

#include <algorithm>
#include <utility>

#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/World.h"
#include "engine/desktop/GlStill.h"

namespace gl {
namespace {

constexpr float kWhole = 1.5f; // a radius that reaches all corners of the window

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
    Vec4 blur{0, 0.5f, 0.5f, 0}, filter{0}, amounts{0}; // as in data/Shaders/engine/effects.frag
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
    std::uint64_t looks() const {
        if (amounts.w > 0) return newNumber(); // noise
        Print print;
        for (const auto& [camera, effect] : redrawn) {
            const std::vector<float> settings = effect->settings();
            if (settings.empty()) return newNumber();
            print.list(settings);
        }
        print.values(blur, filter, amounts, threshold, smooth, Screen::width(), Screen::height(), Screen::worldScale(),
                     Screen::antiAliasing());
        return print.sum;
    }
};

bool WorldImage::beginFrame() {
    const Effects effects;
    share_ = 1;
    for (const auto& [camera, effect] : effects.redrawn) share_ = std::min(share_, effect->resolution);
    looks_ = effects.looks();
    glows_ = effects.amounts.y > 0;
    // The glow follows the image slowly anyway. Made now from the last one, while a software rasteriser's threads are idle, it
    // does not hold them up between the world and the window.
    if (context_.software && effects.amounts.y > 0 && effects.redrawn.empty() && shownFrame_ + 1 == Clock::frame()) {
        context_.flatState();
        drawGlow(world_, effects.threshold);
        glFlush();
    }
    return effects.any || Screen::worldScale() < 0.999f || !context_.software ||
           Clock::scale() == 0; // a paused race keeps its picture
}

// A graphics card smooths edges at every quality; several samples per pixel cost the processor more than a smaller image saves.
Target& WorldImage::target() {
    const float share = Screen::worldScale() * share_;
    auto scaled = [share](int pixels) { return std::max(1, static_cast<int>(std::lround(static_cast<float>(pixels) * share))); };
    world_.resize(scaled(Screen::width()), scaled(Screen::height()), context_.software ? 0 : 4, true);
    return world_;
}

// A graphics card has smoothed edges already; the processor does without at medium quality.
unsigned WorldImage::smoothing() const { return context_.software && !Screen::antiAliasing() ? Smooth : 0u; }

std::vector<unsigned> WorldImage::comingMixtures() const {
    const bool blurs = !World::all<RadialBlur>(true).empty();
    const bool tones = !World::all<Grayscale>(true).empty() || !World::all<PhotoFilter>(true).empty();
    const Effects now;
    std::vector<unsigned> mixtures;
    for (unsigned way : {now.smooth ? smoothing() : 0u, unsigned{Blur}})
        for (unsigned tone : {0u, unsigned{Tone}})
            if ((way != Blur || blurs) && (!tone || tones)) mixtures.push_back(way | tone | (now.amounts.y > 0 ? Glow : 0u));
    return mixtures;
}

void WorldImage::warmUp(unsigned kinds) {
    bindImages(world_.samples ? resolved_ : world_);
    context_.flatState();
    drawRing(kinds, Effects(), 0, 0); // nothing shows of it
}

void WorldImage::bindImages(const Target& image) {
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, glow_.texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, image.texture);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, Screen::width(), Screen::height());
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
    glActiveTexture(GL_TEXTURE0);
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

// From `inner` to `outer` around the middle of the blur, in shares of the window.
void WorldImage::drawRing(unsigned kinds, const Effects& effects, float inner, float outer) {
    const GLuint id = context_.program("effects", definesOf(kinds) + (context_.software ? "#define SPARING\n" : ""));
    const bool whole = inner <= 0 && outer >= kWhole;
    context_.use(id);
    glUniform1i(context_.place(id, "image"), 0);
    glUniform1i(context_.place(id, "glow"), 1);
    glUniform4f(context_.place(id, "ring"), effects.blur.y, effects.blur.z, inner, whole ? -1 : outer);
    glUniform4fv(context_.place(id, "blur"), 1, &effects.blur.x);
    glUniform4fv(context_.place(id, "filterBy"), 1, &effects.filter.x);
    glUniform4fv(context_.place(id, "amounts"), 1, &effects.amounts.x);
    glUniform2f(context_.place(id, "size"), static_cast<float>(Screen::width()), static_cast<float>(Screen::height()));
    glUniform1f(context_.place(id, "now"), static_cast<float>(std::fmod(Clock::realTime(), 100.0)));
    glBindVertexArray(context_.emptyArray);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, whole ? 3 : 34);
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
    const Effects effects;
    context_.flatState();
    for (const auto& [camera, effect] : effects.redrawn)
        image = &imageEffects_.apply(*effect, *camera, *image, world_, context_.emptyArray);
    if (!effects.redrawn.empty()) {
        context_.forgetState();
        context_.flatState();
    }
    const Vec4& amounts = effects.amounts;
    if (amounts.y > 0 && glowFrame_ != Clock::frame()) drawGlow(*image, effects.threshold);
    shownFrame_ = Clock::frame();
    bindImages(*image);

    const unsigned kinds =
        (amounts.y > 0 ? Glow : 0u) | (amounts.x > 0 || effects.filter.w > 0 ? Tone : 0u) | (amounts.w > 0 ? Noise : 0u);
    // The blur grows with the third power of the way from its middle. The processor leaves it out where it is below 3 pixels,
    // and smooths edges only there.
    float still = kWhole;
    if (effects.blur.x > 0)
        still = context_.software ? std::min(kWhole, std::cbrt(0.75f / (effects.blur.x * static_cast<float>(image->width)))) : 0;
    if (still < kWhole) drawRing(kinds | Blur, effects, still * 0.99f, kWhole);
    if (still > 0) drawRing(kinds | (effects.smooth && share_ >= 1 ? smoothing() : 0u), effects, 0, still);
    if (context_.software) glFlush(); // its threads fill the window while this one prepares the interface
}

} // namespace gl
