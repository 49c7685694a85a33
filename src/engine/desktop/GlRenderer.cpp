/*
 * Runs a frame: beginFrame() gathers the light and decides whether the window may rest,
 * drawCamera() and drawInterface() draw or only take note, and endFrame() compares the frame with
 * the last one. Two checks save work. A target remembers a number for what it shows, and a camera
 * that would draw the same again returns early. The window's parts add up to `looks`; after enough
 * equal frames the window is left alone, and interface batches are kept until a difference makes
 * wake() draw them.
 */
#include "engine/desktop/GlRenderer.h"

#include <fstream>
#include <utility>

#include "engine/desktop/GlStill.h"
#include "engine/desktop/GlWarmUp.h"
#include "engine/graphics/Png.h"

struct GlRenderer::Gl : gl::Parts {
    gl::WarmUp warmUp{*this};
    bool toWorld = false;      // this frame's first cameras draw into `image`
    bool worldPending = false; // which waits to be brought into the window
    bool windowCleared = false;

    std::uint64_t looks = 0, looked = 0; // of this frame as far as it has come, and of the last one
    int alike = 0;                       // frames in a row that looked the same
    bool rests = false;                  // the window is left alone, unless this frame turns out to look different
    std::vector<UiBatch> waiting;        // what it then needs of the interface

    // Multiplying before adding makes the order of the parts count; overflow just wraps round.
    void see(std::uint64_t part) { looks = looks * 1099511628211u + part; }
    void wake() {
        // `rests` has to be false before the loop, or drawInterface() would arrange the batches
        // without drawing them.
        if (!std::exchange(rests, false)) return;
        for (const UiBatch& batch : waiting) drawInterface(batch);
    }
    void drawInterface(const UiBatch& batch) {
        if (!rests) bindWindow();
        // Arranged even at rest, because looks() reads the result.
        interface.arrange(batch, Screen::width(), Screen::height(), true);
        if (!rests) interface.draw();
    }

    // The window with all that was drawn so far, to draw on.
    void bindWindow() {
        // Bringing in the world's image takes the place of the clear. Later calls in the frame
        // then draw on top of what is there.
        if (std::exchange(worldPending, false)) image.bringIn(), windowCleared = true;
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        if (std::exchange(windowCleared, true)) return;
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
};

GlRenderer::GlRenderer() {
    ++gl::contextNumber;
    gl::grave() = {};
    gl_ = std::make_unique<Gl>();
    Screen::deviceText = version();
}

GlRenderer::~GlRenderer() {
    gl_.reset();
    gl::grave().empty();
}

void GlRenderer::beginFrame() {
    Gl& g = *gl_;
    gl::grave().empty();
    g.context.forgetState();
    g.lighting.collect();
    // Needs the sun that collect() has just chosen.
    g.sky.follow(gl::environment(), g.lighting.sun);
    g.interface.beginFrame();
    g.warmUp.beginFrame();
    g.toWorld = g.image.beginFrame();
    g.worldPending = g.windowCleared = false;
    g.looks = g.image.looks();
    // Without a glow one repeat is enough: the first frame is drawn, the second looks the same but
    // is drawn too, the third rests. With a glow, 30 repeats must come first.
    g.rests = restsWhenStill && g.alike >= (g.image.glows() ? 30 : 1); // a glow settles slowly
    g.waiting.clear();
}

bool GlRenderer::prepare(const CameraView& view) { return gl_->warmUp.prepare(view); }
bool GlRenderer::isPrepared() const { return gl_->warmUp.isDone(); }

void GlRenderer::drawCamera(const CameraView& view) {
    Gl& g = *gl_;
    const Camera& camera = *view.camera;
    // Painted before the camera's framebuffer is bound, since paint() binds one of its own.
    if (camera.clear == Camera::Clear::Sky || !view.draws.empty()) g.sky.paint();
    if (camera.clear >= Camera::Clear::Depth && view.draws.empty()) return; // leaves what is there

    GLuint framebuffer = 0;
    int width = Screen::width(), height = Screen::height();
    std::uint64_t* shows = nullptr; // the window keeps no picture
    if (camera.target) {
        const gl::TextureDevice& target = gl::prepare(*camera.target);
        framebuffer = target.framebuffer, shows = &target.shows;
        width = camera.target->width, height = camera.target->height;
    } else if (g.toWorld) {
        gl::Target& world = g.image.target();
        framebuffer = world.framebuffer, shows = &world.shows;
        width = world.width, height = world.height;
        g.worldPending = true;
    } else {
        // A camera that draws straight into the window isn't skipped. The kept batches are drawn
        // first, as they belong beneath it, and the fresh number keeps this frame from counting as
        // alike.
        g.wake();
        g.windowCleared = true;
        g.see(gl::newNumber());
    }
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    g.sky.bindMirror();
    if (!camera.target) g.warmUp.loadedMaterials(true);
    if (shows) {
        const std::uint64_t seen = g.warmUp.rehearses() ? gl::newNumber() : gl::fingerprint(view, g.lighting, g.sky.shows());
        if (!camera.target) g.see(seen);
        // The target holds this very picture already, so shadows, clearing and drawing are all
        // spared. For the world's image worldPending stays set, so it still gets into the window.
        if (std::exchange(*shows, seen) == seen) return;
    }
    if (g.lighting.shadowsOn) {
        g.lighting.drawShadowMap(view);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    }

    // Edges are rounded, not sizes, so neighbouring viewports share theirs. The halves of a width
    // of 1001 meet at 501 and get 501 and 500 pixels, without gap or overlap.
    auto pixel = [](float share, int of) { return static_cast<int>(std::lround(share * static_cast<float>(of))); };
    int x = pixel(camera.viewport.x, width), y = pixel(camera.viewport.y, height);
    int w = pixel(camera.viewport.x + camera.viewport.width, width) - x,
        h = pixel(camera.viewport.y + camera.viewport.height, height) - y;
    if (w <= 0 || h <= 0) return;
    glViewport(x, y, w, h);
    glEnable(GL_SCISSOR_TEST);
    if (g.warmUp.rehearses() && !camera.target) w = h = 1; // all is made ready just the same
    glScissor(x, y, w, h);
    g.context.state(Shader::Blend::Opaque, true, true, false, false);
    if (camera.clear == Camera::Clear::Color) glClearColor(camera.color.r, camera.color.g, camera.color.b, camera.color.a);
    // The scissor confines the clear to the camera's viewport. With a sky only the depth is
    // cleared, because the sky covers the colours.
    if (camera.clear != Camera::Clear::Nothing)
        glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Clear::Color ? GL_COLOR_BUFFER_BIT : 0u));

    g.lighting.lookFrom(camera);
    bool sky = camera.clear == Camera::Clear::Sky;
    // A software rasteriser starts to fill pixels at a flush: its threads then work while this one prepares the rest.
    const std::size_t all = view.draws.size();
    const bool flushes = g.context.software && all > 60;
    for (std::size_t drawn = 0; const DrawItem& item : view.draws) {
        // With 90 items it flushes just before the 11th, the 30th and the 60th.
        if (++drawn; flushes && (drawn == all / 8 || drawn == all / 3 || drawn == all * 2 / 3)) glFlush();
        if (sky && item.material->shader() && item.material->shader()->queue >= 100) { // behind all solid things: fewest pixels
            g.sky.draw(camera);
            sky = false;
        }
        g.surfaces.draw(item);
    }
    // Still to be drawn if no item of queue 100 or above came by.
    if (sky) g.sky.draw(camera);
    glDisable(GL_SCISSOR_TEST);
}

void GlRenderer::drawInterface(const UiBatch& batch, const RenderTexture* target) {
    Gl& g = *gl_;
    if (target) {
        glBindFramebuffer(GL_FRAMEBUFFER, gl::prepare(*target).framebuffer);
        // A fresh number, so that a camera drawing into this texture later doesn't take its own
        // old picture to be there still.
        gl::prepare(*target).shows = gl::newNumber();
        g.interface.arrange(batch, target->width, target->height, false);
        g.interface.draw();
        return;
    }
    g.drawInterface(batch);
    g.see(g.interface.looks());
    if (g.rests) g.waiting.push_back(batch);
    g.toWorld = false; // what cameras draw from here on lies over the interface
}

void GlRenderer::endFrame() {
    Gl& g = *gl_;
    // Stores this frame's sum and compares it with the last. After a difference at rest, wake()
    // draws the kept batches; if there were none, bindWindow() below still brings in the image.
    if (std::exchange(g.looked, g.looks) == g.looks)
        ++g.alike;
    else
        g.alike = 0, g.wake();
    if (!g.rests) g.bindWindow();
    g.warmUp.endFrame();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

std::string GlRenderer::version() const { return reinterpret_cast<const char*>(glGetString(GL_VERSION)); }
int GlRenderer::shaderLevel() const { return gl::isDesktop() ? 330 : 300; }

bool GlRenderer::readBack(RenderTexture& texture) {
    glBindFramebuffer(GL_FRAMEBUFFER, gl::prepare(texture).framebuffer);
    texture.pixels.resize(static_cast<std::size_t>(texture.width) * static_cast<std::size_t>(texture.height) * 4);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, texture.width, texture.height, GL_RGBA, GL_UNSIGNED_BYTE, texture.pixels.data());
    return true;
}

std::vector<std::uint8_t> GlRenderer::pixels() const {
    std::vector<std::uint8_t> image(static_cast<std::size_t>(Screen::width()) * static_cast<std::size_t>(Screen::height()) * 4);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, Screen::width(), Screen::height(), GL_RGBA, GL_UNSIGNED_BYTE, image.data());
    return image;
}

bool GlRenderer::screenshot(const std::string& pngFile) const {
    std::vector<std::uint8_t> image = pixels();
    // The window's alpha is whatever drawing left there, so the picture is made opaque.
    for (std::size_t i = 3; i < image.size(); i += 4) image[i] = 255;
    int row = Screen::width() * 4;
    std::vector<std::uint8_t> flipped;
    flipped.reserve(image.size());
    // OpenGL gives the lowest row first, but PNG starts with the top one.
    for (int y = Screen::height() - 1; y >= 0; --y)
        flipped.insert(flipped.end(), image.begin() + y * row, image.begin() + (y + 1) * row);
    std::ofstream out(pngFile, std::ios::binary);
    const std::vector<std::byte> png = encodePng(Screen::width(), Screen::height(), flipped);
    out.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    return !png.empty() && out.good();
}

bool GlRenderer::isStill() const { return gl_->rests; }
// To be called between frames: beginFrame() reads the count, and an endFrame() before that could
// raise it to 1 again.
void GlRenderer::drawAnew() { gl_->alike = 0; }

std::vector<std::string> GlRenderer::takeNewShaders() { return std::exchange(gl_->context.names, {}); }

void GlRenderer::finish() const { glFinish(); }
