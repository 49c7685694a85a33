#include "race/PauseDlg.h"

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/VornSdk.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(PauseDlg);

void PauseDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("musicSlider", &PauseDlg::musicSlider)
        .field("soundSlider", &PauseDlg::soundSlider)
        .field("blurOffToggle", &PauseDlg::blurOffToggle)
        .field("blurOnToggle", &PauseDlg::blurOnToggle)
        .field("qualityMediumToggle", &PauseDlg::qualityMediumToggle)
        .field("qualityHighToggle", &PauseDlg::qualityHighToggle)
        .field("camera1Toggle", &PauseDlg::camera1Toggle)
        .field("camera2Toggle", &PauseDlg::camera2Toggle)
        .field("handleButtonToggle", &PauseDlg::handleButtonToggle)
        .field("handleGravityToggle", &PauseDlg::handleGravityToggle)
        .field("handleAutoDriveToggle", &PauseDlg::handleAutoDriveToggle)
        .field("shockToggle", &PauseDlg::shockToggle)
        .field("videoOffers", &PauseDlg::videoOffers)
        .handler("onClick", &PauseDlg::onClick)
        .handler("musicValueChange", &PauseDlg::musicValueChange)
        .handler("soundValueChange", &PauseDlg::soundValueChange)
        .handler("blurValueChange", &PauseDlg::blurValueChange)
        .handler("qualityValueChange", &PauseDlg::qualityValueChange)
        .handler("cameraModeValueChange", &PauseDlg::cameraModeValueChange)
        .handler("handleValueChange", &PauseDlg::handleValueChange)
        .handler("shockValueChange", &PauseDlg::shockValueChange);
}

void PauseDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (GameUI::instance) GameUI::instance->pauseGame(-1, true);
    shownFrame_ = Clock::frame();
    hasInit = false;
    showSettings();
    hasInit = true;
    parts::show(object(), "SettingContent/Content/BtnReplay",
                !XGlobal::eventRacing && XGlobal::gameType != XGlobal::GameType::Activity);
    parts::show(videoOffers, VornSdk::HasRewardAd());
    XGlobal::setUMPage(XGlobal::UM_PAGE::PauseGame);
    parts::focusOn(object()->child("SettingContent/Content/BtnContinue"));
}

void PauseDlg::showSettings() {
    using Mode = LocalDB::ControlMode;
    auto choose = [](Toggle* toggle) {
        if (toggle) toggle->setIsOn(true);
    };
    if (musicSlider) musicSlider->setValue(LocalDB::musicVolume);
    if (soundSlider) soundSlider->setValue(LocalDB::soundVolume);
    choose(LocalDB::blurState ? blurOnToggle : blurOffToggle);
    choose(LocalDB::isHighQuality() ? qualityHighToggle : qualityMediumToggle);
    choose(LocalDB::camMode != 0 ? camera2Toggle : camera1Toggle);
    // A desktop has neither a touch screen nor tilt: its layout has one choice, "Keys", for both.
    choose(LocalDB::controlMode == Mode::Touch && handleButtonToggle ? handleButtonToggle
           : LocalDB::controlMode == Mode::AutoDrive                 ? handleAutoDriveToggle
                                                                     : handleGravityToggle);
    if (shockToggle) shockToggle->setIsOnWithoutNotify(LocalDB::shockState);
}

void PauseDlg::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    if (GameUI::instance) GameUI::instance->resumeGame();
    LocalDB::saveAudioSet();
    LocalDB::save();
    MsgFacade::sendMsg(MsgType::UpdateQuality);
    MsgFacade::sendMsg(MsgType::UpdateControlMode);
    MsgFacade::sendMsg(MsgType::UpdateCameraMode);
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

void PauseDlg::watchVideo(Action reward) {
    if (!VornSdk::HasRewardAd()) return NoticeManager::SetNotice(UINoticeType::NetWorking);
    XGlobal::showRewardAd(
        [reward = std::move(reward)] {
            reward();
            MsgFacade::sendMsg(MsgType::UpdateNums);
        },
        {});
}

void PauseDlg::onClick(SceneObject* pressed) {
    const std::string& name = pressed->name;
    if (name == "BtnContinue")
        hide({});
    else if (name == "BtnExit")
        leave(MsgType::BackToGarage, "quit");
    else if (name == "BtnReplay")
        leave(MsgType::RestartGame, "replay");
    else if (name == "Btn_Video_Gold")
        watchVideo([] { LocalDB::updateGold(500, false); });
    else if (name == "Btn_Video_Diamond")
        watchVideo([] {
            const auto& offer = XGlobal::garage_diamond_video_config;
            LocalDB::updateDiamond(static_cast<float>(offer ? offer->diamonds : 2));
        });
}

// --- settings

void PauseDlg::musicValueChange(float value) {
    if (!hasInit) return;
    LocalDB::updateMusicVol(value);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->setMusicVolume(value);
}
void PauseDlg::soundValueChange(float value) {
    if (!hasInit) return;
    LocalDB::updateSoundVol(value);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->setSoundVolume(value);
}
void PauseDlg::blurValueChange(bool isOn) {
    if (hasInit && isOn && blurOnToggle) LocalDB::updateBlurState(blurOnToggle->isOn());
}
void PauseDlg::qualityValueChange(bool isOn) {
    if (hasInit && isOn && qualityHighToggle) LocalDB::updateHighQuality(qualityHighToggle->isOn());
}
void PauseDlg::cameraModeValueChange(bool isOn) {
    if (hasInit && isOn && camera1Toggle) LocalDB::updateCamMode(camera1Toggle->isOn() ? 0 : 1);
}
void PauseDlg::shockValueChange(bool state) { LocalDB::updateShockState(state); }

void PauseDlg::handleValueChange(bool isOn) {
    if (!hasInit || !isOn) return;
    using Mode = LocalDB::ControlMode;
    const Mode mode = handleButtonToggle && handleButtonToggle->isOn()         ? Mode::Touch
                      : handleAutoDriveToggle && handleAutoDriveToggle->isOn() ? Mode::AutoDrive
                                                                               : Mode::Tilt;
    LocalDB::updateControlMode(mode);
    if (const int changes = LocalDB::getChangeControlModeCount(); changes < 3)
        XGlobal::TrackEvent_Pim("GameControl",
                                mode == Mode::Touch       ? "Touch"
                                : mode == Mode::AutoDrive ? "Auto"
                                                          : "Tilt",
                                "Change" + std::to_string(changes + 1));
    LocalDB::updateChangeControlModeCount(1);
    XGlobal::TrackEvent_Control();
    XGlobal::TrackEvent_Career_Control();
}
