/*
 * Holds the workings of the scene's graphics components and the size of the screen. The describe()
 * methods tie names to fields, and REGISTER_COMPONENT makes the types known. A MeshRenderer finds
 * its materials and its box in the world, both kept until their sources change. In Camera one step
 * feeds the next: pixelSize() gives aspect(), which shapes projection(), and this with view()
 * serves the frustum and the ways between world, viewport and screen. Screen's values lie in one
 * static struct, which Window sets and cameras without a target read.
 */
#include "engine/graphics/Graphics.h"

#include <algorithm>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Renderer.h"

// --- mesh renderer

void MeshRenderer::describe(Describe& d) {
    d.field("mesh", &MeshRenderer::mesh)
        .field("materials", &MeshRenderer::materials)
        .field("farMesh", &MeshRenderer::farMesh)
        .field("farDistance", &MeshRenderer::farDistance)
        .field("hideDistance", &MeshRenderer::hideDistance)
        .field("castsShadow", &MeshRenderer::castsShadow)
        .field("receivesShadow", &MeshRenderer::receivesShadow)
        .field("mirrorsProbes", &MeshRenderer::mirrorsProbes)
        .field("lightmapIndex", &MeshRenderer::lightmapIndex)
        .field("lightmapScaleOffset", &MeshRenderer::lightmapScaleOffset);
}
REGISTER_COMPONENT(MeshRenderer);

// The list may be longer or shorter than the mesh has parts, and the greater number counts.
int MeshRenderer::materialCount() const { return std::max(mesh ? mesh->partCount() : 0, static_cast<int>(materials.size())); }

// The renderer's own list comes first, then the names that the mesh gives for its parts. Null for
// an index that neither covers. The result may be shared with other renderers; material() gives
// one that can be changed for this one alone.
std::shared_ptr<Material> MeshRenderer::sharedMaterial(int index) const {
    auto i = static_cast<std::size_t>(index);
    if (index < 0) return nullptr;
    if (i < materials.size() && materials[i]) return materials[i];
    if (!mesh) return nullptr;
    // The named materials are loaded once and looked up again only when `mesh` is another object.
    // The weak reference does not keep the old mesh alive.
    if (namedFor_.lock() != mesh) {
        namedFor_ = mesh;
        named_.clear();
        // A part without a name gets a null, so that places in the list still match the numbers of
        // the parts.
        for (const MeshData::Part& part : mesh->data.parts)
            named_.push_back(part.material.empty() ? nullptr : Resources::load<Material>(part.material));
    }
    return i < named_.size() ? named_[i] : nullptr;
}

std::shared_ptr<Material> MeshRenderer::material(int index) {
    auto shared = sharedMaterial(index);
    if (!shared) return nullptr;
    auto i = static_cast<std::size_t>(index);
    if (materials.size() <= i) materials.resize(i + 1);
    if (own_.size() <= i) own_.resize(i + 1);
    // After the first call both lists hold the same copy, so later calls return it. Once someone
    // puts another material into `materials`, the two differ and that one is copied in turn.
    if (own_[i] != shared) materials[i] = own_[i] = shared->copy();
    return materials[i];
}

void MeshRenderer::setMaterials(std::vector<std::shared_ptr<Material>> list) { materials = std::move(list); }

// The last frame counts too, as the present one may not be drawn yet: in frame 100 both 99 and 100
// will do.
bool MeshRenderer::wasVisible() const { return lastDrawn >= Clock::frame() - 1; }

void MeshRenderer::bounds(Vec3& minimum, Vec3& maximum) const {
    if (!mesh) {
        minimum = maximum = object()->position();
        return;
    }
    // The version alone would not do, since two meshes can have the same one; the pointer tells
    // them apart.
    if (boundsPlace_ != object()->placeVersion() || boundsMesh_ != mesh->version || boundsFor_ != mesh.get()) {
        boundsPlace_ = object()->placeVersion();
        boundsMesh_ = mesh->version;
        boundsFor_ = mesh.get();
        const Mat4& world = object()->worldMatrix();
        Vec3 center = (mesh->minimum + mesh->maximum) * 0.5f, half = (mesh->maximum - mesh->minimum) * 0.5f;
        Vec3 middle(world * Vec4(center, 1));
        // Taking the axes without their signs gives the reach of the turned box along each world
        // axis. Half sizes of 2, 1, 1 turned by 90 degrees about y reach 1, 1, 2. The box encloses
        // the mesh, but not always tightly.
        Vec3 reach = glm::abs(Vec3(world[0])) * half.x + glm::abs(Vec3(world[1])) * half.y + glm::abs(Vec3(world[2])) * half.z;
        minimum_ = middle - reach;
        maximum_ = middle + reach;
    }
    minimum = minimum_;
    maximum = maximum_;
}

// --- camera

void Camera::describe(Describe& d) {
    d.field("layers", &Camera::layers)
        .field("clear", &Camera::clear)
        .field("color", &Camera::color)
        .field("nearPlane", &Camera::nearPlane)
        .field("farPlane", &Camera::farPlane)
        .field("fieldOfView", &Camera::fieldOfView)
        .field("orthographicSize", &Camera::orthographicSize)
        .field("viewport", &Camera::viewport)
        .field("order", &Camera::order)
        .field("target", &Camera::target);
}
REGISTER_COMPONENT(Camera);

// The first camera with the tag wins. Null when there is none, so callers have to check.
Camera* Camera::main() {
    for (Camera* camera : all())
        if (camera->object()->tag == "MainCamera") return camera;
    return nullptr;
}

Vec2 Camera::pixelSize() const {
    // The viewport is given in shares of the target or the screen, not in pixels.
    Vec2 whole = target ? Vec2(target->width, target->height) : Vec2(Screen::width(), Screen::height());
    return {whole.x * viewport.width, whole.y * viewport.height};
}

float Camera::aspect() const {
    Vec2 size = pixelSize();
    return size.y > 0 ? size.x / size.y : 1.0f;
}

Mat4 Camera::view() const {
    // The inverse of the camera's place: points are first moved by its position, then turned back.
    // For a unit quaternion the conjugate is that opposite turn. The object's scale is left out.
    Quat turn = glm::conjugate(object()->rotation());
    return glm::translate(glm::mat4_cast(turn), -object()->position());
}

Mat4 Camera::projection() const {
    // Keeps the matrix finite when planes coincide or the picture has no width. The perspective
    // needs a near plane above 0; the parallel view below takes nearPlane as it is.
    float near = std::max(nearPlane, 0.001f), far = std::max(farPlane, near + 0.01f), a = std::max(aspect(), 0.01f);
    // orthographicSize is half the height seen, and above 0 it chooses the parallel view: 5 shows
    // 10 units in height and, at 16 to 9, about 17.8 in width.
    if (orthographicSize > 0)
        return glm::orthoLH_NO(-orthographicSize * a, orthographicSize * a, -orthographicSize, orthographicSize, nearPlane,
                               std::max(farPlane, nearPlane + 0.01f));
    return glm::perspectiveLH_NO(maths::clamp(fieldOfView, 1.0f, 179.0f) * kDegToRad, a, near, far);
}

Vec3 Camera::worldToViewport(Vec3 world) const {
    Vec4 inView = view() * Vec4(world, 1);
    Vec4 clip = projection() * inView;
    // A point level with the eye gives huge numbers here instead of a division by 0. Behind a
    // perspective camera w is negative and x and y come out mirrored, so check that z, the
    // distance ahead, is positive before using them.
    float w = std::abs(clip.w) < 1e-6f ? 1e-6f : clip.w;
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, inView.z};
}

Vec3 Camera::viewportToWorld(Vec3 point) const {
    Mat4 p = projection();
    // point.z is the distance ahead of the camera. In perspective the way to the side grows with
    // it, in the parallel view it does not. With a field of view of 90, the upper edge at distance
    // 10 lies 10 units up.
    float x = point.x * 2 - 1, y = point.y * 2 - 1, depth = orthographicSize > 0 ? 1.0f : point.z;
    Vec3 inView(x * depth / p[0][0], y * depth / p[1][1], point.z);
    return object()->position() + object()->rotation() * inView;
}

Vec3 Camera::worldToScreen(Vec3 world) const {
    Vec3 v = worldToViewport(world);
    Vec2 size = pixelSize();
    // Adds the viewport's own corner, in pixels of the whole picture. For a viewport with x 0.5
    // and width 0.5 on 1280 pixels, size.x is 640 and its left edge lands at 1 * 640. Its width
    // and height must not be 0.
    return {(viewport.x / viewport.width + v.x) * size.x, (viewport.y / viewport.height + v.y) * size.y, v.z};
}

Vec3 Camera::screenToWorld(Vec3 screen) const {
    Vec2 size = glm::max(pixelSize(), Vec2(1e-3f));
    return viewportToWorld(
        {screen.x / size.x - viewport.x / viewport.width, screen.y / size.y - viewport.y / viewport.height, screen.z});
}

Ray Camera::screenToRay(Vec2 screen) const {
    // Two points below the same pixel, one unit apart in depth, give the direction in both kinds
    // of view. The ray starts on the near plane, not at the eye.
    Vec3 from = screenToWorld({screen, nearPlane}), to = screenToWorld({screen, nearPlane + 1});
    return {from, maths::normalized(to - from)};
}

std::array<Vec4, 6> Camera::frustum() const {
    // Transposed, m[i] is a row of the matrix. A point is in view while x, y and z lie between -w
    // and w, so the last row plus or minus another one is a plane with its positive side inwards.
    // The order is left, right, bottom, top, near, far.
    Mat4 m = glm::transpose(projection() * view());
    std::array<Vec4, 6> planes{m[3] + m[0], m[3] - m[0], m[3] + m[1], m[3] - m[1], m[3] + m[2], m[3] - m[2]};
    // With normals of length 1, the planes give true distances.
    for (Vec4& plane : planes) plane /= std::max(glm::length(Vec3(plane)), 1e-9f);
    return planes;
}

bool Camera::sees(Vec3 minimum, Vec3 maximum) const { return isInside(frustum(), minimum, maximum); }

bool isInside(const std::array<Vec4, 6>& planes, Vec3 minimum, Vec3 maximum) {
    for (const Vec4& plane : planes) {
        // The corner that lies farthest inwards; if even this one is outside, the whole box is. A
        // box beyond an edge where two planes meet can still pass, so the answer errs towards
        // visible.
        Vec3 farthest(plane.x > 0 ? maximum.x : minimum.x, plane.y > 0 ? maximum.y : minimum.y,
                      plane.z > 0 ? maximum.z : minimum.z);
        if (glm::dot(Vec3(plane), farthest) + plane.w < 0) return false;
    }
    return true;
}

// --- the other components

void Light::describe(Describe& d) {
    d.field("kind", &Light::kind).field("color", &Light::color).field("intensity", &Light::intensity);
    d.field("range", &Light::range).field("spotAngle", &Light::spotAngle).field("shadows", &Light::shadows);
}
REGISTER_COMPONENT(Light);

void Environment::describe(Describe& d) {
    d.field("skyTop", &Environment::skyTop)
        .field("skyHorizon", &Environment::skyHorizon)
        .field("skyGround", &Environment::skyGround);
    d.field("skyTint", &Environment::skyTint).field("sunSize", &Environment::sunSize).field("stars", &Environment::stars);
    d.field("clouds", &Environment::clouds).field("cityGlow", &Environment::cityGlow).field("aurora", &Environment::aurora);
    d.field("haze", &Environment::haze).field("hazeDensity", &Environment::hazeDensity);
    d.field("ambientSky", &Environment::ambientSky).field("ambientEquator", &Environment::ambientEquator);
    d.field("ambientGround", &Environment::ambientGround).field("exposure", &Environment::exposure);
    d.field("daylight", &Environment::daylight);
    d.field("studio", &Environment::studio).field("wetness", &Environment::wetness);
}
REGISTER_COMPONENT(Environment);

// If there are several, the first in the list counts. Null without one.
Environment* Environment::current() { return all().empty() ? nullptr : all().front(); }

void LensFlare::describe(Describe& d) {
    d.field("color", &LensFlare::color).field("brightness", &LensFlare::brightness);
    d.field("size", &LensFlare::size).field("maxAngle", &LensFlare::maxAngle);
}
REGISTER_COMPONENT(LensFlare);

void ReflectionProbe::describe(Describe& d) { d.field("customBakedTexture", &ReflectionProbe::customBakedTexture); }
REGISTER_COMPONENT(ReflectionProbe);

void ProjectedShadow::describe(Describe& d) {
    d.field("texture", &ProjectedShadow::texture)
        .field("size", &ProjectedShadow::size)
        .field("opacity", &ProjectedShadow::opacity);
    d.field("height", &ProjectedShadow::height).field("cutOff", &ProjectedShadow::cutOff);
    d.field("cutOffDistance", &ProjectedShadow::cutOffDistance);
}
REGISTER_COMPONENT(ProjectedShadow);

void CameraEffect::describe(Describe& d) { d.field("amount", &CameraEffect::amount); }
void RadialBlur::describe(Describe& d) {
    // The fields of the base are not added by themselves; without this call `amount` would be
    // missing.
    CameraEffect::describe(d);
    d.field("center", &RadialBlur::center);
}
void PhotoFilter::describe(Describe& d) {
    CameraEffect::describe(d);
    d.field("color", &PhotoFilter::color);
}
void Bloom::describe(Describe& d) {
    CameraEffect::describe(d);
    d.field("threshold", &Bloom::threshold).field("lensDirt", &Bloom::lensDirt);
}
REGISTER_COMPONENT(RadialBlur);
REGISTER_COMPONENT(Grayscale);
REGISTER_COMPONENT(PhotoFilter);
REGISTER_COMPONENT(Bloom);
REGISTER_COMPONENT(NoiseEffect);
REGISTER_COMPONENT(EdgeSmoothing);

// --- screen

namespace {
// These values hold until Window measures its picture for the first time.
struct {
    int width = 1280, height = 720, antiAliasing = 0;
    float scale = 1;
} screen;
} // namespace

std::string Screen::deviceText;
int Screen::width() { return screen.width; }
int Screen::height() { return screen.height; }
void Screen::setSize(int width, int height) {
    // At least 1, since setResolution() and the conversions of window points divide by or scale
    // with these.
    screen.width = std::max(width, 1);
    screen.height = std::max(height, 1);
}
void Screen::setResolution(int width, int height) {
    // The window keeps its size; only the scale for the world changes. 1280 x 720 on a screen of
    // 2560 x 1440 gives 0.5. The larger ratio is taken, so neither side falls below the wish
    // unless the screen itself is smaller. A later setSize() does not work the scale out again.
    float scale = std::max(static_cast<float>(width) / static_cast<float>(screen.width),
                           static_cast<float>(height) / static_cast<float>(screen.height));
    screen.scale = maths::clamp(scale, 0.1f, 1.0f);
}
float Screen::worldScale() { return screen.scale; }
int Screen::antiAliasing() { return screen.antiAliasing; }
// A wish for 4 or 8 samples is stored as 2 as well; 0 or less turns it off.
void Screen::setAntiAliasing(int samples) { screen.antiAliasing = samples > 0 ? 2 : 0; }
