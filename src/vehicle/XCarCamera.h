#pragma once

#include <array>
#include <vector>

#include "engine/Names.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"
#include "engine/physics/Physics.h"
#include "vehicle/XCarController.h"

class OnRenderFlare;

// The race's camera rig: follows the player's car from behind and owns the effects over the whole screen.
// It moves in real time, so that slow motion doesn't slow it.
class XCarCamera : public Component {
public:
    static inline Ref<XCarCamera> instance; // null outside races
    NESTED_ENUM(CameraMode, Mode1, Mode2, Mode3)

    // Metres, degrees, rates per second.
    struct CameraSet {
        static void describe(Describe& d);
        float distance = 6, height = 2.5f;
        float heightOffset = 1.5f; // of the point looked at, above the car
        float heightFollowSpeed = 10, rotationFollowSpeed = 2.5f;
        float minimumFOV = 50, maximumFOV = 55; // standing, and from 50 m/s on
        float nitro1Distance = 6.5f, nitro1DisSpeed = 4, nitro2Distance = 7, nitro2DisSpeed = 5;
        float xDis = 5; // sideways, when a racer is knocked down
    };

    Ref<XCarController> carEngine; // none given: the player's
    Ref<RigidBody> carRigid;
    SceneObject* trans = nullptr;
    Ref<Camera> sceneCam, speedBarCam;
    std::vector<CameraSet> cameraModeSet, playerCrashSet;
    std::vector<CameraSet> leftAICrashSet, rightAICrashSet, frontAICrashSet, backAICrashSet; // by where the racer was
    CameraMode curMode = CameraMode::Mode1;
    CameraSet curSet;
    float curMaxFOV = 55, curFovVelocity = 0, curDis = 6, curXDis = 5;
    float rotationFollowSpeedRatio = 1;
    float wantedRotationAngleY = 0, currentRotationAngle = 0, currentHeight = 0;
    float curFloatingOffset = 0;
    Vec3 angleVector{0};
    float curAngleZ = 0, newAngleZ = 0, angleZSpeed = 0.5f;
    Vec3 driftDeltaPos{0}, curDriftDeltaPos{0};
    float driftDeltaRatio = 1;
    float lastBloomValue = -1;
    std::vector<Ref<SceneObject>> completeFx;
    Ref<ParticleSystem> snowEffect;
    Ref<SceneObject> rainFx;
    Ref<OnRenderFlare> curRenderFlare;
    float blurAmount = 0.2f, blurTime = 0.5f; // of the radial blur under nitro

    static void describe(Describe& d);
    void created() override;
    void started() override;
    void frame() override;
    void lateFrame() override;

    void changeCamMode(); // and remembers it
    void updateModeSet(CameraMode mode);
    void updateModeSet(int mode) { updateModeSet(intToMode(mode)); }
    static CameraMode intToMode(int mode) { return mode == 1 ? CameraMode::Mode2 : CameraMode::Mode1; }
    void shakeCam(Vec3 shakePos, float shakeTime);
    void playerCrashStart();
    void playerCrashOver();
    void destroyAIStart(const std::vector<CameraSet>& camSets);
    void destroyAIOver();
    void stopPhotoFilter();
    void updateBloomState(bool state);
    void showCompleteFx();
    void resetCamera(Vec3 localPos, Vec3 localAngle);
    void standBehind(); // at once: the car was put elsewhere
    void OnNosStateChanged(XCarController::NosState st);

private:
    bool findCar(); // false as long as there is none
    void takeSet(const CameraSet& set);
    template <typename Effect> Effect* effect() const { return sceneCam ? sceneCam->object()->get<Effect>() : nullptr; }
    // Changes an effect by `perSecond` of real time, and ends it after `seconds` at `end`.
    void fade(CameraEffect* effect, float from, float perSecond, float seconds, float end);
    void updateLensDirt();
    void blurEdges();
    void follow(float step);
    void lean(float realDelta);

public:
    // Spare: nothing in the game calls these.
    void startPhotoFilter(float seconds);
    void endPhotoFilter(float seconds);
    void updateSpeedBarCam(bool show);
    static void playSnowManEffect();
    Camera* getMainCamera() const { return sceneCam; }
    SceneObject* GetSceneReflectionProbe() const; // null when there is none
};
