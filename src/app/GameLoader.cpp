/*
 * Starts the shared services and picks the window to show: the main menu on the first entry of a
 * run, the garage on later ones. started() does the immediate setup and hands the rest to
 * DelayInit() 0.01 s later, which leaves the last requests to lateSteps(). The static firstEnter
 * is read in created() and must stay true until DelayInit() clears it.
 */
#include "app/GameLoader.h"

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/LogUtil.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/sound/Audio.h"
#include "garage/GarageState.h"
#include "garage/windows/TopBar.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(GameLoader);

void GameLoader::created() {
    UIManager* windows = UIManager::Instance();
    if (firstEnter && windows) windows->ShowUI(UIType::Screen, "MainMenu");
}

void GameLoader::started() {
    LogUtil::LogStep("GameLoader Start");
    Clock::setScale(1);
    XGlobal::Init();
    GarageState::startInOwnCar();
    DelayInvoke::DelayDo([loader = Ref<GameLoader>(this)] { DelayInit(loader); }, 0.01f, true);
}

void GameLoader::DelayInit(Ref<GameLoader> loader) {
    LogUtil::LogStep("GameLoader DelayInit");
    XGlobal::requestRemoteConfig();
    if (loader) loader->run(lateSteps());
    LocalDB::requestTimeServer(0);

    AudioListener::volume = 1;
    AudioPlayer::applySettings();

    UIManager* windows = UIManager::Instance();
    if (firstEnter)
        firstEnter = false;
    else if (windows) {
        windows->HideUI(UIType::Screen, "MainMenu");
        windows->ShowUI(UIType::Screen, "Garage");
    }
    if (TopBar* bar = TopBar::instance) {
        bar->UpdateTopBarAvatarImg();
        bar->RefreshTopBarRedPointState();
    }
}

Task GameLoader::lateSteps() {
    // The configuration is asked for again after 5 s, and the daily reward is checked after 10 s.
    co_await seconds(5);
    XGlobal::requestRemoteConfig();
    co_await seconds(5);
    XGlobal::checkDailyRewardNoticeState();
}
