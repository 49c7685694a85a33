#pragma once
// Inside the engine's physics: what stands behind the components. Only Physics*.cpp include this.

#include <future>
#include <map>
#include <memory>
#include <vector>

#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>
#include <btBulletDynamicsCommon.h>

#include "engine/physics/Physics.h"
#include "engine/physics/Surroundings.h"

class Mesh;

inline btVector3 toBullet(Vec3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion toBullet(Quat q) { return {q.x, q.y, q.z, q.w}; }
inline Vec3 fromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quat fromBullet(const btQuaternion& q) { return Quat(q.w(), q.x(), q.y(), q.z()); }

// What a shape was built from; built again when it changes.
struct ShapeForm {
    Vec3 position{0}; // of the collider's object in the body's frame, or in the world for fixed ones
    Quat rotation{1, 0, 0, 0};
    Vec3 scale{1};
    Vec3 center{0}, size{0};
    const void* triangles = nullptr;
    bool convex = false;
    bool operator==(const ShapeForm&) const = default;
};

// The triangles of a fixed mesh with what Bullet needs to hide their inner edges.
struct SolidMesh {
    std::vector<btVector3> vertices;
    std::vector<int> indices;
    btTriangleIndexVertexArray arrays;
    btTriangleInfoMap edges;
    std::unique_ptr<SolidMeshShape> shape;
    std::future<void> findingEdges; // beside the start of a scene, until its first step; waited for before the rest goes
};

struct ShapeState {
    enum Kind { Box, Sphere, Mesh } kind = Box;
    unsigned id = 0;         // order of creation: keeps events in the same order in every run
    unsigned generation = 0; // grows with each switching off
    Ref<RigidBody> owner;    // body whose shape or trigger this is
    bool inBody = false;     // a child of the owner's shape; else an object of its own
    bool isTrigger = false;
    ShapeForm form;
    std::unique_ptr<btCollisionShape> inner; // held by `shape` when that shifts it
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<SolidMesh> mesh;
    std::unique_ptr<btCollisionObject> object;
    std::shared_ptr<const ::Mesh> loaded;
    std::string loadedFrom;
    std::uint32_t placeVersion = 0;
    unsigned layers = 0;
};

struct BodyState {
    unsigned id = 0;
    unsigned generation = 0;
    std::vector<Collider*> colliders; // in the order of the compound's children
    bool collidersChanged = true;
    std::unique_ptr<btCompoundShape> shape;
    btEmptyShape empty;
    std::unique_ptr<btRigidBody> rigid;
    unsigned layers = 0;

    // Applied settings.
    float mass = -1;
    bool kinematic = false, continuous = false;
    Vec3 centerOfMass{0}, inertia{0};

    Vec3 position{0}, lastPosition{0}; // of the object, after this step and the one before
    Quat rotation{1, 0, 0, 0}, lastRotation{1, 0, 0, 0};
    Vec3 seenPosition{0}; // how the object read after it was last moved from here
    Quat seenRotation{1, 0, 0, 0};
    std::uint32_t seenVersion = 0;
    bool drawn = false;       // the object stands between two steps
    bool jumped = false;      // moved far by the game before this step
    bool placed = false;      // the fields above hold something
    bool disturbed = true;    // must not rest in this step
    bool wasDisturbed = true; // in the step before
    bool onWheels = false;    // never rests
    bool still = false;       // slept through this step: its object is left alone
    unsigned stepsLeftAlone = 0;
    btTransform pose = btTransform::getIdentity(); // Bullet's, when the object was last moved
    btVector3 force{0, 0, 0}, torque{0, 0, 0};     // of this step, with its weight
    Surroundings around;
    Vec3 velocityBefore{0}; // of the impact
};

struct Party { // one side of a contact
    unsigned id = 0, generation = 0;
    Ref<SceneObject> object;
    Ref<RigidBody> body;
    Ref<Collider> collider;
    bool isTrigger = false;
};

struct Pair {
    Party sides[2];                   // lower id first; a trigger always first
    std::vector<ContactPoint> points; // normals from side 0 towards side 1
    Vec3 relativeVelocity{0};         // of side 1 seen from side 0
};

// Bullet's own reckons ahead for sleeping bodies too.
struct Dynamics : btDiscreteDynamicsWorld {
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
    void predictUnconstraintMotion(btScalar step) override;
    // Each would visit all bodies for nothing: they bring their own weight, and have no motion states.
    void applyGravity() override {}
    void synchronizeMotionStates() override {}
    void createPredictiveContacts(btScalar) override {} // only for convex shapes; those of our bodies are compounds
    void clearForces() override {}                      // a body keeps them until it is given others
};

struct PhysicsWorld {
    static PhysicsWorld& get();

    std::vector<RigidBody*> bodies;
    std::vector<Collider*> separate; // colliders that are objects of their own
    std::vector<Collider*> arrived;  // not sorted to a body yet
    std::vector<WheelSuspension*> wheels;
    using PairKey = std::pair<unsigned, unsigned>;
    std::map<PairKey, Pair> pairs;
    unsigned collides[32]; // mask for each layer
    unsigned lastId = 0;
    unsigned fixedVersion = 1; // grows whenever a fixed solid object comes, moves or goes
    int subStep = 0;           // of this step, from 1

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    Dynamics world{&dispatcher, &broadphase, &solver, &configuration};

    PhysicsWorld();
    void add(Collider* collider);
    void remove(Collider* collider);
    void add(RigidBody* body);
    void remove(RigidBody* body);
    void layersChanged();

    void settle(); // sorts new colliders to their bodies; cheap when there are none
    void beforeStep();
    void simulate();
    void interpolate();

    Collider* colliderOf(const btCollisionObject* object, int child) const;

    static ShapeState& state(const Collider* c) { return *c->state_; }
    static BodyState& state(const RigidBody* b) { return *b->state_; }

private:
    struct WheelRun;
    void findContacts();              // from now on, in every step
    std::vector<RigidBody*> attended; // in this step: all but the sleepers that were left alone
    void readFields(ShapeForm& form, Collider* collider);
    ShapeForm formOf(Collider* collider, const SceneObject* frame);
    std::unique_ptr<btCollisionShape> makeShape(const ShapeForm& form, ShapeState::Kind kind);
    void buildSeparate(Collider* collider);
    void dropSeparate(Collider* collider);
    void fixedChanged(const Collider* collider);
    void disturbAround(const btCollisionObject& object);
    void updateSeparate(Collider* collider);
    void updateBody(RigidBody* body);
    void updateShape(RigidBody* body);
    static btVector3 forceOn(const RigidBody* body); // in this step, with its weight
    bool isLeftAlone(const RigidBody* body) const;   // asleep, and neither pushed nor moved
    bool movedByGame(const RigidBody* body) const;
    void moveObject(RigidBody* body, Vec3 position, Quat rotation);
    void place(RigidBody* body);
    void wakeDisturbed();
    void beginSubStep(RigidBody* body);
    void insert(RigidBody* body);
    unsigned maskOf(unsigned layers) const;
    Party partyOf(const btCollisionObject* object, int child) const;
    void collectTouches(std::map<PairKey, Pair>& touches);
    void deliver(std::map<PairKey, Pair>& touches);
    void findGround(std::vector<WheelRun>& runs);
};

// An object's user pointer is its Collider when this is set, else its RigidBody.
constexpr int kSeparate = 1;

inline Collider* separateCollider(const btCollisionObject* object) {
    return object->getUserIndex() == kSeparate ? static_cast<Collider*>(object->getUserPointer()) : nullptr;
}
inline RigidBody* bodyOf(const btCollisionObject* object) {
    return object->getUserIndex() == kSeparate ? PhysicsWorld::state(separateCollider(object)).owner.get()
                                               : static_cast<RigidBody*>(object->getUserPointer());
}
