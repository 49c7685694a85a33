#pragma once
// The race's head-up display: what the player sees and presses while driving, and the windows from the pause to the way back. It
// listens to the race's course (RaceCourse), which decides.

#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "core/GuideTypes.h"
#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/Names.h"
#include "engine/motion/Tween.h"
#include "race/GuidePostType.h"
#include "race/course/CourseListener.h"
#include "race/course/RaceEndings.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XCarController.h"

class Animator;
class BaseUI;
class Camera;
class Graphic;
class Image;
class InnerGameGuideManager;
class PauseDlg;
class RaceOverDlg;
class RatingDlg;
class RectTransform;
class RenderTexture;
class Slider;
class Text;
class UINoise;
class UIProgressBar;

class GameUI : public DriverDisplay, public CourseListener, public EliminationClock, public MsgMediator {
public:
    NESTED_ENUM(NitroState, None, Add, Full, Step1, Step2) // look of the gauge

    static inline Ref<GameUI> instance; // null outside races

    // --- parts of the template; each may be missing
    Ref<SceneObject> baseUI; // what shows while driving
    Ref<Text> speedText, lap, totalTime, bestTime, rankIdx, rankTip;
    Ref<Image> speedRing; // speed / top speed
    Ref<SceneObject> reverseDirTip;
    Ref<Slider> nitroSlider;
    Ref<SceneObject> nitroBarContent;
    Ref<RectTransform> handle; // of the gauge
    float maxOffset = -20;     // units, times the curve over the gauge's value
    Curve effectHeightCure;
    Ref<SceneObject> normalStateEffect, fullStateEffect, step1StateEffect, step2StateEffect;
    Ref<Graphic> barImg;
    Color barNormalColor{0.2f, 0.6f, 1, 1}, barNitroStep2Color{1, 0.85f, 0.2f, 1};
    Ref<RectTransform> flyTimeTip, driftTip, cityBreakTip, safeDriveTip, brushPastTip, perfectNitroTip, knockDownTip, flatSpinTip,
        barrelRollTip; // each with a text "Lab"
    Ref<RectTransform> frontCarTip;
    Ref<Text> frontCarDis;
    bool frontCarDelayEnable = true; // false: no tag over the car ahead
    Ref<SceneObject> guidePostPanel;
    std::vector<Ref<SceneObject>> guidePostTipsList; // by GuidePostType
    Ref<UINoise> carHpNoise;                         // beside it "Hp" and "Num"
    Ref<UIProgressBar> expFillBar;
    Ref<SceneObject> moneyPanel;
    Ref<Image> bgMask; // flashes over the whole screen
    Ref<SceneObject> skipEventStartingShowBtn, vsCarTip;
    std::shared_ptr<RenderTexture> miniMapRenderTexture; // what the map camera draws into
    Ref<InnerGameGuideManager> innerGuideManager;        // also holds the three control layouts
    Ref<PauseDlg> pauseDlg;
    Ref<RaceOverDlg> raceOverDlgA;
    Ref<RatingDlg> ratingDlg;
    Ref<BaseUI> eventRatingDlg, maintainDlg, upgradeCarDlg, spinLotteryDlg, innerShop;

    // --- state
    Ref<SceneObject> trans, countDown;
    Ref<Camera> uiCamera;
    float lastNitroNum = 0, targetNitroNum = 0; // 0..1
    Tween nitroTween;
    NitroState curNitroState = NitroState::None;
    bool nitroImgAnimatorState = false; // the nitro buttons show a full gauge
    Ref<SceneObject> newBtnNitroRImg, newBtnNitroLImg;
    Ref<Animator> newBtnNitroRAnimator, newBtnNitroLAnimator;
    std::vector<RectTransform*> tipsList; // shown, the oldest first
    float firstTipY = 0;
    float curLvBestTime = 0; // seconds, 0: none
    bool totalTimeColorChanged = false, showRankTipUI = true;
    int intervalTimer = 0; // frames
    int curGuidePostType = -1;
    Ref<SceneObject> eliminationObj, eliminationTipObj;
    bool isUpdating = false; // the money counts up
    int increaseTimer = 0;   // frames
    float increaseNumGold = 0, increaseNumDiamonds = 0, lastGolds = 0, lastDiamonds = 0, targetGolds = 0, targetDiamonds = 0;

    static void describe(Describe& d);
    void created() override;
    void started() override;
    void frame() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    // --- handed on to the course
    void pauseGame(float timeScale, bool pauseAudio);
    void resumeGame();
    void gameOver(); // the player's race ends, once

    // --- heard from the course
    void veilBegins(const Veil& veil) override;
    void digitShown(int digit) override;
    void digitHidden(int digit) override;
    void carsReady() override;
    void drivingBegins() override;
    void countdownOver() override;
    void lapBegins(int lapsDone) override { updateLap(lapsDone); }
    void carWorn() override;
    void timerStarts() override;
    void timerRuns(float secondsLeft) override;
    void carIsOut(int place) override;
    void raceEnded() override;
    void resultIsDue() override;

    // --- flashes, and the way out
    // Scaled seconds. A flash cancels the one that runs, with all its callbacks.
    void showWhiteBgMask(float delayShowTime, float showTime, Action showComplete, float delayHideTime, float hideTime,
                         Action hideComplete);
    void gameSettle(const std::string& dotPosName, bool showInterAd); // to the garage; the arguments are not used

    // --- what shows while driving
    void updateNitroBar(float nitroNum, bool tween) override; // 0..100
    void playerNitroStateChange(XCarController::NosState nosState);
    void showNitro1Bg(bool show) override;
    void showNitro2Bg(bool show) override;
    void resetTip(TipType type, bool show) override; // shown for a second
    void updateSafeCount(int count) override;
    void updateFlyTime(float time) override;
    void updateDriftDis(float dis) override;
    void updateRankIdx(int idx, bool showTip) override;
    void updateLap(int curLap);
    void updateReverseState(bool show) override;
    void setUICamState(bool state) override;
    void resetFrontCar(bool show, const std::string& carName, float x, float y, float z, int dis);
    void updateFrontCarTip(float x, float y, float z, int dis);
    void updateEventPlayerCarTip(float x, float y, float z);
    void updateSkipEventStartingBtnState(bool show);
    void showCompleteFx(const std::vector<SceneObject*>& completeFx) override;
    void updateCarCtrl(); // shows the buttons of the chosen control mode and binds them to the car
    void updateDriverInfo(bool needLerp);
    void updateNums();
    void showSigns(bool state); // those above the road: place and bends
    void setGuidePostTip(int type, bool state);
    void showGuide(GuideTypes::GuideType guideType, float autoHideTime);
    void hideGuide();
    void onClick(SceneObject* pressed);
    void onNitroSliderValueChange(float value);

    // Reports what the player does in the first two chapters: "nitro", "pause", "quit", ...
    static void trackChapterAction(const std::string& action);

private:
    void showDigit(int digit, bool state);
    void flash(Color color, bool hideAfter, float delayShowTime, float showTime, Action showComplete, float delayHideTime,
               float hideTime, Action hideComplete);
    Task flashSteps(Color color, bool hideAfter, float delayShowTime, float showTime, Action showComplete, float delayHideTime,
                    float hideTime, Action hideComplete);
    void showEliminationTip(int place);
    void showAfterRace(BaseUI* dialog, const Action& action1, const Action& action2);
    void goBack();
    void leaveResult(); // Escape
    void restart();
    void pauseRace(const Action& action1, const Action& action2);
    void flyCoins(const MsgBody& body);

    void createCamera();
    void showBestTime();
    void showStarTimes();
    void showTime();
    void reportStart();
    void prepareFrontCarTip();
    void placeOver(RectTransform* tag, Vec3 world);
    void showRankTip(int idx);
    void setNitroState(NitroState state);
    void drawNitro(float value);
    void settleNitro(bool added);
    void refreshNitroButtons();
    void updateTips(RectTransform* panel, bool show);
    RectTransform* tipPanel(TipType type) const;
    void updateCarHp();
    void updateCarHpNoiseState();
    void countMoney();
    void finishMoney();
    void popMoney(Text* text, float step);
    SceneObject* hud(const char* path) const; // below `baseUI`
    Text* label(SceneObject* below, const char* path) const;
    TaskHandle flash_;

public:
    // Spare: nothing in the game calls these.
    void startCountDown(Action countDownComplete);
    void ReadyGo();                               // the countdown leaves the screen
    void updateCarMaintainNum(float reduceValue); // adds wear, 0..100
    void showBlackBgMask(float delayShowTime, float showTime, Action showComplete, float delayHideTime, float hideTime,
                         Action hideComplete);
};
