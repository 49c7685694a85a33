/*
 * Gathers the scene's lights and surroundings into one block of uniforms and draws the depth map
 * for the sun's shadows. collect() comes first in a frame and fills in what doesn't depend on the
 * camera. For each camera drawShadowMap(), where shadows are on, writes the matrix that leads into
 * the map, and lookFrom() adds the camera and uploads the block. So lookFrom() has to come last,
 * or the shaders would get the matrix of an earlier view.
 */
#include "engine/desktop/GlLighting.h"

#include <algorithm>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Clock.h"
#include "engine/SceneObject.h"

namespace gl {
namespace {

constexpr int kShadowSize = 1024;

// Squaring stands in for the exact curve from stored to linear light: 0.5 becomes 0.25. The beam's
// and the haze's colours are passed on unsquared.
Vec4 linear(Color c) { return {c.r * c.r, c.g * c.g, c.b * c.b, c.a}; }

} // namespace

const Environment& environment() {
    static const Environment& plain = *new Environment;
    return Environment::current() ? *Environment::current() : plain;
}

Lighting::Lighting(Context& context) : context_(context) {
    glGenBuffers(1, &buffer_);
    glBindBuffer(GL_UNIFORM_BUFFER, buffer_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(Frame), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer_);
}

// When it is first needed: the title's picture doesn't wait for it.
void Lighting::makeShadowMap() {
    glGenTextures(1, &shadowTexture_);
    glBindTexture(GL_TEXTURE_2D, shadowTexture_);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                 nullptr);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    // Reads return the outcome of a depth comparison instead of the depth, and the linear filter
    // blends the outcomes of neighbouring texels.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glGenFramebuffers(1, &shadowTarget_);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowTexture_, 0);
    GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
}

void Lighting::collect() {
    lamps.clear();
    sun = nullptr;
    frame_.beamColor = Vec4(0);
    for (const Light* light : Light::all()) {
        if (light->kind == Light::Kind::Directional) {
            // The strongest directional light becomes the sun; among equals the first stays.
            if (!sun || light->intensity > sun->intensity) sun = light;
            continue;
        }
        if (light->kind == Light::Kind::Beam) {
            // There is room for one beam, so a later one overwrites an earlier. The 1 in the
            // colour's alpha is what beamOn() looks for.
            frame_.beamPlace = Vec4(light->object()->position(), 1 / std::max(light->range * light->range, 1e-4f));
            frame_.beamWay = Vec4(light->object()->forward(), 0);
            frame_.beamColor = Vec4(Vec3(light->color) * light->intensity, 1);
            continue;
        }
        // No cosine is as low as -2, so for a lamp without a cone no direction falls outside. A
        // spot of 60 degrees gets cos 30 = 0.866 as its outer limit and cos 21 = 0.934 as its
        // inner, hence sharp = 14.8. The floor of 0.001 avoids a division by zero for very narrow
        // spots.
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
    frame_.sunDirection = Vec4(sun ? -sun->object()->forward() : Vec3(0, 1, 0), 0);
    frame_.sunColor = sun ? linear(sun->color) * sun->intensity : Vec4(0);
    shadowsOn = sun && sun->shadows;

    const Environment* e = &environment();
    frame_.ambientSky = linear(e->ambientSky);
    frame_.ambientEquator = linear(e->ambientEquator);
    frame_.ambientGround = linear(e->ambientGround);
    frame_.haze = Vec4(Vec3(e->haze), e->hazeDensity * 1.4427f);
    frame_.daylight = e->daylight;
    frame_.settings = {e->exposure, e->wetness, 1.0f / kShadowSize, maths::lerp(0.9f, 1.6f, e->studio)};
}

void Lighting::lookFrom(const Camera& camera) {
    frame_.viewProjection = camera.projection() * camera.view();
    frame_.eyeTime = Vec4(camera.object()->position(), static_cast<float>(std::fmod(Clock::time(), 3600.0)));
    glBindBuffer(GL_UNIFORM_BUFFER, buffer_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(Frame), &frame_, GL_DYNAMIC_DRAW);
}

void Lighting::drawShadowMap(const CameraView& view) {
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
    if (!shadowTexture_) makeShadowMap();
    glBindTexture(GL_TEXTURE_2D, shadowTexture_);
    if (casters.empty()) {
        // This matrix sends every place to (-1, -1, 0). Depth 0 passes the map's less-or-equal
        // test against anything stored, so what an earlier view left there casts no shadow.
        frame_.sunView = Mat4(0);
        frame_.sunView[3] = Vec4(-1, -1, 0, 1);
        return;
    }
    Vec3 middle = (low + high) * 0.5f;
    // The radius of a ball round the casters' box, which fits the map from whatever side the sun
    // looks. A box of 6 x 2 x 3 has a diagonal of 7, giving 4; the eye then stands 8 away, and the
    // ball fills depths 4 to 12 of the 16 covered.
    float radius = glm::length(high - low) * 0.5f + 0.5f;
    Vec3 to(frame_.sunDirection);
    // With the sun almost straight above or below, kUp would run along the line of sight and give
    // no valid view.
    Mat4 view4 = glm::lookAtLH(middle + to * radius * 2.0f, middle, std::abs(to.y) > 0.99f ? kForward : kUp);
    Mat4 projection = glm::orthoLH_NO(-radius, radius, -radius, radius, 0.0f, radius * 4) * view4;
    // Drawing works in -1 to 1 but reading the texture in 0 to 1, hence the halving and then the
    // shift.
    frame_.sunView = glm::translate(Mat4(1), Vec3(0.5f)) * glm::scale(Mat4(1), Vec3(0.5f)) * projection;
    GLuint id = context_.program("shadow");
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget_);
    glViewport(0, 0, kShadowSize, kShadowSize);
    context_.state(Shader::Blend::Opaque, true, true, true, false);
    glClear(GL_DEPTH_BUFFER_BIT);
    context_.use(id);
    glUniformMatrix4fv(context_.place(id, "sunProjection"), 1, GL_FALSE, &projection[0][0]);
    // Pushes the stored depths back a little, so that lit surfaces don't shade themselves through
    // rounding.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    for (const DrawItem* item : casters) {
        const MeshDevice& mesh = prepare(*item->mesh);
        glBindVertexArray(mesh.array);
        glUniformMatrix4fv(context_.place(id, "world"), 1, GL_FALSE, &item->world[0][0]);
        MeshData::Part part = item->mesh->data.parts.empty() ? MeshData::Part{"", 0, static_cast<std::uint32_t>(mesh.indexCount)}
                                                             : item->mesh->data.parts[static_cast<std::size_t>(item->part)];
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t(part.firstIndex) * 4));
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

} // namespace gl
