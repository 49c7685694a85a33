/*
 * Connects colliders, bodies and wheels to PhysicsWorld, which they join when enabled and leave
 * when disabled. Lasting forces and torques add up in a body's own fields for the next step, while
 * impulses and velocity changes alter its velocities at once; a kinematic body takes neither. Code
 * that needs what the world holds, such as a collider's owner, Bullet's inertia or a ray's hits,
 * calls settle() before reading it.
 */
#include "engine/physics/Physics.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/physics/PhysicsWorld.h"

REGISTER_COMPONENT(BoxCollider);
REGISTER_COMPONENT(SphereCollider);
REGISTER_COMPONENT(MeshCollider);
REGISTER_COMPONENT(RigidBody);
REGISTER_COMPONENT(WheelSuspension);

void PhysicsMaterial::describe(Describe& d) {
    d.field("friction", &PhysicsMaterial::friction).field("bounciness", &PhysicsMaterial::bounciness);
}

// --- colliders

Collider::Collider() : state_(std::make_unique<ShapeState>()) { state_->id = ++PhysicsWorld::get().lastId; }
Collider::~Collider() = default;
void Collider::onEnabled() { PhysicsWorld::get().add(this); }
void Collider::onDisabled() { PhysicsWorld::get().remove(this); }

RigidBody* Collider::body() const {
    PhysicsWorld::get().settle();
    return state_->owner;
}

void Collider::describe(Describe& d) { d.field("isTrigger", &Collider::isTrigger).field("material", &Collider::material); }

void BoxCollider::describe(Describe& d) {
    Collider::describe(d);
    d.field("center", &BoxCollider::center).field("size", &BoxCollider::size);
}

void SphereCollider::describe(Describe& d) {
    Collider::describe(d);
    d.field("center", &SphereCollider::center).field("radius", &SphereCollider::radius);
}

void MeshCollider::describe(Describe& d) {
    Collider::describe(d);
    d.field("mesh", &MeshCollider::mesh).field("convex", &MeshCollider::convex);
}

// Swaps the pointer and leaves the old data alone, so whoever still holds the earlier mesh keeps
// it unchanged.
void MeshCollider::setTriangles(MeshData data) { triangles_ = std::make_shared<const MeshData>(std::move(data)); }

// --- bodies

RigidBody::RigidBody() : state_(std::make_unique<BodyState>()) { state_->id = ++PhysicsWorld::get().lastId; }
RigidBody::~RigidBody() = default;
void RigidBody::onEnabled() { PhysicsWorld::get().add(this); }
void RigidBody::onDisabled() { PhysicsWorld::get().remove(this); }

void RigidBody::describe(Describe& d) {
    d.field("mass", &RigidBody::mass)
        .field("useGravity", &RigidBody::useGravity)
        .field("drag", &RigidBody::drag)
        .field("angularDrag", &RigidBody::angularDrag)
        .field("constraints", &RigidBody::constraints)
        .field("centerOfMass", &RigidBody::centerOfMass)
        .field("inertia", &RigidBody::inertia)
        .field("interpolate", &RigidBody::interpolate)
        .field("continuous", &RigidBody::continuous)
        .field("kinematic", &RigidBody::kinematic_)
        .field("velocity", &RigidBody::velocity_)
        .field("angularVelocity", &RigidBody::angularVelocity_);
}

void RigidBody::setVelocity(Vec3 velocity) {
    if (!kinematic_) velocity_ = velocity;
}

void RigidBody::setAngularVelocity(Vec3 radiansPerSecond) {
    if (!kinematic_) angularVelocity_ = radiansPerSecond;
}

void RigidBody::setKinematic(bool kinematic) {
    kinematic_ = kinematic;
    // Clears the gathered forces along with the motion, so that none is left over to act once the
    // body is dynamic again.
    if (kinematic) velocity_ = angularVelocity_ = force_ = torque_ = Vec3(0);
}

Vec3 RigidBody::worldCenterOfMass() const { return object()->position() + object()->rotation() * centerOfMass; }

Vec3 RigidBody::velocityAt(Vec3 worldPoint) const {
    // Spin adds its cross product with the arm from the centre of mass: at 2 rad/s about y, a
    // point 3 m along x gets -6 m/s in z on top of velocity_.
    return velocity_ + glm::cross(angularVelocity_, worldPoint - worldCenterOfMass());
}

void RigidBody::addForce(Vec3 force, ForceMode mode) {
    if (kinematic_) return;
    switch (mode) {
    case ForceMode::Force:
        force_ += force;
        break;
    case ForceMode::Acceleration:
        // Becomes newtons, to add up with plain forces: 2 m/s² on 1000 kg is 2000 N.
        force_ += force * mass;
        break;
    case ForceMode::Impulse:
        velocity_ += force / mass;
        break;
    case ForceMode::VelocityChange:
        velocity_ += force;
        break;
    }
}

void RigidBody::addForceAtPosition(Vec3 force, Vec3 worldPoint, ForceMode mode) {
    addForce(force, mode);
    // The per-mass modes become a real force or impulse first, since addTorque() takes
    // Acceleration and VelocityChange as changes of spin that disregard inertia. For 2 kg, 3 m/s²
    // along z at 1 m along x gives -6 N·m about y.
    bool perMass = mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange;
    Vec3 torque = glm::cross(worldPoint - worldCenterOfMass(), perMass ? force * mass : force);
    addTorque(torque, mode == ForceMode::Force || mode == ForceMode::Acceleration ? ForceMode::Force : ForceMode::Impulse);
}

void RigidBody::addTorque(Vec3 torque, ForceMode mode) {
    if (kinematic_) return;
    if (mode == ForceMode::Force)
        torque_ += torque;
    else if (mode == ForceMode::VelocityChange)
        angularVelocity_ += torque;
    else {
        PhysicsWorld::get().settle();
        // Only Impulse and Acceleration come here, as both need the inertia. While there is no
        // Bullet body, it counts as 1 about each axis.
        btMatrix3x3 inverse = state_->rigid ? state_->rigid->getInvInertiaTensorWorld() : btMatrix3x3::getIdentity();
        if (mode == ForceMode::Impulse)
            angularVelocity_ += fromBullet(inverse * toBullet(torque));
        else
            torque_ += state_->rigid ? fromBullet(inverse.inverse() * toBullet(torque)) : torque;
    }
}

void RigidBody::addExplosionForce(float force, Vec3 position, float radius, float upwards, ForceMode mode) {
    PhysicsWorld::get().settle();
    Vec3 nearest = worldCenterOfMass();
    if (state_->rigid && !state_->colliders.empty()) {
        btVector3 low, high;
        btTransform pose = state_->rigid->getWorldTransform();
        state_->shape->getAabb(btTransform::getIdentity(), low, high);
        // Clamping in the body's own frame finds the point of its box nearest to the blast,
        // however the body is turned. A blast inside the box gives a distance of 0.
        btVector3 local = pose.invXform(toBullet(position));
        local.setMax(low);
        local.setMin(high);
        nearest = fromBullet(pose * local);
    }
    float distance = glm::length(nearest - position);
    if (radius > 0 && distance > radius) return;
    // Full up to half the radius, then falling evenly: with radius 10, a distance of 5 gives 1,
    // 7.5 gives 0.5 and 10 gives 0. A radius of 0 or less means no limit and no fall-off.
    float strength = radius > 0 ? std::min(2 - 2 * distance / radius, 1.0f) : 1;
    // The direction leads to the centre of mass, but the push acts at the nearest point, so it can
    // also spin the body.
    Vec3 away = maths::normalized(worldCenterOfMass() - (position - kUp * upwards));
    addForceAtPosition((away == Vec3(0) ? kUp : away) * force * strength, nearest, mode);
}

// --- wheels

void WheelSuspension::describe(Describe& d) {
    d.field("radius", &WheelSuspension::radius)
        .field("center", &WheelSuspension::center)
        .field("travel", &WheelSuspension::travel)
        .field("spring", &WheelSuspension::spring)
        .field("damper", &WheelSuspension::damper)
        .field("rebound", &WheelSuspension::rebound);
}

void WheelSuspension::onEnabled() { PhysicsWorld::get().wheels.push_back(this); }

void WheelSuspension::onDisabled() {
    std::erase(PhysicsWorld::get().wheels, this);
    grounded_ = false;
    compression_ = 0;
}

Vec3 WheelSuspension::wheelPosition() const {
    // With 0.2 m of travel and 0.05 m pressed, the wheel hangs 0.15 m below `center`; the clamp
    // keeps it from rising above that point.
    return object()->toWorld(center) - object()->up() * (travel - maths::clamp(compression_, 0.0f, travel));
}

// --- the world

void Physics::setCollides(int layerA, int layerB, bool collides) {
    PhysicsWorld& world = PhysicsWorld::get();
    // Set for both orders, so that collides(a, b) and collides(b, a) agree. Layer numbers wrap at
    // 32: 33 acts as 1.
    auto set = [&](int a, int b) {
        unsigned bit = 1u << (b & 31);
        world.collides[a & 31] = collides ? world.collides[a & 31] | bit : world.collides[a & 31] & ~bit;
    };
    set(layerA, layerB);
    set(layerB, layerA);
    world.layersChanged();
}

bool Physics::collides(int layerA, int layerB) { return PhysicsWorld::get().collides[layerA & 31] >> (layerB & 31) & 1; }

bool Physics::rayCast(Vec3 from, Vec3 direction, float length, unsigned layerMask, RayHit* hit) {
    struct Nearest : btCollisionWorld::ClosestRayResultCallback {
        unsigned layers = 0;
        int child = -1;
        using ClosestRayResultCallback::ClosestRayResultCallback;
        // Replaces Bullet's own group and mask test. Triggers have no contact response, so the ray
        // passes through them.
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            auto* object = static_cast<btCollisionObject*>(proxy->m_clientObject);
            return static_cast<unsigned>(proxy->m_collisionFilterGroup) & layers && object->hasContactResponse();
        }
        btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool normalInWorld) override {
            // For a compound shape Bullet reports the child's number as the triangle index. Later
            // hits are never farther than earlier ones, so the value left at the end belongs to
            // the nearest.
            child = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : -1;
            return ClosestRayResultCallback::addSingleResult(result, normalInWorld);
        }
    };
    PhysicsWorld& world = PhysicsWorld::get();
    world.settle();
    // Unit length lets the hit fraction give metres below: 0.2 of a 50 m ray is 10 m.
    direction = maths::normalized(direction);
    btVector3 start = toBullet(from), end = toBullet(from + direction * length);
    Nearest nearest(start, end);
    nearest.layers = layerMask;
    world.world.rayTest(start, end, nearest);
    if (!nearest.hasHit()) return false;
    if (hit) {
        hit->point = fromBullet(nearest.m_hitPointWorld);
        hit->normal = maths::normalized(fromBullet(nearest.m_hitNormalWorld));
        hit->distance = nearest.m_closestHitFraction * length;
        hit->collider = world.colliderOf(nearest.m_collisionObject, nearest.child);
        hit->object = hit->collider ? hit->collider->object() : nullptr;
    }
    return true;
}
