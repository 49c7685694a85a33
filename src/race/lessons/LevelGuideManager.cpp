/*
 * Gives drift and nitro hints during a race, in slow motion and with the panels of the current
 * control mode. CheckGuide decides whether a hint is useful now; SetGuide clears away the one
 * before, starts the slow-down task and opens the panels. HideGuidePanel closes the hint, called
 * by the task when its time is up or earlier by StopGuide. The hint type, the task and the clock's
 * scale change together, except that the scale is left alone while the race is paused.
 */
#include "race/lessons/LevelGuideManager.h"

#include <algorithm>

#include "core/LocalDB.h"
#include "core/services/Analytics.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/io/Resources.h"
#include "engine/motion/Animator.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/RaceState.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(LevelGuideManager);

using parts::show;
using Mode = LocalDB::ControlMode;

void LevelGuideManager::describe(Describe& d) {
    using L = LevelGuideManager;
    d.field("autoDriveTipPanel", &L::autoDriveTipPanel)
        .field("touchTipPanel", &L::touchTipPanel)
        .field("tiltTipPanel", &L::tiltTipPanel)
        .field("autoDriveAnimPanel", &L::autoDriveAnimPanel)
        .field("touchAnimPanel", &L::touchAnimPanel)
        .field("tiltAnimPanel", &L::tiltAnimPanel)
        .field("girlObj", &L::girlObj)
        .field("anim", &L::anim)
        .field("guideBg", &L::guideBg);
}

void LevelGuideManager::created() { instance = this; }

void LevelGuideManager::started() {
    if (RaceState::curBigLv > 0 || RaceState::eventRacing || RaceState::gameType != RaceState::GameType::Normal ||
        LocalDB::hasInnerGameForceGuide) {
        // Being inactive also silences CheckGuide, which tests for it.
        object()->setActive(false);
        show(guideBg, false);
    } else
        placeTriggers();
    // Done whether or not hints are on. The counts so far become those of the last race: after 2
    // drifts and 0 nitros CheckGuide still gives hints, after 1 and 1 it gives none.
    lastLevelDriftCount = std::exchange(levelDriftCount, 0);
    lastLevelNitroCount = std::exchange(levelNitroCount, 0);
}

// The hints of a road are the child of the template that bears the road object's name; a road
// without such a child gets none.
void LevelGuideManager::placeTriggers() {
    const XRoadSystem* road = XRoadSystem::instance;
    const SceneObject* all = Resources::loadTemplate("RaceHints");
    if (SceneObject* hints = road && all ? all->child(road->object()->name) : nullptr) clone(hints);
}

void LevelGuideManager::CheckGuide(GuideType guideType, float minTimeScale, float toMinScaleTime, float stayMinScaleTime) {
    const XCarController* car = RaceScene::player();
    if (!car || !object()->isActive() || (lastLevelDriftCount >= 1 && lastLevelNitroCount >= 1)) return;
    using Nos = XCarController::NosState;
    // A drift hint is no use in the middle of a drift. Nitro1 needs nitro that is not running,
    // while Nitro2 may come at any state but Step2. Both need more than 10 in store, so exactly 10
    // is too little.
    const bool useful = guideType == GuideType::DriftLeft || guideType == GuideType::DriftRight ? !car->isDrifting()
                        : guideType == GuideType::Nitro1 ? car->nitroState == Nos::None && car->totalNitro > 10
                        : guideType == GuideType::Nitro2 ? car->nitroState != Nos::Step2 && car->totalNitro > 10
                                                         : false;
    if (useful) SetGuide(guideType, minTimeScale, toMinScaleTime, stayMinScaleTime);
}

// A stop meant for an earlier hint does not close the one now shown. None is refused because it
// would match when no hint is open, and closing would then reset the clock.
void LevelGuideManager::StopGuide(GuideType guideType) {
    if (guideType != GuideType::None && curGuideType == guideType) HideGuidePanel();
}

void LevelGuideManager::SetGuide(GuideType guideType, float minTimeScale, float toMinScaleTime, float stayMinScaleTime) {
    // Set first, because ShowGuide picks the parts to show by it. InitGuidePanel must come before
    // the new task starts, as it stops the running one and resets the clock.
    curGuideType = guideType;
    InitGuidePanel();
    slowing_ = run(SetGuideTimeScale(minTimeScale, toMinScaleTime, stayMinScaleTime));
    const Mode mode = LocalDB::controlMode;
    ShowGuide(mode == Mode::Touch  ? touchTipPanel
              : mode == Mode::Tilt ? tiltTipPanel
                                   : autoDriveTipPanel,
              mode == Mode::Touch  ? touchAnimPanel
              : mode == Mode::Tilt ? tiltAnimPanel
                                   : autoDriveAnimPanel);
}

void LevelGuideManager::InitGuidePanel() {
    if (anim) {
        // Off and on, so that an object still active from the last hint is activated afresh.
        anim->object()->setActive(false);
        anim->object()->setActive(true);
    }
    show(girlObj, true);
    const Mode mode = LocalDB::controlMode;
    for (SceneObject* panel : {touchTipPanel.get(), touchAnimPanel.get()}) show(panel, mode == Mode::Touch);
    for (SceneObject* panel : {tiltTipPanel.get(), tiltAnimPanel.get()}) show(panel, mode == Mode::Tilt);
    for (SceneObject* panel : {autoDriveTipPanel.get(), autoDriveAnimPanel.get()}) show(panel, mode == Mode::AutoDrive);
    // The old task is stopped before the scale is reset; left running, it would lower the scale
    // again.
    slowing_.stop();
    if (!GameUI::gamePaused) Clock::setScale(1);
}

void LevelGuideManager::ShowGuide(SceneObject* tips, SceneObject* gestures) {
    using enum GuideType;
    show(guideBg, true);
    for (GuideType type : {DriftRight, DriftLeft, Nitro1, Nitro2}) show(tips, nameOf(type), curGuideType == type);
    show(gestures, "DriftRight", curGuideType == DriftRight);
    show(gestures, "DriftLeft", curGuideType == DriftLeft);
    // Both nitro hints share one gesture, while the tips have a child for each type.
    show(gestures, "Nitro", curGuideType == Nitro1 || curGuideType == Nitro2);
    // The flag is set by the first hint, so later ones send no event while it stays set.
    if (!std::exchange(guideEventTracked, true)) AnalyticsState::TrackEvent_Firebase("chapter1_drift_tips");
}

// Holds still while the race is paused: the pause owns the time then.
Task LevelGuideManager::SetGuideTimeScale(float minTimeScale, float toMinScaleTime, float stayMinScaleTime) {
    for (float passed = 0; passed < toMinScaleTime;) {
        co_await nextFrame();
        if (GameUI::gamePaused) continue;
        // Measured in real time, since scaled time would stretch as the clock slows.
        const float real = Clock::unscaledDelta();
        passed += real;
        // With a minimum of 0.2, a ramp of 0.5 s and a frame of 0.05 s, a step is 0.8 * 0.1 =
        // 0.08, so ten frames lead from 1 to 0.2. A frame without real time still takes a tenth of
        // the way.
        const float step = (1 - minTimeScale) * (real > 0 ? real / toMinScaleTime : 0.1f);
        Clock::setScale(std::max(minTimeScale, Clock::scale() - step));
    }
    // Lands exactly on the minimum, also when toMinScaleTime is 0 and the loop above never ran.
    Clock::setScale(minTimeScale);
    for (float passed = 0; passed < stayMinScaleTime;) {
        co_await nextFrame();
        if (!GameUI::gamePaused) passed += Clock::unscaledDelta();
    }
    // HideGuidePanel stops slowing_; with the handle emptied first, the task does not cancel
    // itself while it is still running.
    slowing_ = {}; // ends by itself
    HideGuidePanel();
}

// Hides the panels of all three control modes, so it does not depend on which mode the hint was
// opened in. With the type back at None, a late StopGuide finds nothing to close.
void LevelGuideManager::HideGuidePanel() {
    curGuideType = GuideType::None;
    for (SceneObject* part : {guideBg.get(), girlObj.get(), touchTipPanel.get(), touchAnimPanel.get(), tiltTipPanel.get(),
                              tiltAnimPanel.get(), autoDriveTipPanel.get(), autoDriveAnimPanel.get()})
        show(part, false);
    if (!GameUI::gamePaused) Clock::setScale(1);
    slowing_.stop();
}
