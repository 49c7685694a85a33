#include "engine/desktop/GlRenderer.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <fstream>
#include <set>
#include <unordered_map>
#include <utility>

#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "engine/desktop/GlImagePass.h"
#include "engine/desktop/GlTools.h"
#include "engine/graphics/Png.h"
#include "engine/ui/WorldCover.h"

namespace {

constexpr int kShadowSize = 1024, kBackdropSide = 512, kMirrorSize = 128, kMostLamps = 4;
constexpr float kBackdropShare = 1 - 2.0f / kBackdropSide;      // of each field: a rim is left, for smooth seams
constexpr int kMirrorUnit = 0, kShadowUnit = 1, kFirstUnit = 2; // texture units; 0 is also used for uploads

// As in data/Shaders/engine/frame.glsl.
struct Frame {
    Mat4 viewProjection, sunView;
    Vec4 eyeTime, sunDirection, sunColor, ambientSky, ambientEquator, ambientGround, haze, settings, daylight, beamPlace, beamWay,
        beamColor;
};

enum Variant : unsigned { Mirrors = 1, Lights = 2, Shadows = 4, Interface = 8, Plain = 16, FirstTexture = 32 };

Vec4 linear(Color c) { return {c.r * c.r, c.g * c.g, c.b * c.b, c.a}; }

// As in data/Shaders/engine/interface.vert.
struct UiRecord {
    Vec4 rect, radii, shape, uv, axes, rest;
    std::uint32_t bottom, top, border, padding;
};

std::uint32_t pack(const Color& c) {
    auto part = [](float v) { return static_cast<std::uint32_t>(maths::clamp01(v) * 255.0f + 0.5f); };
    return part(c.r) | part(c.g) << 8 | part(c.b) << 16 | part(c.a) << 24;
}

struct Lamp {
    Vec4 place, color, direction;
    Vec3 position;
    float range, strength;
};

} // namespace

struct GlRenderer::Gl {
    GLuint frameBuffer = 0, emptyArray = 0, uiArray = 0, uiBuffer = 0;
    GLuint mirrorCube = 0, backdrop = 0, skyTarget = 0, shadowTexture = 0, shadowTarget = 0;
    gl::Target world, resolved, glow, glowBefore;
    gl::ImageEffects imageEffects;
    float worldShare = 1;        // of the image's usual size, while an effect needs no more
    std::int64_t glowFrame = -2; // when `glow` was made
    std::map<std::pair<const Shader*, unsigned>, std::unique_ptr<gl::Program>> programs;
    std::map<std::string, GLuint> screenPrograms;
    std::map<std::pair<GLuint, std::string>, GLint> places;
    std::string frameText = gl::readShader("engine/frame.glsl"), worldVertex, worldFragment, uiVertex, uiFragment;
    std::vector<std::shared_ptr<Shader>> keptShaders; // those of `programs`
    std::vector<Vec4> skyState;
    bool skyIsOld = true;
    bool isSoftware = false; // several samples per pixel cost it more than the smaller image saves
    Frame frame{};
    std::vector<Lamp> lamps;
    bool shadowsOn = false;
    bool worldPending = false; // the world's image waits to be brought into the window
    bool windowCleared = false;
    bool toWorld = false; // this frame's first cameras draw into `world`
    std::vector<UiRecord> records;
    std::set<unsigned> warmEffects;
    std::vector<std::shared_ptr<Material>> cold; // loaded, no shader made yet
    std::vector<std::weak_ptr<Material>> warm;
    std::array<bool, 3> warmLight{};
    std::vector<std::shared_ptr<Material>> coldControls; // new materials of the interface

    // While the world is covered: what was made ready, and how far that is.
    std::set<std::array<const void*, 3>> readied; // renderer, mesh, material
    std::vector<std::shared_ptr<Material>> ahead; // of later scenes
    std::set<std::string> aheadFolders;
    std::chrono::steady_clock::time_point frameStart;
    bool covered = false, behind = false, fresh = false;
    bool rehearses = false, rehearsesNext = false; // a whole frame is drawn unseen
    bool hasTime() const { return std::chrono::steady_clock::now() - frameStart < std::chrono::milliseconds(12); }

    // state that is only set when it changes
    GLuint program = 0;
    int blend = -1, cull = -1, front = -1, depthWrite = -1, depthTest = -1;
    const Material* material = nullptr;
    std::uint32_t materialVersion = 0;
    const gl::Program* materialProgram = nullptr;

    GLint place(GLuint of, const char* name) {
        auto [entry, fresh] = places.try_emplace({of, name}, -1);
        if (fresh) entry->second = glGetUniformLocation(of, name);
        return entry->second;
    }
    void use(GLuint id) {
        if (program != id) glUseProgram(program = id);
    }
    GLuint screenProgram(const std::string& name, const std::string& defines = "", const std::string& common = "");
    const gl::Program& surface(const std::shared_ptr<const Shader>& shader, unsigned variant);
    void set(const gl::Program& program, const Material& material);
    void state(Shader::Blend blend, bool writesDepth, bool testsDepth, bool twoSided, bool mirrored);
    void forgetState();

    void collectLights();
    bool beamOn() const { return frame.beamColor.a > 0; }
    void updateSky();
    void drawSky(const Camera& camera);
    void drawShadowMap(const CameraView& view);
    void drawItem(const DrawItem& item);
    void full(GLuint program);
    void warmUp(bool all);
    void warmUp(const std::shared_ptr<Material>& material, const MeshRenderer* renderer = nullptr);
    bool prepareAhead();
    gl::Target& worldTarget();
    // A window full of new pictures brings them over a few frames, so that none takes long. A single picture of the game has all.
    std::size_t newPictures = 0; // bytes brought in this frame
    std::int64_t lastFrame = -10;
    bool flows = false; // this frame follows on one that was drawn
    bool mustWait(const Texture& picture);
    void drawGlow(const gl::Target& image, float threshold);
    void bringIn();
};

// --- programs

GLuint GlRenderer::Gl::screenProgram(const std::string& name, const std::string& defines, const std::string& common) {
    auto [entry, fresh] = screenPrograms.try_emplace(name + defines, 0);
    if (fresh)
        entry->second =
            gl::link(name, gl::readShader("engine/screen.vert"),
                     defines + gl::readShader("engine/hash.glsl") + common + gl::readShader("engine/" + name + ".frag"));
    return entry->second;
}

namespace {

void replace(std::string& text, std::string_view what, const std::string& with) {
    if (std::size_t at = text.find(what); at != text.npos) text.replace(at, what.size(), with);
}

} // namespace

const gl::Program& GlRenderer::Gl::surface(const std::shared_ptr<const Shader>& shader, unsigned variant) {
    auto& entry = programs[{shader.get(), variant}];
    if (entry) return *entry;
    keptShaders.push_back(std::const_pointer_cast<Shader>(shader));
    entry = std::make_unique<gl::Program>();
    std::string defines;
    if (shader->lit) defines += "#define LIT\n";
    if (shader->blend == Shader::Blend::Additive) defines += "#define ADDITIVE\n";
    if (variant & Mirrors) defines += "#define MIRRORS\n";
    if (variant & Lights) defines += "#define LIGHTS\n";
    if (variant & Shadows) defines += "#define SHADOWS\n";
    std::string vertex, fragment;
    if (variant & Interface) {
        defines += "#define OWN\n";
        vertex = defines + uiVertex;
        fragment = defines + "#define time now\nuniform float now;\n" + uiFragment;
        std::string structure = worldFragment.substr(worldFragment.find("struct Surface"));
        replace(fragment, "SURFACE",
                structure.substr(0, structure.find("};") + 2) + "\n" + gl::surfaceText(*shader, variant / FirstTexture));
    } else {
        vertex = defines + frameText + worldVertex;
        fragment = defines + frameText + worldFragment;
        replace(fragment, "SURFACE", gl::surfaceText(*shader, variant / FirstTexture));
    }
    gl::Program& made = *entry;
    made.id = gl::link(shader->name, vertex, fragment);
    if (!made.id) return made;
    if (GLuint block = glGetUniformBlockIndex(made.id, "Frame"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(made.id, block, 0);
    auto at = [&](const char* name) { return glGetUniformLocation(made.id, name); };
    made.world = at("world");
    made.lampPlaces = at("lampPlaces");
    made.lampColors = at("lampColors");
    made.lampDirections = at("lampDirections");
    made.lampCount = at("lampCount");
    made.screen = at("screen");
    use(made.id);
    glUniform1i(at("surroundings"), kMirrorUnit);
    glUniform1i(at("shadowMap"), kShadowUnit);
    int unit = kFirstUnit;
    for (const Shader::Property& p : shader->properties) {
        gl::Program::Value value{p.name, at(p.name.c_str()), -1, -1};
        if (value.location < 0) continue;
        if (p.isTexture) {
            value.unit = unit++;
            value.scale = at((p.name + "_ST").c_str());
            glUniform1i(value.location, value.unit);
        }
        made.values.push_back(value);
    }
    return made;
}

void GlRenderer::Gl::set(const gl::Program& to, const Material& from) {
    if (material == &from && materialVersion == from.version && materialProgram == &to) return;
    material = &from;
    materialVersion = from.version;
    materialProgram = &to;
    for (const gl::Program::Value& value : to.values) {
        if (value.unit < 0) {
            Vec4 vector = from.getVector(value.name);
            glUniform4fv(value.location, 1, &vector.x);
            continue;
        }
        auto found = from.values().find(value.name);
        const Texture* texture = found != from.values().end() ? found->second.texture.get() : nullptr;
        GLuint name = gl::prepare(texture ? *texture : *Texture::white()).texture;
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(value.unit));
        glBindTexture(GL_TEXTURE_2D, name);
        Vec4 scale = from.getTextureScale(value.name);
        glUniform4fv(value.scale, 1, &scale.x);
    }
}

// --- state

void GlRenderer::Gl::forgetState() {
    program = 0;
    blend = cull = front = depthWrite = depthTest = -1;
    material = nullptr;
}

void GlRenderer::Gl::state(Shader::Blend newBlend, bool writesDepth, bool testsDepth, bool twoSided, bool mirrored) {
    if (blend != static_cast<int>(newBlend)) {
        blend = static_cast<int>(newBlend);
        if (newBlend == Shader::Blend::Opaque)
            glDisable(GL_BLEND);
        else
            glEnable(GL_BLEND);
        if (newBlend == Shader::Blend::Alpha)
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (newBlend == Shader::Blend::Additive) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        if (newBlend == Shader::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    }
    auto toggle = [](int& now, bool wanted, GLenum what) {
        if (now == static_cast<int>(wanted)) return;
        now = wanted;
        if (wanted)
            glEnable(what);
        else
            glDisable(what);
    };
    toggle(cull, !twoSided, GL_CULL_FACE);
    toggle(depthTest, testsDepth, GL_DEPTH_TEST);
    if (depthWrite != static_cast<int>(writesDepth)) glDepthMask(static_cast<GLboolean>(depthWrite = writesDepth));
    // Triangles run clockwise seen from the front; a mirrored object turns them round.
    if (front != static_cast<int>(mirrored)) glFrontFace((front = mirrored) ? GL_CCW : GL_CW);
}

// --- light and sky

void GlRenderer::Gl::collectLights() {
    lamps.clear();
    const Light* sun = nullptr;
    frame.beamColor = Vec4(0);
    for (const Light* light : Light::all()) {
        if (light->kind == Light::Kind::Directional) {
            if (!sun || light->intensity > sun->intensity) sun = light;
            continue;
        }
        if (light->kind == Light::Kind::Beam) {
            frame.beamPlace = Vec4(light->object()->position(), 1 / std::max(light->range * light->range, 1e-4f));
            frame.beamWay = Vec4(light->object()->forward(), 0);
            frame.beamColor = Vec4(Vec3(light->color) * light->intensity, 1);
            continue;
        }
        float outer = -2, sharp = 1;
        if (light->kind == Light::Kind::Spot) {
            outer = std::cos(light->spotAngle * 0.5f * kDegToRad);
            float inner = std::cos(light->spotAngle * 0.35f * kDegToRad);
            sharp = 1 / std::max(inner - outer, 1e-3f);
        }
        Vec3 position = light->object()->position();
        lamps.push_back({Vec4(position, 1 / std::max(light->range * light->range, 1e-4f)),
                         Vec4(Vec3(linear(light->color)) * light->intensity, outer), Vec4(light->object()->forward(), sharp),
                         position, light->range, light->intensity});
    }
    frame.sunDirection = Vec4(sun ? -sun->object()->forward() : Vec3(0, 1, 0), 0);
    frame.sunColor = sun ? linear(sun->color) * sun->intensity : Vec4(0);
    shadowsOn = sun && sun->shadows;

    static const Environment& plain = *new Environment;
    const Environment* e = Environment::current();
    if (!e) e = &plain;
    frame.ambientSky = linear(e->ambientSky);
    frame.ambientEquator = linear(e->ambientEquator);
    frame.ambientGround = linear(e->ambientGround);
    frame.haze = Vec4(Vec3(e->haze), e->hazeDensity * 1.4427f);
    frame.daylight = e->daylight;
    frame.settings = {e->exposure, e->wetness, 1.0f / kShadowSize, maths::lerp(0.9f, 1.6f, e->studio)};

    Vec3 glow = sun ? Vec3(sun->color) * std::min(sun->intensity, 1.0f) : Vec3(0);
    std::vector<Vec4> wanted{e->skyTop,
                             e->skyHorizon,
                             e->skyGround,
                             e->skyTint,
                             frame.sunDirection,
                             Vec4(glow, e->sunSize),
                             Vec4(e->stars, e->clouds, e->cityGlow, e->aurora),
                             Vec4(e->studio, 0, 0, 0)};
    skyIsOld |= wanted != skyState;
    skyState = std::move(wanted);
}

void GlRenderer::Gl::full(GLuint id) {
    use(id);
    glBindVertexArray(emptyArray);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

// The sides of a cube in the order of the graphics library; right and up follow the rows of their pictures.
constexpr struct {
    Vec3 forward, right, up;
} kSides[] = {{{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},
              {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}}};

// The sky is painted twice: on the sides of a small cube that things mirror, and on six fields of the flat picture that is drawn
// behind everything, because software rasterisers read cubes slowly.
void GlRenderer::Gl::updateSky() {
    skyIsOld = false;
    std::string sky = gl::readShader("engine/sky.glsl");
    glBindFramebuffer(GL_FRAMEBUFFER, skyTarget);
    state(Shader::Blend::Opaque, false, false, true, false);
    for (bool mirrored : {false, true}) {
        GLuint id = screenProgram(mirrored ? "surroundings" : "backdrop", "", sky);
        if (!id) continue;
        use(id);
        const char* values[] = {"skyTop", "skyHorizon", "skyGround", "skyTint", "sunPlace", "sunGlow", "skyExtras"};
        for (std::size_t i = 0; i < std::size(values); ++i) glUniform4fv(place(id, values[i]), 1, &skyState[i].x);
        glUniform1f(place(id, "studio"), skyState[7].x);
        for (int i = 0; i < 6; ++i) {
            auto face = static_cast<GLenum>(GL_TEXTURE_CUBE_MAP_POSITIVE_X + i);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, mirrored ? face : GL_TEXTURE_2D,
                                   mirrored ? mirrorCube : backdrop, 0);
            if (mirrored)
                glViewport(0, 0, kMirrorSize, kMirrorSize);
            else
                glViewport(i % 3 * kBackdropSide, i / 3 * kBackdropSide, kBackdropSide, kBackdropSide);
            float wider = mirrored ? 1 : 1 / kBackdropShare;
            Vec3 right = kSides[i].right * wider, up = kSides[i].up * wider;
            glUniform3fv(place(id, "sideForward"), 1, &kSides[i].forward.x);
            glUniform3fv(place(id, "sideRight"), 1, &right.x);
            glUniform3fv(place(id, "sideUp"), 1, &up.x);
            full(id);
        }
    }
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_CUBE_MAP, mirrorCube);
    glGenerateMipmap(GL_TEXTURE_CUBE_MAP);
}

void GlRenderer::Gl::drawSky(const Camera& camera) {
    auto [entry, fresh] = screenPrograms.try_emplace("sky", 0);
    if (fresh) entry->second = gl::link("sky", gl::readShader("engine/sky.vert"), gl::readShader("engine/sky.frag"));
    GLuint id = entry->second;
    state(Shader::Blend::Opaque, false, true, true, false);
    use(id);
    Mat4 p = camera.projection();
    Quat turn = camera.object()->rotation();
    float wide = camera.orthographicSize > 0 ? 0.1f : 1;
    glm::mat3 eye(turn * kRight * (p[0][0] / wide), turn * kUp * (p[1][1] / wide), turn * kForward);
    glUniformMatrix3fv(place(id, "eye"), 1, GL_TRUE, &eye[0][0]);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, backdrop);
    glBindVertexArray(emptyArray);
    for (int i = 0; i < 6; ++i) {
        Vec4 field((static_cast<float>(i % 3) + 0.5f) / 3, (static_cast<float>(i / 3) + 0.5f) / 2, kBackdropShare / 6,
                   kBackdropShare / 4);
        glUniform3fv(place(id, "sideForward"), 1, &kSides[i].forward.x);
        glUniform3fv(place(id, "sideRight"), 1, &kSides[i].right.x);
        glUniform3fv(place(id, "sideUp"), 1, &kSides[i].up.x);
        glUniform4fv(place(id, "field"), 1, &field.x);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
}

void GlRenderer::Gl::drawShadowMap(const CameraView& view) {
    // The map covers what casts a shadow near the camera.
    Vec3 low(1e9f), high(-1e9f);
    std::vector<const DrawItem*> casters;
    for (const DrawItem& item : view.draws) {
        if (!item.renderer || !item.renderer->castsShadow || !item.material->shader() ||
            item.material->shader()->blend != Shader::Blend::Opaque)
            continue;
        Vec3 a, b;
        item.renderer->bounds(a, b);
        if (item.distance > 40) continue;
        low = glm::min(low, a);
        high = glm::max(high, b);
        casters.push_back(&item);
    }
    glActiveTexture(GL_TEXTURE0 + kShadowUnit);
    glBindTexture(GL_TEXTURE_2D, shadowTexture);
    if (casters.empty()) {
        frame.sunView = Mat4(0);
        frame.sunView[3] = Vec4(-1, -1, 0, 1);
        return;
    }
    Vec3 middle = (low + high) * 0.5f;
    float radius = glm::length(high - low) * 0.5f + 0.5f;
    Vec3 to(frame.sunDirection);
    Mat4 view4 = glm::lookAtLH(middle + to * radius * 2.0f, middle, std::abs(to.y) > 0.99f ? kForward : kUp);
    Mat4 projection = glm::orthoLH_NO(-radius, radius, -radius, radius, 0.0f, radius * 4) * view4;
    frame.sunView = glm::translate(Mat4(1), Vec3(0.5f)) * glm::scale(Mat4(1), Vec3(0.5f)) * projection;
    static const std::string vertex = gl::readShader("engine/shadow.vert"), fragment = gl::readShader("engine/shadow.frag");
    auto [entry, fresh] = screenPrograms.try_emplace("shadow", 0);
    if (fresh) entry->second = gl::link("shadow", vertex, fragment);
    GLuint id = entry->second;
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget);
    glViewport(0, 0, kShadowSize, kShadowSize);
    state(Shader::Blend::Opaque, true, true, true, false);
    glClear(GL_DEPTH_BUFFER_BIT);
    use(id);
    glUniformMatrix4fv(place(id, "sunProjection"), 1, GL_FALSE, &projection[0][0]);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    for (const DrawItem* item : casters) {
        const gl::MeshDevice& mesh = gl::prepare(*item->mesh);
        glBindVertexArray(mesh.array);
        glUniformMatrix4fv(place(id, "world"), 1, GL_FALSE, &item->world[0][0]);
        MeshData::Part part = item->mesh->data.parts.empty() ? MeshData::Part{"", 0, static_cast<std::uint32_t>(mesh.indexCount)}
                                                             : item->mesh->data.parts[static_cast<std::size_t>(item->part)];
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t(part.firstIndex) * 4));
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// --- objects

void GlRenderer::Gl::drawItem(const DrawItem& item) {
    const std::shared_ptr<Shader>& shader = item.material->shader();
    if (!shader) return;
    MeshData::Part part;
    if (item.mesh->data.parts.empty())
        part.indexCount = static_cast<std::uint32_t>(item.mesh->data.indices.size());
    else
        part = item.mesh->data.parts[static_cast<std::size_t>(item.part)];
    if (!part.indexCount) return;

    unsigned variant = 0, bit = FirstTexture;
    for (const Shader::Property& p : shader->properties) {
        if (!p.isTexture) continue;
        if (item.material->getTexture(p.name)) variant |= bit;
        bit <<= 1;
    }
    const Lamp* near[kMostLamps];
    int lampCount = 0;
    if (shader->lit) {
        if (item.material->getFloat("_Glossiness") > 0.45f || item.material->getFloat("_Metallic") > 0.1f) variant |= Mirrors;
        if (shadowsOn) variant |= Shadows;
        if (!lamps.empty()) {
            Vec3 low = item.mesh->minimum, high = item.mesh->maximum;
            if (item.renderer) item.renderer->bounds(low, high);
            float worth[kMostLamps];
            for (const Lamp& lamp : lamps) {
                float distance = glm::distance(lamp.position, glm::clamp(lamp.position, low, high));
                if (distance > lamp.range) continue;
                float w = lamp.strength * (1 - distance / lamp.range) + 1e-3f * lamp.range;
                int at = lampCount < kMostLamps ? lampCount++ : kMostLamps;
                while (at > 0 && worth[at - 1] < w) {
                    if (at < kMostLamps) worth[at] = worth[at - 1], near[at] = near[at - 1];
                    --at;
                }
                if (at < kMostLamps) worth[at] = w, near[at] = &lamp;
            }
            if (lampCount) variant |= Lights;
        }
    } else if (beamOn() && shader->blend == Shader::Blend::Opaque)
        variant |= Lights;
    const gl::Program& with = surface(shader, variant);
    if (!with.id) return;
    const gl::MeshDevice& mesh = gl::prepare(*item.mesh);
    state(shader->blend, shader->writesDepth, shader->testsDepth, shader->twoSided, glm::determinant(glm::mat3(item.world)) < 0);
    use(with.id);
    set(with, *item.material);
    if (lampCount) {
        Vec4 places4[kMostLamps], colors[kMostLamps], directions[kMostLamps];
        for (int i = 0; i < lampCount; ++i)
            places4[i] = near[i]->place, colors[i] = near[i]->color, directions[i] = near[i]->direction;
        glUniform4fv(with.lampPlaces, lampCount, &places4[0].x);
        glUniform4fv(with.lampColors, lampCount, &colors[0].x);
        glUniform4fv(with.lampDirections, lampCount, &directions[0].x);
        glUniform1i(with.lampCount, lampCount);
    }
    glUniformMatrix4fv(with.world, 1, GL_FALSE, &item.world[0][0]);
    glBindVertexArray(mesh.array);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(std::size_t(part.firstIndex) * 4));
}

// Drivers make a shader ready when it first draws, which can take a tenth of a second: new materials draw a triangle without
// an area before they are seen.
void GlRenderer::Gl::warmUp(const std::shared_ptr<Material>& material, const MeshRenderer* renderer) {
    static const std::shared_ptr<Mesh> speck = [] {
        MeshData data;
        data.positions.resize(3);
        data.indices = {0, 1, 2};
        return Mesh::create(std::move(data));
    }();
    if (!material->shader()) return;
    if (material->shader()->forInterface)
        coldControls.push_back(material);
    else
        drawItem({renderer, speck, 0, material, Mat4(1), 0});
}

void GlRenderer::Gl::warmUp(bool all) {
    for (auto& loaded : Material::takeLoaded()) cold.push_back(std::move(loaded));
    if (programs.empty()) // particles and flares
        for (const char* shader : {"fade", "additive"})
            for (const std::shared_ptr<Texture>& texture : {std::shared_ptr<Texture>(), Texture::white()})
                if (auto material = Material::create(shader)) material->setTexture(texture), cold.push_back(std::move(material));
    std::erase_if(warm, [](const std::weak_ptr<Material>& material) { return material.expired(); });
    if (std::array light{lamps.empty(), shadowsOn, beamOn()}; light != warmLight) { // other light, other shaders
        warmLight = light;
        for (const std::weak_ptr<Material>& material : std::exchange(warm, {})) cold.push_back(material.lock());
    }
    while (!cold.empty() && (all || hasTime())) {
        std::shared_ptr<Material> material = std::move(cold.back());
        cold.pop_back();
        warmUp(material);
        if (!material->shader()->forInterface) warm.push_back(material);
    }
}

// Effects over the world's image, one program for each mixture.
enum : unsigned { Glow = 1, Blur = 2, Tone = 4, Noise = 8, Smooth = 16 };
static std::string definesOf(unsigned kinds) {
    std::string text;
    for (const char* name : {"BLOOM", "BLUR", "TONE", "NOISE", "SMOOTH"}) {
        if (kinds & 1) text += std::string("#define ") + name + "\n";
        kinds >>= 1;
    }
    return text;
}

// Of the scenes after this one; they have a sun and no lamps.
bool GlRenderer::Gl::prepareAhead() {
    if (const WorldCover* cover = WorldCover::current())
        for (const std::string& folder : cover->ahead)
            if (aheadFolders.insert(folder).second)
                for (auto& kind : materialKinds(folder)) ahead.push_back(std::move(kind));
    if (ahead.empty()) {
        const unsigned plain = Glow | (isSoftware ? Smooth : 0u);
        for (unsigned kinds : {plain, plain | Blur, plain | Tone}) {
            if (aheadFolders.empty() || !warmEffects.insert(kinds).second) continue;
            glBindFramebuffer(GL_FRAMEBUFFER, 0);
            glViewport(0, 0, 0, 0); // nothing shows of it
            state(Shader::Blend::Opaque, false, false, true, false);
            full(screenProgram("effects", definesOf(kinds)));
            return false;
        }
        return coldControls.empty();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, worldTarget().framebuffer);
    auto lampsNow = std::exchange(lamps, {});
    bool shadowsNow = std::exchange(shadowsOn, false);
    while (!ahead.empty() && hasTime()) {
        warmUp(ahead.back());
        material = nullptr; // it goes
        ahead.pop_back();
    }
    lamps = std::move(lampsNow);
    shadowsOn = shadowsNow;
    return false;
}

// What cameras draw into when their image is not the window's own. A graphics card smooths edges at every quality.
gl::Target& GlRenderer::Gl::worldTarget() {
    const float share = Screen::worldScale() * worldShare;
    auto scaled = [share](int pixels) { return std::max(1, static_cast<int>(std::lround(static_cast<float>(pixels) * share))); };
    world.resize(scaled(Screen::width()), scaled(Screen::height()), isSoftware ? 0 : 4, true);
    return world;
}

bool GlRenderer::prepare(const CameraView& view) {
    Gl& g = *gl_;
    if (g.rehearses) return true;
    g.covered = true;
    const WorldCover* cover = WorldCover::current();
    if (view.draws.empty() || !cover) return false;
    if (cover->isCalm() || !g.hasTime()) return g.behind = true, false;
    if (g.skyIsOld) g.updateSky();
    glBindFramebuffer(GL_FRAMEBUFFER, g.worldTarget().framebuffer);
    for (const DrawItem& item : view.draws) {
        std::array<const void*, 3> key{item.renderer, item.renderer ? item.mesh.get() : nullptr, item.material.get()};
        if (g.readied.contains(key)) continue;
        if (!g.hasTime()) return g.behind = true, false;
        g.readied.insert(key);
        g.fresh = true;
        gl::prepare(*item.mesh);
        g.warmUp(std::const_pointer_cast<Material>(item.material), item.renderer);
    }
    g.warmUp(false);
    g.behind |= !g.cold.empty();
    return false;
}

bool GlRenderer::isPrepared() const { return !gl_->behind; }

// --- the renderer

GlRenderer::GlRenderer() : gl_(std::make_unique<Gl>()) {
    ++gl::contextNumber;
    gl::grave() = {};
    Gl& g = *gl_;
    g.worldVertex = gl::readShader("engine/world.vert");
    g.worldFragment = gl::readShader("engine/world.frag");
    g.uiVertex = gl::readShader("engine/interface.vert");
    g.uiFragment = gl::readShader("engine/interface.frag");
    Screen::deviceText = reinterpret_cast<const char*>(glGetString(GL_VERSION));
    g.isSoftware = gl::isSoftware();
    glGenVertexArrays(1, &g.emptyArray);
    glGenBuffers(1, &g.frameBuffer);
    glBindBuffer(GL_UNIFORM_BUFFER, g.frameBuffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(Frame), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, g.frameBuffer);

    glGenFramebuffers(1, &g.skyTarget);
    glGenTextures(1, &g.mirrorCube);
    glBindTexture(GL_TEXTURE_CUBE_MAP, g.mirrorCube);
    for (GLenum face = GL_TEXTURE_CUBE_MAP_POSITIVE_X; face <= GL_TEXTURE_CUBE_MAP_NEGATIVE_Z; ++face)
        glTexImage2D(face, 0, GL_RGBA8, kMirrorSize, kMirrorSize, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glTexParameteri(GL_TEXTURE_CUBE_MAP, wrap, GL_CLAMP_TO_EDGE);
    glGenTextures(1, &g.backdrop);
    glBindTexture(GL_TEXTURE_2D, g.backdrop);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 3 * kBackdropSide, 2 * kBackdropSide, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    if (gl::isDesktop()) glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);

    glGenTextures(1, &g.shadowTexture);
    glBindTexture(GL_TEXTURE_2D, g.shadowTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                 nullptr);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glGenFramebuffers(1, &g.shadowTarget);
    glBindFramebuffer(GL_FRAMEBUFFER, g.shadowTarget);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, g.shadowTexture, 0);
    GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);

    glGenVertexArrays(1, &g.uiArray);
    glGenBuffers(1, &g.uiBuffer);
    glBindVertexArray(g.uiArray);
    glBindBuffer(GL_ARRAY_BUFFER, g.uiBuffer);
    for (GLuint i = 0; i < 9; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
    glDepthFunc(GL_LEQUAL);
    glCullFace(GL_BACK);
}

GlRenderer::~GlRenderer() {
    gl_->programs.clear();
    gl::grave().empty();
}

bool GlRenderer::Gl::mustWait(const Texture& picture) {
    if (!flows || picture.device.data || picture.format == Texture::Format::Alpha || dynamic_cast<const RenderTexture*>(&picture))
        return false;
    const std::size_t bytes = std::size_t{4} * static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height);
    if (newPictures > 0 && newPictures + bytes > 1'500'000) return true;
    newPictures += bytes;
    gl::prepare(picture);
    return false;
}

void GlRenderer::beginFrame() {
    Gl& g = *gl_;
    g.newPictures = 0;
    g.flows = std::exchange(g.lastFrame, Clock::frame()) + 1 == Clock::frame();
    gl::grave().empty();
    g.forgetState();
    g.collectLights();
    if (!g.covered && !g.rehearses) g.readied.clear();
    g.frameStart = std::chrono::steady_clock::now();
    g.covered = g.behind = false;
    g.rehearses = std::exchange(g.rehearsesNext, false);
    g.worldPending = g.windowCleared = false;
    bool effects = false;
    g.worldShare = 1;
    for (Camera* camera : Camera::all()) {
        if (camera->target) continue;
        for (Component* component : camera->object()->components())
            if (auto* effect = dynamic_cast<CameraEffect*>(component); effect && effect->isActive() && effect->amount > 0) {
                effects = true;
                if (auto* redrawn = dynamic_cast<ImageEffect*>(effect))
                    g.worldShare = std::min(g.worldShare, redrawn->resolution);
            }
    }
    g.toWorld = effects || Screen::worldScale() < 0.999f || !g.isSoftware;
}

void GlRenderer::drawCamera(const CameraView& view) {
    Gl& g = *gl_;
    const Camera& camera = *view.camera;
    if (g.skyIsOld && (camera.clear == Camera::Clear::Sky || !view.draws.empty())) g.updateSky();
    if (g.shadowsOn) g.drawShadowMap(view);

    int width = Screen::width(), height = Screen::height();
    if (camera.target) {
        const gl::TextureDevice& target = gl::prepare(*camera.target);
        glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
        width = camera.target->width;
        height = camera.target->height;
    } else if (g.toWorld) {
        glBindFramebuffer(GL_FRAMEBUFFER, g.worldTarget().framebuffer);
        width = g.world.width;
        height = g.world.height;
        g.worldPending = true;
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        g.windowCleared = true;
    }
    auto pixel = [](float share, int of) { return static_cast<int>(std::lround(share * static_cast<float>(of))); };
    int x = pixel(camera.viewport.x, width), y = pixel(camera.viewport.y, height);
    int w = pixel(camera.viewport.x + camera.viewport.width, width) - x,
        h = pixel(camera.viewport.y + camera.viewport.height, height) - y;
    if (w <= 0 || h <= 0) return;
    glViewport(x, y, w, h);
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, w, h);
    g.state(Shader::Blend::Opaque, true, true, false, false);
    if (camera.clear == Camera::Clear::Color) glClearColor(camera.color.r, camera.color.g, camera.color.b, camera.color.a);
    if (camera.clear != Camera::Clear::Nothing)
        glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Clear::Color ? GL_COLOR_BUFFER_BIT : 0u));

    g.frame.viewProjection = camera.projection() * camera.view();
    g.frame.eyeTime = Vec4(camera.object()->position(), static_cast<float>(std::fmod(Clock::time(), 3600.0)));
    glBindBuffer(GL_UNIFORM_BUFFER, g.frameBuffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(Frame), &g.frame, GL_DYNAMIC_DRAW);
    glActiveTexture(GL_TEXTURE0 + kMirrorUnit);
    glBindTexture(GL_TEXTURE_CUBE_MAP, g.mirrorCube);

    if (!camera.target) g.warmUp(true);
    bool sky = camera.clear == Camera::Clear::Sky;
    // A software rasteriser starts to fill pixels at a flush: its threads then work while this one prepares the rest.
    std::size_t drawn = 0, batch = g.isSoftware && view.draws.size() > 60 ? (view.draws.size() + 2) / 3 : SIZE_MAX;
    for (const DrawItem& item : view.draws) {
        if (++drawn % batch == 0) glFlush();
        if (sky && item.material->shader() && item.material->shader()->queue >= 100) { // behind all solid things: fewest pixels
            g.drawSky(camera);
            sky = false;
        }
        g.drawItem(item);
    }
    if (sky) g.drawSky(camera);
    glDisable(GL_SCISSOR_TEST);
}

// Into `glow`.
void GlRenderer::Gl::drawGlow(const gl::Target& image, float threshold) {
    int w = std::max(1, image.width / 8), h = std::max(1, image.height / 8);
    for (gl::Target* target : {&glow, &glowBefore}) target->resize(w, h, 0, false);
    GLuint id = screenProgram("glow");
    use(id);
    glViewport(0, 0, w, h);
    glUniform1i(place(id, "image"), 0);
    glUniform1i(place(id, "before"), 1);
    glUniform3f(place(id, "pixel"), 1 / static_cast<float>(w), 1 / static_cast<float>(h), threshold);
    glBindTexture(GL_TEXTURE_2D, image.texture);
    glActiveTexture(GL_TEXTURE1);
    bool goesOn = std::exchange(glowFrame, Clock::frame()) + 1 == Clock::frame();
    for (int i = goesOn ? 1 : 12; i; --i) { // after a gap it has to settle anew
        std::swap(glow, glowBefore);
        glBindFramebuffer(GL_FRAMEBUFFER, glow.framebuffer);
        glBindTexture(GL_TEXTURE_2D, glowBefore.texture);
        full(id);
    }
    glActiveTexture(GL_TEXTURE0);
}

// Brings the world's image into the window, with the effects of its cameras.
void GlRenderer::Gl::bringIn() {
    if (!worldPending) return;
    worldPending = toWorld = false;
    windowCleared = true;
    gl::Target* image = &world;
    if (world.samples) {
        resolved.resize(world.width, world.height, 0, false);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, world.framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved.framebuffer);
        glBlitFramebuffer(0, 0, world.width, world.height, 0, 0, world.width, world.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        image = &resolved;
    }
    Vec4 blur(0), filter(0), amounts(0);
    float threshold = 1;
    bool smooth = false;
    std::vector<std::pair<Camera*, ImageEffect*>> redrawn;
    for (Camera* camera : Camera::all()) {
        if (camera->target) continue;
        for (Component* component : camera->object()->components()) {
            auto* effect = dynamic_cast<CameraEffect*>(component);
            if (!effect || !effect->isActive() || effect->amount <= 0) continue;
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
                smooth = !world.samples && !Screen::antiAliasing(); // not at medium quality
        }
    }
    state(Shader::Blend::Opaque, false, false, true, false);
    for (const auto& [camera, effect] : redrawn) image = &imageEffects.apply(*effect, *camera, *image, world, emptyArray);
    if (!redrawn.empty()) {
        forgetState();
        state(Shader::Blend::Opaque, false, false, true, false);
    }
    glActiveTexture(GL_TEXTURE0);
    if (amounts.y > 0) drawGlow(*image, threshold);
    unsigned on = (amounts.y > 0 ? Glow : 0u) | (blur.x > 0 ? Blur : 0u) | (amounts.x > 0 || filter.w > 0 ? Tone : 0u) |
                  (amounts.w > 0 ? Noise : 0u) | (smooth ? Smooth : 0u);
    std::string defines = definesOf(on);
    GLuint id = screenProgram("effects", defines);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, Screen::width(), Screen::height());
    use(id);
    glUniform1i(place(id, "image"), 0);
    glUniform1i(place(id, "glow"), 1);
    glUniform4fv(place(id, "blur"), 1, &blur.x);
    glUniform4fv(place(id, "filterBy"), 1, &filter.x);
    glUniform4fv(place(id, "amounts"), 1, &amounts.x);
    glUniform2f(place(id, "size"), static_cast<float>(Screen::width()), static_cast<float>(Screen::height()));
    glUniform1f(place(id, "now"), static_cast<float>(std::fmod(Clock::realTime(), 100.0)));
    if (amounts.y > 0) {
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, glow.texture);
        glActiveTexture(GL_TEXTURE0);
    }
    glBindTexture(GL_TEXTURE_2D, image->texture);
    if (warmEffects.insert(on).second) { // what may come next is made ready too, and drawn over at once
        for (unsigned next : {Blur, Tone})
            if (warmEffects.insert(on | next).second) full(screenProgram("effects", definesOf(on | next)));
    }
    full(id);
}

void GlRenderer::drawInterface(const UiBatch& batch, const RenderTexture* target) {
    Gl& g = *gl_;
    int width = Screen::width(), height = Screen::height();
    if (target) {
        glBindFramebuffer(GL_FRAMEBUFFER, gl::prepare(*target).framebuffer);
        width = target->width;
        height = target->height;
    } else {
        g.bringIn();
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        if (!g.windowCleared) {
            glClearColor(0, 0, 0, 1);
            glClear(GL_COLOR_BUFFER_BIT);
            g.windowCleared = true;
        }
        g.toWorld = false; // what cameras draw from here on lies over the interface
    }
    if (!target && !g.coldControls.empty() && g.hasTime()) {
        UiBatch specks; // nothing shows of them
        std::vector<std::shared_ptr<Material>> later = std::exchange(g.coldControls, {});
        std::shared_ptr<Material> cold = std::move(later.back()); // one at a time: each takes long
        later.pop_back();
        UiQuad speck{.rect = {0, 0, 0, 0}, .bottom = Color(0), .top = Color(0)};
        speck.material = cold.get();
        specks.quads.push_back(speck);
        speck.texture = Texture::white().get();
        specks.quads.push_back(speck);
        drawInterface(specks);
        g.coldControls = std::move(later);
    }
    if (batch.quads.empty()) return;
    glViewport(0, 0, width, height);
    g.state(Shader::Blend::Alpha, false, false, true, false);

    // Runs of quads with the same texture, clip and shader are drawn at once; quads without a texture join any run.
    struct Run {
        std::size_t first, count;
        const Texture* texture;
        const Material* material;
        Rect clip;
        bool clips, plain;
    };
    std::vector<Run> runs;
    g.records.clear();
    for (const UiQuad& q : batch.quads) {
        bool isPlain = q.radii == Vec4(0) && q.slant == 0 && q.border <= 0 && q.softness <= 0 && q.fill >= 1 && q.grayscale <= 0;
        Vec2 half(q.rect.width * 0.5f, q.rect.height * 0.5f), middle(q.rect.x + half.x, q.rect.y + half.y);
        Vec2 xAxis(q.transform[0][0], q.transform[0][1]), yAxis(q.transform[1][0], q.transform[1][1]),
            offset(q.transform[2][0], q.transform[2][1]);
        float grow = q.softness + 1;
        Vec2 reach = glm::abs(xAxis) * (half.x + grow + std::abs(q.slant) * 0.5f) + glm::abs(yAxis) * (half.y + grow);
        Vec2 center = xAxis * middle.x + yAxis * middle.y + offset;
        Vec2 low = center - reach, high = center + reach;
        if (high.x < 0 || high.y < 0 || low.x > static_cast<float>(width) || low.y > static_cast<float>(height)) continue;
        float right = q.clip.x + q.clip.width, up = q.clip.y + q.clip.height;
        if (high.x <= q.clip.x || high.y <= q.clip.y || low.x >= right || low.y >= up) continue;
        bool clips = low.x < q.clip.x || low.y < q.clip.y || high.x > right || high.y > up;
        if (q.texture && !target && g.mustWait(*q.texture)) continue;
        bool small = half.x * half.y < 1000; // the plain shader pays on large areas only
        bool joins = false;
        if (!runs.empty()) {
            Run& last = runs.back();
            bool sameClip = clips == last.clips && (!clips || std::memcmp(&q.clip, &last.clip, sizeof(Rect)) == 0);
            joins = sameClip && !q.material && !last.material && (!q.texture || !last.texture || q.texture == last.texture) &&
                    (isPlain == last.plain || (isPlain && small));
            if (joins && q.texture) last.texture = q.texture;
        }
        if (joins)
            ++runs.back().count;
        else
            runs.push_back({g.records.size(), 1, q.texture, q.material, q.clip, clips, isPlain && !q.material});
        Vec4 uv = q.texture ? Vec4(q.uv.x, q.uv.y, q.uv.width, q.uv.height) : Vec4(-9, -9, 0, 0); // -9: no picture
        g.records.push_back({Vec4(middle, half),
                             q.radii,
                             {q.slant, q.border, q.softness, q.fill},
                             uv,
                             Vec4(xAxis, yAxis),
                             {offset.x, offset.y, static_cast<float>(q.fillTo), q.grayscale},
                             pack(q.bottom),
                             pack(q.top),
                             pack(q.borderColor),
                             0});
    }
    if (runs.empty()) return;
    glBindVertexArray(g.uiArray);
    glBindBuffer(GL_ARRAY_BUFFER, g.uiBuffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(g.records.size() * sizeof(UiRecord)), g.records.data(), GL_STREAM_DRAW);
    for (const Run& run : runs) {
        GLuint id = 0;
        if (run.material && run.material->shader()) {
            unsigned variant = Interface, bit = FirstTexture;
            std::shared_ptr<Material> with = run.material->copy();
            if (run.texture && !with->texture())
                with->setTexture(
                    std::const_pointer_cast<Texture>(std::shared_ptr<const Texture>(std::shared_ptr<void>(), run.texture)));
            for (const Shader::Property& p : with->shader()->properties) {
                if (!p.isTexture) continue;
                if (with->getTexture(p.name)) variant |= bit;
                bit <<= 1;
            }
            const gl::Program& program = g.surface(with->shader(), variant);
            id = program.id;
            g.use(id);
            g.material = nullptr;
            if (id) g.set(program, *with);
            g.material = nullptr; // the copy goes
            glUniform1f(g.place(id, "now"), static_cast<float>(std::fmod(Clock::realTime(), 3600.0)));
        } else {
            auto [entry, fresh] = g.screenPrograms.try_emplace(run.plain ? "interface plain" : "interface", 0);
            if (fresh) {
                std::string defines = run.plain ? "#define PLAIN\n" : "", fragment = defines + g.uiFragment;
                replace(fragment, "SURFACE", "");
                entry->second = gl::link("interface", defines + g.uiVertex, fragment);
            }
            id = entry->second;
            g.use(id);
            GLuint texture = gl::prepare(run.texture ? *run.texture : *Texture::white()).texture;
            glActiveTexture(GL_TEXTURE0);
            glBindTexture(GL_TEXTURE_2D, texture);
        }
        if (!id) continue;
        glUniform2f(g.place(id, "screen"), static_cast<float>(width), static_cast<float>(height));
        if (run.clips) {
            glEnable(GL_SCISSOR_TEST);
            int x = static_cast<int>(std::lround(run.clip.x)), y = static_cast<int>(std::lround(run.clip.y));
            glScissor(x, y, std::max(0, static_cast<int>(std::lround(run.clip.x + run.clip.width)) - x),
                      std::max(0, static_cast<int>(std::lround(run.clip.y + run.clip.height)) - y));
        }
        std::size_t base = run.first * sizeof(UiRecord);
        for (GLuint i = 0; i < 6; ++i)
            glVertexAttribPointer(i, 4, GL_FLOAT, GL_FALSE, sizeof(UiRecord), reinterpret_cast<const void*>(base + i * 16));
        for (GLuint i = 0; i < 3; ++i)
            glVertexAttribPointer(6 + i, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(UiRecord),
                                  reinterpret_cast<const void*>(base + 96 + i * 4));
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(run.count));
        if (run.clips) glDisable(GL_SCISSOR_TEST);
    }
}

void GlRenderer::endFrame() {
    Gl& g = *gl_;
    g.bringIn();
    if (g.rehearses)
        g.behind = true; // what comes after it is looked at in the next frame
    else if (g.covered && !g.behind) {
        if (std::exchange(g.fresh, false))
            g.rehearsesNext = g.behind = true;
        else
            g.behind = !g.prepareAhead();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (!g.windowCleared) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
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
    for (std::size_t i = 3; i < image.size(); i += 4) image[i] = 255;
    int row = Screen::width() * 4;
    std::vector<std::uint8_t> flipped;
    flipped.reserve(image.size());
    for (int y = Screen::height() - 1; y >= 0; --y)
        flipped.insert(flipped.end(), image.begin() + y * row, image.begin() + (y + 1) * row);
    std::ofstream out(pngFile, std::ios::binary);
    const std::vector<std::byte> png = encodePng(Screen::width(), Screen::height(), flipped);
    out.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    return !png.empty() && out.good();
}

void GlRenderer::finish() const { glFinish(); }
