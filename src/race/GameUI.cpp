// The display from its creation to what it shows of the race.

#include "race/GameUI.h"

#include <cmath>

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "online/ParsePlayer.h"
#include "race/PauseDlg.h"
#include "race/RaceOverDlg.h"
#include "race/RacePlace.h"
#include "race/RaceResult.h"
#include "race/RaceScene.h"
#include "race/RaceTime.h"
#include "race/RatingDlg.h"
#include "race/course/RaceCourse.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "ui/Parts.h"
#include "ui/UINoise.h"
#include "ui/UIProgressBar.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarButtonInput.h"
#include "vehicle/XCarCamera.h"

REGISTER_COMPONENT(GameUI);

using parts::show;
using parts::write;

void GameUI::describe(Describe& d) {
    d.field("baseUI", &GameUI::baseUI)
        .field("speedText", &GameUI::speedText)
        .field("speedRing", &GameUI::speedRing)
        .field("lap", &GameUI::lap)
        .field("totalTime", &GameUI::totalTime)
        .field("bestTime", &GameUI::bestTime)
        .field("rankIdx", &GameUI::rankIdx)
        .field("rankTip", &GameUI::rankTip)
        .field("reverseDirTip", &GameUI::reverseDirTip)
        .field("nitroSlider", &GameUI::nitroSlider)
        .field("nitroBarContent", &GameUI::nitroBarContent)
        .field("handle", &GameUI::handle)
        .field("maxOffset", &GameUI::maxOffset)
        .field("effectHeightCure", &GameUI::effectHeightCure)
        .field("normalStateEffect", &GameUI::normalStateEffect)
        .field("fullStateEffect", &GameUI::fullStateEffect)
        .field("step1StateEffect", &GameUI::step1StateEffect)
        .field("step2StateEffect", &GameUI::step2StateEffect)
        .field("barImg", &GameUI::barImg)
        .field("barNormalColor", &GameUI::barNormalColor)
        .field("barNitroStep2Color", &GameUI::barNitroStep2Color)
        .field("flyTimeTip", &GameUI::flyTimeTip)
        .field("driftTip", &GameUI::driftTip)
        .field("cityBreakTip", &GameUI::cityBreakTip)
        .field("safeDriveTip", &GameUI::safeDriveTip)
        .field("brushPastTip", &GameUI::brushPastTip)
        .field("perfectNitroTip", &GameUI::perfectNitroTip)
        .field("knockDownTip", &GameUI::knockDownTip)
        .field("flatSpinTip", &GameUI::flatSpinTip)
        .field("barrelRollTip", &GameUI::barrelRollTip)
        .field("frontCarTip", &GameUI::frontCarTip)
        .field("frontCarDis", &GameUI::frontCarDis)
        .field("frontCarDelayEnable", &GameUI::frontCarDelayEnable)
        .field("guidePostPanel", &GameUI::guidePostPanel)
        .field("guidePostTipsList", &GameUI::guidePostTipsList)
        .field("carHpNoise", &GameUI::carHpNoise)
        .field("expFillBar", &GameUI::expFillBar)
        .field("moneyPanel", &GameUI::moneyPanel)
        .field("bgMask", &GameUI::bgMask)
        .field("skipEventStartingShowBtn", &GameUI::skipEventStartingShowBtn)
        .field("vsCarTip", &GameUI::vsCarTip)
        .field("miniMapRenderTexture", &GameUI::miniMapRenderTexture)
        .field("innerGuideManager", &GameUI::innerGuideManager)
        .field("pauseDlg", &GameUI::pauseDlg)
        .field("raceOverDlgA", &GameUI::raceOverDlgA)
        .field("ratingDlg", &GameUI::ratingDlg)
        .field("eventRatingDlg", &GameUI::eventRatingDlg)
        .field("maintainDlg", &GameUI::maintainDlg)
        .field("upgradeCarDlg", &GameUI::upgradeCarDlg)
        .field("innerShop", &GameUI::innerShop)
        .field("spinLotteryDlg", &GameUI::spinLotteryDlg)
        .handler("onClick", &GameUI::onClick)
        .handler("onNitroSliderValueChange", &GameUI::onNitroSliderValueChange);
}

SceneObject* GameUI::hud(const char* path) const { return baseUI ? baseUI->child(path) : nullptr; }
Text* GameUI::label(SceneObject* below, const char* path) const { return below ? below->get<Text>(path) : nullptr; }

// --- before the first frame

void GameUI::created() {
    current = instance = this;
    if (RaceCourse::instance) RaceCourse::instance->setListener(this);
    trans = object();
    MsgFacade::registorMediator(this);

    if (expFillBar) expFillBar->setMaxValue(1);
    if (!bgMask) bgMask = trans->get<Image>("BgMask");
    if (bgMask) bgMask->object()->setActive(false);
    firstTipY = flyTimeTip ? flyTimeTip->anchoredPosition().y : 0;
    if (LocalDB::hasInnerGameForceGuide) firstTipY -= 72; // below the captions of the lessons
    show(eliminationObj = hud("EliminationTimer"), false);
    show(eliminationTipObj = hud("EliminationTip"), false);
    createCamera();
    show(trans->child("SystemTip"), true);
    setUICamState(false);
    updateReverseState(false);

    const XCarController* player = RaceScene::player();
    write(speedText, std::to_string(player ? maths::truncToInt(player->currentSpeedKPH) : 0));
    // Laps count from 0, so this shows 1/3 in a race of three.
    updateLap(0);
    write(totalTime, raceTimeText(0));
    for (RectTransform* tip : {flyTimeTip.get(), cityBreakTip.get(), safeDriveTip.get(), brushPastTip.get(),
                               perfectNitroTip.get(), driftTip.get(), knockDownTip.get(), frontCarTip.get()})
        if (tip) tip->object()->setActive(false);
    show(hud("DynamicUI/Lap"), XGlobal::matchKind().showsLap);
    showBestTime();
    showStarTimes();
    // Also hands the buttons to the player's car, so the car has to exist by now; without it just
    // the layout is switched.
    updateCarCtrl();
    show(vsCarTip, false);

    const int racers = RaceScene::instance ? static_cast<int>(RaceScene::instance->rankedCars.size()) : 0;
    // Everybody starts as last: six cars give 6/6 until updateRankIdx() brings the real place. An
    // event is a race of two.
    write(rankIdx, XGlobal::eventRacing ? "2/2" : std::to_string(racers) + "/" + std::to_string(racers));
    showRankTipUI = XGlobal::eventRacing || XGlobal::matchKind().showsPlace;
}

void GameUI::createCamera() {
    SceneObject* camera = clone(Resources::loadTemplate("GameCamera"));
    if (!camera) return;
    uiCamera = camera->get<Camera>();
    if (auto* canvas = trans->get<Canvas>()) {
        if (canvas->camera) canvas->camera->object()->setActive(false);
        canvas->camera = uiCamera;
    }
    countDown = camera->child("Countdown");
    if (!countDown) return;
    countDown->setActive(false);
    for (SceneObject* digit : countDown->children()) digit->setActive(false);
    if (auto* canvas = countDown->get<Canvas>()) canvas->camera = uiCamera;
}

void GameUI::showBestTime() {
    if (XGlobal::eventRacing && XGlobal::curCfgMatch) {
        std::string tag = "E9172_" + XGlobal::curCfgMatch->newRankTag;
        // The match index is part of the key except in a duel, the same split as in EventResult's
        // bestTimeKey. The store holds milliseconds: 83500 becomes 83.5 s.
        if (XGlobal::eventType != XGlobal::EventType::Casino) tag += std::to_string(XGlobal::curEventMatchIdx);
        curLvBestTime = static_cast<float>(LocalDB::getEventBestMillisecond(tag)) / 1000;
    } else if (XGlobal::gameType == XGlobal::GameType::Normal) // a ladder keeps none
        curLvBestTime = LocalDB::getLevelBestTime(XGlobal::curBigLv, XGlobal::curSubLv);
    // A negative value from the store counts as no best time; showTime() compares just with one
    // above 0.
    curLvBestTime = std::max(curLvBestTime, 0.0f);
    totalTimeColorChanged = XGlobal::matchKind().longerIsBetter; // never red then
    write(bestTime, bestTimeText(curLvBestTime));
    if (bestTime) show(bestTime->object()->parent(), XGlobal::gameType == XGlobal::GameType::Normal);
}

void GameUI::showStarTimes() {
    SceneObject* panel = hud("TimeTrial");
    show(panel, XGlobal::matchKind().showsStarTimes && !XGlobal::eventRacing);
    if (!panel || !XGlobal::curCfgMatch || XGlobal::curCfgMatch->timeStar.size() < 3) return;
    const std::vector<float>& times = XGlobal::curCfgMatch->timeStar;
    // The times are read backwards: the last of the three belongs to the first place, the first to
    // the third.
    write(label(panel, "Lab-1st"), raceTimeText(times[2]));
    write(label(panel, "Lab-2nd"), raceTimeText(times[1]));
    write(label(panel, "Lab-3rd"), raceTimeText(times[0]));
}

void GameUI::started() {
    lastGolds = LocalDB::gold;
    lastDiamonds = LocalDB::diamond;
    show(hud("BtnPause"), !GuideItem::forceGuiding);
    show(hud("DynamicUI"), !GuideItem::forceGuiding);
    show(hud("BtnCamera"), false);
    show(hud("BtnControl"), false);
    // Five seconds later clock and sound are set back to normal. The display may be gone by then,
    // so the action holds a reference it can test instead of the bare this.
    DelayInvoke::DelayDo(
        [self = Ref<GameUI>(this)] {
            // A pause or a forced lesson may be holding the clock, so neither is overridden.
            if (!self || gamePaused || GuideItem::forceGuiding) return;
            Clock::setScale(1);
            AudioListener::volume = 1;
        },
        5, true);
    updateDriverInfo(false);
    updateCarHp();
    if (XCarController* player = RaceScene::player()) player->OnNosStateChanged.add(this, &GameUI::playerNitroStateChange);
    show(moneyPanel, false);
    reportStart();
}

void GameUI::reportStart() {
    const bool activity = !XGlobal::eventRacing && XGlobal::gameType == XGlobal::GameType::Activity;
    // Forced lessons are kept out of the starts per mode; the daily start below counts them too.
    if (!GuideItem::forceGuiding) {
        if (XGlobal::eventRacing)
            XGlobal::TrackEvent_Firebase("race_pvp_all_start_today");
        else if (activity)
            XGlobal::TrackEvent_Firebase("race_event_all_start_today");
        else {
            XGlobal::TrackEvent_Firebase("race_career_all_start_today");
            if (const XCarController* player = RaceScene::player())
                trackChapterAction("car_" + std::string(nameOf(player->carRange)) + "_" + player->carName);
        }
    }
    XGlobal::TrackEvent_Firebase("race_start_daily");
    // Counted at the start, so a race that is given up counts as well.
    if (activity) RaceResult::ladderOfRace().AddTotalCount(1);
    XGlobal::TrackEvent_Career_Control();
    if (GuideItem::forceGuiding) XGlobal::TrackEvent_Control();
}

void GameUI::trackChapterAction(const std::string& action) {
    if (!GuideItem::forceGuiding) XGlobal::TrackEvent_Career_Action(action);
}

void GameUI::destroyed() {
    // A newer display may have taken over by now. Its instance and its place as the course's
    // listener must survive the end of the old one, so each is cleared only while it still points
    // here.
    if (!instance || instance.get() == this) instance = nullptr;
    if (RaceCourse* course = RaceCourse::instance; course && &course->listener() == this) course->setListener(nullptr);
    MsgFacade::removeMediator(this);
}

// --- every frame

void GameUI::frame() {
    // Comes before the test for a pause, so that the money goes on counting while the race stands
    // still.
    if (isUpdating) countMoney();
    if (gamePaused || !isReady) return;
    // The texts are rewritten on each third frame, 20 times a second at 60 frames, which is enough
    // to read and spares work.
    if (++intervalTimer >= 3) {
        intervalTimer = 0;
        showTime();
    }
}

void GameUI::showTime() {
    const XCarController* player = RaceScene::player();
    if (!player) return;
    write(speedText, std::to_string(maths::truncToInt(player->currentSpeedKPH)));
    // 150 against a top speed of 200 fills three quarters; the clamp keeps a faster car at a full
    // ring.
    if (speedRing) speedRing->fillAmount = maths::clamp(player->currentSpeed / player->topSpeed(), 0.0f, 1.0f);
    write(totalTime, raceTimeText(player->totalRunTime));
    // Turns red once and stays so. A best time of 0 means none. showBestTime() sets the flag
    // beforehand where a longer time is better, which keeps the text as it is.
    if (!totalTimeColorChanged && curLvBestTime > 0 && curLvBestTime < player->totalRunTime) {
        totalTimeColorChanged = true;
        if (totalTime) totalTime->color = {1, 0.28f, 0.34f, 1};
    }
}

void GameUI::updateRankIdx(int idx, bool showTip) {
    if (!RaceScene::instance) return;
    write(rankIdx, std::to_string(idx) + "/" + std::to_string(RaceScene::instance->getRacerCount()));
    if (showTip) showRankTip(idx);
    // In an event the tag marks the opponent, so it goes as soon as the player leads.
    if (XGlobal::eventRacing && frontCarTip) frontCarTip->object()->setActive(idx > 1);
}

// The place, large for a moment.
void GameUI::showRankTip(int idx) {
    if (!showRankTipUI || !rankTip || levelComplete) return;
    rankTip->text = placeText(idx);
    SceneObject* tip = rankTip->object();
    // Ends the animation and the timer of the previous place. Otherwise its timer, started up to
    // 1.5 s earlier, would hide the new place too soon.
    tween::kill(tip);
    tip->setActive(true);
    tip->setLocalScale(Vec3(1.6f));
    // Also when a lesson stops the race.
    tween::scale(tip, Vec3(1), 0.25f).ease(Ease::OutBack).unscaled();
    tween::timer(tip, 1.5f, [tip = Ref<SceneObject>(tip)] { tip->setActive(false); }).unscaled();
}

void GameUI::updateLap(int curLap) {
    write(lap, std::to_string(curLap + 1) + "/" + std::to_string(XGlobal::curCfgMatch ? XGlobal::curCfgMatch->lap : 1));
}
void GameUI::updateReverseState(bool state) {
    // Acts on a change alone, so repeated calls with the same state do not start the warning loop
    // again. The visible state of the tip is the memory for this, hence sound and tip have to
    // change together.
    if (!reverseDirTip || reverseDirTip->activeSelf() == state) return;
    const auto warning = nameOf(XGlobal::GameSound::sfx_countdown_warning_loop);
    state ? AudioPlayer::play(warning) : AudioPlayer::stop(warning);
    reverseDirTip->setActive(state);
}

void GameUI::setUICamState(bool state) {
    show(baseUI, state);
    if (isReady) show(nitroBarContent, state); // before, the countdown brings it
    // The health gauge goes with a car the player owns, so any other car shows none; forced
    // lessons hide it too.
    if (carHpNoise) show(carHpNoise->object()->parent(), state && !GuideItem::forceGuiding && XGlobal::ownsCurCar());
    updateCarHp();
    updateCarHpNoiseState();
}

void GameUI::updateSkipEventStartingBtnState(bool state) { show(skipEventStartingShowBtn, state); }

// --- the car ahead

void GameUI::resetFrontCar(bool state, const std::string& carName, float x, float y, float z, int dis) {
    // While frontCarDelayEnable is off even a call to hide the tag is ignored.
    if (!frontCarDelayEnable || !frontCarTip) return;
    frontCarTip->object()->setActive(state);
    if (!state) return;
    write(label(frontCarTip->object(), "Name"), carName);
    // Placed in the same call that shows it, else the tag would appear for a moment where it last
    // was.
    updateFrontCarTip(x, y, z, dis);
}

void GameUI::updateFrontCarTip(float x, float y, float z, int dis) {
    write(frontCarDis, std::to_string(dis));
    placeOver(frontCarTip, {x, y + 2, z});
}
// No distance here: prepareFrontCarTip() hides that text in an event.
void GameUI::updateEventPlayerCarTip(float x, float y, float z) { placeOver(frontCarTip, {x, y + 2, z}); }

// A place beyond the picture's edge is moved round the camera to the edge. Seen from the side, what is 300 m away would else
// lie on the road in front of the camera.
static Vec3 turnedIntoPicture(const Camera& camera, Vec3 world) {
    const Vec3 eye = camera.object()->position(), right = camera.object()->right(), away = world - eye;
    // Half the horizontal field of view, worked out from the vertical one. With 60 degrees and a
    // 16:9 picture: tan 30 = 0.577, times 1.778 = 1.026, which is an angle of about 45.7 degrees.
    const float edge = std::atan(std::tan(camera.fieldOfView * kDegToRad / 2) * camera.aspect());
    // Signed angle of the place from the line of sight, seen from above, positive to the right.
    // The cross product gives the level direction ahead, so a camera that looks down does not
    // change the angle.
    const float angle = std::atan2(glm::dot(away, right), glm::dot(away, glm::cross(right, kUp)));
    // Turns by what exceeds the edge: a place at 70 degrees with the edge at 45.7 is turned back
    // by 24.3, one within the edge not at all. Distance and height relative to the camera stay the
    // same.
    return eye + glm::angleAxis(maths::clamp(angle, -edge, edge) - angle, kUp) * away;
}

void GameUI::placeOver(RectTransform* tag, Vec3 world) {
    const Camera* camera = Camera::main();
    RectTransform* around = tag ? tag->parentRect() : nullptr;
    if (!camera || !around) return;
    // Tested with the true place, since turnedIntoPicture() would bring a car behind the camera
    // back into view. The tag is moved far off instead of being switched off, so that showing and
    // hiding stay with updateRankIdx() and resetFrontCar().
    if (camera->worldToScreen(world).z < 0) return tag->setAnchoredPosition({0, 10000}); // behind the camera
    // Within its parent: a car alongside keeps its name in sight, and off the gauges.
    const Vec2 place = around->toLocal(Vec2(camera->worldToScreen(turnedIntoPicture(*camera, world))));
    // The tag may go this far to either side: a parent 800 wide with a tag of 200 gives 300. A tag
    // wider than its parent stays in the middle.
    const float side = std::max((around->width() - tag->width()) / 2, 0.0f);
    tag->setAnchoredPosition({maths::clamp(place.x, -side, side), std::min(place.y, around->height() / 2 - tag->height())});
}

void GameUI::prepareFrontCarTip() {
    SceneObject* tip = frontCarTip ? frontCarTip->object() : nullptr;
    if (!tip) return;
    const bool event = XGlobal::eventRacing;
    // Other races keep the car's name and the distance; an event shows the opponent's name and
    // flag in their place.
    show(tip->child("EventPlayerName"), event);
    if (!event) return;
    for (const char* part : {"M", "Name"}) show(tip->child(part), false);
    if (frontCarDis) frontCarDis->object()->setActive(false);
    const auto& opponent = XGlobal::opponentPlayer;
    SceneObject* plate = tip->child("EventPlayerName");
    if (!opponent || !plate) return;
    write(plate->get<Text>(), opponent->user().name);
    if (auto* flag = plate->get<Image>("CountryFlag")) flag->sprite = XGlobal::getCountryIconSprite(opponent->user().country);
}

// --- effects

void GameUI::showCompleteFx(const std::vector<SceneObject*>& completeFx) {
    SceneObject* places = uiCamera ? uiCamera->object()->child("FxPos") : nullptr;
    if (!places || completeFx.empty()) return;
    places->setActive(true);
    for (int i = places->childCount() - 1; i >= 0; --i) {
        const SceneObject* original = completeFx[static_cast<std::size_t>(rng::range(0, static_cast<int>(completeFx.size())))];
        SceneObject* effect = clone(original, places->child(i));
        if (!effect) continue;
        effect->setLocalPosition(Vec3(0));
        // The copy takes the layer of its place instead of its template's, for all its parts, so
        // that it is drawn together with the places under the display's camera.
        effect->setLayerInTree(places->layer());
        effect->setActive(true);
    }
}

void GameUI::showNitro1Bg(bool state) {
    show(hud("Nos1_BG"), state);
    // Both steps share the plain background and the last call decides it. Going from step 1 to
    // step 2 has to switch step 1 off first; the other way round the plain background would come
    // back along with that of step 2.
    show(hud("BG"), !state);
}
void GameUI::showNitro2Bg(bool state) {
    show(hud("Nos2_BG"), state);
    show(hud("BG"), !state);
}

// --- controls

void GameUI::updateCarCtrl() {
    if (!innerGuideManager) return;
    using Mode = LocalDB::ControlMode;
    const Mode mode = LocalDB::controlMode;
    SceneObject *touch = innerGuideManager->ctrlTouch, *tilt = innerGuideManager->ctrlTilt,
                *autoDrive = innerGuideManager->ctrlAutoDrive;
    show(touch, mode == Mode::Touch);
    show(tilt, mode == Mode::Tilt);
    show(autoDrive, mode == Mode::AutoDrive);
    XCarController* player = RaceScene::player();
    SceneObject* layout = mode == Mode::Touch ? touch : mode == Mode::Tilt ? tilt : autoDrive;
    if (!player || !layout) return;

    // Starts from the inputs the car has now, so what a mode does not set stays as it was; auto
    // drive, for one, sets no brake.
    DriverInputs inputs = *player;
    // Tilt steers through another kind of XCarInput, so it is asked for by its base type; the
    // buttons of the other modes are asked for as XCarButtonInput.
    inputs.inputSteerL = mode == Mode::Tilt ? layout->get<XCarInput>("BtnL") : layout->get<XCarButtonInput>("BtnL");
    inputs.inputSteerR = mode == Mode::Tilt ? layout->get<XCarInput>("BtnR") : layout->get<XCarButtonInput>("BtnR");
    if (mode == Mode::Touch) {
        newBtnNitroRImg = layout->child("BtnNitroL/No2");
        newBtnNitroLImg = layout->child("BtnNitroR/No2");
        inputs.inputBrake = layout->get<XCarButtonInput>("BtnBrakeL");
        inputs.inputNitro = layout->get<XCarButtonInput>("BtnNitroL");
    } else if (mode == Mode::Tilt) {
        newBtnNitroLImg = layout->child("BtnNitroL/No2");
        inputs.inputBrake = layout->get<XCarButtonInput>("BtnBrakeR");
        inputs.inputNitro = layout->get<XCarButtonInput>("BtnNitroL");
    } else {
        newBtnNitroRImg = layout->child("BtnNitro/No2");
        inputs.inputNitro = layout->get<XCarButtonInput>("BtnNitro");
        inputs.inputAutoDriveDrift = layout->get<XCarButtonInput>("BtnDrift");
    }
    player->takeInputs(inputs);
    newBtnNitroRAnimator = newBtnNitroRImg ? newBtnNitroRImg->get<Animator>() : nullptr;
    newBtnNitroLAnimator = newBtnNitroLImg ? newBtnNitroLImg->get<Animator>() : nullptr;
    nitroImgAnimatorState = player->totalNitro < 99; // both may still show what was so when they were last in use
    refreshNitroButtons();
    if (player->car) player->car->updateAutoDriveState(mode == Mode::AutoDrive);
}

void GameUI::onClick(SceneObject* pressed) {
    const std::string& name = pressed->name;
    // Stores the mode and rewires the car at once. BtnControl goes round the three modes through
    // this: 0, 1, 2 and back to 0.
    auto choose = [this](int mode) {
        LocalDB::updateControlMode(static_cast<LocalDB::ControlMode>(mode));
        updateCarCtrl();
    };
    if (name == "BtnPause") {
        // No pause in forced lessons, during another pause, after the finish or before the display
        // is ready.
        if (LocalDB::hasInnerGameForceGuide || gamePaused || levelComplete || !isReady) return;
        MsgFacade::sendMsg(MsgType::ShowPauseDlg);
        trackChapterAction("pause");
    } else if (name == "SkipEventStartingShow") {
        // Stands before the test for forced lessons, so the opening of an event can be skipped
        // during them too.
        RaceScene::skipEventStartingShow();
    } else if (GuideItem::forceGuiding)
        return;
    else if (name == "BtnCamera") {
        if (XCarCamera::instance) XCarCamera::instance->changeCamMode();
    } else if (name == "BtnControl")
        choose((static_cast<int>(LocalDB::controlMode) + 1) % 3);
    else if (name == "BtnAutoDrive")
        choose(static_cast<int>(LocalDB::ControlMode::AutoDrive));
}

void GameUI::showGuide(GuideTypes::GuideType guideType, float autoHideTime) {
    if (innerGuideManager) innerGuideManager->showGuide(guideType, autoHideTime);
}
void GameUI::hideGuide() {
    if (innerGuideManager) innerGuideManager->hideGuide(true);
}

// --- road signs

void GameUI::showSigns(bool state) { show(hud("Signs"), state); }

void GameUI::setGuidePostTip(int type, bool state) {
    // A negative type becomes a huge index, so the one comparison below covers both ends of the
    // list.
    const auto at = static_cast<std::size_t>(type);
    show(guidePostPanel, state);
    // Hiding takes the whole panel away and leaves no current type, whichever type is passed.
    curGuidePostType = state ? type : -1;
    // Clears the other signs first, so that one sign is up at a time.
    if (state)
        for (SceneObject* sign : guidePostTipsList) show(sign, false);
    if (at < guidePostTipsList.size()) show(guidePostTipsList[at], state);
}
