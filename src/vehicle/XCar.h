#pragma once

#include "engine/SceneObject.h"
#include "engine/physics/Physics.h"
#include "vehicle/XCarInput.h"
#include "vehicle/XRoadSystem.h"

class XCarController;

// The driver of one car: ticks the driving model, decides where to steer and reacts to contacts.
class XCar : public Component {
public:
    float HIT_CAR_FIX_FORCE = 2; // how hard two touching cars shove each other apart, m/s
    Ref<XCarInput> steerInput, brakeInput;
    float pathNodeDetectDistance = 35;                       // metres within which a path node counts as reached
    bool obstacleAI = false;                                 // traffic, no racer
    bool clockwise = true;                                   // traffic: towards rising node numbers
    float topSpeedKPH = 200, maxAcc = 5, maxSteerAngle = 30; // traffic
    float activeDis = 100;                                   // traffic wakes when the leading racer is this near
    bool hittedCar = false, hittedRoadSide = false;          // touching now
    int stayHitCount = 0;
    bool hittingByPlayer = false;
    Ref<RigidBody> rigid;
    Ref<SceneObject> carBody;
    bool autoDrive = false;                        // the player's car steers by itself
    float handsOffTime = 0;                        // seconds since the player touched a control
    float steerValue = 0;                          // -1 left .. 1 right, beyond it in automatic driving
    float curTargetAngle = 0, nextTargetAngle = 0; // degrees from the heading to the next two path nodes
    Ref<SceneObject> curTarget, nextTarget;
    float sinA = 0, nextSinA = 0; // of those angles, negative to the left
    SceneObject* trans = nullptr;
    Ref<XCarController> carEngine;
    Ref<XRoadSystem> roadSystem;
    float lastHitSideExitTime = 0; // real time
    Ref<SceneObject> fxExplosion, fxSmoke, impactRoadSideFx;

    static void describe(Describe& d);
    virtual void resetPos() {}
    virtual void resetObstacleCar(bool /*show*/) {}
    virtual void updateAutoDriveState(bool state) { autoDrive = state; }
    bool isLeftAlone() const { return handsOffTime > 10; } // the player doesn't take part

    // --- contacts
    void loadFxExplosion();
    void showFxExplosion();
    void showFxCollisionRoadSide(Vec3 pos, Vec3 forwd, bool useLocalAngleY);
    void hideFxCollisionRoadSide();
    void checkStayHitRoadSide(float relativeSqrMagnitude);
    void fixLocalEulerAngleXZ();
    void hitRoadSideRotate(float forwardAngle, Vec3 forwardAxis, float rotateRate);

protected:
    void bindCar();        // what every driver looks up when it is created
    bool mayDrive() const; // the race is released and not paused
    // True when the target node was reached and the next one became the target.
    bool advanceTarget();

    enum class Other { Barrier, Car, Road, Else };
    Other classify(const Contact& contact) const;
    void noteBarrierSide(const Contact& contact);
    void clearBarrierSide();
    Vec3 wallTangent(const Contact& contact) const;                 // forwards along the barrier, for a car beside it
    Vec3 bumpVelocity(SceneObject* other, const SceneObject* axes); // as two cars meet
    Vec3 partFrom(SceneObject* other);                              // velocity while they touch
    bool countCarContact(); // true once the car has touched others for too long and will be put back
    void leaveContact();    // what the end of a touch with a barrier or a car means for every driver
    void runOrEndDrift(bool fromDriftOverToo);

private:
    TaskHandle blinkOut_;
    Task blinkOut();
    Task explosionEnd();

public:
    // Spare: nothing in the game calls these.
    XCarController* getCarEngine() const { return carEngine; }
    void fixLocalEulerAngleZ();
};
