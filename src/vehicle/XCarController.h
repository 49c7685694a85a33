#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/PlayState.h"
#include "core/XUser.h"
#include "core/config/XGameConfigs.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Audio.h"
#include "vehicle/CarTuning.h"
#include "vehicle/Delegate.h"
#include "vehicle/TrackItem.h"
#include "vehicle/XCarInput.h"
#include "vehicle/XRoadSystem.h"

class XCar;
class XSpoiler;
class XWheelSuspension;

// Who of the computer racers shall lead, stay near the player or fall behind.
NAMED_ENUM(RacerRole, None, Advanced, Middle, Lowest, Follower)
using AiType = RacerRole; // not PlayState::AiType, the strength of all opponents of a match

// The controls of one car; each may be missing.
struct DriverInputs {
    Ref<XCarInput> inputSteerL, inputSteerR, inputBrake, inputNitro, inputAutoDriveDrift;
};

// The driving model of one car: decides speed and heading in every physics step, sets the body's horizontal velocity and turns
// the car. It never ticks by itself: the car's driver calls updateFrame() and updatePhysics(). Speeds are metres per second
// unless the name says KPH, angles degrees; the nitro gauge runs from 0 to 100.
class XCarController : public Component, public CarTuning, public DriverInputs {
public:
    // Empty: airborne or without drive.
    NESTED_ENUM(CarState, Empty, Run, Reverse, Drift, DriftOver, BarrelRool, FlatSpin, PlayerCrash, PlayerCrashOver,
                PlayerDestroyAI, AICrash)
    NESTED_ENUM(NosState, None, Step1, Step2)
    NESTED_ENUM(SteerDirection, None, Left, Right)
    static constexpr float kKphToMs = 0.2777778f, kMsToKph = 3.6f, radSpeed = 57.29578f;
    static constexpr float kHundred = 27.78f; // 100 km/h in m/s; cars' stats give the seconds needed for it

    Delegate<CarState> OnStateChanged; // before the new state is stored
    Delegate<NosState> OnNosStateChanged;

    // --- parts of the car
    Ref<SceneObject> shadow;
    Ref<ProjectedShadow> spShadow;
    Ref<MeshRenderer> bodyRenderer, glassRenderer;
    std::vector<Ref<MeshRenderer>> colorModRenderers, decalModRenderers; // paint
    Ref<SceneObject> frontRotateCenter, backRotateCenter;
    Ref<SceneObject> COM; // turning point; as placed at the start also the centre of mass
    Ref<SceneObject> wheelFL, wheelFR, wheelRL, wheelRR;
    Ref<XWheelSuspension> suspensionFL, suspensionFR, suspensionRL, suspensionRR;
    std::shared_ptr<AudioClip> engineClip, skidClip, impactClip, jet1Clip, jet2Clip, touchGroundClip, jetStopClip;
    Ref<LensFlare> nightLightL, nightLightR, brakeLightL, brakeLightR;
    Ref<Light> frontLightL, frontLightR;
    bool nightLightOn = false;
    Ref<SceneObject> curBumpersR, curExhaust; // fitted parts
    Ref<XSpoiler> xSpolier;
    // One entry for each nitro effect point.
    std::vector<Ref<SceneObject>> fxRunNitro, fxRunNitro_normal, fxRunNitro_nitrol1, fxRunNitro_nitrol2, fxAccNitro1, fxAccNitro2;
    Ref<SceneObject> fastSpeedFx, nitro1SpeedFx, nitro2SpeedFx; // over the screen, player only
    Ref<SceneObject> fastSpeedFxPos;
    std::vector<Ref<SceneObject>> curNitroFxs; // effect points of the fitted nitro effect
    SceneObject* trans = nullptr;
    Ref<XCar> car; // the driver
    Ref<RigidBody> rigid;
    Ref<SceneObject> carBody; // turns inside the car in stunts
    Ref<XRoadSystem> roadSystem;
    Ref<AudioSource> engineSound, skidSound, impactSound, jet1Sound, jet2Sound, touchGroundSound, nitroStopSound;
    float engineTone = 1; // this engine's own pitch beside others of its kind
    Ref<ParticleSystem> fxDriftFL, fxDriftFR, fxDriftRL, fxDriftRR;
    Ref<SceneObject> blueNitroEf, yellowNitroEf;
    std::vector<Ref<MeshRenderer>> carAllRenders;

    RacerRole AiType = RacerRole::None;
    bool isAI = false;
    std::string carName;
    XGameConfigs::CarRange carRange = XGameConfigs::CarRange::A;
    std::string playerName = "You";
    std::shared_ptr<Texture> mirrored; // surroundings in the player's paint and glass; null for none

    // --- state
    float extraSpeed = 0, extraNitroAddMaxSpeed = 0, extraAcceleration = 0, extraSteerAngle = 0; // lent to stay in reach
    float showRankDelay = 5;                                                                     // seconds
    CarState state = CarState::Empty;
    float carAngle = 0, carAngleABS = 0; // of the body against the travel direction, positive to the right
    SteerDirection steerDirection = SteerDirection::None, driftDirection = SteerDirection::None;
    float currentSpeedKPH = 0, currentSpeed = 0; // negative in reverse
    NosState nitroState = NosState::None, lastState = NosState::None;
    int rankIdx = 6;
    std::vector<int> curLapDetectList, totalLapDetectList; // path nodes passed
    int curTargetIdx = 0, startPathNodeIdx = 0;
    float totalRunTime = 0;
    bool eliminated = false, floating = false, lapUpdating = false;
    Vec3 runningForward{0, 0, 1}; // direction of travel
    float driftOverAngle = 0;
    int carNormalLayer = 0, roadLayer = 0, itemLayer = 0;
    unsigned maskRoadLayer = 0;
    int stayHitRoadSideCount = 0;
    float safeDriveTime = 0;
    float curFlyTime = 0, floatStartTime = 0, hungTime = 0;
    bool flashing = false, hidden = false; // hidden: the camera is inside
    float flashTime = 0, flashInterval = 0;
    bool isBraking = false;
    float originTopSpeed_ = 0, wheelBase = 2.5f;
    float steerAngleMaxLimit = 0, steerValue = 0, steerAngle = 0, steerAngleSpeed = 0;
    float brakeValue = 0;
    float currentAcceleration = 0, accExtend = 0, curMaxAcceleration = 0;
    bool isSteering = false;
    float driftCarAngleEnd = 0;
    bool driftInMaxAngle = false, driveDrifting = false;
    float wheelRadius = 0.35f, wheelPerimeter = 2.2f;
    float roadLowestPosY = 0;
    bool bodyCorrected = true, bodyCorrecting = false;
    float flatSpinForce = 0, barrelRollForce = 0; // degrees/s
    float totalNitro = 0;
    bool nitroAccelerating = false;
    float nitroAcc = 0, currentNitroSpeed = 0, originNitroAddMaxSpeed = 10;
    float curDriftDis = 0;
    Vec3 lastDriftPos{1};
    int curLap = 0;
    bool flFlashing = false;
    float flashFLInterval = 0;
    float firstStartSmokeTime = -1;
    bool hitLeftRoadSide = false, hitRightRoadSide = false;
    int uiShowRankIdx = -1;
    float lastUpdateRankTime = 0;
    bool delayShowRankTipOver = false;
    int tempDetectedPointIdx = 0, totalPathNodeCount = 0;
    float adjustAiSpeedTimer = 0;
    bool adjustAiSpeedEnd = false;
    int adjustAiSpeedDownCount = 0, adjustAiSpeedUpCount = 0, adjustCount = 0;
    float adjustTimer = 0, distanceSqr = 0;
    float downForce = 0, targetDownForce = 0, updateDownForceTimer = 0, angle = 0, weight = 0;
    int spinAddNitroDelay = 0, barrelAddNitroDelay = 0, soundTimer = 0, updateUINitroTime = 0;
    int trackEventDriftCount = 0;
    bool collisionVoicePlayed = false; // lately
    // Of the offered visual suspension; Temp: what the wheel shall ease towards.
    float FLCompression = 0, FRCompression = 0, RLCompression = 0, RRCompression = 0;
    float FLCompressionTemp = 0, FRCompressionTemp = 0, RLCompressionTemp = 0, RRCompressionTemp = 0;

    float topSpeed() const { return originTopSpeed_ + currentNitroSpeed + extraSpeed; }
    bool isDrifting() const { return state == CarState::Drift || state == CarState::DriftOver; }
    bool isCrashed() const { return state >= CarState::PlayerCrash; }
    // Steering keeps working while a racer is being knocked down.
    bool isOutOfControl() const { return isCrashed() && state != CarState::PlayerDestroyAI; }

    static void describe(Describe& d);
    void created() override;
    void started() override;

    // --- called by the driver
    void takeInputs(const DriverInputs& inputs);
    void updateFrame();    // after rotateWheels()
    bool isRacing() const; // its race time still runs
    void updatePhysics();
    void rotateWheels(); // spin, steering look, place
    void UpdateWheelPos();
    void layShadow();

    // --- state machine and small operations
    void SetState(CarState st);
    void setNitroState(NosState st, bool force);
    void UpdateRigidSetting(bool interpolate, bool continuous);
    void updateRenderState(bool st);
    void hideWhileInside(Vec3 eye); // a camera that looks from within the car
    void setReflectionProbes(bool st);
    void setSpolierAnimaState(bool state);
    void resetFLFlashState(bool flash);
    void gameOver();
    void resetControl();
    void initState();
    void Lighting();
    void flashCar(bool flashState);
    void correctCarBody();
    float getSteerValue() const { return steerValue; }
    float getSteerAngle() const { return steerAngle; }
    float getSteerAngleSpeed() const { return steerAngleSpeed; }
    SteerDirection getsSteerDirection() const { return steerDirection; }
    float getSteerAngleMaxLimit() const { return steerAngleMaxLimit; }
    float getTotalNitro() const { return totalNitro; }
    bool isSteeringLeft() const { return inputSteerL && inputSteerL->inputValue > 0.01; }
    bool isSteeringRight() const { return inputSteerR && inputSteerR->inputValue > 0.01; }
    void UpdateEngineSound();

    // --- drift and nitro
    void addNitro(float num, TrackItem::ItemType nitroType, bool tweenUpdate);
    void checkNitroAcc(); // one step of burning
    void inputNitroPressed(XCarInput* input);
    void resetInputNitro(); // binds the nitro input, once; takeInputs() does it
    void setAccNitro1Active(bool show, bool force);
    void setAccNitro2Active(bool show, bool force);
    void drawRunFire(bool show, bool force, NosState state); // a short flash from the exhausts
    void playSkidSound(float intensity);                     // 0..1

    // --- in the air, and back onto the road
    void resetCar();
    void checkFlySkill(TrackItem* item); // starts a stunt over a jump
    void fixCollisionRigidVelocityY();
    void goDie();

    // --- progress
    void readyGo();
    void addDetectedPoint(int idx);
    void removeDetectedPoint(int idx);
    void updateLap(int addLap, bool skipPathNodeCheck);
    void updateRankIdx(int idx);
    void elimination();
    int getCurLap() const { return curLap; }
    float getRunProgress() const; // 0..1

    // --- tuning of computer racers
    void setAIType(RacerRole type);
    void takeStats(const XUser::CarData& data); // as the car is; fully upgraded for the player of a test drive
    void AssignCarArguments(XCarController* car, const XUser::CarData& data, PlayState::AiType aiType);
    void adjustAIArugment(int level, bool reset);
    void resetProperty(float maxSpeedKPH, float maxAcc, float maxSteerAngle);

    // --- offered
    void setVisualWheelsSuspension();
    void setRearWheeltDownForce(float force); // a short push on the road

private:
    struct Wheel {
        SceneObject* visible;
        XWheelSuspension* suspension;
    };
    std::array<Wheel, 4> wheels() const;               // front left, front right, rear left, rear right
    std::array<std::shared_ptr<Mesh>, 4> stillWheels_; // while they are drawn spun
    bool wheelsBlurred_ = false;
    void blurWheels();
    bool autoDrive() const;
    bool drivenByHand() const; // no automatic driving, or the player's hand overrides it
    bool isTraffic() const;
    void rotateCar(float degrees); // about the turning point
    void afterReal(float seconds, void (XCarController::*action)());
    Task laterReal(float seconds, void (XCarController::*action)());

    void init();
    void createSounds();
    void createEffects();
    void showMapMarker();
    void enterState(CarState last);
    void playOneOf(const char* const (&names)[3], int first, int second);
    // Follow-ups of the states.
    void startEngineSound();
    void freezeUntilStart();
    void endCorrecting();
    void endPlayerCrash();
    void endPlayerCrashOver();
    void endDestroyAI();
    void explode();
    void endAICrash();

    void updateSuspension();
    void steer();
    void driving();
    void accelerate();
    void checkEmptyAcc();
    void spinBody(SceneObject* body, float degrees, Vec3 axis);
    void Fx();
    void checkDrift();
    void InitialDrift(CarState last);
    void countDriftDistance();
    void turnIntoDrift();
    void updateSkidSound();
    void showFlames(const std::vector<Ref<SceneObject>>& flames, SceneObject* speedFx, bool show, bool force);
    void CheckException();
    void takeOff();
    void showFlyTime(float before) const;
    void land();
    void readyFlySkill(CarState st);
    void balanceBody();
    void dynamticAdjustAIArguments();
    void stepArguments(int direction);
    void resetArguments();
    void aiSpeedChange();
    float calcFrontCarDis(const XCarController& player) const;
    Task smokeAtStart();
    Task fireAfter(float seconds, bool real);
    Task pushDown(float force);
    void allowRankTips();
    void endLapUpdate();
};
