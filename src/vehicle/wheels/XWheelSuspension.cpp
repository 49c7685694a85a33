/*
 * Sets up the physics wheel for one wheel of a car and notes at each step whether and where it
 * touches the ground. On creation it fetches the body and the physics wheel; init() then fits the
 * radius to the drawn tyre and sets the spring. A separate step can bob the wheel's object and its
 * visible model around the rest heights noted before. The spoiler's switch between two animation
 * states is here as well.
 */
#include "vehicle/wheels/XWheelSuspension.h"

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "vehicle/parts/XSpoiler.h"

REGISTER_COMPONENT(XWheelSuspension);
REGISTER_COMPONENT(XSpoiler);

// Wheels first, then the drivers that ask them.
static const bool stepsFirst [[maybe_unused]] = (setStepOrder<XWheelSuspension>(-30), true);

void XWheelSuspension::describe(Describe& d) {
    d.field("dampForce", &XWheelSuspension::dampForce)
        .field("dampTravel", &XWheelSuspension::dampTravel)
        .field("suspensionHeight", &XWheelSuspension::suspensionHeight);
}

void XWheelSuspension::created() {
    trans = object();
    thisOriginalHeight = trans->localPosition().y;
    rigid = trans->getInParents<RigidBody>();
    roadLayer = Layers::mask("Road") | Layers::mask("Item");
    invertDampTravel = 1 / dampTravel;
    wCollider = trans->getOrAdd<::WheelSuspension>();
    wCollider->groundLayers = Layers::mask("Road") | Layers::mask("JumpingBoard") | 1u;
    // Taken before init() fits the collider's radius, so the ray's length builds on this first
    // value while Radius() gives the fitted one.
    wheelRadius = wCollider->radius;
    trans->setLayer(Layers::index("Wheel"));
}

// Of everything drawn below the object, in its own upright direction.
static float heightOf(const SceneObject* part) {
    float low = 1e30f, high = -1e30f;
    for (const MeshRenderer* renderer : part->getAllInChildren<MeshRenderer>()) {
        if (!renderer->mesh) continue;
        for (int corner = 0; corner < 8; ++corner) {
            Vec3 a = renderer->mesh->minimum, b = renderer->mesh->maximum;
            // The bits of corner pick minimum or maximum for each axis: 5 is a.x, b.y, a.z.
            // Measured along the part's own up, the height does not change when the car leans.
            Vec3 world = renderer->object()->toWorld({corner & 1 ? a.x : b.x, corner & 2 ? a.y : b.y, corner & 4 ? a.z : b.z});
            float height = glm::dot(world - part->position(), part->up());
            low = std::min(low, height);
            high = std::max(high, height);
        }
    }
    // Without a mesh low stays above high, and the 0 tells init() to leave the radius alone.
    return high > low ? high - low : 0;
}

void XWheelSuspension::init(SceneObject* wheelTrans, float, bool reduceMass, bool isAICar) {
    // Changes the field in place, so a second call with reduceMass would scale it again.
    if (reduceMass) dampForce *= 0.1f;
    isAI = isAICar;
    // The two minus signs cancel: a mass of 1200 gives 600 * kGravity.
    fullCompressionSpringForce = -Physics::kGravity * ((rigid ? rigid->mass : 0) * -0.25f * 2);
    rayDis = dampTravel + wheelRadius;
    if (!wheelTrans || !wCollider) return;
    const SceneObject* tyre = wheelTrans->descendant("Tyre");
    // Slightly more than half: a tyre 0.7 high gets a radius of 0.3535.
    if (float height = heightOf(tyre ? tyre : wheelTrans); height > 0) wCollider->radius = 0.505f * height;
    wCollider->center = {0, 0.05f, 0};
    wCollider->travel = 0.2f;
    wCollider->spring = 40000;
    wCollider->damper = 2000;
}

void XWheelSuspension::initSuspension(SceneObject* visibleWheel) {
    wheel = visibleWheel;
    if (wheel) wheelOriginalHeight = wheel->localPosition().y;
}

void XWheelSuspension::physicsStep() {
    if (!wCollider) return;
    isTouchGround = wCollider->isGrounded();
    hit = {wCollider->groundPoint(), wCollider->groundNormal()};
    if (rigid) rigid->setAngularVelocity(Vec3(0)); // only the driving model turns a car
}

void XWheelSuspension::WheelSuspension() {
    onGround = Physics::rayCast(trans->position(), -trans->up(), rayDis, roadLayer, &hitGround);
    isTouchGround = onGround;
    if (isAI) return;
    float dt = Clock::kStep;
    if (onGround)
        suspensionOffset = maths::moveTowards(suspensionOffset, 0, 0.6f * dt);
    else {
        currentSpeed_Y = rigid ? rigid->velocityAt(trans->position()).y : 0;
        float change = currentSpeed_Y - lastSpeed;
        // In the air, gaining upward speed lowers the wheel and losing it raises the wheel. A
        // change of 0.5 allows an offset down to about -0.0375; past that the last branch eases
        // back and takes the present speed as the new base.
        if (change > 0.2f && suspensionOffset > -(suspensionHeight * maths::clamp01(change)))
            suspensionOffset -= 0.8f * dt;
        else if (change < -0.2f && suspensionOffset < suspensionHeight * maths::clamp01(-change))
            suspensionOffset += 0.8f * dt;
        else {
            suspensionOffset = maths::moveTowards(suspensionOffset, 0, 0.8f * dt);
            lastSpeed = currentSpeed_Y;
        }
    }
    auto ease = [&](SceneObject* part, float height) {
        if (!part) return;
        Vec3 at = part->localPosition();
        // Each step covers a share of dt * 10 of the remaining way, so the parts follow the offset
        // softly instead of jumping.
        at.y = maths::lerp(at.y, height + suspensionOffset, dt * 10);
        part->setLocalPosition(at);
    };
    ease(trans, thisOriginalHeight);
    ease(wheel, wheelOriginalHeight);
}

// --- the spoiler

void XSpoiler::started() {
    if (!animator) animator = object()->get<Animator>();
}

void XSpoiler::setSpoilerState(bool state) {
    // Without an animator the flag stays as it was, so the same request still takes effect once
    // there is one.
    if (state == spoilerOpenFlag || !animator) return;
    spoilerOpenFlag = state;
    animator->setInteger("state", state ? 1 : 2);
}
