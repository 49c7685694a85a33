#pragma once
// Rigid bodies, colliders, wheels, contacts and rays. Metres, kilograms, newtons, seconds; angles of spin in radians per second.
//
// A body moves its object: after each physics step the object stands where the body came to rest, in a frame's other callbacks
// where it is to be drawn between two steps. Whoever moves the object moves the body. Velocities set in physicsStep() act in that
// same step.
//
// Colliders below an object with a RigidBody are its shape; a collider without one is fixed ground. All colliders of one body, or
// of one object without a body, raise one contact event together: build a barrier line as one object.

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/graphics/MeshData.h"

class RigidBody;
struct BodyState;
struct ShapeState;

struct PhysicsMaterial {
    float friction = 0.4f;
    float bounciness = 0; // 0..1
    static void describe(Describe& d);
};

class Collider : public Component {
public:
    bool isTrigger = false; // reports who enters and leaves, stops nobody
    std::optional<PhysicsMaterial> material;

    // The body this collider belongs to; null for fixed ones.
    RigidBody* body() const;

    static void describe(Describe& d);
    void onEnabled() override;
    void onDisabled() override;
    ~Collider() override;

protected:
    Collider();

private:
    friend struct PhysicsWorld;
    std::unique_ptr<ShapeState> state_;
};

class BoxCollider : public Collider {
public:
    Vec3 center{0}; // in the object's frame
    Vec3 size{1};
    static void describe(Describe& d);
};

class SphereCollider : public Collider {
public:
    Vec3 center{0};
    float radius = 0.5f;
    static void describe(Describe& d);
};

// Triangles of a mesh, solid from the front only. On a moving body, or when `convex`, its convex hull.
class MeshCollider : public Collider {
public:
    std::string mesh; // resource path
    bool convex = false;
    void setTriangles(MeshData data); // in place of a resource
    static void describe(Describe& d);

private:
    friend struct PhysicsWorld;
    std::shared_ptr<const MeshData> triangles_;
};

enum class ForceMode {
    Force,          // N, for one step
    Acceleration,   // m/s², whatever the mass
    Impulse,        // N·s, at once
    VelocityChange, // m/s, at once
};

class RigidBody : public Component {
public:
    // Sums of these stop movement along, or rotation about, the world's axes.
    enum Freeze {
        FreezeNone = 0,
        FreezePositionX = 1,
        FreezePositionY = 2,
        FreezePositionZ = 4,
        FreezeRotationX = 8,
        FreezeRotationY = 16,
        FreezeRotationZ = 32,
        FreezeRotation = 56
    };

    float mass = 1;
    bool useGravity = true;
    float drag = 0;            // share of the velocity lost per second
    float angularDrag = 0.05f; // the same for spin
    int constraints = FreezeNone;
    Vec3 centerOfMass{0};    // in the object's frame
    Vec3 inertia{0};         // kg·m² about the object's axes; 0: from mass and shape
    bool interpolate = true; // drawn between steps, not in jumps
    bool continuous = false; // fast bodies don't slip through thin walls

    Vec3 velocity() const { return velocity_; } // of the centre of mass, m/s
    void setVelocity(Vec3 velocity);            // ignored while kinematic
    Vec3 angularVelocity() const { return angularVelocity_; }
    void setAngularVelocity(Vec3 radiansPerSecond);
    Vec3 velocityAt(Vec3 worldPoint) const;
    Vec3 worldCenterOfMass() const;

    bool isKinematic() const { return kinematic_; } // moved by the game alone; pushes others, is pushed by none
    void setKinematic(bool kinematic);

    // Forces act during the next simulation. None act on a kinematic body.
    void addForce(Vec3 force, ForceMode mode = ForceMode::Force);
    void addForceAtPosition(Vec3 force, Vec3 worldPoint, ForceMode mode = ForceMode::Force);
    void addTorque(Vec3 torque, ForceMode mode = ForceMode::Force);
    // Away from `position`, weaker from half the radius on; the push comes from `upwards` metres below, so that it also lifts.
    void addExplosionForce(float force, Vec3 position, float radius, float upwards = 0, ForceMode mode = ForceMode::Impulse);

    static void describe(Describe& d);
    void onEnabled() override;
    void onDisabled() override;
    RigidBody();
    ~RigidBody() override;

private:
    friend struct PhysicsWorld;
    bool kinematic_ = false;
    Vec3 velocity_{0};
    Vec3 angularVelocity_{0};
    Vec3 force_{0}, torque_{0}; // summed up for the next step
    std::unique_ptr<BodyState> state_;
};

// A wheel's spring between the car's body and the ground: a ray along the car's down, no tyre forces.
class WheelSuspension : public Component {
public:
    float radius = 0.35f;
    Vec3 center{0};              // in the object's frame: the wheel's centre with the spring fully pressed
    float travel = 0.2f;         // how far the wheel hangs below that
    float spring = 40000;        // N/m
    float damper = 2000;         // N·s/m
    float rebound = 6000;        // N·s/m while the spring stretches again: a car lands and stays down
    unsigned groundLayers = ~0u; // mask; only fixed ground counts in any case

    bool isGrounded() const { return grounded_; }
    Vec3 groundPoint() const { return point_; } // these hold the last ground touched
    Vec3 groundNormal() const { return normal_; }
    SceneObject* ground() const { return ground_; }
    Vec3 wheelPosition() const; // centre of the wheel in the world
    RigidBody* body() const { return body_; }

    static void describe(Describe& d);
    void onEnabled() override;
    void onDisabled() override;

    // Spare: nothing in the game calls these.
    float compression() const { return compression_; } // metres, 0 when hanging free

private:
    friend struct PhysicsWorld;
    Ref<RigidBody> body_;
    Ref<SceneObject> ground_;
    bool grounded_ = false;
    float compression_ = 0;
    Vec3 point_{0}, normal_{0, 1, 0};
};

struct ContactPoint {
    Vec3 point{0};
    Vec3 normal{0, 1, 0}; // from the other towards the one who is told
};

// What a component hears about a touch: everything is about the other party.
struct Contact {
    SceneObject* object = nullptr;    // of the other's body, or of its collider when it has none
    RigidBody* body = nullptr;        // null for fixed ground
    Collider* collider = nullptr;     // null when the other is gone by the end of a contact
    std::vector<ContactPoint> points; // none at the end of a contact
    Vec3 relativeVelocity{0};         // other's minus own, from before the impact
};

struct RayHit {
    Vec3 point{0};
    Vec3 normal{0, 1, 0};
    float distance = 0;
    SceneObject* object = nullptr; // that carries the collider
    Collider* collider = nullptr;
};

class Physics {
public:
    static constexpr float kGravity = 9.81f;

    // Every pair of layers collides until told otherwise. Acts at once, on existing contacts too.
    static void setCollides(int layerA, int layerB, bool collides);
    static bool collides(int layerA, int layerB);

    // The nearest hit among layers of the mask; triggers never. `direction` need not be a unit vector.
    static bool rayCast(Vec3 from, Vec3 direction, float length, unsigned layerMask = ~0u, RayHit* hit = nullptr);
};
