/*
 * Lays a soft four-cornered patch on whatever an object's light ray hits. CalculateShadowGeometry
 * does the work in a fixed order: settle the light direction, build or turn a helper object with
 * four corner children, cast one ray, cull, fade, project the corners onto the plane that was hit,
 * and register with the manager. The batch later reads the corners, colour and normal back from
 * here, so they must be final before registration. A moving shadow runs through this in each
 * frame, a static one at creation and when it is switched to static.
 */
#include "effects/spare/IceShadow.h"

#include "effects/spare/IceShadowManager.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/physics/Physics.h"

REGISTER_COMPONENT(IceShadow);

void IceShadow::describe(Describe& d) {
    d.field("maxProjectionDistance", &IceShadow::maxProjectionDistance)
        .field("girth", &IceShadow::girth)
        .field("shadowHoverHeight", &IceShadow::shadowHoverHeight)
        .field("layerMask", &IceShadow::layerMask)
        .field("shadowMaterial", &IceShadow::shadowMaterial)
        .field("isStatic", &IceShadow::isStatic)
        .field("useLightSource", &IceShadow::useLightSource)
        .field("lightSource", &IceShadow::lightSource)
        .field("lightDirection", &IceShadow::lightDirection)
        .field("isPerspectiveProjection", &IceShadow::isPerspectiveProjection)
        .field("doVisibilityCulling", &IceShadow::doVisibilityCulling)
        .field("uvs", &IceShadow::uvs)
        .field("aspectRatio", &IceShadow::aspectRatio)
        .field("offset", &IceShadow::offset);
}

void IceShadow::created() {
    _isStatic = isStatic;
    if (!shadowMaterial) shadowMaterial = Resources::load<Material>("Shadow/IceShadowMaterial");
    if (!shadowMaterial) Log::warning("Shadow Material is not set for " + object()->name);
    if (isStatic) CalculateShadowGeometry(false);
}

void IceShadow::frame() {
    if (isStatic != _isStatic) {
        // The old key is kept because the batch is looked up by it, and shadowMaterial may have
        // changed since the shadow was registered. Becoming static registers first and then
        // rebuilds the static batch. Leaving it removes the shadow from the old static batch, and
        // the last line of this method puts it in a moving one in the same frame.
        const IceShadowMeshKey before = std::exchange(meshKey, {shadowMaterial, isStatic});
        if (isStatic) CalculateShadowGeometry(false);
        if (IceShadowManager* manager = IceShadowManager::Manager())
            manager->RecalculateStaticGeometry(isStatic ? nullptr : this, isStatic ? meshKey : before);
        _isStatic = isStatic;
    }
    if (!isStatic) CalculateShadowGeometry(false);
}

// Leaves a unit vector in lightDirection, which turn() and project() rely on. It fails only when
// the lamp sits exactly at the object, where there is no direction to normalise.
bool IceShadow::findLight() {
    if (useLightSource && !lightSource) {
        useLightSource = false;
        Log::warning("No light source object given using light direction vector.");
    }
    if (useLightSource) {
        const Vec3 way = object()->position() - lightSource->position();
        if (way == Vec3(0)) return false;
        lightDirection = glm::normalize(way);
    } else if (lightDirection != _lightDirection || lightDirection == Vec3(0)) {
        if (lightDirection == Vec3(0)) {
            Log::warning("Light Direction vector cannot be zero. assuming -y.");
            lightDirection = -kUp;
        }
        lightDirection = _lightDirection = glm::normalize(lightDirection);
    }
    return true;
}

// The patch points where its object does; when that looks along the light, where its upper side does.
Quat IceShadow::turn() const {
    const Vec3 forward = object()->forward();
    // A forward axis parallel to the light would shrink to zero when projected on the plane. The
    // limit 0.9 switches to the upper axis within about 26 degrees of the light; being at right
    // angles to forward, that axis cannot be parallel too.
    const Vec3 axis = std::abs(glm::dot(forward, lightDirection)) < 0.9f ? forward : object()->up();
    return maths::lookRotation(maths::projectOnPlane(axis, lightDirection), -lightDirection);
}

void IceShadow::buildFrame() {
    if (!shadowCaster) {
        destroyNow(object()->child("IceShadow"));
        shadowCaster = SceneObject::create("IceShadow", object());
        for (std::size_t i = 0; i < 4; ++i) cornerGOs[i] = SceneObject::create("c" + std::to_string(i), shadowCaster.get());
    }
    // The rotation comes first because forward and right are read from it. The corners go round in
    // a ring, the order in which the batch assigns texture corners and triangles. With girth 2 and
    // aspectRatio 0.5 the patch is 4 long and 2 wide. The offset is applied last, so that it moves
    // the caster together with its corner children.
    shadowCaster->setRotation(turn());
    const Vec3 middle = shadowCaster->position(), along = shadowCaster->forward() * girth;
    const Vec3 across = shadowCaster->right() * girth * aspectRatio;
    const Vec3 places[] = {along - across, along + across, across - along, -along - across};
    for (std::size_t i = 0; i < 4; ++i) cornerGOs[i]->setPosition(middle + places[i]);
    // Lets a girth written straight to the field be noticed at the next computation. The aspect
    // ratio and the offset are not compared, so they need their setters, which force a rebuild.
    _girth = girth;
    shadowCaster->setLocalPosition(offset);
}

void IceShadow::CalculateShadowGeometry(bool force) {
    if (!shadowMaterial || !findLight()) return;
    if (!shadowCaster || force || girth != _girth) buildFrame();

    RayHit hit;
    isGoodPlaneIntersect = maxProjectionDistance > 0 && Physics::rayCast(shadowCaster->position(), lightDirection,
                                                                         maxProjectionDistance, layerMask.bits, &hit);
    if (!isGoodPlaneIntersect) return;
    IceShadowManager* manager = IceShadowManager::Manager();
    const bool perspective = useLightSource && isPerspectiveProjection;
    // This test needs only the hit point, so it can save the projection. A patch thrown from a
    // lamp may grow beyond girth and is tested further down by its real corners.
    if (doVisibilityCulling && !isPerspectiveProjection && !manager->sees(hit.point - girth, hit.point + girth)) return;

    // Follows the object's turns softly, the short way round.
    const Quat now = shadowCaster->rotation(), wanted = turn();
    // A quaternion and its negative mean the same turn, so the sign is chosen to match the present
    // one before blending, and the sum is normalised back to unit length. The step is one
    // hundredth per call, not per second: after 100 calls roughly 37 % of a small difference is
    // left.
    shadowCaster->setRotation(glm::normalize(now * 0.99f + (glm::dot(now, wanted) < 0 ? -wanted : wanted) * 0.01f));

    // With a reach of 100 and a hover height of 0.2, a hit at 50.2 gives 0.5. Hits nearer than the
    // hover height give more than 1 and are clamped. A negative result needs a negative hover
    // height, as the ray itself ends at the reach.
    const float fade = 1 - (hit.distance - shadowHoverHeight) / maxProjectionDistance;
    if (fade < 0) return;
    _color.a = maths::clamp01(fade);
    _normal = hit.normal;
    if (!project(hit.point - shadowHoverHeight * lightDirection)) return;
    if (perspective && doVisibilityCulling) {
        Vec3 low = hit.point, high = hit.point;
        for (Vec3 corner : _corners) {
            low = glm::min(low, corner);
            high = glm::max(high, corner);
        }
        if (!manager->sees(low, high)) return;
    }
    meshKey = {shadowMaterial, isStatic};
    manager->registerGeometry(this, meshKey);
}

// Throws the corners on the plane through `ground`.
bool IceShadow::project(Vec3 ground) {
    const bool perspective = useLightSource && isPerspectiveProjection;
    // Cuts a line with the plane: a marker at height 3, light straight down and ground at 0.2 give
    // a slope of -1 and a distance of 2.8. A line almost parallel to the plane has no usable cut.
    // One failing corner gives up the whole patch; earlier corners are overwritten by then, but
    // the caller registers nothing.
    for (std::size_t i = 0; i < 4; ++i) {
        const Vec3 marker = cornerGOs[i]->position(), from = perspective ? lightSource->position() : marker;
        const Vec3 way = perspective ? maths::normalized(marker - from) : lightDirection;
        const float slope = glm::dot(way, _normal);
        const float distance = std::abs(slope) < 1e-6f ? 0 : glm::dot(ground - from, _normal) / slope;
        // A corner may lie below the ground already, but a lamp only shines forwards.
        if (perspective ? distance <= 0 : std::abs(slope) < 1e-6f) return isGoodPlaneIntersect = false;
        _corners[i] = from + way * distance;
    }
    return true;
}
