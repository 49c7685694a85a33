#pragma once

#include <string>
#include <vector>

#include "core/Action.h"
#include "core/GuideTypes.h"
#include "engine/Component.h"
#include "engine/ui/Graphics.h"
#include "ui/SteadyTime.h"
#include "vehicle/XCarController.h"

class Animator;
class TW_Regular;
class SkeletonFigure;
class XAICar;
class XCarInput;

// Teaches the first race, one step after the other: shows what to press, stops the race until it is pressed, and praises.
// Lies on the tutorial's panel of the race display. Speeds in km/h, times in seconds.
class InnerGameGuideManager : public Component, public GuideTypes {
public:
    static inline Ref<InnerGameGuideManager> instance;                // null where nothing is to be learnt
    static inline bool autoDriftRight = false, autoDriftLeft = false; // that drift was taken over; set once
    static void describe(Describe& d);

    // --- tuning
    float autoDriftLeftTime = 0.7f, autoDriftRightTime = 0.7f; // of the drift that ends a drift step
    float driftGuideTime = 0.8f, driftGuideTime_AutoDrive = 0.8f;
    float guideDirInputFixValue = 1; // steering value during its steering steps
    float delayPauseTime = 0.5f;     // of the slow-down before a step that is new
    float guideCarTopSpeed = 200, crashingAICarTopSpeed = 140;
    float bgMusicVolumeSpeed = 3;
    int readyCrashingCarIdx = 5;
    float crashAICarPosX = 3.5f; // metres to the right of the road, where it comes past

    // --- parts of the panel; each may be missing
    Ref<Image> maskBg;
    Ref<SceneObject> ctrlTouch, ctrlTilt, ctrlAutoDrive; // the buttons of each control mode
    Ref<SceneObject> lifted;                             // holds buttons while they lie over the mask
    Ref<SceneObject> controlOption, guideHandL, guideHandR, guidePauseTips, guideNormalTips, fingerTip;
    Ref<SceneObject> btnCircle, tapTip, btnCircle2, tapTip2; // rings and bubbles at buttons
    Ref<Text> tapTipTxt, tapTipTxt2;
    Ref<SceneObject> tapToContinueBtn, tapToSkipBtn, spinePanel, driftVideoCompleteTip, skipTip, skipBtn;
    Ref<SkeletonFigure> goodPerfectTip, showGirl;

    // --- state
    bool crashingAIOvertaked = false, carashAIOver = false;
    Ref<XCarController> crashAICarEngine;
    Ref<XAICar> crashingAICar;

    // `autoHideTime`: above 0 the step shows in slow motion and closes itself, else the race stands still.
    void showGuide(GuideType guideType, float autoHideTime);
    void hideGuide(bool readyNextGuide); // true: the step's task is done
    void playShowGuideSound(GuideType type);
    void playHideGuideSound(GuideType type);
    void onClick(SceneObject* pressed);
    void commonClick(SceneObject* pressed); // of the question whether to skip
    void onBack();                          // Escape
    void StartAutoDriftGuide();
    void SetSkipBtnState(bool state);
    void setGuideBtnActive(bool show, bool showNitro);
    void InitCrashAIState();

    void created() override;
    void started() override;
    void frame() override;
    void destroyed() override;

private:
    struct ButtonNames {
        const char *left, *right, *brake, *nitro;
    };
    struct DriftLesson {
        GuideType step;
        bool& taken; // autoDriftRight or autoDriftLeft
        float& takenTime;
        bool started, ok = false, over = false;
        float timer = 0;
        TaskHandle safety;
    };
    DriftLesson driftRight{GuideType::DriftRight, autoDriftRight, autoDriftRightTime, false, false, false, 0, {}};
    DriftLesson driftLeft{GuideType::DriftLeft, autoDriftLeft, autoDriftLeftTime, true, false, false, 0, {}};

    // driver
    void showStep(GuideType step, float autoHideTime);
    void showSelectControl();
    void slowDown(float real);
    void checkStep(float real);
    void checkTurn(XCarInput* input, bool& over, float real);
    void checkDrift(DriftLesson& lesson, float real);
    void forceDrift(DriftLesson& lesson);
    void reshow(GuideType step, bool over);
    void keepToTheRoad();
    void skipGuideScene();
    void chooseControl(const std::string& name);
    void tapToContinue();
    void reportOnce(GuideType step);
    Task closeLater(float scaledSeconds);
    Task driftSafety(DriftLesson& lesson);
    Task endLater(float realSeconds, bool afterDrift);
    void endByFilm(bool afterDrift);

    // the steps of each control mode
    SceneObject* layout() const;
    static ButtonNames names();
    bool lift(std::initializer_list<const char*> buttons);
    void giveBack(std::initializer_list<const char*> buttons);
    void mark(int marker, const char* button, const std::string& text);
    void showModeGuide(GuideType step);
    void hideModeGuide(bool readyNextGuide);
    void showDrift(GuideType step, const char* steer);
    void showDriftVideo();
    void showHands(GuideType step);
    void showGuideEnd();
    void straightRun();

    // tips and voice
    SceneObject* showModeTips(SceneObject* container);
    void hideModeTips(SceneObject* container);
    void showPauseTipBeforeGuide(GuideType step);
    void hidePauseTips();
    void showNormalTipInGuide(GuideType step);
    void hideNormalTips(bool realHide);
    void ShowFingerAnimation(GuideType step);
    void HideFingerAnimation();
    void SetHaloState(bool state);
    void praise(const char* animName);
    Task praiseEnd();
    void playSound(const std::string& soundName);
    void stopSound(const std::string& soundName);
    void duckMusic(float real);
    void showMask(bool shown, float alpha = -1);

    // the crash lesson
    void showGenerateCrashingAI();
    void showCrashAI();
    void checkCrash(float real);
    void drive(XCarController& car, float speed, Vec3 direction);
    Task removeCrashingCar(float scaledSeconds, bool close);
    static bool holdsKeysOf(const XCarInput* control);

    bool swallowsHastyKey();
    double keysCountFrom_ = 0; // real time
    SteadyTime steady_;
    float dirBtnPressingPersistTime = 0, curDelayTime = 0, crashAICountTime = 0;
    bool delayPausing = false, turnRightOver = false, turnLeftOver = false, getNitroGuideOver = false, isSkiping = false,
         guideShowing = false, driftVideoCompleted = false, steersItself_ = false;
    GuideType lastDelayPauseGuideType = GuideType::Null;
    float scaleBeforeSkip_ = 1;
    bool skipAsked_ = false;
    TaskHandle autoHide_;
    std::vector<GuideType> firstPauseGuideList, showGuidePlaySoundGuideList, hideGuidePlaySoundGuideList;
    bool voice_ = false;
    float resumeBgMusicVolumeTime = -1, originBgMusicVolume = -1, originEngineSoundVolume = -1, maskBgOriginAlpha = 0.6f;
    int curBgMusicId = -1;
    Ref<TW_Regular> curTypewriterTip;
    float playerCarTopSpeed = 55, aiCarTopSpeed = 38; // m/s
};
