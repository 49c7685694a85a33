#include "engine/desktop/GlInterface.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/Clock.h"

namespace gl {

Interface::Interface(Context& context) : context_(context) {
    glGenVertexArrays(1, &array_);
    glGenBuffers(1, &buffer_);
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    for (GLuint i = 0; i < 9; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
}

void Interface::beginFrame() {
    newPictures_ = 0;
    flows_ = std::exchange(lastFrame_, Clock::frame()) + 1 == Clock::frame();
}

void warmUp(const std::shared_ptr<Material>& material, const MeshRenderer* renderer = nullptr);
bool Interface::mustWait(const Texture& picture) {
    if (!flows_ || picture.device.data || picture.format == Texture::Format::Alpha ||
        dynamic_cast<const RenderTexture*>(&picture))
        return false;
    const std::size_t bytes = std::size_t{4} * static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height);
    if (newPictures_ > 0 && newPictures_ + bytes > 1'500'000) return true;
    newPictures_ += bytes;
    prepare(picture);
    return false;
}

void Interface::add(const UiQuad& q, int width, int height, bool spreadsPictures) {
    bool isPlain = q.radii == Vec4(0) && q.slant == 0 && q.border <= 0 && q.softness <= 0 && q.fill >= 1 && q.grayscale <= 0;
    Vec2 half(q.rect.width * 0.5f, q.rect.height * 0.5f), middle(q.rect.x + half.x, q.rect.y + half.y);
    Vec2 xAxis(q.transform[0][0], q.transform[0][1]), yAxis(q.transform[1][0], q.transform[1][1]),
        offset(q.transform[2][0], q.transform[2][1]);
    float grow = q.softness + 1;
    Vec2 reach = glm::abs(xAxis) * (half.x + grow + std::abs(q.slant) * 0.5f) + glm::abs(yAxis) * (half.y + grow);
    Vec2 center = xAxis * middle.x + yAxis * middle.y + offset;
    Vec2 low = center - reach, high = center + reach;
    if (high.x < 0 || high.y < 0 || low.x > static_cast<float>(width) || low.y > static_cast<float>(height)) return;
    float right = q.clip.x + q.clip.width, up = q.clip.y + q.clip.height;
    if (high.x <= q.clip.x || high.y <= q.clip.y || low.x >= right || low.y >= up) return;
    bool clips = low.x < q.clip.x || low.y < q.clip.y || high.x > right || high.y > up;
    if (q.texture && spreadsPictures && mustWait(*q.texture)) return;
    bool small = half.x * half.y < 1000; // the plain shader pays on large areas only
    bool joins = false;
    if (!runs_.empty()) {
        Run& last = runs_.back();
        bool sameClip = clips == last.clips && (!clips || std::memcmp(&q.clip, &last.clip, sizeof(Rect)) == 0);
        joins = sameClip && !q.material && !last.material && (!q.texture || !last.texture || q.texture == last.texture) &&
                (isPlain == last.plain || (isPlain && small));
        if (joins && q.texture) last.texture = q.texture;
    }
    if (joins)
        ++runs_.back().count;
    else
        runs_.push_back({records_.size(), 1, q.texture, q.material, q.clip, clips, isPlain && !q.material});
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
        const GLuint id = context_.program("interface", run.plain ? "#define PLAIN\n" : "");
        context_.use(id);
        GLuint texture = prepare(run.texture ? *run.texture : *Texture::white()).texture;
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, texture);
        return id;
    }
    std::shared_ptr<Material> with = run.material->copy();
    if (run.texture && !with->texture())
        with->setTexture(std::const_pointer_cast<Texture>(std::shared_ptr<const Texture>(std::shared_ptr<void>(), run.texture)));
    const Program& program = context_.surface(with->shader(), OnControl | textureVariant(*with));
    if (!program.id) return 0;
    context_.use(program.id);
    context_.forgetMaterial();
    context_.set(program, *with);
    context_.forgetMaterial(); // the copy goes
    glUniform1f(context_.place(program.id, "now"), static_cast<float>(std::fmod(Clock::realTime(), 3600.0)));
    return program.id;
}

void Interface::draw(const UiBatch& batch, int width, int height, bool spreadsPictures) {
    if (batch.quads.empty()) return;
    glViewport(0, 0, width, height);
    context_.state(Shader::Blend::Alpha, false, false, true, false);
    runs_.clear();
    records_.clear();
    for (const UiQuad& quad : batch.quads) add(quad, width, height, spreadsPictures);
    if (runs_.empty()) return;
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(records_.size() * sizeof(Record)), records_.data(), GL_STREAM_DRAW);
    for (const Run& run : runs_) {
        const GLuint id = useProgramOf(run);
        if (!id) continue;
        glUniform2f(context_.place(id, "screen"), static_cast<float>(width), static_cast<float>(height));
        if (run.clips) {
            glEnable(GL_SCISSOR_TEST);
            int x = static_cast<int>(std::lround(run.clip.x)), y = static_cast<int>(std::lround(run.clip.y));
            glScissor(x, y, std::max(0, static_cast<int>(std::lround(run.clip.x + run.clip.width)) - x),
                      std::max(0, static_cast<int>(std::lround(run.clip.y + run.clip.height)) - y));
        }
        std::size_t base = run.first * sizeof(Record);
        for (GLuint i = 0; i < 6; ++i)
            glVertexAttribPointer(i, 4, GL_FLOAT, GL_FALSE, sizeof(Record), reinterpret_cast<const void*>(base + i * 16));
        for (GLuint i = 0; i < 3; ++i)
            glVertexAttribPointer(6 + i, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Record),
                                  reinterpret_cast<const void*>(base + 96 + i * 4));
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(run.count));
        if (run.clips) glDisable(GL_SCISSOR_TEST);
    }
}

} // namespace gl
