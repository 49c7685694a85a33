#pragma once

#include "ui/BaseUI.h"

class Slider;
class Toggle;

// Freezes the race: settings, go on, again, or back to the garage. Closing it applies the settings.
class PauseDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<Slider> musicSlider, soundSlider; // 0..1
    Ref<Toggle> blurOffToggle, blurOnToggle, qualityMediumToggle, qualityHighToggle, camera1Toggle, camera2Toggle;
    Ref<Toggle> handleButtonToggle, handleGravityToggle, handleAutoDriveToggle; // control modes
    Ref<Toggle> shockToggle;
    Ref<SceneObject> videoOffers; // shown while a video is ready
    bool hasInit = false;         // the controls show the stored values; before that their changes mean nothing

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void frame() override;

    void onClick(SceneObject* pressed);
    void musicValueChange(float value);
    void soundValueChange(float value);
    void blurValueChange(bool isOn);
    void qualityValueChange(bool isOn);
    void cameraModeValueChange(bool isOn);
    void handleValueChange(bool isOn);
    void shockValueChange(bool state);

private:
    void showSettings();
    void leave(MsgType message, const char* action);
    static void watchVideo(Action reward);
    std::int64_t shownFrame_ = 0;
};
