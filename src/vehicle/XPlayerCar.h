#pragma once

#include "vehicle/XCar.h"

// The player's driver: passes the controls on, or steers by itself while the player may take over.
class XPlayerCar : public XCar {
public:
    static inline bool userCtrling = false; // the player's hand overrides automatic driving

    bool wasDriven = false; // the player has touched a control in this race
    bool spolierState = false;
    float reduceCarHpTimer = 0; // seconds since the last wear by a barrier
    int trackEventCollisionRoadSideCount = 0;
    Vec3 curLocalTargetPos{0}, nextLocalTargetPos{0};
    float angleRatio = 0, speedRatio = 0, usedSteerValue = 0;
    static constexpr float degree2Radian = 0.017453292f;
    Ref<SceneObject> prevTarget;
    float rayLength = 5; // metres
    float sqrPathNodeDetectDis = 0;
    float reverseTime = 0;
    int carNormalLayer = 0, roadLayer = 0, roadSideLayer = 0;
    unsigned roadSideLayerMask = 0;

    void created() override;
    void started() override;
    void frame() override;
    void physicsStep() override;
    void contactBegin(const Contact& contact) override;
    void contactStay(const Contact& contact) override;
    void contactEnd(const Contact& contact) override;
    void updateAutoDriveState(bool state) override;
    bool checkCrash(Vec3 forward); // into a barrier that runs along `forward`

    // Steps of overriding the automatic driver; no input: both steering inputs.
    void userStartControlDirection(XCarInput* input);
    void userStopControlDirection(XCarInput* input);
    void userStartControlDrift(XCarInput* input);
    void userStopControlDrift(XCarInput* input);

private:
    void noteHands();
    void checkOverride();
    void steerAutomatically();
    void aimAtPath();
    void probeBarriers();
    void releaseSteering();
    bool isOutOfAction() const; // off, or in the middle of a crash
    void hitBarrier(const Contact& contact, bool& crashed);
    void hitCar(const Contact& contact);
    void bump(const Contact& contact, float strength);
    void knockDown(const Contact& contact, XCar* other);
    void crashSparks(const Contact& contact);
    Task takeDown(Ref<XCar> other, Vec3 point);
    Task allowVoice();
    void countWear();
};
