#pragma once

#include <string>
#include <vector>

#include "core/PlayState.h"
#include "core/XUser.h"
#include "core/config/XGameConfigs.h"
#include "engine/SceneObject.h"
#include "engine/physics/Physics.h"
#include "vehicle/CarTuning.h"
#include "vehicle/Delegate.h"
#include "vehicle/TrackItem.h"
#include "vehicle/XCarInput.h"
#include "vehicle/XRoadSystem.h"
#include "vehicle/parts/CarFeats.h"
#include "vehicle/parts/CarFlames.h"
#include "vehicle/parts/CarLooks.h"
#include "vehicle/parts/CarProgress.h"
#include "vehicle/parts/CarSounds.h"
#include "vehicle/parts/CarWheels.h"
#include "vehicle/parts/RivalReach.h"

class XCar;

// The controls of one car; each may be missing.
struct DriverInputs {
    Ref<XCarInput> inputSteerL, inputSteerR, inputBrake, inputNitro, inputAutoDriveDrift;
};

// The driving model of one car: decides speed and heading in every physics step, sets the body's horizontal velocity and turns
// the car. It never ticks by itself: the car's driver calls updateFrame() and updatePhysics(). Speeds are metres per second
// unless the name says KPH, angles degrees; the nitro gauge runs from 0 to 100. What is not driving stands in `parts/`.
class XCarController : public Component,
                       public CarTuning,
                       public DriverInputs,
                       public CarProgress,
                       public CarFeats,
                       public RivalReach,
                       public CarLooks,
                       public CarWheels,
                       public CarFlames,
                       public CarSounds {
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

    // --- the car
    SceneObject* trans = nullptr;
    Ref<XCar> car; // the driver
    Ref<RigidBody> rigid;
    Ref<SceneObject> carBody; // turns inside the car in stunts
    Ref<SceneObject> frontRotateCenter, backRotateCenter;
    Ref<SceneObject> COM; // turning point; as placed at the start also the centre of mass
    float wheelBase = 2.5f;
    bool isAI = false;
    std::string carName, playerName = "You";
    XGameConfigs::CarRange carRange = XGameConfigs::CarRange::A;

    // --- its road
    Ref<XRoadSystem> roadSystem;
    float roadLowestPosY = 0;
    int carNormalLayer = 0, roadLayer = 0, itemLayer = 0;
    unsigned maskRoadLayer = 0;
    bool hitLeftRoadSide = false, hitRightRoadSide = false;
    int stayHitRoadSideCount = 0;

    // --- speed
    CarState state = CarState::Empty;
    float currentSpeedKPH = 0, currentSpeed = 0; // negative in reverse
    float originTopSpeed_ = 0;
    float currentAcceleration = 0, accExtend = 0, curMaxAcceleration = 0;
    bool isBraking = false;
    float brakeValue = 0;
    float downForce = 0, targetDownForce = 0, updateDownForceTimer = 0, angle = 0, weight = 0;

    // --- heading
    Vec3 runningForward{0, 0, 1};        // direction of travel
    float carAngle = 0, carAngleABS = 0; // of the body against the travel direction, positive to the right
    bool isSteering = false;
    SteerDirection steerDirection = SteerDirection::None, driftDirection = SteerDirection::None;
    float steerAngleMaxLimit = 0, steerValue = 0, steerAngle = 0, steerAngleSpeed = 0;
    float driftOverAngle = 0, driftCarAngleEnd = 0;
    bool driftInMaxAngle = false, driveDrifting = false;
    Vec3 lastDriftPos{1};

    // --- nitro
    NosState nitroState = NosState::None, lastState = NosState::None;
    float totalNitro = 0;
    bool nitroAccelerating = false;
    float nitroAcc = 0, currentNitroSpeed = 0, originNitroAddMaxSpeed = 10;

    // --- in the air
    bool floating = false;
    float curFlyTime = 0, floatStartTime = 0, hungTime = 0;
    bool bodyCorrected = true, bodyCorrecting = false;
    float flatSpinForce = 0, barrelRollForce = 0; // degrees/s

    // A rival who waits keeps rolling: whoever leans on the barrier all along never catches up with him.
    float topSpeed() const {
        const float own = originTopSpeed_ + currentNitroSpeed;
        return std::max({own + extraSpeed, 0.65f * own, 1.0f});
    }
    float tunedAcceleration() const { return std::max(maxAcceleration + extraAcceleration, 0.2f * maxAcceleration); }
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
    void gameOver() { silence(); }
    void resetControl();
    void initState();
    void Lighting();
    void flashCar(bool flashState);
    void correctCarBody();
    void UpdateEngineSound();

    // --- drift and nitro
    void addNitro(float num, TrackItem::ItemType nitroType, bool tweenUpdate);
    void checkNitroAcc(); // one step of burning
    void inputNitroPressed(XCarInput* input);
    void resetInputNitro(); // binds the nitro input, once; takeInputs() does it
    void setAccNitro1Active(bool show, bool force);
    void setAccNitro2Active(bool show, bool force);
    void drawRunFire(bool show, bool force, NosState state); // a short flash from the exhausts

    // --- in the air, and back onto the road
    void resetCar();
    void fixCollisionRigidVelocityY();

    // --- progress
    void readyGo();
    void addDetectedPoint(int idx);
    void updateLap(int addLap, bool skipPathNodeCheck);
    void updateRankIdx(int idx);
    void elimination();
    float getRunProgress() const; // 0..1

    // --- tuning of computer racers
    void setAIType(RacerRole type);
    void takeStats(const XUser::CarData& data); // as the car is; fully upgraded for the player of a test drive
    void AssignCarArguments(XCarController* car, const XUser::CarData& data, PlayState::AiType aiType);

private:
    bool autoDrive() const;
    bool drivenByHand() const; // no automatic driving, or the player's hand overrides it
    bool isTraffic() const;
    void rotateCar(float degrees); // about the turning point
    void afterReal(float seconds, void (XCarController::*action)());
    Task laterReal(float seconds, void (XCarController::*action)());

    void init();
    void showMapMarker();
    void enterState(CarState last);
    void playOneOf(const char* const (&names)[3], int first, int second);
    // Follow-ups of the states.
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
    void CheckException();
    void takeOff();
    void land();
    void balanceBody();
    void dynamticAdjustAIArguments();
    void stepArguments(int direction);
    void resetArguments();
    void aiSpeedChange();
    float calcFrontCarDis(const XCarController& player) const;
    Task smokeAtStart();
    Task fireAfter(float seconds, bool real);
    void allowRankTips();
    void endLapUpdate();

public:
    // Spare: nothing in the game calls these.
    float getSteerValue() const { return steerValue; }
    float getSteerAngle() const { return steerAngle; }
    float getSteerAngleSpeed() const { return steerAngleSpeed; }
    SteerDirection getsSteerDirection() const { return steerDirection; }
    float getSteerAngleMaxLimit() const { return steerAngleMaxLimit; }
    float getTotalNitro() const { return totalNitro; }
    bool isSteeringLeft() const { return inputSteerL && inputSteerL->inputValue > 0.01; }
    bool isSteeringRight() const { return inputSteerR && inputSteerR->inputValue > 0.01; }
    void checkFlySkill(TrackItem* item); // starts a stunt over a jump
    void goDie();
    void adjustAIArugment(int level, bool reset);
    void resetProperty(float maxSpeedKPH, float maxAcc, float maxSteerAngle);
    void setRearWheeltDownForce(float force); // a short push on the road

private:
    void readyFlySkill(CarState st);
    Task pushDown(float force);
};
