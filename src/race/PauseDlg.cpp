/*
 * Holds the race while the dialog is open and carries out the button that was pressed. show()
 * opens the shared settings dialog and pauses the game; hide() closes it, resumes the game and
 * passes the options on. The ways out of the race go through leave(), which calls hide() first, so
 * the game is no longer paused when the message to restart or to go back to the garage is sent.
 */
#include "race/PauseDlg.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/Options.h"
#include "core/PlayState.h"
#include "core/XGlobal.h"
#include "core/services/Analytics.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(PauseDlg);

void PauseDlg::describe(Describe& d) {
    SettingControls::describe(d);
    d.handler("onClick", &PauseDlg::onClick);
}

void PauseDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    SettingControls::show(showCompleteEvent, hideCompleteEvent, data);
    if (GameUI::instance) GameUI::instance->pauseGame(-1, true);
    // frame() ignores the back key on this frame and the next: shown in frame 100, the dialog can
    // be closed with it from 102 on. Otherwise one press could open and close it.
    shownFrame_ = Clock::frame();
    parts::show(object(), "SettingContent/Content/Ways/BtnReplay",
                !PlayState::eventRacing && PlayState::gameType != PlayState::GameType::Activity &&
                    !XGlobal::CheckCarMustMaintain(LocalDB::curCarIdx)); // the garage would not let it start either
    AnalyticsState::setUMPage(AnalyticsState::UM_PAGE::PauseGame);
}

void PauseDlg::hide(const Action& hideCompleteEvent) {
    SettingControls::hide(hideCompleteEvent);
    if (GameUI::instance) GameUI::instance->resumeGame();
    Option::tellAll();
    Engine::setTargetFrameRate(30);
}

void PauseDlg::frame() {
    if (isShow && Input::backPressed() && Clock::frame() > shownFrame_ + 1 && !NoticeManager::isWaiting()) hide({});
}

// --- buttons

void PauseDlg::leave(MsgType message, const char* action) {
    hide({});
    object()->root()->setActive(false);
    if (RaceScene::instance) RaceScene::instance->setMapCamState(false);
    MsgFacade::sendMsg(message);
    GameUI::trackChapterAction(action);
}

void PauseDlg::onClick(SceneObject* pressed) {
    const std::string& name = pressed->name;
    // Buttons are told apart by their object names, so renaming one in the scene sends it to
    // watchVideo().
    if (name == "BtnContinue")
        hide({});
    else if (name == "BtnExit")
        leave(MsgType::BackToGarage, "quit");
    else if (name == "BtnReplay")
        leave(MsgType::RestartGame, "replay");
    else
        watchVideo(name);
}

void PauseDlg::handleValueChange(bool isOn) {
    SettingControls::handleValueChange(isOn);
    // Changes made before the dialog is set up are not the player's choice, and switching off is
    // not counted either.
    if (!hasInit || !isOn) return;
    AnalyticsState::TrackEvent_Control();
    AnalyticsState::TrackEvent_Career_Control();
}
