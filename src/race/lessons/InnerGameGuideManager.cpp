// Which step of the first race shows, and when its task is done.

#include "race/lessons/InnerGameGuideManager.h"

#include <algorithm>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerTimelineGuideManager.h"
#include "race/lessons/VideoPlayer.h"
#include "ui/Parts.h"
#include "ui/SkeletonFigure.h"
#include "ui/TW_Regular.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XInputDevice.h"

REGISTER_COMPONENT(InnerGameGuideManager);
static const bool afterButtons [[maybe_unused]] = (setStepOrder<InnerGameGuideManager>(10), true);

using parts::show;
using Mode = LocalDB::ControlMode;
using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

static constexpr double kQuietBeforeAnswer = 0.5; // seconds

static XCarController* player() { return RaceScene::player(); }
// Real seconds of this frame in which the car drives on.
static float drivenTime() { return std::min(Clock::unscaledDelta(), Clock::kLongestFrame); }
static bool isOpen(const SceneObject* question) { return question && question->activeSelf(); }
static bool take(std::vector<GuideTypes::GuideType>& list, GuideTypes::GuideType step) {
    const auto at = std::ranges::find(list, step);
    if (at == list.end()) return false;
    list.erase(at);
    return true;
}

void InnerGameGuideManager::describe(Describe& d) {
    using M = InnerGameGuideManager;
    d.field("autoDriftLeftTime", &M::autoDriftLeftTime)
        .field("autoDriftRightTime", &M::autoDriftRightTime)
        .field("driftGuideTime", &M::driftGuideTime)
        .field("driftGuideTime_AutoDrive", &M::driftGuideTime_AutoDrive)
        .field("guideDirInputFixValue", &M::guideDirInputFixValue)
        .field("delayPauseTime", &M::delayPauseTime)
        .field("guideCarTopSpeed", &M::guideCarTopSpeed)
        .field("crashingAICarTopSpeed", &M::crashingAICarTopSpeed)
        .field("bgMusicVolumeSpeed", &M::bgMusicVolumeSpeed)
        .field("readyCrashingCarIdx", &M::readyCrashingCarIdx)
        .field("crashAICarPosX", &M::crashAICarPosX)
        .field("maskBg", &M::maskBg)
        .field("ctrlTouch", &M::ctrlTouch)
        .field("ctrlTilt", &M::ctrlTilt)
        .field("ctrlAutoDrive", &M::ctrlAutoDrive)
        .field("lifted", &M::lifted)
        .field("controlOption", &M::controlOption)
        .field("guideHandL", &M::guideHandL)
        .field("guideHandR", &M::guideHandR)
        .field("guidePauseTips", &M::guidePauseTips)
        .field("guideNormalTips", &M::guideNormalTips)
        .field("fingerTip", &M::fingerTip)
        .field("btnCircle", &M::btnCircle)
        .field("tapTip", &M::tapTip)
        .field("tapTipTxt", &M::tapTipTxt)
        .field("btnCircle2", &M::btnCircle2)
        .field("tapTip2", &M::tapTip2)
        .field("tapTipTxt2", &M::tapTipTxt2)
        .field("tapToContinueBtn", &M::tapToContinueBtn)
        .field("tapToSkipBtn", &M::tapToSkipBtn)
        .field("spinePanel", &M::spinePanel)
        .field("driftVideoCompleteTip", &M::driftVideoCompleteTip)
        .field("goodPerfectTip", &M::goodPerfectTip)
        .field("skipTip", &M::skipTip)
        .field("skipBtn", &M::skipBtn)
        .field("showGirl", &M::showGirl)
        .handler("onClick", &M::onClick)
        .handler("commonClick", &M::commonClick);
}

void InnerGameGuideManager::created() {
    instance = this;
    for (SceneObject* part : {guideHandL.get(), guideHandR.get(), controlOption.get()}) show(part, false);
    hidePauseTips();
    hideNormalTips(true);
    using enum GuideType;
    firstPauseGuideList = {TurnRight, TurnLeft, DriftVideo, DriftLeft, GenerateCrashingAI};
    showGuidePlaySoundGuideList = {Welcome,    SelectControl, TurnRight,          TurnLeft, DriftVideo, DriftRight,
                                   DriftRight, DriftLeft,     GenerateCrashingAI, Nitro1,   Nitro2};
    hideGuidePlaySoundGuideList = {TurnLeft, Nitro2};
    if (maskBg) maskBgOriginAlpha = maskBg->color.a;
    showMask(false);
    playerCarTopSpeed = guideCarTopSpeed * XCarController::kKphToMs;
    aiCarTopSpeed = crashingAICarTopSpeed * XCarController::kKphToMs;
}

void InnerGameGuideManager::started() {
    if (goodPerfectTip) goodPerfectTip->object()->setActive(false);
    if (const XCarController* car = player()) originEngineSoundVolume = car->engineVolume;
    for (SceneObject* buttons : {ctrlTouch.get(), ctrlTilt.get(), ctrlAutoDrive.get()}) show(buttons, false);
}

void InnerGameGuideManager::destroyed() {
    if (!instance || instance.get() == this) instance = nullptr;
}

// --- showing

void InnerGameGuideManager::showGuide(GuideType guideType, float autoHideTime) {
    using enum GuideType;
    XCarController* car = player();
    if (!car || !GameUI::instance) return;
    if (car->car) car->car->hideFxCollisionRoadSide();
    if (guideType == AutoCrashAI || guideType == GenerateAutoCrashingAI) return hideGuide(true);
    if (LocalDB::controlMode == Mode::AutoDrive) {
        if (guideType == TurnLeft) return;
        if (guideType == GenerateCrashingAI) HideFingerAnimation();
        if (guideType == GetNitro && std::exchange(getNitroGuideOver, true)) return;
        if (guideType == TurnRight || guideType == DriftVideo)
            GuideItem::curGuideType = guideType = guideType == TurnRight ? AssistedDriveGuide : DriftRight;
    } else if (guideType == AssistedDriveGuide || guideType == GetNitro)
        return;

    const AudioPlayer* audio = AudioPlayer::Instance();
    if (curBgMusicId < 0 && audio) {
        curBgMusicId = audio->getCurMusicId();
        if (curBgMusicId >= 0) originBgMusicVolume = audio->getCurMusicVolume();
        originEngineSoundVolume = car->engineVolume;
    }
    if (std::ranges::find(showGuidePlaySoundGuideList, guideType) != showGuidePlaySoundGuideList.end()) {
        take(showGuidePlaySoundGuideList, guideType);
        playShowGuideSound(guideType);
    }
    if (take(firstPauseGuideList, guideType)) {
        delayPausing = true;
        lastDelayPauseGuideType = guideType;
        curDelayTime = delayPauseTime;
        return showMask(true, 0);
    }
    showMask(true, maskBgOriginAlpha);
    autoHide_.stop();
    guideShowing = true;
    car->resetControl();
    showStep(guideType, autoHideTime);
}

void InnerGameGuideManager::showStep(GuideType step, float autoHideTime) {
    GameUI& ui = *GameUI::instance;
    if (step == GuideType::AutoDriftRight) {
        setGuideBtnActive(false, false);
        showMask(false);
        delayPausing = false; // a speech that was about to begin would stop the film
        hidePauseTips();
        ui.resumeGame();
        if (auto* films = InnerTimelineGuideManager::instance.get()) films->PlayTimelineGuide(step);
        return reportOnce(step);
    }
    if (autoHideTime > 0) {
        ui.pauseGame(0.05f, false);
        autoHide_ = run(closeLater(autoHideTime * 0.04f));
    } else
        ui.pauseGame(autoHideTime, false);
    setGuideBtnActive(false, false);
    reportOnce(step);
    if (step == GuideType::SelectControl) return showSelectControl();
    showModeGuide(step);
}

void InnerGameGuideManager::showSelectControl() {
    show(controlOption, true);
    keysCountFrom_ = Clock::realTime() + kQuietBeforeAnswer;
    hidePauseTips();
}

Task InnerGameGuideManager::closeLater(float scaledSeconds) {
    co_await seconds(scaledSeconds);
    if (guideShowing) hideGuide(true);
}

void InnerGameGuideManager::reportOnce(GuideType step) {
    using enum GuideType;
    static const std::pair<GuideType, const char*> events[] = {
        {Welcome, "tutorial_step_1_welcome"},         {SelectControl, "tutorial_step_2_control"},
        {TurnRight, "tutorial_step_3_tilt_right"},    {TurnLeft, "tutorial_step_4_tilt_left"},
        {AutoDriftRight, "tutorial_step_5_drift"},    {Nitro1, "tutorial_step_6_nitro"},
        {DriftLeft, "tutorial_step_7_brakedrift"},    {Nitro2, "tutorial_step_8_nitrotwice"},
        {GenerateCrashingAI, "tutorial_step_9_crush"}};
    for (const auto& [of, event] : events)
        if (of == step) AnalyticsState::TrackGuideOnce(std::string(nameOf(step)), event);
}

// --- hiding

void InnerGameGuideManager::hideGuide(bool readyNextGuide) {
    using enum GuideType;
    const GuideType step = GuideItem::curGuideType;
    showMask(false);
    GuideItem::lastGuideType = step;
    autoHide_.stop();
    if (step != CrashAI && GameUI::instance) GameUI::instance->resumeGame();
    guideShowing = false;
    hidePauseTips();
    for (SceneObject* part : {guideHandL.get(), guideHandR.get(), tapTip.get(), btnCircle.get(), tapTip2.get(), btnCircle2.get()})
        show(part, false);
    if (readyNextGuide) {
        if (take(hideGuidePlaySoundGuideList, step)) playHideGuideSound(step);
        if (step == DriftLeft) run(endLater(10, true));
    }
    hideModeGuide(readyNextGuide);
    hidePauseTips();
    hideNormalTips(readyNextGuide);
    GuideItem::curGuideType = Null;
}

// --- every frame

void InnerGameGuideManager::frame() {
    const float real = steady_.step();
    duckMusic(real);
    if (XCarController* car = player()) car->UpdateEngineSound();
    if (GameUI::instance) GameUI::instance->showSigns(!isOpen(guideNormalTips)); // captions take their place
    if (!GuideItem::forceGuiding) return;
    const bool answered = std::exchange(skipAsked_, isOpen(skipTip)) && !skipAsked_; // that Enter is used up
    if (skipAsked_) return;                                                          // everything waits for the answer
    if (!answered && EventSystem::current() && (Input::wasPressed(Key::Enter) || Input::wasPressed(Key::Space))) {
        if (tapToSkipBtn && tapToSkipBtn->isActive())
            onClick(tapToSkipBtn);
        else if (tapToContinueBtn && tapToContinueBtn->isActive())
            onClick(tapToContinueBtn);
    }
    if (delayPausing)
        slowDown(drivenTime());
    else
        checkStep(real);
    keepToTheRoad();
}

void InnerGameGuideManager::slowDown(float real) {
    if (maskBg) maskBg->color.a = std::min(maskBg->color.a + maskBgOriginAlpha * real / delayPauseTime, maskBgOriginAlpha);
    Clock::setScale(std::max(0.0f, Clock::scale() - real / delayPauseTime));
    curDelayTime -= real;
    if (curDelayTime >= 0) return;
    delayPausing = false;
    showGuide(lastDelayPauseGuideType, -1);
}

void InnerGameGuideManager::reshow(GuideType step, bool over) {
    if (!GameUI::gamePaused && !over) showGuide(step, -1);
}

// Also of a control that is hidden.
bool InnerGameGuideManager::holdsKeysOf(const XCarInput* control) {
    const auto* keys = control ? control->object()->get<XInputDevice>() : nullptr;
    return keys && std::ranges::any_of(keys->keycode, &Input::isHeld);
}

void InnerGameGuideManager::checkStep(float real) {
    using enum GuideType;
    XCarController* car = player();
    if (!car) return;
    const bool automatic = LocalDB::controlMode == Mode::AutoDrive;
    switch (const GuideType step = GuideItem::curGuideType) {
    case Nitro1:
    case Nitro2:
        if (car->nitroState != NosState::Step2 && (step == Nitro2 || car->nitroState != NosState::Step1))
            return reshow(step, false);
        hideGuide(true);
        if (step == Nitro2 && automatic) setGuideBtnActive(true, true);
        return;
    case TurnRight:
    case TurnLeft:
        if (automatic) return;
        return step == TurnRight ? checkTurn(car->inputSteerR, turnRightOver, real)
                                 : checkTurn(car->inputSteerL, turnLeftOver, real);
    case DriftRight:
        return checkDrift(driftRight, real);
    case DriftLeft:
        return checkDrift(driftLeft, real);
    case GenerateCrashingAI:
    case CrashAI:
        return checkCrash(real);
    case DriftVideo: // who does what the film shows has seen enough of it
        if (holdsKeysOf(car->inputSteerR) && holdsKeysOf(car->inputBrake)) tapToContinue();
        return;
    case AutoDriftRight:
        return;
    default:
        if (GuideItem::lastGuideType == SelectControl && !automatic) setGuideBtnActive(false, false);
    }
}

void InnerGameGuideManager::checkTurn(XCarInput* input, bool& over, float real) {
    if (!input || !input->pressed) return reshow(GuideItem::curGuideType, over);
    over = true;
    input->inputValue = guideDirInputFixValue;
    hideGuide(true);
    dirBtnPressingPersistTime += real;
}

// --- drifts

void InnerGameGuideManager::checkDrift(DriftLesson& lesson, float real) {
    XCarController& car = *player();
    XCarInput* steer = lesson.step == GuideType::DriftRight ? car.inputSteerR : car.inputSteerL;
    const auto keepStep = [&] { // the tips go, the task stays
        hideGuide(false);
        GuideItem::curGuideType = lesson.step;
    };
    const float driven = Clock::delta(); // a drift is as long as the car drives it, however slow the machine
    const auto count = [&](float until) {
        dirBtnPressingPersistTime += driven;
        return dirBtnPressingPersistTime >= until;
    };
    if (LocalDB::controlMode == Mode::AutoDrive) {
        XCarInput* drift = car.inputAutoDriveDrift;
        if (!lesson.ok && drift && drift->pressed) {
            lesson.ok = true;
            keepStep();
        }
        if (lesson.ok) {
            if (lesson.over) return;
            if (drift) drift->pressed = true;
            if (!count(driftGuideTime_AutoDrive)) return;
            lesson.over = true;
            dirBtnPressingPersistTime = 0;
            if (drift) drift->release();
            return hideGuide(true);
        }
    } else
        lesson.ok = steer && steer->pressed && (car.isDrifting() || (car.inputBrake && car.inputBrake->pressed));

    if (lesson.ok && !lesson.over && !lesson.taken) {
        lesson.taken = lesson.started = true; // also by somebody who did not wait for the speech's end
        lesson.timer = 0;
        if (!lesson.safety.isRunning()) lesson.safety = run(driftSafety(lesson));
        steer->inputValue = guideDirInputFixValue;
        car.steerValue = lesson.step == GuideType::DriftRight ? 1.0f : -1.0f;
        car.SetState(CarState::Drift);
        if (count(driftGuideTime)) {
            dirBtnPressingPersistTime = 0;
            lesson.over = true;
            hideGuide(true);
        } else if (GameUI::gamePaused)
            keepStep();
        return;
    }
    if (!lesson.started) return reshow(lesson.step, lesson.over || lesson.taken);
    lesson.timer += lesson.taken ? driven : real;
    if (lesson.taken) return forceDrift(lesson);
    constexpr float delayAutoDriftLeftRightTime = 5;
    if (lesson.timer > delayAutoDriftLeftRightTime) { // the car shows how it goes
        lesson.timer = 0;
        lesson.taken = true;
        keepStep();
        car.setNitroState(NosState::None, false);
        return;
    }
    reshow(lesson.step, lesson.over);
}

void InnerGameGuideManager::forceDrift(DriftLesson& lesson) {
    if (lesson.over) return;
    XCarController& car = *player();
    const bool right = lesson.step == GuideType::DriftRight;
    XCarInput *steer = right ? car.inputSteerR : car.inputSteerL, *other = right ? car.inputSteerL : car.inputSteerR;
    if (other) other->release();
    if (car.inputBrake) car.inputBrake->release(); // whoever holds it as long as he was told to would stop
    if (lesson.timer < lesson.takenTime) {
        if (steer) {
            steer->pressed = true;
            steer->inputValue = guideDirInputFixValue;
        }
        car.steerValue = right ? 1.0f : -1.0f;
        return car.SetState(CarState::Drift);
    }
    if (steer) steer->release();
    car.SetState(CarState::Run);
    lesson.over = true;
    lesson.safety.stop();
    hideGuide(true);
}

Task InnerGameGuideManager::driftSafety(DriftLesson& lesson) {
    for (float passed = 0; passed < 5; passed += isOpen(skipTip) ? 0 : Clock::unscaledDelta()) co_await nextFrame();
    if (!lesson.over && GuideItem::curGuideType == lesson.step) hideGuide(true);
    lesson.over = true;
}

void InnerGameGuideManager::StartAutoDriftGuide() {
    Clock::setScale(1);
    XCarController* car = player();
    if (!car) return;
    drive(*car, car->topSpeed(), car->runningForward);
    setGuideBtnActive(false, false);
    car->resetControl();
}

// While no hand is at the wheel the car follows the road: what a lesson takes away must not end at a barrier.
void InnerGameGuideManager::keepToTheRoad() {
    XCarController* car = player();
    if (!car || !car->car || LocalDB::controlMode == Mode::AutoDrive) return;
    const auto isHeld = [](const XCarInput* input) { return input && input->pressed; };
    const GuideType step = GuideItem::curGuideType; // the automatic driver keeps the brake to himself
    const bool drifts = car->isDrifting() || step == GuideType::DriftRight || step == GuideType::DriftLeft;
    const bool alone = !isHeld(car->inputSteerL) && !isHeld(car->inputSteerR) && !drifts;
    if (alone != car->car->autoDrive) car->car->updateAutoDriveState(alone);
}

// --- the end

// Real time in which the car drives on: not while the player is asked whether to skip, nor while a step waits for him.
Task InnerGameGuideManager::endLater(float realSeconds, bool afterDrift) {
    for (float passed = 0; passed < realSeconds;) {
        co_await nextFrame();
        if (!isOpen(skipTip) && !GameUI::gamePaused) passed += drivenTime();
    }
    endByFilm(afterDrift);
}

void InnerGameGuideManager::endByFilm(bool afterDrift) {
    if (!GuideItem::forceGuiding || !GameUI::instance) return;
    GuideItem::forceGuiding = false;
    GameUI::instance->setUICamState(false);
    if (afterDrift) {
        hidePauseTips();
        hideNormalTips(true);
        if (XCarCamera::instance) XCarCamera::instance->stopPhotoFilter();
        GameUI::instance->resumeGame();
        setGuideBtnActive(false, false);
        hideGuide(true);
    }
    if (auto* films = InnerTimelineGuideManager::instance.get())
        films->PlayTimelineGuide(GuideType::GuideEnd);
    else
        showGuide(GuideType::GuideEnd, -1);
}

// --- what the player presses

void InnerGameGuideManager::onClick(SceneObject* pressed) {
    if (pressed->name == "TapToContinue")
        tapToContinue();
    else if (pressed->name == "TapToSkip") {
        if (curTypewriterTip) curTypewriterTip->SkipTypewriter();
    } else if (!swallowsHastyKey())
        chooseControl(pressed->name);
}

// Who hammers a key to get past the films must not answer a question unseen: it waits until he has stopped.
bool InnerGameGuideManager::swallowsHastyKey() {
    if (!Input::anyKeyPressed() || Clock::realTime() - Clock::unscaledDelta() >= keysCountFrom_) return false;
    keysCountFrom_ = Clock::realTime() + kQuietBeforeAnswer;
    return true;
}

void InnerGameGuideManager::chooseControl(const std::string& name) {
    struct Choice {
        const char *name, *label, *first, *event;
    };
    static constexpr Choice choices[] = {{"Touch", "Touch", "touch", "tutorial_control_button"},
                                         {"Tilt", "Tilt", "tilt", "tutorial_control_gravity"},
                                         {"AutoDrive", "Auto", "auto", "tutorial_control_auto"}};
    for (int i = 0; i < 3; ++i) {
        const Choice& choice = choices[i];
        if (name != choice.name) continue;
        LocalDB::updateControlMode(static_cast<Mode>(i));
        show(skipBtn, true);
        hideGuide(true);
        VornSdk::SetUserProperty("control_first", choice.first);
        AnalyticsState::TrackEvent_Pim("GameControl", choice.label, "First");
        AnalyticsState::TrackEvent_Firebase(choice.event);
        if (static_cast<Mode>(i) == Mode::AutoDrive) setGuideBtnActive(false, false);
        AnalyticsState::TrackEvent_Control();
    }
}

void InnerGameGuideManager::tapToContinue() {
    using enum GuideType;
    const GuideType step = GuideItem::curGuideType;
    const auto goOn = [this] {
        hidePauseTips();
        if (GameUI::instance) GameUI::instance->resumeGame();
        showMask(false);
    };
    switch (step) {
    case Nitro1:
    case Nitro2:
        hidePauseTips();
        show(tapToContinueBtn, true);
        return showGuide(step, -1);
    case CrashAI:
    case AutoCrashAI:
        goOn();
        showNormalTipInGuide(CrashAI);
        run(removeCrashingCar(5, false));
        return;
    case TurnRight:
    case AssistedDriveGuide:
        goOn();
        return hideNormalTips(true);
    case GenerateCrashingAI:
        return goOn();
    case DriftVideo:
        if (!std::exchange(driftVideoCompleted, false)) return;
        for (SceneObject* part : {driftVideoCompleteTip.get(), tapToContinueBtn.get(), spinePanel.get()}) show(part, false);
        hideGuide(true);
        showGuide(DriftRight, -1);
        GuideItem::curGuideType = DriftRight;
        if (RaceScene* race = RaceScene::instance)
            if (VideoPlayer* clip = LocalDB::controlMode == Mode::Touch ? race->touchMediaPlayer : race->tiltMediaPlayer)
                clip->close();
        return;
    case DriftRight:
        goOn();
        driftRight.started = true;
        return;
    case Welcome:
        goOn();
        if (GameUI::instance) GameUI::instance->setUICamState(false);
        if (RaceScene::instance) RaceScene::instance->startCountDown(0.5f);
        return;
    case GetNitro:
        goOn();
        hideNormalTips(true);
        setGuideBtnActive(true, true);
        return ShowFingerAnimation(GetNitro);
    default:
        return;
    }
}

// --- skipping

void InnerGameGuideManager::onBack() {
    if (InnerTimelineGuideManager::skipped()) return; // the last one too, when the lessons are over
    if (!GuideItem::forceGuiding || swallowsHastyKey()) return;
    if (isOpen(skipTip)) {
        if (SceneObject* no = skipTip->descendant("CancelBtn")) commonClick(no);
    } else if (skipBtn)
        commonClick(skipBtn);
}

// A film shows nothing of the lessons.
void InnerGameGuideManager::SetSkipBtnState(bool state) {
    show(skipBtn, state);
    show(lifted, state);
    if (!state && goodPerfectTip) goodPerfectTip->object()->setActive(false);
}

void InnerGameGuideManager::commonClick(SceneObject* pressed) {
    if (!GuideItem::forceGuiding) return;
    if (pressed->name == "Skip") return skipGuideScene();
    if (pressed->name == "BtnSkip" && skipTip && !skipTip->activeSelf()) {
        scaleBeforeSkip_ = Clock::scale();
        skipTip->setActive(true);
        Clock::setScale(0);
    } else if (pressed->name == "CancelBtn" || pressed->name == "ConfirmBtn") {
        show(skipTip, false);
        if (pressed->name == "ConfirmBtn") return skipGuideScene();
        Clock::setScale(scaleBeforeSkip_);
    }
}

void InnerGameGuideManager::skipGuideScene() {
    if (std::exchange(isSkiping, true)) return;
    GuideItem::forceGuiding = false;
    GuideItem::curGuideType = GuideType::None;
    if (AudioPlayer* audio = AudioPlayer::Instance()) audio->stopLastSounds();
    if (LocalDB::gold < 500) LocalDB::updateGold(500 - LocalDB::gold, false);
    if (LocalDB::hasInnerGameForceGuide || LocalDB::curUIForceGuideIdx >= 0) {
        LocalDB::updateInnerGameForceGuide(false);
        MsgFacade::sendMsg(MsgType::BackToGarage);
    }
    AnalyticsState::TrackEvent_Firebase("tutorial_skip");
    AnalyticsState::TrackEvent_Firebase("tutorial_complete");
}
