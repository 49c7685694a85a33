#include "race/GameUI.h"

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "race/RaceScene.h"
#include "tutorial/GuideItem.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"

REGISTER_COMPONENT(GameUI);

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

static XCarController* playerCar() { return RaceScene::instance ? RaceScene::instance->playerCarEngine.get() : nullptr; }
static bool isMatch(XGameConfigs::MatchType type) { return XGlobal::curCfgMatch && XGlobal::curCfgMatch->type == type; }

void GameUI::describe(Describe& d) { d.field("miniMapRenderTexture", &GameUI::miniMapRenderTexture); }

void GameUI::created() {
    instance = this;
    isReady = levelComplete = gamePaused = false;
}
void GameUI::destroyed() {
    if (!instance || instance.get() == this) instance = nullptr;
}
void GameUI::started() { updateCarCtrl(); }

void GameUI::frame() {
    if (gamePaused || !isReady) return;
    if (isMatch(XGameConfigs::MatchType::Elimination) && RaceScene::instance && RaceScene::instance->getRacerCount() >= 2)
        runEliminationTimer();
}

void GameUI::updateCarCtrl() {
    XCarController* player = playerCar();
    if (player && player->car) player->car->updateAutoDriveState(LocalDB::controlMode == LocalDB::ControlMode::AutoDrive);
}

// --- countdown

void GameUI::startCountDown(Action countDownComplete) { run(countDown(std::move(countDownComplete))); }

Task GameUI::countDown(Action countDownComplete) {
    auto show = [](int camera) {
        if (RaceScene::instance) RaceScene::instance->showStartCam(camera);
    };
    XGlobal::readied = false;
    show(0); // "3"
    co_await seconds(1.3f);
    show(1);
    co_await seconds(1.6f);
    show(2);
    co_await seconds(1.6f);
    isReady = true;
    co_await seconds(0.7f); // "GO"
    callIfSet(countDownComplete);
    DelayInvoke::DelayDo([] { XGlobal::readied = true; }, 1.5f, true);
    co_await seconds(0.9f);
    setUICamState(true);
    if (GuideItem::forceGuiding) GuideItem::curGuideType = GuideItem::GuideType::SelectControl;
    co_await seconds(1);
    ReadyGo();
}

void GameUI::ReadyGo() {
    XGlobal::readied = true;
    if (XCarController* player = playerCar()) player->hitLeftRoadSide = player->hitRightRoadSide = false;
    if (RaceScene::instance) RaceScene::instance->autoCheckGameQuality(15);
}

void GameUI::pauseGame(float timeScale, bool pauseAudio) {
    Clock::setScale(timeScale < 0.001f ? 0 : timeScale);
    if (timeScale < 0.001f && pauseAudio) AudioListener::volume = 0;
    gamePaused = true;
}

void GameUI::resumeGame() {
    Clock::setScale(1);
    AudioListener::volume = 1;
    gamePaused = false;
}

void GameUI::runEliminationTimer() {
    if (readyEliminateTime > 0) {
        readyEliminateTime -= Clock::delta();
        if (readyEliminateTime <= 0.01f) readyEliminateTime = -1;
        return;
    }
    eliminationTime -= Clock::delta();
    if (eliminationTime >= 0.01f) return;
    eliminationTime = 15;
    RaceScene::instance->eliminateCar();
    if (XCarController* player = playerCar()) updateRankIdx(player->rankIdx, false);
}

// --- finish

void GameUI::gameOver() {
    if (levelComplete) return;
    if (XRoadSystem* road = XRoadSystem::instance) {
        SceneObject* fireworks = road->object()->child("Ending/yanhua");
        if (!fireworks) fireworks = road->object()->child("Starting/yanhua");
        if (fireworks) {
            fireworks->setActive(true);
            DelayInvoke::DelayDo(
                [shown = Ref<SceneObject>(fireworks)] {
                    if (shown) shown->setActive(false);
                },
                3, true);
        }
    }
    levelComplete = true;
    setUICamState(false);
    if (RaceScene::instance) RaceScene::instance->setMapCamState(false);
    resumeGame();
    XCarController* player = playerCar();
    if (!player) return;
    const int place = isMatch(XGameConfigs::MatchType::TimeTrail)
                          ? XGlobal::getTimeTrailPlace(*XGlobal::curCfgMatch, player->totalRunTime)
                          : player->rankIdx;
    if (AudioPlayer* sounds = AudioPlayer::Instance())
        sounds->playSound(std::string(place >= 1 && place <= 3 ? "sfx_finish_win" : "sfx_finish_lose"), false);
    player->SetState(CarState::Run);
    player->setNitroState(NosState::None, false);
    run(finish());
}

Task GameUI::finish() {
    co_await seconds(1.1f);
    XCarController* player = playerCar();
    if (!player) co_return;
    AudioPlayer* sounds = AudioPlayer::Instance();
    if (RaceScene::instance->reverseDir) {
        updateReverseState(false);
        if (sounds) sounds->playSound(std::string("sfx_crash_impact_big_3"), false);
        player->resetCar();
        if (sounds) sounds->stopSound(std::string("sfx_countdown_warning_loop"));
    }
    MsgFacade::sendMsg(XGlobal::eventRacing ? MsgType::ShowEventRatingDlg : MsgType::ShowRaceOverDlg);
    player->setNitroState(NosState::None, true);
    if (player->car) player->car->setEnabled(false);
    player->gameOver();
    if (auto* computer = player->trans->get<XAICar>()) {
        player->car = computer;
        computer->activeAI();
    }
}
