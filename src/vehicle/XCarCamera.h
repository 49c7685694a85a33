#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

// Follows the player's car and owns the race's screen effects.
class XCarCamera : public Component {
public:
    static inline Ref<XCarCamera> instance;

    struct CameraSet {
        static void describe(Describe& d);
        float distance = 6, height = 2.5f, heightOffset = 1.5f, heightFollowSpeed = 10, rotationFollowSpeed = 2.5f;
        float minimumFOV = 50, maximumFOV = 55;
        float nitro1Distance = 6.5f, nitro1DisSpeed = 4, nitro2Distance = 7, nitro2DisSpeed = 5;
        float xDis = 5; // sideways, when a racer is knocked down
    };
    std::vector<CameraSet> playerCrashSet, leftAICrashSet, rightAICrashSet, frontAICrashSet, backAICrashSet;
    float rotationFollowSpeedRatio = 1;

    // NOT BUILT YET
    void updateBloomState(bool /*state*/) {}
    void shakeCam(Vec3 /*shakePos*/, float /*shakeTime*/) {}
    void playerCrashStart() {}
    void playerCrashOver() {}
    void destroyAIStart(const std::vector<CameraSet>& /*camSets*/) {}
    void destroyAIOver() {}
};
