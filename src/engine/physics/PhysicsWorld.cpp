#include "engine/physics/PhysicsWorld.h"

#include <algorithm>

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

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

// An object's user pointer is its Collider when this is set, else its RigidBody.
constexpr int kSeparate = 1;

Collider* separateCollider(const btCollisionObject* object) {
    return object->getUserIndex() == kSeparate ? static_cast<Collider*>(object->getUserPointer()) : nullptr;
}
RigidBody* bodyOf(const btCollisionObject* object) {
    return object->getUserIndex() == kSeparate ? PhysicsWorld::state(separateCollider(object)).owner.get()
                                               : static_cast<RigidBody*>(object->getUserPointer());
}

struct PairFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        if (!(a->m_collisionFilterGroup & b->m_collisionFilterMask) || !(b->m_collisionFilterGroup & a->m_collisionFilterMask))
            return false;
        auto* first = static_cast<btCollisionObject*>(a->m_clientObject);
        auto* second = static_cast<btCollisionObject*>(b->m_clientObject);
        bool firstTriggers = !first->hasContactResponse(), secondTriggers = !second->hasContactResponse();
        if (firstTriggers && secondTriggers) return false;
        RigidBody *firstBody = bodyOf(first), *secondBody = bodyOf(second);
        if (firstBody == secondBody) return false; // both fixed, or of one body
        if (firstTriggers || secondTriggers) return true;
        return !first->isStaticOrKinematicObject() || !second->isStaticOrKinematicObject();
    }
};

bool isOnWheels(const btCollisionObject& object) {
    return !separateCollider(&object) && PhysicsWorld::state(bodyOf(&object)).onWheels;
}

// What lies loose slows a car, but never lifts it: where it would, it pushes level.
void keepOnWheels(btManifoldPoint& point, const btCollisionObject& first, const btCollisionObject& second) {
    btVector3& normal = point.m_normalWorldOnB; // towards the first
    const bool isFirst = normal.y() > 0;
    const btCollisionObject &lifted = isFirst ? first : second, &below = isFirst ? second : first;
    if (!isOnWheels(lifted) || isOnWheels(below) || below.isStaticOrKinematicObject()) return;
    constexpr float kSteep = 0.1f; // tells no direction
    if (normal.x() * normal.x() + normal.z() * normal.z() < kSteep * kSteep)
        normal = first.getWorldTransform().getOrigin() - second.getWorldTransform().getOrigin();
    normal.setY(0);
    normal.safeNormalize();
    point.m_positionWorldOnB = point.m_positionWorldOnA - normal * point.m_distance1;
    point.m_localPointB = second.getWorldTransform().invXform(point.m_positionWorldOnB);
}

// A mesh's inner edges and open rims must neither trip a car nor lift it: a normal that doesn't point out of the face becomes the
// face's own. Bullet always makes the mesh the second object.
bool contactAdded(btManifoldPoint& point, const btCollisionObjectWrapper* other, int, int, const btCollisionObjectWrapper* mesh,
                  int part, int index) {
    if (mesh->getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) {
        keepOnWheels(point, *other->getCollisionObject(), *mesh->getCollisionObject());
        return true;
    }
    btAdjustInternalEdgeContacts(point, mesh, other, part, index);
    btVector3 face;
    static_cast<const btTriangleShape*>(mesh->getCollisionShape())->calcNormal(face);
    face = mesh->getWorldTransform().getBasis() * face;
    if (point.m_normalWorldOnB.dot(face) > 0.3f) return true;
    point.m_normalWorldOnB = face;
    point.m_distance1 = 0;
    point.m_positionWorldOnB = point.m_positionWorldOnA;
    point.m_localPointB = mesh->getCollisionObject()->getWorldTransform().invXform(point.m_positionWorldOnB);
    return true;
}

// Whether a trigger's pair was already found touching in this step.
bool isEntered(const btBroadphasePair& pair) {
    static btManifoldArray manifolds;
    manifolds.resize(0);
    pair.m_algorithm->getAllContactManifolds(manifolds);
    for (int i = 0; i < manifolds.size(); ++i)
        for (int k = 0; k < manifolds[i]->getNumContacts(); ++k)
            if (manifolds[i]->getContactPoint(k).getDistance() <= 0) return true;
    return false;
}

// The bounds of a road or a barrier around a whole track hold every car: most of the time none of its triangles is near.
void testPair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
    btBroadphaseProxy *body = pair.m_pProxy0, *fixed = pair.m_pProxy1;
    auto objectOf = [](btBroadphaseProxy* proxy) { return static_cast<btCollisionObject*>(proxy->m_clientObject); };
    auto shapeOf = [&](btBroadphaseProxy* proxy) { return objectOf(proxy)->getCollisionShape(); };
    if (!objectOf(body)->isActive() && !objectOf(fixed)->isActive()) return;
    PhysicsWorld& world = PhysicsWorld::get();
    if (!objectOf(body)->hasContactResponse() || !objectOf(fixed)->hasContactResponse()) {
        if (world.subStep == 1 || !pair.m_algorithm || !isEntered(pair))
            btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
        return;
    }
    if (shapeOf(body)->getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) std::swap(body, fixed);
    btCollisionObject* object = objectOf(body);
    if (shapeOf(fixed)->getShapeType() != TRIANGLE_MESH_SHAPE_PROXYTYPE || !shapeOf(body)->isCompound() ||
        separateCollider(object))
        return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);

    Surroundings& around = PhysicsWorld::state(bodyOf(object)).around;
    if (!around.cover(world.fixedVersion, body->m_aabbMin, body->m_aabbMax))
        around.gather(world.broadphase, world.fixedVersion, body->m_aabbMin, body->m_aabbMax,
                      static_cast<btRigidBody*>(object)->getLinearVelocity());
    if (NearMesh* near = around.touched(objectOf(fixed), *object)) {
        near->mesh->shape->close = &near->close;
        btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
        near->mesh->shape->close = nullptr;
    } else if (pair.m_algorithm) // forgets old contacts
        world.broadphase.getOverlappingPairCache()->cleanOverlappingPair(pair, &dispatcher);
}

// In place of those that acted so far.
void applyForces(const BodyState& s) {
    s.rigid->clearForces();
    if (s.kinematic) return;
    s.rigid->applyCentralForce(s.force);
    s.rigid->applyTorque(s.torque);
}

btTransform centerPose(Vec3 position, Quat rotation, Vec3 centerOfMass) {
    return btTransform(toBullet(rotation), toBullet(position + rotation * centerOfMass));
}

// Still there and asleep: its contacts with others that sleep stay as they are, and nobody is told of them.
bool sleeps(const Party& party) {
    if (party.body && !party.isTrigger) {
        const BodyState& s = PhysicsWorld::state(party.body);
        return s.generation == party.generation && s.rigid && !s.rigid->isActive();
    }
    if (!party.collider) return false;
    const ShapeState& s = PhysicsWorld::state(party.collider);
    return s.generation == party.generation && s.object && !s.object->isActive();
}

} // namespace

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
    static PairFilter filter;
    std::fill(std::begin(collides), std::end(collides), ~0u);
    world.setGravity({0, 0, 0}); // each body brings its own
    world.setForceUpdateAllAabbs(false);
    world.getPairCache()->setOverlapFilterCallback(&filter);
    dispatcher.setNearCallback(testPair);
    gContactAddedCallback = contactAdded;
    Engine::addToPass(Engine::Pass::BeforeStep, [] { get().beforeStep(); });
    Engine::addToPass(Engine::Pass::Simulate, [] { get().simulate(); });
    Engine::addToPass(Engine::Pass::Interpolate, [] { get().interpolate(); });
}

unsigned PhysicsWorld::maskOf(unsigned layers) const {
    unsigned mask = 0;
    for (int i = 0; i < 32; ++i)
        if (layers >> i & 1) mask |= collides[i];
    return mask;
}

// --- colliders

void PhysicsWorld::add(Collider* collider) { arrived.push_back(collider); }

void PhysicsWorld::remove(Collider* collider) {
    ShapeState& s = state(collider);
    ++s.generation;
    std::erase(arrived, collider);
    if (s.inBody) {
        if (RigidBody* owner = s.owner) {
            std::erase(state(owner).colliders, collider);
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
    for (Collider* collider : std::exchange(arrived, {})) {
        ShapeState& s = state(collider);
        s.owner = nullptr;
        for (SceneObject* o = collider->object(); o && !s.owner; o = o->parent())
            if (auto* body = o->get<RigidBody>(); body && body->isActive()) s.owner = body;
        s.isTrigger = collider->isTrigger;
        s.kind = dynamic_cast<BoxCollider*>(collider)      ? ShapeState::Box
                 : dynamic_cast<SphereCollider*>(collider) ? ShapeState::Sphere
                                                           : ShapeState::Mesh;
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
    for (RigidBody* body : bodies)
        if (state(body).collidersChanged) updateBody(body);
}

ShapeForm PhysicsWorld::formOf(Collider* collider, const SceneObject* frame) {
    ShapeForm form;
    const SceneObject* o = collider->object();
    if (frame) {
        for (; o != frame; o = o->parent()) {
            form.position = o->localPosition() + o->localRotation() * (o->localScale() * form.position);
            form.rotation = o->localRotation() * form.rotation;
            form.scale *= o->localScale();
        }
        Vec3 outer = frame->worldScale();
        form.position *= outer;
        form.scale *= outer;
    } else
        form.scale = o->worldScale(); // fixed ones carry their place in the object's transform
    readFields(form, collider);
    return form;
}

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
        if (!mesh->triangles_ && s.loadedFrom != mesh->mesh) {
            s.loadedFrom = mesh->mesh;
            s.loaded = Resources::load<Mesh>(mesh->mesh); // mostly drawn too
            if (!s.loaded) Log::warning("no mesh '" + mesh->mesh + "' for the collider of " + collider->object()->path());
        }
        form.triangles = mesh->triangles_ ? mesh->triangles_.get() : s.loaded ? &s.loaded->data : nullptr;
        form.convex = mesh->convex || s.inBody || s.isTrigger;
    }
}

std::unique_ptr<btCollisionShape> PhysicsWorld::makeShape(const ShapeForm& form, ShapeState::Kind kind) {
    Vec3 scale = glm::abs(form.scale);
    if (kind == ShapeState::Box)
        return std::make_unique<btBoxShape>(toBullet(glm::max(glm::abs(form.size) * scale * 0.5f, Vec3(0.005f))));
    if (kind == ShapeState::Sphere) return std::make_unique<btSphereShape>(std::max({scale.x, scale.y, scale.z}) * form.size.x);
    auto* triangles = static_cast<const MeshData*>(form.triangles);
    if (!triangles || triangles->indices.empty()) return std::make_unique<btEmptyShape>();
    if (!form.convex) return nullptr;
    auto hull = std::make_unique<btConvexHullShape>();
    for (Vec3 p : triangles->positions) hull->addPoint(toBullet(p * form.scale), false);
    hull->recalcLocalAabb();
    hull->optimizeConvexHull();
    return hull;
}

void PhysicsWorld::buildSeparate(Collider* collider) {
    ShapeState& s = state(collider);
    dropSeparate(collider);
    s.form = formOf(collider, nullptr);
    s.shape = makeShape(s.form, s.kind);
    s.object = std::make_unique<btCollisionObject>();
    if (s.shape) {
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
        s.mesh->findingEdges = std::async([mesh = s.mesh.get()] { btGenerateInternalEdgeInfo(mesh->shape.get(), &mesh->edges); });
        s.object->setCollisionShape(s.mesh->shape.get());
    }
    int flags = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
    if (s.isTrigger) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    s.object->setCollisionFlags(flags);
    s.object->setUserPointer(collider);
    s.object->setUserIndex(kSeparate);
    const SceneObject* o = collider->object();
    s.placeVersion = o->placeVersion();
    s.object->setWorldTransform(btTransform(toBullet(o->rotation()), toBullet(o->position())));
    s.layers = 1u << o->layer();
    world.addCollisionObject(s.object.get(), static_cast<int>(s.layers), static_cast<int>(maskOf(s.layers)));
    fixedChanged(collider);
}

void PhysicsWorld::fixedChanged(const Collider* collider) {
    if (state(collider).isTrigger) return;
    ++fixedVersion;
    disturbAround(*state(collider).object);
}

// Call it before a solid object goes or moves, and after it came: what rests on it may fall.
void PhysicsWorld::disturbAround(const btCollisionObject& object) {
    constexpr float kNear = 0.1f;
    const btBroadphaseProxy* changed = object.getBroadphaseHandle();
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
    broadphase.aabbTest(around.low, around.high, around);
}

void PhysicsWorld::dropSeparate(Collider* collider) {
    ShapeState& s = state(collider);
    if (s.object) {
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
    if (form != s.form || s.layers != 1u << o->layer())
        buildSeparate(collider);
    else if (moved) {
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
    for (Collider* collider : std::vector(s.colliders)) {
        remove(collider);
        if (collider->isActive()) add(collider);
    }
}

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
            Vec3 at = c.form.position + c.form.rotation * (c.form.center * c.form.scale) - body->centerOfMass;
            s.shape->addChildShape(btTransform(toBullet(c.form.rotation), toBullet(at)), c.shape.get());
        }
        s.mass = -1; // the inertia follows the shape
    }
    if (s.layers != layers) {
        s.layers = layers;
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
    float mass = s.kinematic ? 0 : std::max(body->mass, 1e-4f);
    btVector3 inertia = toBullet(body->inertia);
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
    int flags = rigid.getCollisionFlags() & ~(btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT);
    rigid.setCollisionFlags(flags | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                            (s.kinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
    rigid.updateInertiaTensor();
    place(body);
    world.addRigidBody(&rigid, static_cast<int>(s.layers), static_cast<int>(maskOf(s.layers)));
    rigid.setGravity({0, 0, 0});
}

bool PhysicsWorld::movedByGame(const RigidBody* body) const {
    const BodyState& s = state(body);
    const SceneObject* o = body->object();
    return !s.placed ||
           (s.seenVersion != o->placeVersion() && (s.seenPosition != o->position() || s.seenRotation != o->rotation()));
}

btVector3 PhysicsWorld::forceOn(const RigidBody* body) {
    return toBullet(body->force_ - Vec3(0, body->useGravity ? Physics::kGravity * body->mass : 0, 0));
}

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
    disturbAround(*s.rigid);
    btTransform pose = centerPose(s.position, s.rotation, s.centerOfMass);
    if (!s.kinematic || s.jumped) {
        s.rigid->setWorldTransform(pose);
        s.rigid->setInterpolationWorldTransform(pose);
    }
    s.placed = true;
}

void PhysicsWorld::updateBody(RigidBody* body) {
    BodyState& s = state(body);
    if (s.centerOfMass != body->centerOfMass) s.collidersChanged = true;
    updateShape(body);
    if (!s.rigid || s.mass != body->mass || s.kinematic != body->isKinematic() || s.inertia != body->inertia)
        insert(body);
    else
        place(body);
    btRigidBody& rigid = *s.rigid;
    const PhysicsMaterial material =
        s.colliders.empty() ? PhysicsMaterial() : s.colliders.front()->material.value_or(PhysicsMaterial());
    if (rigid.getFriction() != material.friction) s.disturbed = true;
    rigid.setFriction(material.friction);
    rigid.setRestitution(material.bounciness);
    rigid.setDamping(std::clamp(body->drag, 0.0f, 1.0f), std::clamp(body->angularDrag, 0.0f, 1.0f));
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
        s.wasDisturbed = std::exchange(s.disturbed, false);
    }
}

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

void PhysicsWorld::findGround(std::vector<WheelRun>& runs) {
    constexpr float kAbove = 0.5f; // finds the ground even when the wheel has sunk into it
    struct Ground : btCollisionWorld::ClosestRayResultCallback {
        unsigned layers = 0;
        using ClosestRayResultCallback::ClosestRayResultCallback;
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            auto* object = static_cast<btCollisionObject*>(proxy->m_clientObject);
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
            wheel->compression_ = wheel->travel - (distance - wheel->radius);
        }
        run.overGround = ground.hasHit();
        if (!body->isKinematic()) runs.push_back(run);
    }
}

static void press(const WheelSuspension& wheel, btRigidBody& rigid, Vec3 localTop, Vec3 localUp) {
    const btTransform& pose = rigid.getWorldTransform();
    btVector3 arm = pose.getBasis() * toBullet(localTop);
    btVector3 up = pose.getBasis() * toBullet(localUp), normal = toBullet(wheel.groundNormal());
    float upright = up.dot(normal);
    if (upright < 0.2f) return;
    float distance = (pose.getOrigin() + arm - toBullet(wheel.groundPoint())).dot(normal) / upright;
    float pressed = wheel.travel - (distance - wheel.radius);
    if (pressed <= 0) return;
    float speed = -rigid.getVelocityInLocalPoint(arm).dot(normal) / upright;
    // Pressed home, the spring meets its stop, which takes the rest of the blow and gives nothing back.
    float force = wheel.spring * std::min(pressed, wheel.travel);
    if (speed > 0)
        force += wheel.damper * speed + wheel.spring * 10 * std::max(pressed - wheel.travel, 0.0f);
    else
        force += wheel.rebound * speed;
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
            remove(collider);
            add(collider);
            --i;
        }
    }
    settle();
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
        world.stepSimulation(kSubStep, 0, kSubStep);
        collectTouches(touches);
    }
    for (RigidBody* body : bodies) {
        BodyState& s = state(body);
        body->force_ = body->torque_ = Vec3(0);
        if (s.kinematic) continue;
        const btTransform& pose = s.rigid->getWorldTransform();
        body->velocity_ = fromBullet(s.rigid->getLinearVelocity());
        body->angularVelocity_ = fromBullet(s.rigid->getAngularVelocity());
        s.still = !s.rigid->isActive() && !s.wasDisturbed && pose == s.pose;
        if (s.still) continue;
        s.pose = pose;
        s.rotation = glm::normalize(fromBullet(pose.getRotation()));
        s.position = fromBullet(pose.getOrigin()) - s.rotation * s.centerOfMass;
        moveObject(body, s.position, s.rotation);
    }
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
        moveObject(body, maths::lerp(s.lastPosition, s.position, part), maths::slerp(s.lastRotation, s.rotation, part));
        s.drawn = true;
    }
}

// --- contacts

Collider* PhysicsWorld::colliderOf(const btCollisionObject* object, int child) const {
    if (Collider* collider = separateCollider(object)) return collider;
    const auto& colliders = state(bodyOf(object)).colliders;
    if (colliders.empty()) return nullptr;
    return colliders[child >= 0 && child < static_cast<int>(colliders.size()) ? static_cast<std::size_t>(child) : 0];
}

Party PhysicsWorld::partyOf(const btCollisionObject* object, int child) const {
    Party party;
    if (Collider* collider = separateCollider(object)) {
        party.id = state(collider).id;
        if (!state(collider).isTrigger) // the first of an object's solid colliders stands for them all
            for (Component* c : collider->object()->components())
                if (auto* sibling = dynamic_cast<Collider*>(c); sibling && state(sibling).object && !state(sibling).isTrigger)
                    party.id = std::min(party.id, state(sibling).id);
        party.generation = state(collider).generation;
        party.object = collider->object();
        party.body = state(collider).owner;
        party.collider = collider;
        party.isTrigger = state(collider).isTrigger;
    } else {
        RigidBody* body = bodyOf(object);
        const BodyState& s = state(body);
        party.id = s.id;
        party.generation = s.generation;
        party.object = body->object();
        party.body = body;
        party.collider = colliderOf(object, child);
    }
    return party;
}

void PhysicsWorld::collectTouches(std::map<PairKey, Pair>& touches) {
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold* manifold = dispatcher.getManifoldByIndexInternal(i);
        if (!manifold->getBody0()->isActive() && !manifold->getBody1()->isActive()) continue;
        int first = 0;
        while (first < manifold->getNumContacts() && manifold->getContactPoint(first).getDistance() > 0) ++first;
        if (first == manifold->getNumContacts()) continue;
        const btManifoldPoint& touch = manifold->getContactPoint(first);
        Party a = partyOf(manifold->getBody0(), touch.m_index0), b = partyOf(manifold->getBody1(), touch.m_index1);
        bool swapped = b.isTrigger || (!a.isTrigger && b.id < a.id);
        if (swapped) std::swap(a, b);
        auto [place, isNew] = touches.try_emplace({a.id, b.id});
        Pair& pair = place->second;
        if (!isNew) continue;
        auto velocity = [](const Party& party) { return party.body ? state(party.body).velocityBefore : Vec3(0); };
        pair.relativeVelocity = velocity(b) - velocity(a);
        pair.sides[0] = std::move(a);
        pair.sides[1] = std::move(b);
        for (int p = first; p < manifold->getNumContacts(); ++p) {
            const btManifoldPoint& point = manifold->getContactPoint(p);
            if (point.getDistance() > 0) continue;
            // Bullet's normal leads from its second object to its first.
            Vec3 normal = fromBullet(point.m_normalWorldOnB);
            pair.points.push_back({fromBullet(point.getPositionWorldOnB()), swapped ? normal : -normal});
        }
    }
}

namespace {

struct Event {
    enum Kind { Begin, Stay, End, Enter, Exit } kind;
    Ref<SceneObject> listener;
    Party other;
    std::vector<ContactPoint> points;
    Vec3 relativeVelocity{0};
};

void tell(const Event& event) {
    SceneObject* listener = event.listener;
    SceneObject* other = event.other.object;
    Collider* collider = event.other.collider;
    if (!listener || (!other && event.kind != Event::End)) return;
    if ((event.kind == Event::Enter || event.kind == Event::Exit) && !collider) return;
    Contact contact{other, event.other.body, collider, event.points, event.relativeVelocity};
    std::vector<Ref<Component>> components(listener->components().begin(), listener->components().end());
    for (const Ref<Component>& component : components) {
        if (!component) continue;
        try {
            switch (event.kind) {
            case Event::Begin:
                component->contactBegin(contact);
                break;
            case Event::Stay:
                component->contactStay(contact);
                break;
            case Event::End:
                component->contactEnd(contact);
                break;
            case Event::Enter:
                component->triggerEnter(*collider);
                break;
            case Event::Exit:
                component->triggerExit(*collider);
                break;
            }
        } catch (const std::exception& failure) {
            Engine::callbackFailed(failure,
                                   "contact of " + (event.listener ? listener->path() : std::string("a destroyed object")));
        }
        if (!event.listener || (other && !event.other.object)) return; // a callback destroyed one of the two
    }
}

void addEvents(std::vector<Event>& events, Event::Kind kind, const Pair& pair) {
    bool trigger = pair.sides[0].isTrigger;
    if (trigger) kind = kind == Event::Begin ? Event::Enter : Event::Exit;
    for (int side = 0; side < 2; ++side) {
        const Party& own = pair.sides[side];
        Event event{kind, own.object, pair.sides[1 - side], pair.points,
                    side == 0 ? pair.relativeVelocity : -pair.relativeVelocity};
        if (side == 0)
            for (ContactPoint& point : event.points) point.normal = -point.normal;
        events.push_back(event);
        if (trigger && side == 0 && own.body && own.body->object() != own.object) { // a body hears of its triggers
            event.listener = own.body->object();
            events.push_back(std::move(event));
        }
    }
}

} // namespace

void PhysicsWorld::deliver(std::map<PairKey, Pair>& touches) {
    std::vector<Event> events;
    auto renewed = [](const Pair& was, const Pair& is) {
        return was.sides[0].generation != is.sides[0].generation || was.sides[1].generation != is.sides[1].generation;
    };
    for (auto it = pairs.begin(); it != pairs.end();) {
        auto now = touches.find(it->first);
        if (now == touches.end() ? !std::ranges::all_of(it->second.sides, sleeps) : renewed(it->second, now->second)) {
            it->second.points.clear();
            addEvents(events, Event::End, it->second);
            it = pairs.erase(it);
        } else
            ++it;
    }
    for (auto& [key, touch] : touches) {
        auto known = pairs.find(key);
        if (known != pairs.end()) {
            if (!touch.sides[0].isTrigger) addEvents(events, Event::Stay, touch);
            known->second = std::move(touch);
            continue;
        }
        // A standing, kinematic body starts nothing.
        auto moves = [](const Party& party) { return party.body && !party.body->isKinematic(); };
        if (!moves(touch.sides[0]) && !moves(touch.sides[1])) continue;
        addEvents(events, Event::Begin, touch);
        pairs.emplace(key, std::move(touch));
    }
    for (const Event& event : events) tell(event);
}
