#include "ui/SettingControls.h"

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

void SettingControls::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("musicSlider", &SettingControls::musicSlider)
        .field("soundSlider", &SettingControls::soundSlider)
        .field("blurOffToggle", &SettingControls::blurOffToggle)
        .field("blurOnToggle", &SettingControls::blurOnToggle)
        .field("qualityMediumToggle", &SettingControls::qualityMediumToggle)
        .field("qualityHighToggle", &SettingControls::qualityHighToggle)
        .field("camera1Toggle", &SettingControls::camera1Toggle)
        .field("camera2Toggle", &SettingControls::camera2Toggle)
        .field("handleButtonToggle", &SettingControls::handleButtonToggle)
        .field("handleGravityToggle", &SettingControls::handleGravityToggle)
        .field("handleAutoDriveToggle", &SettingControls::handleAutoDriveToggle)
        .field("shockToggle", &SettingControls::shockToggle)
        .field("videoOffers", &SettingControls::videoOffers)
        .handler("musicValueChange", &SettingControls::musicValueChange)
        .handler("soundValueChange", &SettingControls::soundValueChange)
        .handler("blurValueChange", &SettingControls::blurValueChange)
        .handler("qualityValueChange", &SettingControls::qualityValueChange)
        .handler("cameraModeValueChange", &SettingControls::cameraModeValueChange)
        .handler("handleValueChange", &SettingControls::handleValueChange)
        .handler("shockValueChange", &SettingControls::shockValueChange);
}

void SettingControls::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    hasInit = false;
    init();
    hasInit = true;
    parts::show(videoOffers, VornSdk::HasRewardAd());
}

void SettingControls::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    LocalDB::saveAudioSet();
    LocalDB::save();
}

void SettingControls::init() {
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

bool SettingControls::watchVideo(const std::string& button) {
    const bool gold = button == "Btn_Video_Gold";
    if (!gold && button != "Btn_Video_Diamond") return false;
    XGlobal::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd())
        NoticeManager::SetNotice(UINoticeType::NetWorking);
    else
        XGlobal::showRewardAd([gold] {
            const auto& offer = XGlobal::garage_diamond_video_config;
            if (gold)
                LocalDB::updateGold(500, false);
            else
                LocalDB::updateDiamond(static_cast<float>(offer ? offer->diamonds : 2));
            MsgFacade::sendMsg(MsgType::UpdateNums);
        });
    return true;
}

// --- changes

void SettingControls::musicValueChange(float value) {
    if (!hasInit) return;
    LocalDB::updateMusicVol(value);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->setMusicVolume(value);
}
void SettingControls::soundValueChange(float value) {
    if (!hasInit) return;
    LocalDB::updateSoundVol(value);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->setSoundVolume(value);
}
void SettingControls::blurValueChange(bool isOn) {
    if (hasInit && isOn && blurOnToggle) LocalDB::updateBlurState(blurOnToggle->isOn());
}
void SettingControls::qualityValueChange(bool isOn) {
    if (hasInit && isOn && qualityHighToggle) LocalDB::updateHighQuality(qualityHighToggle->isOn());
}
void SettingControls::cameraModeValueChange(bool isOn) {
    if (hasInit && isOn && camera1Toggle) LocalDB::updateCamMode(camera1Toggle->isOn() ? 0 : 1);
}
void SettingControls::shockValueChange(bool state) { LocalDB::updateShockState(state); }

void SettingControls::handleValueChange(bool isOn) {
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
}
