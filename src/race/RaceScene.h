#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/MsgFacade.h"
#include "vehicle/CameraPaths.h"
#include "vehicle/RaceCars.h"

class EventResult;
class MeshRenderer;
class RaceCourse;
class RaceResult;
class VideoPlayer;
class XAICar;
class XCarController;
class XPlayerCar;
class XRoadSystem;

// The controller of one race: places the cars, starts them, and follows the race until the player's finish.
class RaceScene : public RaceCars, public CameraPaths, public MsgMediator {
public:
    static inline Ref<RaceScene> instance;             // null outside races
    static std::shared_ptr<RaceResult> playerResult(); // from the end of the player's race on; null outside races
    static std::shared_ptr<EventResult> eventResult(); // the same of an event race, booked
    static inline bool eventReady = false;             // the intro of an event race is over

    // --- set in the scene
    bool isNight = false; // cars switch their lights on
    Ref<SceneObject> mapCamera;
    Ref<XRoadSystem> roadSystem;           // none: the live one
    Ref<SceneObject> NosItem, SpeedUpItem; // nitro pick-ups and speed pads that all roads share; each road has its own below it
    Color normalSkyboxColor{1}, rainSkyboxColor{0, 0, 0, 1}, normalAmbientSkyColor{1}, rainAmbientSkyColor{0, 0, 0, 1};
    Color normalEquatorColor{1}, rainEquatorColor{0, 0, 0, 1}, normalGroundColor{1}, rainGroundColor{0, 0, 0, 1};
    std::vector<Ref<SceneObject>> normalLight, rainLight;
    Ref<VideoPlayer> touchMediaPlayer, tiltMediaPlayer; // clips of the tutorial
    Ref<SceneObject> autoDriftGuidePlayerResetPoint, autoCrashAIGuideAIGeneratePoint, crashAIGuideAIGeneratePoint;
    Ref<SceneObject> playerCrashingAILookAtPoint, afterAutoDriftGuideLookAtPoint, crashAIGuideResetPoint;
    std::vector<std::string> cubemaps;
    float rainRoadSmoothness = 0.85f, normalRoadSmoothness = 0.3f;

    // --- the cars
    Ref<XPlayerCar> playerCar;
    std::vector<XAICar*> aiCarList;       // in the order of aiCtrlList
    std::vector<int> rankedCarsTargetDis; // of each: squared metres to its target node
    std::vector<XCarController*> eliminatedCars;
    std::vector<XAICar*> obstacleAiCars; // traffic
    Ref<SceneObject> obstacleAiCarPoints;
    std::vector<Ref<SceneObject>> trafficCars; // this place's; empty: those of everywhere
    Vec3 eventMyselfPos{0}, eventMyselfAngle{0}, eventOpponentAIPos{0}, eventOpponentAIAngle{0};
    bool realEventPlayer = false; // the event's opponent is a recorded run, not a computer racer
    Ref<SceneObject> eventOpponentCarTrans;

    // --- progress
    Ref<RaceCourse> course;
    bool racingStarted = false;
    int matchTotalLap = 1;
    bool needCheckAllRacerCompleted = true, allRacerCompleted = true; // the order is final once all have finished
    float pathNodeDetectDistance = 35, sqrDetectDis = 0;              // metres within which a node counts as reached
    int pathNodesCount = 0;
    Ref<SceneObject> curTarget, nextTarget;                                                 // path nodes ahead of the player
    bool reverseDir = false;                                                                // the player drives the wrong way
    bool leftAlone = false;                                                                 // the player only looks on
    Ref<XCarController> frontCar;                                                           // directly ahead of the player
    float frontDis = 0;                                                                     // metres to it
    float showFrontCarDelay = 7;                                                            // seconds until its tag may show
    int sortInterval = 0, checkReverInterval = 0, frontCarDisInterval = 0, reverseTime = 0; // physics steps
    static constexpr int INTERVAL_TIME = 2, MAX_REVERSE_TIME = 150, CHECK_REVERSE_INTERVAL = 10;
    bool fpsChecked = true;
    float accum = 0, fps = 30;
    int frames = 0;
    CameraPath startCamPath, startCamPath_OneVsOne;
    std::vector<int> TailSpritIdx; // numbers of a car model's spoilers

    static void describe(Describe& d);
    void created() override;
    void started() override;
    void physicsStep() override;
    void frame() override;
    void destroyed() override;
    void handleMsg(MsgType, const MsgBody&, const Action&, const Action&) override {}

    // --- start
    void StartRacing();
    void startCountDown(float raceStartSoundDelay);
    void ReadyGo();              // releases all cars
    void TimelineGuideReadyGo(); // into the race at speed, without a countdown
    static void skipEventStartingShow();
    void showStartCam(int camIndex);
    void setMapCamState(bool state) override;

    // --- cars
    XCarController* generateTempAI(int carIdx);
    static constexpr int kOpponent = -2;
    XCarController* makeFilmCar(int carIdx); // moved by a film alone; below 0: the player's own, or that of the event's opponent
    XCarController* makeOpponentCar();       // of the event, dressed; null without one
    void AssignCarArguments(XCarController* car, const XUser::CarData& data);
    void initCarMod(int wheelIdx, int tailIdx, int hood, int BumpersF, int BumpersR, int Exhaust, int SideSkirts, int decal,
                    int license, const std::string& licenseStr, XCarController* car, const std::string& carName);
    void SetAIMod(int index, XCarController* xc, int realCarIdx, int colorSaveKey);
    void setAIType(); // who keeps up with the player, and who stays behind
    void addObstacleCar(XAICar* car);
    struct PerformanceData {
        int carListIndex = 0;
        float PerformanceValue = 0;
    };
    struct PerformanceCompare { // the strongest first
        static int Compare(const PerformanceData& x, const PerformanceData& y) {
            return x.PerformanceValue > y.PerformanceValue ? -1 : x.PerformanceValue < y.PerformanceValue ? 1 : 0;
        }
    };

    // --- during the race
    int getRacerCount() const;
    int getPlayerRankIdx() const;
    using RaceCars::getAICarControl;
    const std::vector<XCarController*>& getAICarControl() const { return aiCtrlList; }
    int getPlayerCarNodeCount() const;
    int getPlayerCarTargetNodeDis10() const; // ten times the squared distance
    void sortCar();
    void rankCars();      // sorts, and tells every car its place
    void rankAtTheLine(); // the player's place, from here on fixed
    void eliminateCar();  // the last one
    void letPlayerWin();  // as the last film of the first race shows it; the others come in a little further on
    void playerLapped() override;
    void playerIsOut() override;
    void resetAllObstacleCar();
    void autoCheckGameQuality(float checkFpsTime); // seconds
    float calcFrontCarDis();

private:
    void readRoad();
    void placePlayerTarget();
    void choosePickUps();
    void setUpMapCamera();
    void createHud();
    void setUpRoadSides();
    void reportControlMode();
    void playRaceMusic();
    void afterStartDelay();
    void creditPassedNodes();

    void generatePlayerCar();
    void dressAsOpponent(XCarController& engine, const std::string& car);
    void dressAsPlayer(XCarController& engine, const XGameConfigs::Car& car);
    void generateAICars();
    void generateObstacleCars();
    XCarController* placeCar(const std::string& model, SceneObject* point, float yaw);
    XCarController* addRacer(XGameConfigs::Racer& racer, SceneObject* point);

    void bringIn();
    void placeArrivals();
    void rankEventCars();
    void chooseFrontCar();
    void checkPlayerTarget();
    void drivingWrongWay(XCarController& player);
    void turnedRightAgain(int node);
    void qualityChecked();
    std::shared_ptr<RaceResult> result_;
    std::shared_ptr<EventResult> eventResult_;
    int lifecycle_ = 0;
    std::ptrdiff_t arrived_ = 0;   // so many of the ranked cars have their final places
    std::size_t nodesToDrive_ = 0; // to the end of the first race, which comes before that of its laps; 0: not known yet

public:
    // Spare: nothing in the game calls these.
    void StartGuideRacing() { ReadyGo(); }
    const std::vector<XCarController*>& getAllRankedRacers() const { return rankedCars; }
    const std::vector<XUser::CarData>& getAICarData() const { return aiCarDataList; }
    float calcVsCarDis(const XCarController* front, const XCarController* back) const; // negative: ahead
    void setRainEffect();
    static const std::vector<SceneObject*>& GetChildren(const SceneObject& root);
    void InitTailData(SceneObject* car);
    int TailIndexBybtn(int n) const;
    void SetAITailByIndex(int index, SceneObject* car);
    // Colours of the event's opponent; of a body, those of its children whose names begin with the prefix.
    static void setMaterialColor(MeshRenderer* renderer, Color color);
    static void setBodyColor(const SceneObject* body, Color color, const std::string& shaderName, const std::string& namePrefix);
    static void setBodyColor(const SceneObject* body, Color color, const std::string& namePrefix);
    void setAIOpponentCarShader(Color color, const std::string& shaderName);
    void updateAIOpponentCarColor(Color color) { setAIOpponentCarShader(color, ""); }
};
