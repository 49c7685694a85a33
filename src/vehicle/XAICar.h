#pragma once

#include <vector>

#include "engine/Names.h"
#include "vehicle/XCar.h"

// The computer's driver: of racers, of traffic, and of the player's car after the finish.
class XAICar : public XCar {
public:
    static inline std::vector<XAICar*> all; // of the running scene

    NESTED_ENUM(AIState, Fool, Normal, Crazy) // brakes into bends; neither; drifts into bends and burns nitro on straights

    int updateTime = 0;
    bool isPlayerAI = false; // drives the player's car
    Vec3 localTargetPos{0};
    float distance = 1;
    int curOffsetLocalX = 0; // metres beside the path
    float lastSinA = 0;
    Vec3 originPos{0};    // where traffic comes back
    bool actived = false; // false: traffic that sleeps
    float sqrActiveDis = 10000;
    bool passbySndPlayed = false;
    float sqrPathNodeDetectDis = 0;
    float reverseTime = 0;
    Ref<XCarController> playerEngine;
    AIState curState = AIState::Crazy;

    void created() override;
    void destroyed() override;
    void started() override;
    void frame() override;
    void physicsStep() override;
    void contactBegin(const Contact& contact) override;
    void contactStay(const Contact& contact) override;
    void contactEnd(const Contact& contact) override;
    void resetPos() override;
    void resetObstacleCar(bool show) override;
    void activeAI(); // takes over from the player
    void updateState(AIState st) { curState = st; }

private:
    void bindInputs();
    void followPath();
    void newOffset();
    void steer();
    void avoidPlayer();
    void driveByMood();
    void checkMood();
    TaskHandle vanishing_;
    void alongBarrier(const Contact& contact);
    Task vanish();
    Task playerLetsGo(float seconds);
};

// Bodies are drawn between two steps by the engine; this only marks them.
class VisibleRigidBodyInterpolate : public Component {
public:
    void created() override { setEnabled(false); }
};
