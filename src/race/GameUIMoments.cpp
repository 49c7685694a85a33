// How the display shows the moments of a race: countdown, elimination, finish, and the windows up to the way out.

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/PauseDlg.h"
#include "race/RaceOverDlg.h"
#include "race/RacePlace.h"
#include "race/RaceScene.h"
#include "race/RaceState.h"
#include "race/RatingDlg.h"
#include "race/course/RaceCourse.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "ui/CoinsAnimation.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UiState.h"
#include "vehicle/XCarCamera.h"

using parts::show;

// --- flashes over the whole screen

Task GameUI::flashSteps(Color color, bool hideAfter, float delayShowTime, float showTime, Action showComplete,
                        float delayHideTime, float hideTime, Action hideComplete) {
    // This is a coroutine: it outlives the call that starts it, so colour and callbacks are taken
    // by value. The local `mask` lives in its frame too, which keeps the reference inside `fade`
    // valid across the waits.
    const Ref<Image> mask = bgMask;
    auto fade = [&mask, color](float from, float to, float time) {
        mask->color = {color.r, color.g, color.b, from};
        tween::to(mask.get(), &Graphic::color, Color(color.r, color.g, color.b, to), time).ease(Ease::Linear);
    };
    // `at` is a point in time that the stages add to, so a late frame in one stage does not push
    // back the next. Started at 10 with a delay of 0.5, in 0.3, hold 1 and out 0.5, the mask is
    // full at 10.8, starts to fade at 11.8 and is gone at 12.3.
    double at = Clock::time() + delayShowTime;
    if (delayShowTime > 0) co_await moment(at);
    mask->object()->setActive(true);
    fade(0, 1, showTime);
    co_await moment(at += showTime);
    // Runs while the mask covers the screen, before the hold begins.
    callIfSet(showComplete);
    if (delayHideTime > 0) co_await moment(at += delayHideTime);
    // The fade in may still have a last step to make; left running it would pull against the fade
    // out.
    tween::kill(mask);
    fade(1, 0, hideTime);
    co_await moment(at += hideTime);
    tween::kill(mask);
    mask->color.a = 0;
    if (hideAfter) mask->object()->setActive(false);
    callIfSet(hideComplete); // last: it may start the next flash
}

void GameUI::flash(Color color, bool hideAfter, float delayShowTime, float showTime, Action showComplete, float delayHideTime,
                   float hideTime, Action hideComplete) {
    // Without a mask neither callback runs, so nothing the race depends on may hang on them alone.
    if (!bgMask) return;
    tween::kill(bgMask);
    // The old steps are stopped before the alpha is cleared and the new ones start, or two runs
    // would write the same mask. Clearing it keeps the colour of a flash cut short from standing
    // through the new delay.
    flash_.stop();
    bgMask->color.a = 0;
    flash_ = run(flashSteps(color, hideAfter, delayShowTime, showTime, std::move(showComplete), delayHideTime, hideTime,
                            std::move(hideComplete)));
}

void GameUI::showWhiteBgMask(float delayShowTime, float showTime, Action showComplete, float delayHideTime, float hideTime,
                             Action hideComplete) {
    flash({1, 1, 1, 1}, true, delayShowTime, showTime, std::move(showComplete), delayHideTime, hideTime, std::move(hideComplete));
}

// No callbacks are passed: the veil reports nothing back to the course.
void GameUI::veilBegins(const Veil& veil) { showWhiteBgMask(veil.delay, veil.in, {}, veil.hold, veil.out, {}); }

// --- handed on to the course

void GameUI::pauseGame(float timeScale, bool pauseAudio) { RaceCourse::pause(timeScale, pauseAudio); }
void GameUI::resumeGame() {
    tween::kill(trans);
    RaceCourse::resume();
}
void GameUI::gameOver() {
    if (RaceCourse::instance) RaceCourse::instance->gameOver();
}

// --- countdown

void GameUI::showDigit(int digit, bool state) {
    // The children must bear these names: 3 looks for "3", while 0 and anything below looks for
    // "GO".
    if (countDown) show(countDown->child(digit > 0 ? std::to_string(digit) : "GO"), state);
}

void GameUI::digitShown(int digit) {
    // Shown with every digit, since a child of an inactive object stays invisible.
    show(countDown, true);
    showDigit(digit, true);
}
void GameUI::digitHidden(int digit) { showDigit(digit, false); }
void GameUI::carsReady() { show(nitroBarContent, true); }

void GameUI::drivingBegins() {
    setUICamState(true);
    // In a forced guide all three layouts go, whichever control mode is chosen.
    if (!GuideItem::forceGuiding || !innerGuideManager) return;
    for (SceneObject* layout :
         {innerGuideManager->ctrlTouch.get(), innerGuideManager->ctrlTilt.get(), innerGuideManager->ctrlAutoDrive.get()})
        show(layout, false);
}

void GameUI::countdownOver() {
    // "GO" is switched off by itself too. Hiding the parent leaves the child's own state on, and
    // it would stand beside the first digit the next time the countdown shows.
    showDigit(0, false);
    show(countDown, false);
    prepareFrontCarTip();
}

// --- elimination

void GameUI::timerStarts() {
    show(eliminationObj, false);
    show(eliminationObj, true); // its animation starts again
}

void GameUI::timerRuns(float secondsLeft) {
    // Cut, not rounded: 3.9 reads 3, and the last second reads 0.
    parts::write(label(eliminationObj, "Time"), std::to_string(maths::truncToInt(secondsLeft)));
}

void GameUI::carIsOut(int place) {
    showEliminationTip(place);
    // One car less can change the player's place, so it is written again; false leaves out the tip
    // for it, as the elimination tip is already up.
    if (const XCarController* player = RaceScene::player()) updateRankIdx(player->rankIdx, false);
}

void GameUI::showEliminationTip(int place) {
    const std::string text = placeText(place) + "  " + translate(LanguageTerm::多少名被淘汰);
    Log::info(text);
    SceneObject* tip = eliminationTipObj;
    if (!tip) return;
    if (Text* line = label(tip, "Tip/Lab")) line->text = text;
    tip->setActive(true);
    // A second car out within three seconds replaces the text and gets its full three seconds,
    // because the first timer is dropped.
    tween::kill(tip);
    tween::timer(tip, 3, [tip = eliminationTipObj] { tip->setActive(false); });
}

// --- finish

void GameUI::raceEnded() {
    setUICamState(false);
    // The race can end with the pause window open; it closes without an action to follow.
    if (pauseDlg) pauseDlg->hide({});
    show(nitroBarContent, false);
}

void GameUI::resultIsDue() {
    updateReverseState(false);
    // The message comes back to handleMsg below. An event goes straight to its rating window, any
    // other race first shows the race-over window.
    MsgFacade::sendMsg(PlayState::eventRacing ? MsgType::ShowEventRatingDlg : MsgType::ShowRaceOverDlg);
}

// --- the way out

void GameUI::gameSettle(const std::string&, bool) {
    // Noted before the garage loads, for by then the race is gone.
    RaceState::lastLv = PlayState::curlv;
    LocalDB::save();
    const auto& chapters = XGameConfigs::instance->matchLevels;
    // A negative chapter becomes a huge number here, so the one comparison with the size rules out
    // both ends.
    const auto chapter = static_cast<std::size_t>(PlayState::curBigLv);
    if (PlayState::testDriveFlag && chapter < chapters.size())
        RaceState::carSaleIdx = CarCatalogue::getCarIdxByName(chapters[chapter].saleCarName, 0);
    else
        trans->root()->setActive(false);
    // Answered by goBack, which does the actual leaving.
    MsgFacade::sendMsg(MsgType::BackToGarage);
}

// The window on top closes, or goes on as by its main button.
void GameUI::leaveResult() {
    if (NoticeManager::isWaiting()) return;
    // The order is that of the stack, the topmost first. The first open window takes the key and
    // ends the search even when CanBack refuses, so the key never reaches a window below. A new
    // window has to be placed before those it covers.
    for (BaseUI* window : std::initializer_list<BaseUI*>{innerShop, spinLotteryDlg, upgradeCarDlg, maintainDlg, eventRatingDlg,
                                                         ratingDlg, raceOverDlgA}) {
        if (!window || !window->isShow) continue;
        if (window->CanBack()) window->hide({});
        return;
    }
}

void GameUI::goBack() {
    // The race may be left while paused, so the course resumes before the scene changes.
    resumeGame();
    // Taken off the list before loading, so that a later message does not reach a display that is
    // on its way out.
    MsgFacade::removeMediator(this);
    UiState::LoadGarageLevel("Garage");
}

void GameUI::restart() {
    resumeGame();
    MsgFacade::removeMediator(this);
    // Unlike goBack, the display also switches itself off before the scene of the same match loads
    // again.
    trans->setActive(false);
    if (PlayState::curCfgMatch) UiState::LoadGameLevel(PlayState::curCfgMatch->scene);
}

// --- messages

void GameUI::pauseRace(const Action& action1, const Action& action2) {
    // Opens the window and no more; the stopping of time is pauseGame's part.
    if (pauseDlg) pauseDlg->show(action1, action2, {});
}

void GameUI::showAfterRace(BaseUI* dialog, const Action& action1, const Action& action2) {
    if (!dialog) return gameSettle("", false); // the race must not end without a way out
    dialog->show(action1, action2, {});
    // The panel is shown first, so that the count and the pop of updateNums can be seen.
    show(moneyPanel, true);
    updateNums();
}

void GameUI::flyCoins(const MsgBody& body) {
    const auto* data = body.as<CoinsAnimationData>();
    // A message with another kind of content is ignored.
    if (!data) return;
    const char* counter = data->type == fly_type::Coin  ? "BG-diamond/Icon-Money"
                          : data->type == fly_type::Gem ? "BG-diamond/Icon-Diamond"
                          : data->type == fly_type::exp ? "Driver/LevelImage"
                                                        : "";
    // A kind without a counter has an empty path. It flies to the origin, as it does when the
    // panel or its icon is missing, and the completing action is handed on all the same.
    const SceneObject* target = moneyPanel && *counter ? moneyPanel->child(counter) : nullptr;
    CoinsAnimation::Play(data->type, data->source, target ? target->position() : Vec3(0), data->count, 15, data->completeAction,
                         true);
}

void GameUI::handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) {
    switch (msgId) {
    case MsgType::ShowPauseDlg:
        return pauseRace(action1, action2);
    case MsgType::OnBack:
        // The order matters: after the finish the key belongs to the result windows, in a forced
        // guide to the guide, and otherwise it opens the pause. That last needs a race that is
        // ready and running, with no notice waiting.
        if (levelComplete) return leaveResult();
        if (LocalDB::hasInnerGameForceGuide) {
            if (innerGuideManager) innerGuideManager->onBack();
        } else if (!gamePaused && isReady && !NoticeManager::isWaiting())
            pauseRace(action1, action2);
        return;
    case MsgType::HidePauseDlg:
        if (pauseDlg) pauseDlg->hide(action2);
        return;
    case MsgType::ShowRaceOverDlg:
        if (raceOverDlgA) raceOverDlgA->show(action1, action2, {});
        return;
    case MsgType::ShowRatingDlg:
        return showAfterRace(ratingDlg, action1, action2);
    case MsgType::ShowEventRatingDlg:
        return showAfterRace(eventRatingDlg, action1, action2);
    case MsgType::ShowMaintainDlg:
        return showAfterRace(maintainDlg, action1, action2);
    case MsgType::ShowUpgradeCar:
        return showAfterRace(upgradeCarDlg, action1, action2);
    case MsgType::ShowInnerShop:
        if (innerShop) innerShop->show(action1, action2, body);
        return;
    case MsgType::UpdateNums:
        return updateNums();
    case MsgType::MaintainCarComplete:
        // The cast gives null both for a missing window and for one that takes no messages, so one
        // test covers the two.
        if (auto* books = dynamic_cast<MsgMediator*>(maintainDlg.get())) books->handleMsg(msgId, body, action1, action2);
        return;
    case MsgType::BackToGarage:
    case MsgType::ShowCarSaleDlg:
        return goBack();
    case MsgType::RestartGame:
        return restart();
    case MsgType::ShowSpinLotteryDlg:
        // The window opens when a rewarded ad is ready. If none is, the rating window is told
        // instead, except in an event, which ends with a different window.
        if (VornSdk::HasRewardAd()) {
            if (spinLotteryDlg) spinLotteryDlg->show(action1, action2, {});
        } else if (ratingDlg && !PlayState::eventRacing)
            ratingDlg->updateSpinLotteryNoADState();
        return;
    case MsgType::HideSpinLotteryBtn: {
        const Ref<SceneObject> button = ratingDlg && !PlayState::eventRacing ? ratingDlg->goSpinLotteryBtn : nullptr;
        if (!button) return;
        if (auto* animator = button->get<Animator>()) animator->setBool("out", true);
        tween::kill(button);
        // The button stays active for 1.5 s so that its "out" animation can play; hiding it at
        // once would cut that off.
        tween::timer(button, 1.5f, [button] { button->setActive(false); });
        return;
    }
    case MsgType::PlayCoinsAnimation:
        return flyCoins(body);
    case MsgType::UpdateCameraMode:
        // The mode is read from the stored settings, not from the message, so a sender has to
        // store it first.
        if (XCarCamera::instance) XCarCamera::instance->updateModeSet(LocalDB::camMode);
        return;
    case MsgType::UpdateControlMode:
        return updateCarCtrl();
    case MsgType::ShowGuidePost:
        if (const auto* sign = body.as<GuidePostType>()) {
            // One sign at a time: the old one goes first, -1 meaning there is none. On a reversed
            // track the old one still goes but no new one appears.
            if (curGuidePostType != -1) setGuidePostTip(curGuidePostType, false);
            if (!RaceScene::instance || !RaceScene::instance->reverseDir) setGuidePostTip(static_cast<int>(*sign), true);
        }
        return;
    case MsgType::HideGuidePost:
        // Hides the type named in the message, which need not be the one last shown.
        if (const auto* sign = body.as<GuidePostType>(); sign && curGuidePostType != -1)
            setGuidePostTip(static_cast<int>(*sign), false);
        return;
    case MsgType::UpdateDrivingLicenseExp:
        return updateDriverInfo(false);
    default:
        return;
    }
}

// Spare: nothing in the game calls these.

void GameUI::startCountDown(Action countDownComplete) {
    if (RaceCourse::instance) RaceCourse::instance->startCountDown(std::move(countDownComplete));
}

void GameUI::ReadyGo() {
    if (RaceCourse::instance) RaceCourse::instance->endCountDown();
}

void GameUI::updateCarMaintainNum(float reduceValue) {
    if (RaceCourse::instance) RaceCourse::instance->wearCar(reduceValue);
}

void GameUI::showBlackBgMask(float delayShowTime, float showTime, Action showComplete, float delayHideTime, float hideTime,
                             Action hideComplete) {
    // With `hideAfter` false the mask object stays active after a black flash, at alpha 0; a white
    // one switches it off.
    flash({0, 0, 0, 1}, false, delayShowTime, showTime, std::move(showComplete), delayHideTime, hideTime,
          std::move(hideComplete));
}
