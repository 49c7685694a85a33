/*
 * Turns a batch of interface quads into per-instance records and a list of runs, each drawn with
 * one instanced call. arrange() rebuilds both lists: add() drops what is out of sight, splits
 * large shapes and lets a quad join the last run where it can. looks() sums up these lists and
 * draw() uploads and draws them, so both speak of the latest arrange(). beginFrame() has to come
 * first in a frame, as it resets the allowance that mustWait() spends on new pictures.
 */
#include "engine/desktop/GlInterface.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/Clock.h"
#include "engine/desktop/GlStill.h"
#include "engine/ui/WorldCover.h"

namespace gl {

Interface::Interface(Context& context) : context_(context) {
    glGenVertexArrays(1, &array_);
    glGenBuffers(1, &buffer_);
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    // All nine attributes advance once per instance, so one record serves a whole quad. Their
    // pointers are set in draw(), anew for each run.
    for (GLuint i = 0; i < 9; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
}

void Interface::beginFrame() {
    newPictures_ = 0;
    flows_ = std::exchange(lastFrame_, Clock::frame()) + 1 == Clock::frame();
}

bool Interface::mustWait(const Texture& picture, bool fillsWindow) {
    if (!flows_ || picture.device.data || picture.format == Texture::Format::Alpha ||
        dynamic_cast<const RenderTexture*>(&picture))
        return false;
    const std::size_t bytes = std::size_t{4} * static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height);
    constexpr std::size_t kInOneFrame = 1'500'000;
    // The first new picture of a frame passes whatever its size, or one above the limit would keep
    // waiting. Two of 512 x 512 take 1,048,576 bytes each: the first passes, the second would make
    // it 2,097,152 and waits.
    if (newPictures_ > 0 && newPictures_ + bytes > kInOneFrame) return true;
    newPictures_ += bytes;
    // A large one takes two frames; but the picture of a cover has nothing behind it to show meanwhile.
    if (bytes > kInOneFrame && isStillStored(picture) && !(fillsWindow && WorldCover::current())) {
        bringNearer(picture);
        return isStillStored(picture);
    }
    prepare(picture);
    return false;
}

bool Interface::joins(const Run& run, const Run& last, bool large) {
    // The records of a run must lie side by side. A large plain quad with both colours transparent
    // leaves a record but no run, and this check stops a join across that gap.
    if (run.alone || last.alone || run.material || last.material || run.first != last.first + last.count) return false;
    const bool sameClip = run.clips == last.clips && (!run.clips || std::memcmp(&run.clip, &last.clip, sizeof(Rect)) == 0);
    // A plain quad that isn't large may join a run of the full shader, but a quad that needs the
    // full shader can't join a plain run.
    return sameClip && (!run.texture || !last.texture || run.texture == last.texture) &&
           (run.plain == last.plain || (run.plain && !large)); // the plain shader pays on large areas only
}

void Interface::add(const UiQuad& q, bool spreadsPictures) {
    bool isPlain = q.radii == Vec4(0) && q.slant == 0 && q.border <= 0 && q.softness <= 0 && q.fill >= 1 && q.grayscale <= 0;
    Vec2 half(q.rect.width * 0.5f, q.rect.height * 0.5f), middle(q.rect.x + half.x, q.rect.y + half.y);
    Vec2 xAxis(q.transform[0][0], q.transform[0][1]), yAxis(q.transform[1][0], q.transform[1][1]),
        offset(q.transform[2][0], q.transform[2][1]);
    float grow = q.softness + 1;
    Vec2 reach = glm::abs(xAxis) * (half.x + grow + std::abs(q.slant) * 0.5f) + glm::abs(yAxis) * (half.y + grow);
    Vec2 center = xAxis * middle.x + yAxis * middle.y + offset;
    Vec2 low = center - reach, high = center + reach;
    if (high.x < 0 || high.y < 0 || low.x > static_cast<float>(width_) || low.y > static_cast<float>(height_)) return;
    float right = q.clip.x + q.clip.width, up = q.clip.y + q.clip.height;
    if (high.x <= q.clip.x || high.y <= q.clip.y || low.x >= right || low.y >= up) return;
    // Only a quad that crosses its clip needs the scissor. One that lies wholly inside can share a
    // run with quads of other clips.
    bool clips = low.x < q.clip.x || low.y < q.clip.y || high.x > right || high.y > up;
    const bool fillsWindow = 2 * reach.x >= static_cast<float>(width_);
    // A quad whose picture must wait is left out of this batch altogether.
    if (q.texture && spreadsPictures && mustWait(*q.texture, fillsWindow)) return;
    // Most of a large shape is far from its edge, where a simpler shader does the same.
    const float scale = std::max(glm::length(xAxis), 1e-4f), roundest = std::max({q.radii.x, q.radii.y, q.radii.z, q.radii.w});
    // The width of the edge that needs the full shader, in the quad's own units. An inset of 0.3
    // radius clears a round corner, whose arc comes in by 0.293 radius on the diagonal. With
    // radius 10, no border or slant and scale 1 it is 3 + 1.5 = 4.5, so a 200 x 100 quad has 191 x
    // 91 = 17,381 pixels inside and counts as large.
    const float rim = (0.3f * roundest + q.border + 1.5f / scale) * (1 + std::abs(q.slant) / std::max(q.rect.height, 1.0f));
    const Vec2 inside = glm::max(half - (isPlain ? 0 : rim), 0.0f) * (2 * scale);
    const bool large = inside.x * inside.y > 4000, simple = !q.material && q.fill >= 1 && q.grayscale <= 0;
    Run run{records_.size(), 1, q.texture, q.material, q.clip, clips, isPlain && !q.material};
    run.alone = large && simple && !(isPlain && q.texture);
    // A large shape that isn't plain becomes two runs over one record: its rim with the full
    // shader, then its middle with the plain one. Both keep `alone`, so nothing joins them.
    if (run.alone && !isPlain) {
        runs_.push_back(run);
        runs_.back().rim = rim;
        run.plain = true, run.inset = rim;
    }
    if (!runs_.empty() && joins(run, runs_.back(), large)) {
        ++runs_.back().count;
        if (q.texture) runs_.back().texture = q.texture;
    } else if (!run.alone || q.bottom.a > 0 || q.top.a > 0) // not the empty middle of a ring
        runs_.push_back(run);
    Vec4 uv = q.texture ? Vec4(q.uv.x, q.uv.y, q.uv.width, q.uv.height) : Vec4(-9, -9, 0, 0); // -9: no picture
    records_.push_back({Vec4(middle, half),
                        q.radii,
                        {q.slant, q.border, q.softness, q.fill},
                        uv,
                        Vec4(xAxis, yAxis),
                        {offset.x, offset.y, static_cast<float>(q.fillTo), q.grayscale},
                        packColor(q.bottom),
                        packColor(q.top),
                        packColor(q.borderColor),
                        0});
}

GLuint Interface::useProgramOf(const Run& run) {
    if (!run.material || !run.material->shader()) {
        const GLuint id = context_.program("interface", std::string(run.plain ? "#define PLAIN\n" : "") +
                                                            (run.texture ? "#define PICTURE\n" : ""));
        context_.use(id);
        if (!run.texture) return id;
        GLuint texture = prepare(*run.texture).texture;
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, texture);
        return id;
    }
    std::shared_ptr<Material> with = run.material->copy();
    // This pointer owns nothing: the texture has to outlive the draw, and dropping the copy
    // doesn't free it.
    if (run.texture && !with->texture())
        with->setTexture(std::const_pointer_cast<Texture>(std::shared_ptr<const Texture>(std::shared_ptr<void>(), run.texture)));
    const Program& program = context_.surface(with->shader(), OnControl | textureVariant(*with));
    if (!program.id) return 0;
    context_.use(program.id);
    context_.forgetMaterial();
    context_.set(program, *with);
    context_.forgetMaterial(); // the copy goes
    glUniform1f(context_.place(program.id, "now"), static_cast<float>(std::fmod(Clock::time(), 3600.0)));
    return program.id;
}

void Interface::arrange(const UiBatch& batch, int width, int height, bool spreadsPictures) {
    width_ = width, height_ = height;
    runs_.clear();
    records_.clear();
    for (const UiQuad& quad : batch.quads) add(quad, spreadsPictures);
}

std::uint64_t Interface::looks() const {
    Print print;
    print.values(width_, height_);
    print.list(records_);
    for (const Run& run : runs_) {
        print.values(run.count, run.clips ? run.clip : Rect{}, run.plain, run.rim, run.inset);
        print.picture(run.texture);
        if (run.material) print.material(*run.material);
    }
    return print.sum;
}

void Interface::draw() {
    if (runs_.empty()) return;
    glViewport(0, 0, width_, height_);
    context_.state(Shader::Blend::Alpha, false, false, true, false);
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(records_.size() * sizeof(Record)), records_.data(), GL_STREAM_DRAW);
    for (const Run& run : runs_) {
        const GLuint id = useProgramOf(run);
        if (!id) continue;
        glUniform2f(context_.place(id, "screen"), static_cast<float>(width_), static_cast<float>(height_));
        glUniform2f(context_.place(id, "part"), run.rim, run.inset);
        if (run.clips) {
            glEnable(GL_SCISSOR_TEST);
            int x = static_cast<int>(std::lround(run.clip.x)), y = static_cast<int>(std::lround(run.clip.y));
            // Both edges are rounded, not the width, so that neighbouring clips meet. From 10.4
            // with width 5.2 the edges are 10 and 16, which makes 6 pixels.
            glScissor(x, y, std::max(0, static_cast<int>(std::lround(run.clip.x + run.clip.width)) - x),
                      std::max(0, static_cast<int>(std::lround(run.clip.y + run.clip.height)) - y));
        }
        // The pointers move to the run's first record, because OpenGL ES 3.0 has no draw call with
        // a first instance. A record takes 112 bytes, so a run from record 3 starts at byte 336
        // and its border colours at 336 + 96 + 8 = 440.
        std::size_t base = run.first * sizeof(Record);
        for (GLuint i = 0; i < 6; ++i)
            glVertexAttribPointer(i, 4, GL_FLOAT, GL_FALSE, sizeof(Record), reinterpret_cast<const void*>(base + i * 16));
        for (GLuint i = 0; i < 3; ++i)
            glVertexAttribPointer(6 + i, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Record),
                                  reinterpret_cast<const void*>(base + 96 + i * 4));
        // A strip round the rim needs ten vertices: four pairs of outer and inner corners, and the
        // first pair again to close it.
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, run.rim > 0 ? 10 : 4, static_cast<GLsizei>(run.count));
        if (run.clips) glDisable(GL_SCISSOR_TEST);
    }
}

} // namespace gl
