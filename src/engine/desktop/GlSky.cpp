/*
 * Paints the sky into textures when the surroundings change and puts it behind a camera's picture.
 * follow() collects the values and marks the pictures as old if one differs; paint() then renews
 * the flat backdrop and the mirror cube, and otherwise returns at once. draw() lays the backdrop's
 * six fields round the camera, and bindMirror() makes the cube available on a texture unit of its
 * own. So follow() and paint() have to come before either of these.
 */
#include "engine/desktop/GlSky.h"

#include <algorithm>

#include "engine/SceneObject.h"
#include "engine/graphics/PictureData.h"

namespace gl {
namespace {

constexpr int kBackdropSide = 512, kMirrorSize = 128;
constexpr float kBackdropShare = 1 - 2.0f / kBackdropSide; // of each field: a rim is left, for smooth seams

// The sides of a cube in the order of the graphics library; right and up follow the rows of their pictures.
constexpr struct {
    Vec3 forward, right, up;
} kSides[] = {{{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},
              {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}}};

} // namespace

Sky::Sky(Context& context) : context_(context) {
    glGenFramebuffers(1, &target_);
    glGenTextures(1, &mirrorCube_);
    glBindTexture(GL_TEXTURE_CUBE_MAP, mirrorCube_);
    for (GLenum face = GL_TEXTURE_CUBE_MAP_POSITIVE_X; face <= GL_TEXTURE_CUBE_MAP_NEGATIVE_Z; ++face)
        glTexImage2D(face, 0, GL_RGBA8, kMirrorSize, kMirrorSize, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    // This filter needs the smaller levels too, which paint() makes; until then the cube is
    // incomplete.
    glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glTexParameteri(GL_TEXTURE_CUBE_MAP, wrap, GL_CLAMP_TO_EDGE);
    // OpenGL ES 3.0 filters across a cube's edges on its own, while desktop OpenGL has to be told.
    if (isDesktop()) glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
}

void Sky::follow(const Environment& surroundings, const Light* sun) {
    Vec3 glow = sun ? Vec3(sun->color) * std::min(sun->intensity, 1.0f) : Vec3(0);
    // paint() hands over the first seven by position and takes `studio` from the eighth, so this
    // order must match its list of names.
    std::vector<Vec4> wanted{surroundings.skyTop,
                             surroundings.skyHorizon,
                             surroundings.skyGround,
                             surroundings.skyTint,
                             Vec4(sun ? -sun->object()->forward() : kUp, 0),
                             Vec4(glow, surroundings.sunSize),
                             Vec4(surroundings.stars, surroundings.clouds, surroundings.cityGlow, surroundings.aurora),
                             Vec4(surroundings.studio, 0, 0, 0)};
    // The mark is only added to here and cleared in paint(), so a change isn't lost if no paint()
    // follows in the same frame.
    isOld_ |= wanted != values_;
    values_ = std::move(wanted);
}

// Of the bound cube, through the bound target. A software rasteriser would first build itself a program for it, at every start.
static void makeMipmapsByHand(GLuint cube) {
    std::vector<std::uint8_t> pixels(kMirrorSize * kMirrorSize * 4);
    for (GLenum face = GL_TEXTURE_CUBE_MAP_POSITIVE_X; face <= GL_TEXTURE_CUBE_MAP_NEGATIVE_Z; ++face) {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, face, cube, 0);
        glReadPixels(0, 0, kMirrorSize, kMirrorSize, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        const std::vector<std::uint8_t> mipmaps = PictureData::mipmapsOf(kMirrorSize, kMirrorSize, pixels);
        const std::uint8_t* level = mipmaps.data();
        // Levels 1 to 7, with sides from 64 down to 1, lie one behind the other. `level` moves on
        // by the size of the one just loaded, at first 64 x 64 x 4 = 16,384 bytes, so that step
        // must come before the halving.
        for (int i = 1, side = kMirrorSize / 2; side > 0; ++i, level += side * side * 4, side /= 2)
            glTexImage2D(face, i, GL_RGBA8, side, side, 0, GL_RGBA, GL_UNSIGNED_BYTE, level);
    }
}

// The sky is painted twice: on the sides of a small cube that things mirror, and on six fields of the flat picture that is drawn
// behind everything, because software rasterisers read cubes slowly.
void Sky::paint() {
    if (!isOld_) return;
    isOld_ = false;
    // drawCamera() puts this number into its fingerprint, so pictures made with the old sky don't
    // count as up to date.
    shows_ = newNumber();
    backdrop_.resize(3 * kBackdropSide, 2 * kBackdropSide, 0, false);
    glBindFramebuffer(GL_FRAMEBUFFER, target_);
    context_.flatState();
    const GLuint id = context_.screenProgram("surroundings", "", "engine/sky.glsl");
    if (!id) return;
    context_.use(id);
    glUniform1i(context_.place(id, "one"), 1);
    const char* values[] = {"skyTop", "skyHorizon", "skyGround", "skyTint", "sunPlace", "sunGlow", "skyExtras"};
    for (std::size_t i = 0; i < std::size(values); ++i) glUniform4fv(context_.place(id, values[i]), 1, &values_[i].x);
    for (bool mirrored : {false, true}) {
        // Only the mirror cube gets `studio` and `houses`; the backdrop is painted with 0 for
        // both.
        glUniform1f(context_.place(id, "studio"), mirrored ? values_[7].x : 0);
        glUniform1f(context_.place(id, "houses"), mirrored ? 1 : 0);
        for (int i = 0; i < 6; ++i) {
            auto face = static_cast<GLenum>(GL_TEXTURE_CUBE_MAP_POSITIVE_X + i);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, mirrored ? face : GL_TEXTURE_2D,
                                   mirrored ? mirrorCube_ : backdrop_.texture, 0);
            if (mirrored)
                glViewport(0, 0, kMirrorSize, kMirrorSize);
            else
                glViewport(i % 3 * kBackdropSide, i / 3 * kBackdropSide, kBackdropSide, kBackdropSide);
            // A side of the cube takes 510 of a field's 512 pixels. The field therefore looks 512
            // / 510 = 1.0039 times as wide, and its rim holds what lies just past the side.
            float wider = mirrored ? 1 : 1 / kBackdropShare;
            Vec3 right = kSides[i].right * wider, up = kSides[i].up * wider;
            glUniform3fv(context_.place(id, "sideForward"), 1, &kSides[i].forward.x);
            glUniform3fv(context_.place(id, "sideRight"), 1, &right.x);
            glUniform3fv(context_.place(id, "sideUp"), 1, &up.x);
            context_.full(id);
        }
    }
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_CUBE_MAP, mirrorCube_);
    if (context_.software)
        makeMipmapsByHand(mirrorCube_);
    else
        glGenerateMipmap(GL_TEXTURE_CUBE_MAP);
}

void Sky::draw(const Camera& camera) {
    GLuint id = context_.program("sky");
    context_.state(Shader::Blend::Opaque, false, true, true, false);
    context_.use(id);
    Mat4 p = camera.projection();
    Quat turn = camera.object()->rotation();
    // A parallel view has no opening angle, so one is made up: a p[1][1] of 0.2 is used as if it
    // were a perspective's 2.
    float wide = camera.orthographicSize > 0 ? 0.1f : 1;
    glm::mat3 eye(turn * kRight * (p[0][0] / wide), turn * kUp * (p[1][1] / wide), turn * kForward);
    // GL_TRUE transposes, so the three columns become rows, and the product with a direction gives
    // its scaled parts to the right and up, and its part forward.
    glUniformMatrix3fv(context_.place(id, "eye"), 1, GL_TRUE, &eye[0][0]);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, backdrop_.texture);
    glBindVertexArray(context_.emptyArray);
    for (int i = 0; i < 6; ++i) {
        // Centre and half size of the field in the texture, without the rim. For i = 4 that is
        // (0.5, 0.75) with 0.166 and 0.249.
        Vec4 field((static_cast<float>(i % 3) + 0.5f) / 3, (static_cast<float>(i / 3) + 0.5f) / 2, kBackdropShare / 6,
                   kBackdropShare / 4);
        glUniform3fv(context_.place(id, "sideForward"), 1, &kSides[i].forward.x);
        glUniform3fv(context_.place(id, "sideRight"), 1, &kSides[i].right.x);
        glUniform3fv(context_.place(id, "sideUp"), 1, &kSides[i].up.x);
        glUniform4fv(context_.place(id, "field"), 1, &field.x);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
}

void Sky::bindMirror() const {
    // kMirrorUnit stays active afterwards, so code that binds another texture has to choose its
    // unit first.
    glActiveTexture(GL_TEXTURE0 + kMirrorUnit);
    glBindTexture(GL_TEXTURE_CUBE_MAP, mirrorCube_);
}

} // namespace gl
