/*
 * Steps a Bullet world at the game's fixed rate and carries poses, velocities and forces between
 * scene objects and Bullet's bodies. New colliders wait in a queue until settle() joins each to
 * the nearest active body at or above it, or makes it a separate static object. simulate() then
 * refreshes what changed, finds the ground under wheels, runs the sub-steps, writes the results
 * back and delivers the contacts. Between steps interpolate() shows blended poses, and
 * beforeStep() must take them back before the game reads or moves anything. The last pose written
 * to an object is remembered, so that a move by the game can be told from the world's own.
 */
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"

// One game step is simulated in four: a car that presses against a wall at speed then slides along it and is not thrown.
static constexpr int kSubSteps = 4;
// Every so many steps the fields of a sleeping body and of its colliders are read. A push, or a new place, wakes it at once.
static constexpr unsigned kLookAtSleepers = 16;
static constexpr float kSubStep = Clock::kStep / kSubSteps;

namespace {

// In place of those that acted so far.
void applyForces(const BodyState& s) {
    // Bullet adds up the forces applied to a body, so the sum is emptied first. Repeated calls, as
    // beginSubStep() makes for bodies on wheels, therefore leave one helping of force and not
    // several.
    s.rigid->clearForces();
    if (s.kinematic) return;
    s.rigid->applyCentralForce(s.force);
    s.rigid->applyTorque(s.torque);
}

// Bullet's origin of a body is its centre of mass, while the object's may lie elsewhere. With
// position (0, 2, 0), no rotation and centre of mass (0, -0.5, 0) the Bullet origin is (0, 1.5,
// 0); simulate() subtracts the same offset on the way back.
btTransform centerPose(Vec3 position, Quat rotation, Vec3 centerOfMass) {
    return btTransform(toBullet(rotation), toBullet(position + rotation * centerOfMass));
}

} // namespace

// Damps and predicts active dynamic bodies. Sleeping ones are passed over, so their predicted pose
// stays as it was and they cost no more than the check.
void Dynamics::predictUnconstraintMotion(btScalar step) {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody* body = m_nonStaticRigidBodies[i];
        if (!body->isActive() || body->isStaticOrKinematicObject()) continue;
        body->applyDamping(step);
        body->predictIntegratedTransform(step, body->getInterpolationWorldTransform());
    }
}

PhysicsWorld& PhysicsWorld::get() {
    static auto* world = new PhysicsWorld; // outlives every static that may still hold a body
    return *world;
}

PhysicsWorld::PhysicsWorld() {
    std::fill(std::begin(collides), std::end(collides), ~0u);
    world.setGravity({0, 0, 0}); // each body brings its own
    // Bounds are renewed for active objects alone. Whoever moves a sleeping object by hand must
    // call updateSingleAabb(), as updateSeparate() does.
    world.setForceUpdateAllAabbs(false);
    findContacts();
    Engine::addToPass(Engine::Pass::BeforeStep, [] { get().beforeStep(); });
    Engine::addToPass(Engine::Pass::Simulate, [] { get().simulate(); });
    Engine::addToPass(Engine::Pass::Interpolate, [] { get().interpolate(); });
}

// Joins the rows of all layers given. A body with colliders on layers 0 and 2 has layers 5 and
// gets collides[0] | collides[2], so it meets whatever either of them meets.
unsigned PhysicsWorld::maskOf(unsigned layers) const {
    unsigned mask = 0;
    for (int i = 0; i < 32; ++i)
        if (layers >> i & 1) mask |= collides[i];
    return mask;
}

// --- colliders

void PhysicsWorld::add(Collider* collider) { arrived.push_back(collider); }

// Works in each state a collider can be in: still queued, part of a body, or separate. One that is
// just queued has neither inBody nor an object, and leaving the queue is all it needs.
void PhysicsWorld::remove(Collider* collider) {
    ShapeState& s = state(collider);
    ++s.generation;
    std::erase(arrived, collider);
    if (s.inBody) {
        if (RigidBody* owner = s.owner) {
            std::erase(state(owner).colliders, collider);
            // The body's compound is not touched here; the flag makes updateShape() build a new
            // one without this collider.
            state(owner).collidersChanged = true;
        }
        s.inBody = false;
    } else if (s.object) {
        dropSeparate(collider);
        std::erase(separate, collider);
    }
    s.owner = nullptr;
}

void PhysicsWorld::settle() {
    if (arrived.empty()) return;
    // The queue is emptied before the loop, so a collider that is added meanwhile waits for the
    // next call and does not disturb the iteration.
    for (Collider* collider : std::exchange(arrived, {})) {
        ShapeState& s = state(collider);
        s.owner = nullptr;
        // Starts at the collider's own object and climbs, so the nearest active body wins. An
        // inactive body is skipped and one further up may take the collider.
        for (SceneObject* o = collider->object(); o && !s.owner; o = o->parent())
            if (auto* body = o->get<RigidBody>(); body && body->isActive()) s.owner = body;
        s.isTrigger = collider->isTrigger;
        // Whatever is neither box nor sphere counts as a mesh, and readFields() casts by this kind
        // without a check. A new collider type needs its own case in both places.
        s.kind = dynamic_cast<BoxCollider*>(collider)      ? ShapeState::Box
                 : dynamic_cast<SphereCollider*>(collider) ? ShapeState::Sphere
                                                           : ShapeState::Mesh;
        // A trigger stays separate even below a body, and follows its object through
        // updateSeparate().
        s.inBody = s.owner && !s.isTrigger;
        if (s.inBody) {
            state(s.owner).colliders.push_back(collider);
            state(s.owner).collidersChanged = true;
        } else {
            separate.push_back(collider);
            s.placeVersion = 0;
            buildSeparate(collider);
        }
    }
    // Bodies that gained or lost a collider get their new compound here, since the collider itself
    // was merely listed above.
    for (RigidBody* body : bodies)
        if (state(body).collidersChanged) updateBody(body);
}

ShapeForm PhysicsWorld::formOf(Collider* collider, const SceneObject* frame) {
    ShapeForm form;
    const SceneObject* o = collider->object();
    if (frame) {
        // Climbs from the collider to the frame, expressing the form in each parent's terms. The
        // frame's own position and rotation stay out, because the rigid body carries them.
        for (; o != frame; o = o->parent()) {
            form.position = o->localPosition() + o->localRotation() * (o->localScale() * form.position);
            form.rotation = o->localRotation() * form.rotation;
            form.scale *= o->localScale();
        }
        // A Bullet pose has no scale, so the frame's scale goes into the offsets and sizes. A
        // child at (1, 0, 0) below a body of scale 2 ends up at (2, 0, 0).
        Vec3 outer = frame->worldScale();
        form.position *= outer;
        form.scale *= outer;
    } else
        form.scale = o->worldScale(); // fixed ones carry their place in the object's transform
    readFields(form, collider);
    return form;
}

// Reads what can change without the object moving. updateSeparate() calls it alone for an unmoved
// collider and so keeps the scale found earlier.
void PhysicsWorld::readFields(ShapeForm& form, Collider* collider) {
    ShapeState& s = state(collider);
    if (s.kind == ShapeState::Box) {
        auto* box = static_cast<BoxCollider*>(collider);
        form.center = box->center;
        form.size = box->size;
    } else if (s.kind == ShapeState::Sphere) {
        auto* sphere = static_cast<SphereCollider*>(collider);
        form.center = sphere->center;
        form.size = Vec3(sphere->radius);
    } else {
        auto* mesh = static_cast<MeshCollider*>(collider);
        // Triangles set directly on the collider go before a named mesh. The name is noted before
        // loading, so a missing mesh is looked up and logged once and not at every step.
        if (!mesh->triangles_ && s.loadedFrom != mesh->mesh) {
            s.loadedFrom = mesh->mesh;
            s.loaded = Resources::load<Mesh>(mesh->mesh); // mostly drawn too
            if (!s.loaded) Log::warning("no mesh '" + mesh->mesh + "' for the collider of " + collider->object()->path());
        }
        form.triangles = mesh->triangles_ ? mesh->triangles_.get() : s.loaded ? &s.loaded->data : nullptr;
        // Bodies and triggers use the hull even if the collider doesn't ask for it. updateShape()
        // relies on this: makeShape() returns null for a concave mesh, and buildSeparate() is
        // where null is handled.
        form.convex = mesh->convex || s.inBody || s.isTrigger;
    }
}

// Returns null for one case, a concave mesh with triangles, which needs the arrays that
// buildSeparate() sets up. A mesh without triangles becomes an empty shape that touches nothing.
std::unique_ptr<btCollisionShape> PhysicsWorld::makeShape(const ShapeForm& form, ShapeState::Kind kind) {
    // A mirrored object has a negative scale, which makes no difference to a box or sphere but
    // would give negative sizes. The hull below keeps the sign, as its points really are mirrored.
    Vec3 scale = glm::abs(form.scale);
    if (kind == ShapeState::Box)
        return std::make_unique<btBoxShape>(toBullet(glm::max(glm::abs(form.size) * scale * 0.5f, Vec3(0.005f))));
    // A sphere can't be stretched, so the largest axis counts: radius 0.5 at scale (1, 3, 2) gives
    // 1.5.
    if (kind == ShapeState::Sphere) return std::make_unique<btSphereShape>(std::max({scale.x, scale.y, scale.z}) * form.size.x);
    auto* triangles = static_cast<const MeshData*>(form.triangles);
    if (!triangles || triangles->indices.empty()) return std::make_unique<btEmptyShape>();
    if (!form.convex) return nullptr;
    auto hull = std::make_unique<btConvexHullShape>();
    // The false puts off the bounds, which would otherwise be worked out again for each point;
    // recalcLocalAabb() does it once after the last.
    for (Vec3 p : triangles->positions) hull->addPoint(toBullet(p * form.scale), false);
    hull->recalcLocalAabb();
    hull->optimizeConvexHull();
    return hull;
}

void PhysicsWorld::buildSeparate(Collider* collider) {
    ShapeState& s = state(collider);
    // The old object goes first, while its bounds still tell which bodies rested on it.
    // fixedChanged() at the end does the same for the new one.
    dropSeparate(collider);
    s.form = formOf(collider, nullptr);
    s.shape = makeShape(s.form, s.kind);
    s.object = std::make_unique<btCollisionObject>();
    if (s.shape) {
        // A shape sits centred on its object, so an offset needs a compound around it. The
        // compound doesn't own its child, which is why s.inner must live as long as s.shape.
        if (s.form.center != Vec3(0)) {
            auto shifted = std::make_unique<btCompoundShape>(false, 1);
            s.inner = std::move(s.shape);
            shifted->addChildShape(btTransform(btQuaternion::getIdentity(), toBullet(s.form.center * s.form.scale)),
                                   s.inner.get());
            s.shape = std::move(shifted);
        }
        s.object->setCollisionShape(s.shape.get());
    } else {
        auto& triangles = *static_cast<const MeshData*>(s.form.triangles);
        // Bullet's mesh arrays refer to the vertices and indices and do not copy them. Both
        // vectors are filled before their addresses are taken and must not grow afterwards.
        s.mesh = std::make_unique<SolidMesh>();
        for (Vec3 p : triangles.positions) s.mesh->vertices.push_back(toBullet(p * s.form.scale));
        s.mesh->indices.assign(triangles.indices.begin(), triangles.indices.end());
        btIndexedMesh part;
        part.m_numTriangles = static_cast<int>(s.mesh->indices.size() / 3);
        part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(s.mesh->indices.data());
        part.m_triangleIndexStride = 3 * sizeof(int);
        part.m_numVertices = static_cast<int>(s.mesh->vertices.size());
        part.m_vertexBase = reinterpret_cast<const unsigned char*>(s.mesh->vertices.data());
        part.m_vertexStride = sizeof(btVector3);
        s.mesh->arrays.addIndexedMesh(part, PHY_INTEGER);
        s.mesh->shape = std::make_unique<SolidMeshShape>(&s.mesh->arrays, true);
        // Edge data takes long for large meshes, so several can be worked on at once. simulate()
        // waits for the result before the first sub-step, and until then the mesh must stay at
        // this address.
        s.mesh->findingEdges = std::async([mesh = s.mesh.get()] { btGenerateInternalEdgeInfo(mesh->shape.get(), &mesh->edges); });
        s.object->setCollisionShape(s.mesh->shape.get());
    }
    int flags = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
    // A trigger is still found by the collision detection but pushes nothing.
    if (s.isTrigger) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    s.object->setCollisionFlags(flags);
    s.object->setUserPointer(collider);
    // The user pointer is a Collider here and a RigidBody in insert(); the index marks which of
    // the two it is.
    s.object->setUserIndex(kSeparate);
    const SceneObject* o = collider->object();
    s.placeVersion = o->placeVersion();
    s.object->setWorldTransform(btTransform(toBullet(o->rotation()), toBullet(o->position())));
    s.layers = 1u << o->layer();
    world.addCollisionObject(s.object.get(), static_cast<int>(s.layers), static_cast<int>(maskOf(s.layers)));
    fixedChanged(collider);
}

// Triggers carry nothing, so they wake nobody. For solid ones the new version makes the
// surroundings gathered for wheels out of date, and findGround() gathers them again.
void PhysicsWorld::fixedChanged(const Collider* collider) {
    if (state(collider).isTrigger) return;
    ++fixedVersion;
    disturbAround(*state(collider).object);
}

// Call it before a solid object goes or moves, and after it came: what rests on it may fall.
void PhysicsWorld::disturbAround(const btCollisionObject& object) {
    // Widens the bounds so that a body resting with a small gap is found as well.
    constexpr float kNear = 0.1f;
    const btBroadphaseProxy* changed = object.getBroadphaseHandle();
    // An object outside the world has no bounds to search with. This lets place() call here from
    // insert(), where the body has just been taken out or was never in.
    if (!changed) return;
    struct Disturber : btBroadphaseAabbCallback {
        btVector3 low, high;
        bool process(const btBroadphaseProxy* proxy) override {
            const auto* other = static_cast<const btCollisionObject*>(proxy->m_clientObject);
            if (!separateCollider(other) && TestAabbAgainstAabb2(proxy->m_aabbMin, proxy->m_aabbMax, low, high))
                state(bodyOf(other)).disturbed = true;
            return true;
        }
    } around;
    around.low = changed->m_aabbMin - btVector3(kNear, kNear, kNear);
    around.high = changed->m_aabbMax + btVector3(kNear, kNear, kNear);
    // A body that is itself in the world lies within its own bounds, so passing it in marks it as
    // disturbed too.
    broadphase.aabbTest(around.low, around.high, around);
}

void PhysicsWorld::dropSeparate(Collider* collider) {
    ShapeState& s = state(collider);
    if (s.object) {
        // Must come before the removal, which takes away the broadphase handle that
        // disturbAround() reads. After that the order runs from user to used: the object, its
        // shape, then the child inside.
        fixedChanged(collider);
        world.removeCollisionObject(s.object.get());
    }
    s.object.reset();
    s.shape.reset();
    s.inner.reset();
    s.mesh.reset();
}

void PhysicsWorld::updateSeparate(Collider* collider) {
    ShapeState& s = state(collider);
    const PhysicsMaterial material = collider->material.value_or(PhysicsMaterial());
    s.object->setFriction(material.friction);
    s.object->setRestitution(material.bounciness);
    const SceneObject* o = collider->object();
    bool moved = s.placeVersion != o->placeVersion();
    // Asleep, it meets no resting bodies, and its bounds are not renewed.
    s.object->forceActivationState(moved ? ACTIVE_TAG : ISLAND_SLEEPING);
    ShapeForm form = s.form;
    if (moved)
        form = formOf(collider, nullptr);
    else
        readFields(form, collider);
    // Size, scale or mesh can't be changed in place, and Bullet takes the layers when an object is
    // added, so either change builds the object anew.
    if (form != s.form || s.layers != 1u << o->layer())
        buildSeparate(collider);
    else if (moved) {
        // Called twice on purpose: first with the bounds of the old place, to wake what rested
        // there, then with those of the new one. updateSingleAabb() must come between, or the
        // second call would search the old place again.
        fixedChanged(collider);
        s.placeVersion = o->placeVersion();
        s.object->setWorldTransform(btTransform(toBullet(o->rotation()), toBullet(o->position())));
        world.updateSingleAabb(s.object.get());
        fixedChanged(collider);
    }
}

// --- bodies

void PhysicsWorld::add(RigidBody* body) {
    BodyState& s = state(body);
    bodies.push_back(body);
    s.collidersChanged = true;
    s.placed = s.drawn = s.still = false;
    // They go back into the queue, so that settle() looks for their owner again and finds this
    // body if it is the nearest. Colliders still queued have neither an object nor a body and are
    // left there.
    for (Collider* collider : body->object()->getAllInChildren<Collider>()) // those that were fixed until now
        if (state(collider).object || state(collider).inBody) {
            remove(collider);
            add(collider);
        }
}

void PhysicsWorld::remove(RigidBody* body) {
    BodyState& s = state(body);
    ++s.generation;
    std::erase(bodies, body);
    if (s.rigid) {
        disturbAround(*s.rigid);
        world.removeRigidBody(s.rigid.get());
    }
    s.rigid.reset();
    // Loops over a copy, because remove() erases from s.colliders. Active colliders are queued
    // again and may join a body further up or become static.
    for (Collider* collider : std::vector(s.colliders)) {
        remove(collider);
        if (collider->isActive()) add(collider);
    }
}

// Compares every collider with the form it was last built from and renews just the shapes that
// differ. A single difference is enough to rebuild the compound around them.
void PhysicsWorld::updateShape(RigidBody* body) {
    BodyState& s = state(body);
    bool changed = s.collidersChanged;
    unsigned layers = 0;
    for (Collider* collider : s.colliders) {
        ShapeState& c = state(collider);
        ShapeForm form = formOf(collider, body->object());
        layers |= 1u << collider->object()->layer();
        if (c.shape && form == c.form) continue;
        c.form = form;
        c.shape = makeShape(form, c.kind);
        changed = true;
    }
    if (s.colliders.empty()) layers = 1u << body->object()->layer();
    if (changed) {
        s.collidersChanged = false;
        s.shape = std::make_unique<btCompoundShape>(true, static_cast<int>(s.colliders.size()));
        for (Collider* collider : s.colliders) {
            const ShapeState& c = state(collider);
            // Children are placed from the centre of mass, the origin of the Bullet body. A
            // collider at (0, 1, 0) with the centre of mass at (0, 0.25, 0) goes to (0, 0.75, 0).
            Vec3 at = c.form.position + c.form.rotation * (c.form.center * c.form.scale) - body->centerOfMass;
            s.shape->addChildShape(btTransform(toBullet(c.form.rotation), toBullet(at)), c.shape.get());
        }
        s.mass = -1; // the inertia follows the shape
    }
    if (s.layers != layers) {
        s.layers = layers;
        // The mark differs from the body's mass, so updateBody() takes the path through insert(),
        // where group and mask are handed to Bullet.
        s.mass = -1;
    }
}

// Into the world, or in again after a change that Bullet only takes on the way in.
void PhysicsWorld::insert(RigidBody* body) {
    BodyState& s = state(body);
    btCollisionShape* shape = s.colliders.empty() ? static_cast<btCollisionShape*>(&s.empty) : s.shape.get();
    s.mass = body->mass;
    s.inertia = body->inertia;
    s.kinematic = body->isKinematic();
    // Bullet takes a mass of 0 for a static body, so a dynamic one gets at least a tiny mass.
    float mass = s.kinematic ? 0 : std::max(body->mass, 1e-4f);
    btVector3 inertia = toBullet(body->inertia);
    // Zero inertia asks for it to be computed from the shape. Without colliders there is none to
    // compute from, and the mass stands in on each axis: 80 gives (80, 80, 80).
    if (body->inertia == Vec3(0)) {
        inertia.setValue(mass, mass, mass);
        if (!s.colliders.empty()) shape->calculateLocalInertia(mass, inertia);
    }
    if (s.kinematic) inertia.setZero();
    s.disturbed = true;
    if (s.rigid) {
        disturbAround(*s.rigid);
        world.removeRigidBody(s.rigid.get());
    } else {
        s.rigid = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(mass, nullptr, shape, inertia));
        s.rigid->setUserPointer(body);
        s.rigid->setSleepingThresholds(0.1f, 0.1f);
        s.placed = false;
    }
    btRigidBody& rigid = *s.rigid;
    rigid.setCollisionShape(shape);
    rigid.setMassProps(mass, inertia);
    // Has to follow setMassProps(), which marks a body of mass 0 as static. A kinematic body must
    // lose that mark, or Bullet would not treat it as one that moves.
    int flags = rigid.getCollisionFlags() & ~(btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT);
    rigid.setCollisionFlags(flags | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                            (s.kinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
    rigid.updateInertiaTensor();
    // The pose is set before the body enters the world, so its first bounds are those of the right
    // place.
    place(body);
    world.addRigidBody(&rigid, static_cast<int>(s.layers), static_cast<int>(maskOf(s.layers)));
    rigid.setGravity({0, 0, 0});
}

// The version is a quick first test. If it differs, the pose decides, so writing the same values
// again does not count as a move. A body not yet placed always counts as moved.
bool PhysicsWorld::movedByGame(const RigidBody* body) const {
    const BodyState& s = state(body);
    const SceneObject* o = body->object();
    return !s.placed ||
           (s.seenVersion != o->placeVersion() && (s.seenPosition != o->position() || s.seenRotation != o->rotation()));
}

// The world's own gravity is zero, so weight is added here as a force that grows with the mass.
btVector3 PhysicsWorld::forceOn(const RigidBody* body) {
    return toBullet(body->force_ - Vec3(0, body->useGravity ? Physics::kGravity * body->mass : 0, 0));
}

// True for a resting body that nobody has pushed, turned or moved since. Mass, drag, materials and
// collider sizes are not compared, so a change to them waits for the next regular look.
bool PhysicsWorld::isLeftAlone(const RigidBody* body) const {
    const BodyState& s = state(body);
    if (!s.still || s.disturbed || s.collidersChanged || !s.layers || s.kinematic || body->kinematic_) return false;
    return body->velocity_ == Vec3(0) && body->angularVelocity_ == Vec3(0) && s.force == forceOn(body) &&
           s.torque == toBullet(body->torque_) && !movedByGame(body);
}

void PhysicsWorld::moveObject(RigidBody* body, Vec3 position, Quat rotation) {
    BodyState& s = state(body);
    SceneObject* o = body->object();
    o->setPlace(position, rotation);
    // Reads the pose back instead of keeping the arguments: conversion through the parents may
    // round it, and movedByGame() compares exactly.
    s.seenPosition = o->position();
    s.seenRotation = o->rotation();
    s.seenVersion = o->placeVersion();
}

// Takes over where the game has put the object.
void PhysicsWorld::place(RigidBody* body) {
    BodyState& s = state(body);
    if (!movedByGame(body) && s.centerOfMass == body->centerOfMass) return;
    const SceneObject* o = body->object();
    if (movedByGame(body)) {
        Vec3 jump = o->position() - s.position;
        // Further than 5 units counts as a jump: (4, 3, 0) gives 25 and is still a move, (4, 4, 0)
        // gives 32 and is not.
        bool far = !s.placed || glm::dot(jump, jump) > 25;
        s.position = s.seenPosition = o->position();
        s.rotation = s.seenRotation = o->rotation();
        if (far) { // nothing is drawn, or pushed, on the way there
            s.lastPosition = s.position;
            s.lastRotation = s.rotation;
            s.jumped = true;
        }
    }
    s.seenVersion = o->placeVersion();
    s.centerOfMass = body->centerOfMass;
    // Comes before the new pose is set, so the neighbours of the old place are woken.
    disturbAround(*s.rigid);
    btTransform pose = centerPose(s.position, s.rotation, s.centerOfMass);
    // A kinematic body that did not jump keeps its Bullet pose, and beginSubStep() leads it to the
    // new one. After a jump both poses are set, because Bullet derives a kinematic body's speed
    // from their difference and would otherwise hurl away what it touches.
    if (!s.kinematic || s.jumped) {
        s.rigid->setWorldTransform(pose);
        s.rigid->setInterpolationWorldTransform(pose);
    }
    s.placed = true;
}

void PhysicsWorld::updateBody(RigidBody* body) {
    BodyState& s = state(body);
    // The children's offsets are measured from the centre of mass, so the compound must be rebuilt
    // when that moves.
    if (s.centerOfMass != body->centerOfMass) s.collidersChanged = true;
    updateShape(body);
    if (!s.rigid || s.mass != body->mass || s.kinematic != body->isKinematic() || s.inertia != body->inertia)
        insert(body);
    else
        place(body);
    btRigidBody& rigid = *s.rigid;
    // The whole body is one Bullet object with one material, taken from its first collider.
    const PhysicsMaterial material =
        s.colliders.empty() ? PhysicsMaterial() : s.colliders.front()->material.value_or(PhysicsMaterial());
    if (rigid.getFriction() != material.friction) s.disturbed = true;
    rigid.setFriction(material.friction);
    rigid.setRestitution(material.bounciness);
    rigid.setDamping(std::clamp(body->drag, 0.0f, 1.0f), std::clamp(body->angularDrag, 0.0f, 1.0f));
    // With continuous set, a sphere of radius 0.4 is swept along the path once a step moves the
    // body more than 0.05. Zero turns this off.
    rigid.setCcdMotionThreshold(body->continuous ? 0.05f : 0);
    rigid.setCcdSweptSphereRadius(body->continuous ? 0.4f : 0);
    int frozen = body->constraints;
    auto free = [frozen](int bit) { return frozen & bit ? 0.0f : 1.0f; };
    btVector3 linear(free(RigidBody::FreezePositionX), free(RigidBody::FreezePositionY), free(RigidBody::FreezePositionZ));
    btVector3 angular(free(RigidBody::FreezeRotationX), free(RigidBody::FreezeRotationY), free(RigidBody::FreezeRotationZ));
    if (rigid.getLinearFactor() != linear || rigid.getAngularFactor() != angular) s.disturbed = true;
    rigid.setLinearFactor(linear);
    rigid.setAngularFactor(angular);
    // Factors hold back forces, not what was moving already.
    body->velocity_ *= fromBullet(linear);
    body->angularVelocity_ *= fromBullet(angular);
    const btVector3 velocity = toBullet(body->velocity_), spin = toBullet(body->angularVelocity_);
    const btVector3 force = forceOn(body), torque = toBullet(body->torque_);
    // simulate() copies Bullet's velocity into the body, so a difference means that something
    // changed it in between. Forces are zeroed after each step, so one that is no longer applied
    // also shows up here and wakes the body.
    if (rigid.getLinearVelocity() != velocity || rigid.getAngularVelocity() != spin || s.force != force || s.torque != torque)
        s.disturbed = true;
    rigid.setLinearVelocity(velocity);
    rigid.setAngularVelocity(spin);
    s.force = force;
    s.torque = torque;
    applyForces(s);
}

// Bullet lets a body rest that has hardly moved for two seconds, until a moving one comes near.
void PhysicsWorld::wakeDisturbed() {
    for (RigidBody* body : bodies) {
        BodyState& s = state(body);
        if (s.kinematic) // needs a step without movement to lose its speed
            s.rigid->forceActivationState(s.disturbed || s.wasDisturbed ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
        else if (s.onWheels || !body->useGravity) // what floats may drift slowly
            s.rigid->forceActivationState(DISABLE_DEACTIVATION);
        else if (s.disturbed) {
            s.rigid->forceActivationState(ACTIVE_TAG);
            s.rigid->setDeactivationTime(0);
        }
        // Kept for one more step: it holds a kinematic body awake and stops simulate() from
        // calling a body still in the step that disturbed it.
        s.wasDisturbed = std::exchange(s.disturbed, false);
    }
}

// No layer has the value 0, so the next update finds a difference and enters everything again with
// fresh masks. isLeftAlone() tests for 0 too, so sleeping bodies are not passed over.
void PhysicsWorld::layersChanged() {
    for (Collider* collider : separate) state(collider).layers = 0;
    for (RigidBody* body : bodies) state(body).layers = 0;
}

// --- wheels

struct PhysicsWorld::WheelRun {
    WheelSuspension* wheel;
    RigidBody* body;
    Vec3 top; // of the wheel's travel, from the centre of mass, in the body's frame
    Vec3 up;  // in the body's frame
    bool overGround = false;
};

// Casts one ray for each wheel per game step. The sub-steps reuse the point and normal as a plane,
// and press() measures against it from the body's current pose.
void PhysicsWorld::findGround(std::vector<WheelRun>& runs) {
    constexpr float kAbove = 0.5f; // finds the ground even when the wheel has sunk into it
    struct Ground : btCollisionWorld::ClosestRayResultCallback {
        unsigned layers = 0;
        using ClosestRayResultCallback::ClosestRayResultCallback;
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            auto* object = static_cast<btCollisionObject*>(proxy->m_clientObject);
            // Accepts solid static objects on the wheel's layers. Triggers and moving bodies are
            // left out, which is why the hit can be taken for a separate collider below.
            return static_cast<unsigned>(proxy->m_collisionFilterGroup) & layers && object->isStaticObject() &&
                   object->hasContactResponse();
        }
    };
    for (WheelSuspension* wheel : wheels) {
        RigidBody* body = wheel->body_;
        if (!body || !body->isActive()) body = wheel->body_ = wheel->object()->getInParents<RigidBody>();
        if (!body || !body->isActive()) continue;
        state(body).onWheels = true;
        const SceneObject* o = wheel->object();
        Vec3 top = o->toWorld(wheel->center), up = o->up();
        Quat inverse = glm::inverse(state(body).rotation);
        WheelRun run{wheel, body, inverse * (top - state(body).position) - body->centerOfMass, inverse * up};
        btVector3 from = toBullet(top + up * kAbove), to = toBullet(top - up * (wheel->travel + wheel->radius));
        Ground ground(from, to);
        ground.layers = wheel->groundLayers;
        btVector3 low = from, high = from;
        low.setMin(to);
        high.setMax(to);
        Surroundings& around = state(body).around;
        // The gathered objects serve as long as they cover this ray and nothing fixed has changed.
        // A new gathering also spans the body's bounds, so its other wheels can share it.
        if (!around.cover(fixedVersion, low, high)) {
            btVector3 bodyLow, bodyHigh;
            state(body).rigid->getAabb(bodyLow, bodyHigh);
            low.setMin(bodyLow);
            high.setMax(bodyHigh);
            around.gather(broadphase, fixedVersion, low, high, toBullet(body->velocity()));
        }
        around.rayTest(ground);
        wheel->grounded_ = ground.hasHit();
        wheel->compression_ = 0;
        if (ground.hasHit()) {
            wheel->point_ = fromBullet(ground.m_hitPointWorld);
            wheel->normal_ = maths::normalized(fromBullet(ground.m_hitNormalWorld));
            wheel->ground_ = separateCollider(ground.m_collisionObject)->object();
            float distance = glm::dot(top - wheel->point_, up);
            // With travel 0.3 and radius 0.4, ground 0.5 below the top gives 0.3 - (0.5 - 0.4) =
            // 0.2. At 0.7 the wheel just touches and the result is 0.
            wheel->compression_ = wheel->travel - (distance - wheel->radius);
        }
        run.overGround = ground.hasHit();
        // Wheels of a kinematic body still report their ground, but no spring force would move it.
        if (!body->isKinematic()) runs.push_back(run);
    }
}

static void press(const WheelSuspension& wheel, btRigidBody& rigid, Vec3 localTop, Vec3 localUp) {
    const btTransform& pose = rigid.getWorldTransform();
    btVector3 arm = pose.getBasis() * toBullet(localTop);
    btVector3 up = pose.getBasis() * toBullet(localUp), normal = toBullet(wheel.groundNormal());
    float upright = up.dot(normal);
    // The divisions below need the wheel to stand reasonably upright on the surface; near a right
    // angle the distance would grow without bound.
    if (upright < 0.2f) return;
    // Turns the height above the plane into a distance along the wheel's own axis: height 0.6 at
    // upright 0.8 gives 0.75.
    float distance = (pose.getOrigin() + arm - toBullet(wheel.groundPoint())).dot(normal) / upright;
    float pressed = wheel.travel - (distance - wheel.radius);
    if (pressed <= 0) return;
    float speed = -rigid.getVelocityInLocalPoint(arm).dot(normal) / upright;
    // Pressed home, the spring meets its stop, which takes the rest of the blow and gives nothing back.
    float force = wheel.spring * std::min(pressed, wheel.travel);
    // Speed is positive while the spring is pressed in. With spring 20000, travel 0.3, pressed
    // 0.35, damper 2000 and speed 1 the force is 6000 + 2000 + 10000 = 18000. On the way out the
    // negative speed takes force away.
    if (speed > 0)
        force += wheel.damper * speed + wheel.spring * 10 * std::max(pressed - wheel.travel, 0.0f);
    else
        force += wheel.rebound * speed;
    // A strong rebound could turn the force round, but a wheel can't pull the body towards the
    // ground.
    if (force <= 0) return;
    // On roads the tyres keep a car from sliding downhill: only walls push sideways.
    btVector3 direction = normal.y() > 0.5f ? btVector3(0, 1, 0) : normal;
    rigid.applyForce(direction * force, arm);
}

// --- one step

void PhysicsWorld::beforeStep() {
    for (RigidBody* body : bodies) {
        BodyState& s = state(body);
        if (!std::exchange(s.drawn, false)) continue;
        if (!movedByGame(body))
            moveObject(body, s.position, s.rotation);
        else { // what the game left alone goes back to where the body really is
            SceneObject* o = body->object();
            Vec3 position = o->position();
            Quat rotation = o->rotation();
            // Position and rotation are judged apart. If the game changed just the position, the
            // blended rotation is replaced by the real one, and place() later takes over the pair.
            o->setPlace(position == s.seenPosition ? s.position : position, rotation == s.seenRotation ? s.rotation : rotation);
        }
    }
}

// A kinematic body goes a part of its way; one on wheels is rid of what its springs did in the last part.
void PhysicsWorld::beginSubStep(RigidBody* body) {
    const BodyState& s = state(body);
    if (s.onWheels) applyForces(s);
    if (!s.kinematic || !s.rigid->isActive()) return;
    btTransform target = centerPose(s.position, s.rotation, s.centerOfMass), now = s.rigid->getWorldTransform();
    // The parts are 1/4, 1/3, 1/2 and 1 of what remains, which makes four equal quarters of the
    // way and ends exactly at the target.
    float part = 1.0f / static_cast<float>(kSubSteps + 1 - subStep);
    s.rigid->setWorldTransform(
        btTransform(now.getRotation().slerp(target.getRotation(), part), now.getOrigin().lerp(target.getOrigin(), part)));
}

void PhysicsWorld::simulate() {
    for (std::size_t i = 0; i < separate.size(); ++i) {
        Collider* collider = separate[i];
        if (state(collider).isTrigger == collider->isTrigger)
            updateSeparate(collider);
        else {
            // Being a trigger decides whether a collider may join a body, so it goes through the
            // queue again. remove() takes it out of the list, and stepping the index back keeps
            // the next one from being skipped.
            remove(collider);
            add(collider);
            --i;
        }
    }
    settle();
    // Follows settle(), which may have built more meshes. get() leaves the future invalid, so each
    // mesh is waited for once.
    for (const Collider* collider : separate)
        if (SolidMesh* mesh = state(collider).mesh.get(); mesh && mesh->findingEdges.valid()) mesh->findingEdges.get();
    attended.clear();
    for (RigidBody* body : bodies) {
        BodyState& s = state(body);
        if (isLeftAlone(body) && ++s.stepsLeftAlone % kLookAtSleepers != 0) continue;
        Quat before = s.rotation; // a turn that the game makes is drawn as a turn
        updateBody(body);
        attended.push_back(body);
        s.velocityBefore = body->velocity_;
        if (!s.jumped) {
            // Read after updateBody(), so a short move by the game is drawn from the new place at
            // once, while the turn starts at the earlier rotation.
            s.lastPosition = s.position;
            s.lastRotation = before;
        }
        s.jumped = false;
    }
    std::vector<WheelRun> runs;
    findGround(runs);
    wakeDisturbed();

    std::map<PairKey, Pair> touches;
    for (subStep = 1; subStep <= kSubSteps; ++subStep) {
        for (RigidBody* body : attended) beginSubStep(body);
        for (const WheelRun& run : runs)
            if (run.overGround) press(*run.wheel, *state(run.body).rigid, run.top, run.up);
        // With 0 as the maximum, Bullet takes exactly one step of the given length and keeps no
        // remainder of its own.
        world.stepSimulation(kSubStep, 0, kSubStep);
        collectTouches(touches);
    }
    for (RigidBody* body : bodies) {
        BodyState& s = state(body);
        // Forces count for one game step; the game must apply them again to keep pushing.
        body->force_ = body->torque_ = Vec3(0);
        if (s.kinematic) continue;
        const btTransform& pose = s.rigid->getWorldTransform();
        body->velocity_ = fromBullet(s.rigid->getLinearVelocity());
        body->angularVelocity_ = fromBullet(s.rigid->getAngularVelocity());
        // A body at rest in an unchanged pose needs no writing back, and interpolate() and
        // isLeftAlone() skip work by the same flag.
        s.still = !s.rigid->isActive() && !s.wasDisturbed && pose == s.pose;
        if (s.still) continue;
        s.pose = pose;
        s.rotation = glm::normalize(fromBullet(pose.getRotation()));
        s.position = fromBullet(pose.getOrigin()) - s.rotation * s.centerOfMass;
        moveObject(body, s.position, s.rotation);
    }
    // Comes last, so contact callbacks see every body in its final pose.
    deliver(touches);
}

void PhysicsWorld::interpolate() {
    float part = ClockControl::stepFraction();
    for (RigidBody* body : bodies) {
        BodyState& s = state(body);
        if (!body->interpolate || s.kinematic || s.still) continue;
        if (movedByGame(body)) {
            if (s.drawn || !s.placed) continue; // moved since the last step: the next one takes it over
            place(body);                        // moved by a contact callback of this frame's steps
        }
        // Blends from the step before to the latest one: from 2 to 4 at part 0.25 gives 2.5. The
        // drawn flag tells beforeStep() to undo it.
        moveObject(body, maths::lerp(s.lastPosition, s.position, part), maths::slerp(s.lastRotation, s.rotation, part));
        s.drawn = true;
    }
}
