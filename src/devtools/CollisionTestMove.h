#pragma once
#include "engine/Component.h"
#include "engine/physics/Physics.h"

// Drives a body against things tagged "RoadSide" and slows the time down, so that one sees what contacts do.
// W, A, S, D move it, Space lets it move by itself, 1, 2 and 3 choose 30, 60 or 120 frames a second.
class CollisionTestMove : public Component {
public:
    static void describe(Describe& d);
    Ref<RigidBody> rigid;
    bool collisionWall = false; // held value
    float speedX = 10, speedZ = 10;
    Ref<SceneObject> pointPrefab; // without it contacts change nothing
    bool autoMove = false;
    bool translateMove = true; // moves the object itself; else its body gets a velocity
    bool slowMotionWhenCollisionEnter = true, slowMotionWhenCollisionStay = true, slowMotionWhenCollisionExit = true;
    bool reverseSpeedWhenCollision = true;
    bool randomSpeedAfterCollision = false;

    void Move();
    void started() override;
    void frame() override;
    void physicsStep() override;
    void contactBegin(const Contact& contact) override;
    void contactStay(const Contact& contact) override;
    void contactEnd(const Contact& contact) override;

private:
    bool reactsTo(const Contact& contact, const char* event) const;
    void slowDownAndBounce();
};
